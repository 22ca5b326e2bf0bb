// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { $tmMessage } from '@/foundation/util/toast'
import { getPurchases, type PurchaseRow } from '@/purchasing'
import { getOffers, type OfferRow } from '@/sales'
import { getWaybills } from '@/shipping'
import { getAccounts, type PaymentDetail, type PaymentItem, type PaymentStart } from '../payments.api'
import { usePayment } from './usePayment'
import { dueFor } from './useProposals'

// Checks the draft of a payment request without screens or a service: tests call the methods that
// the editor would call, and the mocked reads decide what suppliers, orders and purchase orders
// look like at that moment. Most tests change a mocked answer between two calls, to play a
// colleague's change. Totals are recalculated synchronously, so they can be checked at once;
// accounts arrive by promises, and a removed purchase order is noticed by a watcher, so these need
// `flushPromises` or `nextTick` first.
vi.mock('../payments.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// Vitest moves these calls above the imports. The factories offer just the named functions, so
// code under test that starts to use another export of these modules needs it added here.
vi.mock('@/sales', () => ({ getOffers: vi.fn() }))
vi.mock('@/shipping', () => ({ getWaybills: vi.fn() }))
vi.mock('@/purchasing', () => ({ getPurchases: vi.fn() }))

/**
 * Due is what has come, plus the deposit on the rest, less what was requested: 4000 + 30% of 6000
 * - 2000 = 3800. Many amounts below derive from this.
 */
const bought = { totalPrice: 10000, comeMoney: 4000, payMoney: 2000, propay: 30 } as PurchaseRow
// Each case overrides some terms of `bought`. With 7000 requested, 5800 - 7000 would be negative,
// so 0 is proposed. Where more has come than the total price, the total is the limit: 9999 instead
// of 10423.2, and 49.775 rounded to 49.78.
test.each<[string, Partial<PurchaseRow>, number]>([
  ['the deposit and the rest of what has come', {}, 3800],
  ['all in advance', { propay: 100 }, 8000],
  ['nothing in advance', { propay: 0 }, 2000],
  ['a deposit on 8.3333 boxes at 120', { totalPrice: 999.996, comeMoney: 0, payMoney: 0 }, 300],
  ['as much as the summary names, also of half a cent', { totalPrice: 49.775, payMoney: 0, propay: 100 }, 49.78],
  ['requested too much', { payMoney: 7000 }, 0],
  ['no more than is open after a deduction', { totalPrice: 9999, comeMoney: 10423.2, payMoney: 0 }, 9999],
])('proposes %s', (_case, terms, due) => expect(dueFor({ ...bought, ...terms })).toBe(due))

type Accounts = Awaited<ReturnType<typeof getAccounts>>
/**
 * Ids count from 1 in the order of the names. A later answer with another name at the same place
 * therefore means the same account, corrected.
 */
const accounts = (...names: string[]) =>
  ({ kind: 'data', ok: true, data: names.map((payName, index) => ({ id: index + 1, payName })) }) as Accounts

let draft: ReturnType<typeof usePayment>
// Suppliers have no accounts unless a test says so. `begin` must come before anything else, as
// clearing the draft reads the base currency from these lists. Only EUR has a rate here; a USD
// rate has to come from the purchase order.
beforeEach(() => {
  vi.mocked(getAccounts).mockResolvedValue(accounts())
  draft = usePayment()
  const currencylist = [{ ename: 'EUR', exchangeRate: 8 }]
  draft.begin({ orgset: { basicCurrency: 'CNY' }, approveUserid: 8, currencylist } as PaymentStart)
})

// Amounts are added up per kind, and the sum that is largest regardless of sign becomes the total.
// In the last case 200.1 + 0.2 = 200.3 beats 200, with the empty amount counting as 0.
test.each<[string, [PaymentItem['targetType'], number | string][], number, string[]]>([
  ['an order and its shipment name one sum twice', [['订单', 100], ['出运单', 100]], 100, []], // prettier-ignore
  ['the largest counts with its sign', [['订单', 300], ['出运单', -500]], -500, ['订单 300.00']], // prettier-ignore
  ['of each kind the sum', [['采购单', 200.1], ['采购单', 0.2], ['采购其他费用', 200], ['采购其他费用', '']], 200.3, ['采购其他费用 200.00']], // prettier-ignore
])('totals: %s', (_case, items, total, leftOut) => {
  items.forEach(([targetType, money], targetid) => draft.items.add({ targetid, targetType, targetCode: '', money }))
  expect(draft.request.value.money).toBe(total)
  expect(draft.leftOut.value).toEqual(leftOut)
})

test('a total that is typed before anything is due leaves nothing out', () => {
  draft.items.add({ targetid: 1, targetType: '采购单', targetCode: '', money: 0 })
  // Typing comes after adding, since adding an item sets the total to the largest sum, here 0.
  draft.request.value.money = 5200
  expect(draft.leftOut.value).toEqual([])
})

test('a request that is written again keeps its total and bank until something else is chosen', async () => {
  vi.mocked(getAccounts).mockResolvedValue(accounts('his account'))
  const form = { id: 5, money: 900, supplierid: 1, supplierPayName: 'typed', accountid: 1 }
  // Setting the items makes the total 100 for a moment; the form is assigned after them, so its
  // 900 stands. Without `countAsSaved`, reading the accounts fills in nothing, even if there is
  // just one.
  draft.put({ form, targetlist: [{ targetid: 1, targetType: '订单', money: 100 }] } as PaymentDetail)
  await flushPromises()
  expect(draft.request.value).toMatchObject(form)
  draft.items.rows[0].money = 150
  // Removing the last item leaves the total at 150, because sums aren't recalculated for an empty
  // list.
  draft.items.remove(draft.items.rows[0])
  draft.chooseAccount(1)
  expect(draft.request.value).toMatchObject({ money: 150, supplierPayName: 'his account' })
})

test('the first purchase order gives payee and currency, and the bank is always that of the payee', async () => {
  const purchase = { id: 1, supplierid: 3, supplierCompanyName: 'First', currency: 'USD', exchangeRate: 7.1 }
  // Holds back each answer, so that the test can give them in any order. The index is that of the
  // read: 0 for supplier 3, 1 for 9, 2 for 10, 3 for 11. The second purchase order causes no read,
  // as the first one still leads.
  const late: ((reply: Accounts) => void)[] = []
  vi.mocked(getAccounts).mockImplementation(() => new Promise((resolve) => late.push(resolve)))
  draft.pickPurchase({ ...bought, ...purchase })
  draft.pickPurchase({ ...bought, ...purchase, id: 2, supplierid: 4, currency: 'EUR' })
  expect(draft.request.value).toMatchObject({ supplierid: 3, currency: 'USD', exchangeRate: 7.1 })

  void draft.choosePayee({ id: 9, companyName: 'Other' })
  // The later read is answered first. The answer for supplier 3, which comes last, must not
  // replace the account of supplier 9.
  late[1](accounts('the other one'))
  late[0](accounts('the first one'))
  await flushPromises()
  expect(draft.request.value).toMatchObject({ supplierid: 9, supplierPayName: 'the other one' })
  void draft.choosePayee({ id: 10, companyName: 'Without accounts' })
  // The bank fields are emptied before the read is answered, so the former payee's account never
  // stands beside the new name.
  expect(draft.request.value.supplierPayName).toBe('')
  draft.request.value.supplierPayName = 'typed meanwhile'
  late[2](accounts('his own'))
  await flushPromises()
  expect(draft.request.value.supplierPayName).toBe('typed meanwhile')

  // Sent meanwhile, the request leaves nothing to the next one.
  void draft.choosePayee({ id: 11, companyName: 'Last' })
  draft.clear()
  late[3](accounts('the last one'))
  await flushPromises()
  expect([draft.accounts.value, draft.request.value.supplierPayName]).toEqual([[], undefined])
})

test('whoever is typed over a supplier isn’t paid to his account', async () => {
  vi.mocked(getAccounts).mockResolvedValue(accounts('company'))
  await draft.choosePayee({ id: 9, companyName: 'Supplier' })
  // While the bank fields match a listed account, typing a name drops supplier and account. After
  // that no account is matched, so the second typed name leaves 'his own' alone.
  draft.typePayee('Somebody else')
  expect(draft.request.value).toMatchObject({ supplierCompanyName: 'Somebody else', supplierPayName: '' })
  draft.request.value.supplierPayName = 'his own'
  draft.typePayee('Somebody Else Ltd')
  expect(draft.request.value.supplierPayName).toBe('his own')
})

test('the chosen account stays, or comes back, with another purchase order of the same supplier', async () => {
  vi.mocked(getAccounts).mockResolvedValue(accounts('company', 'person'))
  const pick = (id: number, supplierid = 3) =>
    draft.pickPurchase({ ...bought, id, supplierid, currency: 'CNY', exchangeRate: 1 })
  // Waits for both the watcher that follows the first purchase order and the read of the accounts
  // that it may start.
  const replaced = async (change: () => void) => {
    change()
    await flushPromises()
    return draft.request.value.supplierPayName
  }
  const removeFirst = () => draft.items.remove(draft.items.rows[0])
  await replaced(() => pick(1))
  draft.chooseAccount(2)
  await replaced(() => pick(2))
  draft.request.value.supplierPayName = 'typed'
  // The second purchase order now leads, but it has the same supplier, so the payee isn't chosen
  // again and the typed name stays. Removing that one too leaves no payee, which empties the
  // fields.
  expect(await replaced(removeFirst)).toBe('typed')
  expect(await replaced(removeFirst)).toBe('')
  expect(await replaced(() => pick(4, 4))).toBe('')
  expect(await replaced(removeFirst)).toBe('')
  // With two accounts none is filled in by itself, as supplier 4 showed. For supplier 3 the draft
  // remembers that account 2 was chosen, although payees have changed since.
  expect(await replaced(() => pick(3))).toBe('person')
})

test('costs of an order that a colleague has asked to be paid meanwhile aren’t asked for again unseen', async () => {
  const order = { id: 4, offer_number: 'SO4', currencyEname: 'USD', saleTotalCost: 300, payMoney: 0 } as OfferRow
  const page = (list: OfferRow[]) => ({ kind: 'data' as const, ok: true as const, data: { list, total: 1 } })
  vi.mocked(getWaybills).mockResolvedValue(page([]) as never)
  vi.mocked(getOffers).mockResolvedValue(page([order]))
  draft.pickOrder(order)
  expect(await draft.renewDocuments()).toEqual([])
  // The summary now says that 300 is requested instead of 0, and a changed summary is what gets
  // reported. The new one is then kept on the item, so a third read reports nothing.
  vi.mocked(getOffers).mockResolvedValue(page([{ ...order, payMoney: 300 }]))
  expect(await draft.renewDocuments()).toEqual([expect.stringMatching(/SO4 .*已申请付款:300/)])
  expect(await draft.renewDocuments()).toEqual([])
})

test('a request that was returned is paid to the account that its payee has by now, and isn’t changed by that alone', async () => {
  vi.mocked(getAccounts).mockResolvedValue(accounts('new account'))
  // Runs the change at once, as the form would, and records that the replacement was made through
  // it.
  const countAsSaved = vi.fn((change: () => void) => change())
  const form = { id: 5, supplierid: 1, supplierPayName: 'old account', accountid: 1 }
  draft.put({ form, targetlist: [] } as unknown as PaymentDetail, countAsSaved)
  await flushPromises()
  expect(draft.request.value.supplierPayName).toBe('new account')
  expect(countAsSaved).toHaveBeenCalledOnce()
  expect($tmMessage).toHaveBeenCalledWith(expect.stringContaining('new account'), 'warning', 6000)

  // Of several, nobody knows whether another number was typed.
  vi.mocked(getAccounts).mockResolvedValue(accounts('chosen account', 'another account'))
  // With several accounts the stored fields stay and only a warning names the listed account. As
  // 'typed' differs from it, no account counts as chosen until it is picked again.
  draft.put({ form: { ...form, supplierPayName: 'typed' }, targetlist: [] } as unknown as PaymentDetail, countAsSaved)
  await flushPromises()
  expect(draft.request.value).toMatchObject({ accountid: 1, supplierPayName: 'typed' })
  expect($tmMessage).toHaveBeenLastCalledWith(expect.stringContaining('chosen account'), 'warning', 6000)
  // The account can be chosen again.
  expect(draft.account.value).toBeUndefined()
  draft.chooseAccount(1)
  expect(draft.account.value).toBe(1)
})

test('a corrected account of the payee takes the place of the former one, but not of what was typed', async () => {
  vi.mocked(getAccounts).mockResolvedValue(accounts('old account'))
  await draft.choosePayee({ id: 9, companyName: 'Supplier' })
  expect(await draft.renewAccount()).toEqual([])
  vi.mocked(getAccounts).mockResolvedValue(accounts('new account'))
  // Only fields that still equal the account as last read are renewed. Once 'typed' stands there,
  // the next correction passes it by and nothing is named.
  expect(await draft.renewAccount()).toEqual(['new account'])
  expect(draft.request.value).toMatchObject({ accountid: 1, supplierPayName: 'new account' })
  draft.request.value.supplierPayName = 'typed'
  vi.mocked(getAccounts).mockResolvedValue(accounts('newest account'))
  expect(await draft.renewAccount()).toEqual([])
})

test("purchase orders in several currencies are proposed in the request's", async () => {
  const dollars = { ...bought, id: 1, supplierid: 3, currency: 'USD', exchangeRate: 7.1 }
  const yuan = { ...bought, id: 2, supplierid: 4, currency: 'CNY', exchangeRate: 1 }
  const amounts = () => draft.items.rows.map(({ money }) => money)
  void draft.choosePayee({ id: 9, companyName: 'Chosen first' })
  draft.pickPurchase(dollars)
  draft.pickPurchase(yuan)
  // The first purchase order sets the currency but not the payee, who was chosen before. The
  // second is converted: 3800 / 7.1 = 535.21, and 3800 + 535.21 = 4335.21.
  expect(draft.request.value).toMatchObject({ supplierid: 9, currency: 'USD', exchangeRate: 7.1, money: 4335.21 })
  draft.items.rows[1].money = 500
  draft.chooseCurrency('EUR')
  // An untouched proposal follows currency and rate: 3800 * 7.1 / 8 = 3372.5, and with 7.6 it is
  // 3550. The 500 that was typed stays.
  expect(amounts()).toEqual([3372.5, 500])
  draft.request.value.exchangeRate = '7.6'
  expect(amounts()).toEqual([3550, 500])

  draft.clear()
  expect(draft.request.value.money).toBeUndefined()
  draft.pickPurchase(dollars)
  // The watcher compares the number of items between ticks. Without this wait, adding and removing
  // would end at the same number, and payee and currency would stay.
  await nextTick()
  draft.items.remove(draft.items.rows[0])
  await nextTick()
  expect(draft.request.value).toMatchObject({ supplierid: undefined, currency: 'CNY', exchangeRate: 1 })
  draft.pickPurchase(yuan)
  expect(draft.request.value).toMatchObject({ supplierid: 4, currency: 'CNY', exchangeRate: 1, money: 3800 })

  // Some services say no rate.
  draft.pickPurchase({ ...dollars, id: 3, currency: 'EUR', exchangeRate: undefined } as unknown as PurchaseRow)
  // The missing rate is taken from the currency list: 3800 * 8 = 30400.
  expect(draft.items.rows[1].money).toBe(30400)
  draft.items.remove(draft.items.rows[1])
  draft.pickPurchase(dollars)
  draft.items.remove(draft.items.rows[0])
  await nextTick()
  expect(draft.request.value).toMatchObject({ supplierid: 3, currency: 'USD', exchangeRate: 7.1, money: 3800 })
})

test('what a colleague has asked for meanwhile isn’t asked for again unseen', async () => {
  const purchase = { ...bought, id: 1, purchaseCode: 'PO-1', supplierid: 3, currency: 'CNY', exchangeRate: 1 }
  // Sets what the next reads say of the purchase order: how much is requested by now, and its
  // total price.
  const stands = (payMoney: number, totalPrice = 10000) =>
    vi.mocked(getPurchases).mockResolvedValue({
      kind: 'data',
      ok: true,
      data: { list: [{ ...purchase, payMoney, totalPrice }], total: 1 },
    } as Awaited<ReturnType<typeof getPurchases>>)
  draft.pickPurchase(purchase)
  stands(2000)
  expect(await draft.renewDocuments()).toEqual([])
  stands(5000)
  expect(await draft.renewDocuments()).toEqual([expect.stringMatching(/PO-1.*CNY 5,000/)])
  // 4000 + 1800 - 5000 leaves 800 to propose, while 10000 - 5000 = 5000 is still open in all. What
  // was seen is remembered, so the same state isn't reported twice.
  expect(draft.items.rows[0]).toMatchObject({ money: 800, digest: expect.stringContaining('剩余未付:5000') })
  expect(await draft.renewDocuments()).toEqual([])

  // The price of each roll has four decimals.
  stands(5000, 52552.34597)
  await draft.renewDocuments()
  expect(draft.items.rows[0].digest).toMatch(/CNY 52552\.35;.*剩余未付:47552\.35$/)

  // The buyer has got a better price.
  stands(5000, 9000)
  // Nothing more was requested, but a changed total price is reported as well. The proposal
  // becomes 4000 + 30% of 5000 - 5000 = 500.
  expect(await draft.renewDocuments()).toHaveLength(1)
  expect(draft.items.rows[0].money).toBe(500)
  expect(await draft.renewDocuments()).toEqual([])
  stands(5000)

  // A request that was written before.
  const keep = async (approveState: number) => {
    draft.clear()
    const item = { id: 7, targetid: 1, targetType: '采购单', money: 3800 }
    draft.put({ form: { id: 5, approveState }, targetlist: [item] } as PaymentDetail)
    return draft.renewDocuments()
  }
  expect(await keep(1)).toEqual([])
  // In state 1 the stored item already counts as requested and isn't read again. In state 3 it
  // doesn't count: its 3800 is more than the 800 now due, so the user is warned, once.
  expect(await keep(3)).toHaveLength(1)
  expect(await draft.renewDocuments()).toEqual([])
})
