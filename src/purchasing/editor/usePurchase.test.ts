// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { emitBusEvent } from '@/foundation'
import { getProducts, type PickedProduct } from '@/products'
import { getOfferBom, getOfferBomPurchaseProgress } from '@/sales'
import { getApprovalsOf, getQuotations, getSupplier } from '../purchasing.api'
import type { PurchaseDetail, WaitingLine } from '../purchasing.types'
import { getLastOrder, getLastPurchases, getWaiting, type PurchaseStart } from './editor.api'
import { usePurchase } from './usePurchase'

// Mocked functions return undefined until a test gives them an answer, and such an answer stays
// for later tests unless it is replaced.
vi.mock('./editor.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
vi.mock('../purchasing.api')
vi.mock('@/products')
// The real exports of `newLine` stay in place; only the two requests about kits are replaced.
vi.mock('@/sales', async () => ({
  ...(await import('@/sales/editor/newLine')),
  getOfferBom: vi.fn(),
  getOfferBomPurchaseProgress: vi.fn(),
}))

/**
 * `any` lets one helper answer every kind of request. Both `ok` and `data` are needed, as
 * `partsOf` checks the one for the bill and the other for the rest.
 */
const reply = async (data: unknown): Promise<any> => ({ kind: 'data', ok: true, data })
const contact = (name: string, phone: string) => ({ name, phone })

/**
 * Starts a new order and puts back the answers that an earlier test may have changed. They depend
 * on the supplier's id, so a result shows whose answer was used: supplier 2 gives "contact 2", a
 * price of 20 and a reminder of 2.
 */
function begin() {
  vi.mocked(getLastPurchases).mockImplementation(() => reply([]))
  vi.mocked(getSupplier).mockImplementation((id) => reply({ contactlist: [contact(`contact ${id}`, '1')] }))
  vi.mocked(getQuotations).mockImplementation((id) => reply([{ productid: 3, price: id * 10 }]))
  vi.mocked(getLastOrder).mockImplementation((id) => reply([{ preQualitytestDateRemind: id }]))
  const draft = effectScope().run(usePurchase)!
  // The lists must be there before anything else, since the new order takes its currency from
  // `basicCurrency`.
  draft.begin({
    approveUser: { approveUserList: [], approveUserid: 9 },
    orgset: { basicCurrency: 'CNY' },
    currencylist: [{ ename: 'CNY', exchangeRate: 1 }],
  } as unknown as PurchaseStart)
  return draft
}

/**
 * Of 10 cartons 4 are bought, so 6 are still needed, and a carton holds 12 pieces.
 */
const waiting = {
  id: 77,
  offer_id: 5,
  offerProductid: 50,
  product_id: 3,
  productCname: '保温瓶',
  mark: 'M',
  amount: 10,
  purchaseCount: 4,
  unit: '箱',
  unitCname: '箱',
  unitEname: 'CTN',
  xiaoshoubeishu: 12,
  unitlist: [
    { cname: '个', ename: 'PCS', beishu: 1 },
    { cname: '箱', ename: 'CTN', beishu: 12 },
  ],
} as unknown as WaitingLine

test('adds the quantity that a sales order still needs, once, in any unit, at the supplier’s price', async () => {
  const draft = begin()
  draft.addOrderLines([waiting])
  // The purchase line for `offerProductid` 50 exists by now, so this adds nothing.
  draft.addOrderLines([waiting])
  const [line, ...others] = draft.lines.rows
  expect(others).toEqual([])
  // The id 77 of the sales order's line must not be carried over: `renewWaiting` takes a line with
  // an id for a stored one.
  expect(line).toMatchObject({ id: undefined, count: 6, unitCname: '箱', beishu: 12, price: null })
  expect(draft.purchase.value.mark).toBe('M')
  // 6 cartons × 12 = 72 pieces. The price is still null, which matches no source, so it stays null
  // through both changes.
  draft.changeUnit(line, '个')
  expect(line).toMatchObject({ count: 72, unitEname: 'PCS', beishu: 1 })
  draft.changeUnit(line, '箱')
  expect(line).toMatchObject({ count: 6, price: null })

  // The mark follows the last chosen order whose purchase line still exists, so removing the
  // second line brings back that of the first.
  draft.addOrderLines([{ ...waiting, offerProductid: 51, mark: 'another' }])
  draft.remove(draft.lines.rows[1])
  expect(draft.purchase.value.mark).toBe('M')

  await draft.changeSupplier(2)
  expect(draft.purchase.value).toMatchObject({ contactName: 'contact 2', preQualitytestDateRemind: 2 })
  // Supplier 2 quotes 20 for a piece, hence 20 × 12 = 240 for a carton.
  draft.takePrice('gongyingshang', draft.lines.rows)
  expect(line.price).toBe(240)

  // The supplier's price has risen.
  vi.mocked(getQuotations).mockImplementation(() => reply([{ productid: 3, price: 25 }]))
  // The event only makes the draft read the quotations again, which has to be waited for. The line
  // changes when the price is taken once more: 25 × 12 = 300.
  emitBusEvent('quotationSaved')
  await flushPromises()
  draft.takePrice('gongyingshang', draft.lines.rows)
  expect(line.price).toBe(300)
})

test('when the unit of a line changes, a price from a source is taken anew, and a typed one stays', async () => {
  const last = { lastPurchasePrice: 100, lastPurchaseCurrency: 'CNY', lastPurchasebeishu: 12 }
  // Switches the first line to pieces and then to cartons, and returns the price after each step.
  // The line is left in cartons.
  const prices = (draft: ReturnType<typeof usePurchase>) =>
    ['个', '箱'].map((unit) => {
      draft.changeUnit(draft.lines.rows[0], unit)
      return draft.lines.rows[0].price
    })
  const draft = begin()
  vi.mocked(getLastPurchases).mockImplementation(() => reply([{ productId: 3, ...last }]))
  draft.addProduct({ id: 3, unitlist: waiting.unitlist, unitCname: '个' } as unknown as PickedProduct)
  // Until the last purchases have arrived, that source has no price and `takePrice` would skip the
  // line.
  await flushPromises()
  const [line] = draft.lines.rows
  // For a piece the last purchase gives 8.3333, so 8.5 matches no source and counts as typed.
  line.price = 8.5
  expect(prices(draft)).toEqual([8.5, 8.5])
  draft.takePrice('shangci', [line])
  // Each price is worked out from the source again. Converting the rounded 8.3333 back to a carton
  // would give 99.9996.
  expect([line.price, ...prices(draft)]).toEqual([100, 8.3333, 100])
  // Another supplier and currency don't change what was taken.
  await draft.changeSupplier(2)
  // This keeps the quotation and the exchange rates of the moment, so the 70 that supplier 7
  // quotes plays no part later.
  draft.takePrice('gongyingshang', [line])
  await draft.changeSupplier(7)
  Object.assign(draft.purchase.value, { currency: 'USD', exchangeRate: 7 })
  expect(prices(draft)).toEqual([20, 240])

  // A stored order doesn't know where its prices are from.
  const stored = begin()
  const productlist = [{ ...line, price: 100 }]
  // `begin` has just set the answer back to an empty list.
  vi.mocked(getLastPurchases).mockImplementation(() => reply([{ productId: 3, ...last }]))
  stored.put({ purchase: { id: 1, currency: 'CNY' }, productlist, costlist: [] } as unknown as PurchaseDetail)
  await flushPromises()
  // Nothing is remembered about a stored line, so its 100 is compared with what each source gives
  // for a carton. The last purchase fits and supplies the price for a piece.
  expect(prices(stored)).toEqual([8.3333, 100])
})

test('late answers about a former supplier are ignored', async () => {
  const draft = begin()
  draft.addOrderLines([waiting])
  const late: (() => void)[] = []
  // Holds an answer back until the test calls the function that it puts into `late`.
  const wait = (data: unknown) => new Promise<void>((go) => late.push(go)).then(() => reply(data))
  vi.mocked(getSupplier).mockImplementationOnce(() => wait({ contactlist: [contact('late', '0')] }))
  vi.mocked(getQuotations).mockImplementationOnce(() => wait([{ productid: 3, price: 1 }]))
  vi.mocked(getLastOrder).mockImplementationOnce(() => wait([{ preQualitytestDateRemind: 99 }]))
  // Neither call is awaited, so the second supplier is chosen while the answers about the first
  // are still outstanding. The delayed answers are used up by supplier 1.
  void draft.changeSupplier(1)
  void draft.changeSupplier(2)
  await flushPromises()
  expect(draft.purchase.value.contactName).toBe('contact 2')
  for (const answer of late) answer()
  await flushPromises()
  expect(draft.purchase.value).toMatchObject({ contactName: 'contact 2', preQualitytestDateRemind: 2 })
  expect(draft.withPrices(draft.lines.rows[0]).supplierPurchasePrice).toBe(20)

  // Supplier 0 stands for none. Contacts and quotations are emptied before the first wait, so the
  // checks can follow at once.
  void draft.changeSupplier(0)
  expect(draft.contacts.value).toEqual([])
  expect(draft.withPrices(draft.lines.rows[0]).supplierPurchasePrice).toBeUndefined()
})

test('a stored order keeps its contact and its reminder', async () => {
  const draft = begin()
  const purchase = { id: 1, supplierid: 2, contactName: 'old', contactPhone: '7', preQualitytestDateRemind: 5 }
  draft.put({ purchase, productlist: [], costlist: [] } as unknown as PurchaseDetail)
  await flushPromises()
  // `put` reads the supplier's contacts to choose from, but picks none of them.
  expect(draft.contacts.value).toHaveLength(1)
  expect(draft.purchase.value).toMatchObject(purchase)
})

test('a kit is split into the parts that are still needed, each once', async () => {
  const draft = begin()
  const product = (id: number) => ({ id, cname: `part ${id}`, unitCname: '个', unitEname: 'PCS', VAT_rate: 13 })
  // The bill, the progress and the products come in different orders; the lines follow the bill.
  // Part 31 needs nothing more and is left out.
  vi.mocked(getOfferBom).mockImplementation(() => reply([{ product_id: 31 }, { product_id: 32 }, { product_id: 33 }]))
  vi.mocked(getOfferBomPurchaseProgress).mockImplementation(() =>
    reply([
      { product_id: 31, remaining_num: 0 },
      { product_id: 33, remaining_num: 24 },
      { product_id: 32, remaining_num: 8 },
    ]),
  )
  vi.mocked(getProducts).mockImplementation(() => reply({ list: [product(33), product(32), product(31)] }))
  draft.addOrderLines([waiting])
  void draft.splitOrderLine(waiting)
  // Both calls start before either has added lines. Parts that exist are therefore filtered out
  // after the answers have come, not before.
  void draft.splitOrderLine(waiting)
  await flushPromises()
  // The line of the whole kit stays beside its parts, because `hasLine` tells the two kinds apart
  // by `is_bom`.
  expect(draft.lines.rows.map(({ product_id, count, is_bom, beishu }) => [product_id, count, is_bom, beishu])).toEqual([
    [3, 6, 0, 12],
    [32, 8, 1, 1],
    [33, 24, 1, 1],
  ])

  const other = { ...waiting, offerProductid: 51 }
  // Part 32 is needed too but its product is missing, so no part is added, and 51 no longer counts
  // as chosen.
  vi.mocked(getProducts).mockImplementation(() => reply({ list: [product(33)] }))
  await draft.splitOrderLine(other)
  expect(draft.lines.rows).toHaveLength(3)
  expect(draft.chosenLineIds.has(51)).toBe(false)

  // A colleague has bought some of the parts since.
  vi.mocked(getWaiting).mockImplementation(() => reply([waiting]))
  expect(await draft.renewWaiting()).toEqual([])
  // A part that is absent from the progress needs nothing more: part 32 goes from 8 to 0, part 33
  // from 24 to 4.
  vi.mocked(getOfferBomPurchaseProgress).mockImplementation(() => reply([{ product_id: 33, remaining_num: 4 }]))
  expect(await draft.renewWaiting()).toHaveLength(2)
  expect(draft.lines.rows.map(({ waitPurchaseCount }) => waitPurchaseCount)).toEqual([6, 0, 4])
})

test('the user is warned if a colleague has bought the goods meanwhile', async () => {
  const draft = begin()
  draft.addOrderLines([waiting, { ...waiting, offerProductid: 51 }])
  // The second line needs nothing any more.
  vi.mocked(getWaiting).mockImplementation(() => reply([{ ...waiting, purchaseCount: 9 }]))
  // 10 − 9 leaves 1 carton for the first line; the second is absent from the answer and gets 0.
  // The renewed figures are kept, so asking again reports nothing.
  expect(await draft.renewWaiting()).toEqual(['保温瓶 × 1 箱', '保温瓶 × 0 箱'])
  expect(await draft.renewWaiting()).toEqual([])
  // The unit of the sales order was changed to pallets.
  vi.mocked(getWaiting).mockImplementation(() =>
    reply([{ ...waiting, purchaseCount: 9, unit: '托盘', xiaoshoubeishu: 12 }]),
  )
  // The quantity is still 1, but the unit belongs to the compared text, so the line is reported.
  expect(await draft.renewWaiting()).toHaveLength(1)
  expect(draft.lines.rows[0]).toMatchObject({ waitPurchaseCount: 1, xiaoshouunit: '托盘', xiaoshoubeishu: 12 })

  // A stored order: only if it is still a draft, the quantities are checked.
  const line = { ...waiting, id: 7, waitPurchaseCount: 6 }
  // Renewing overwrites `waitPurchaseCount`, so each order gets a fresh copy of the line that
  // starts at 6 again.
  const keep = (approveState: number) =>
    draft.put({
      purchase: { id: 1, approveState },
      productlist: [{ ...line }],
      costlist: [],
    } as unknown as PurchaseDetail)
  keep(1)
  expect(await draft.renewWaiting()).toEqual([])
  keep(0)
  expect(await draft.renewWaiting()).toHaveLength(1)
  // A refused change doesn't undo the purchase if the order was approved before.
  const decided = (...states: number[]) => reply(states.map((approvestatus) => ({ approvestatus })))
  vi.mocked(getApprovalsOf).mockImplementation(() => decided(3, 2))
  // One approval among the decisions is enough for the stored line to be left out. With the
  // refusal alone, below, it is checked and falls from 6 to 1.
  keep(3)
  expect(await draft.renewWaiting()).toEqual([])
  vi.mocked(getApprovalsOf).mockImplementation(() => decided(3))
  expect(await draft.renewWaiting()).toHaveLength(1)
})
