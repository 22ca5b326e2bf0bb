// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { OfferKind } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import { copyOffer, getContacts, getLastDeal, type OfferStart } from './editor.api'
import type { OfferDetail } from '../sales.types'
import { useOffer } from './useOffer'

// The mocked functions return undefined until a test gives them an answer, so a last deal that
// isn't mocked counts as none.
vi.mock('./editor.api')
vi.mock('@/products', () => ({ getProducts: vi.fn() }))
vi.mocked(getContacts).mockResolvedValue({ kind: 'data', ok: true, data: [] })

// Type 3 is an order, and a copy from a lower type is the next step. A next step takes the copied
// labels without 首单 and keeps offerCode2; an order copied from an order keeps the draft's label
// and starts without that number. The PI becomes the link of the order made from it (piid 7),
// while a copied order hands on its own link (piid 4).
test.each<[string, OfferKind, number, string, object]>([
  ['a quotation into a PI', 2, 1, '样品单', {}],
  ['a PI into an order', 3, 2, '样品单', { piid: 7, picode: 'PI-7', offerCode2: 'PO-1' }],
  ['an order into an order', 3, 3, '售后异常', { piid: 4, picode: 'PI-4', offerCode2: '' }],
])(
  'copies %s: it gets new ids and its customerFields exchange rate, labels and links',
  async (_case, type, from, label, link) => {
    const draft = useOffer(type)
    draft.start.value = { currencylist: [{ ename: 'USD', exchangeRate: 7.1, balance: 0.05 }] } as OfferStart
    draft.offer.value.label = '售后异常'
    const offer = {
      label: '首单,样品单',
      offer_number: 'PI-7',
      offerCode2: 'PO-1',
      currencyEname: 'USD',
      exchange_rate: 6,
      ...(from === 3 && { piid: 4, picode: 'PI-4' }),
    }
    const [productlist, costlist] = [[{ id: 1, amount: 5 }], [{ id: 2, salemoney: 30 }]]
    vi.mocked(copyOffer).mockResolvedValue({ kind: 'data', ok: true, data: { offer, productlist, costlist } })
    await draft.copy({ id: 7, type: from, offer_number: 'PI-7' })
    // The copied rate of 6 gives way to the listed one: 7.1 for an order, 7.1 + 0.05 = 7.15 for
    // the other types.
    expect(draft.offer.value).toMatchObject({
      type,
      label,
      offer_number: '',
      exchange_rate: type === 3 ? 7.1 : 7.15,
      ...link,
    })
    expect([draft.offer.value.id, draft.lines.rows[0].id, draft.costs.rows[0].id]).toEqual([
      undefined,
      undefined,
      undefined,
    ])
    expect(draft.lines.rows[0]).toMatchObject({ amount: 5 })
  },
)

test('copied fields that only concern one customer are emptied for another one, unless they were edited', async () => {
  const draft = useOffer(3)
  const customerFields = { destination_port: 'Da Nang', mark: 'NHA TRE', piid: 4, picode: 'PI-4' }
  const offer = { ...customerFields, company_id: 1, destination_country_id: 1 }
  vi.mocked(copyOffer).mockResolvedValue({ kind: 'data', ok: true, data: { offer, productlist: [], costlist: [] } })
  // Each call copies the offer anew, which puts customer 1 and country 1 back and replaces what
  // the call before has typed.
  const after = async (id: number, country_id: number, typed = {}, stored = false) => {
    await draft.copy({ id: 7, type: 3, offer_number: 'SO-7' })
    if (stored) draft.put({ offer: { ...draft.offer.value, id: 8 }, productlist: [], costlist: [] } as never)
    Object.assign(draft.offer.value, typed)
    await draft.chooseCompany({ id, name: 'Customer', country_id })
    return draft.offer.value
  }
  expect(await after(1, 1)).toMatchObject(customerFields)
  // The port stays because the new customer is in the same country; the mark and the link to the
  // PI go.
  expect(await after(2, 1)).toMatchObject({ destination_port: 'Da Nang', mark: '', piid: null, picode: '' })
  // In another country the port goes too, but the mark typed after copying stays.
  expect(await after(2, 2, { mark: 'HANEUL' })).toMatchObject({ destination_port: '', mark: 'HANEUL' })
  // Storing replaces the offer object. Its copied fields must still be known as such, or the next
  // customer would get the mark and PI of the first.
  expect(await after(2, 1, {}, true)).toMatchObject({ id: 8, mark: '', piid: null })
})

// An order takes the listed 7.1 without the balance of 0.05. Both null and 0 count as empty, and a
// typed rate isn't touched.
test.each([
  [null, 7.1],
  [0, 7.1],
  [6.5, 6.5],
])('a rate left as %j becomes %d', (typed, rate) => {
  const draft = useOffer(3)
  draft.start.value = { currencylist: [{ ename: 'USD', exchangeRate: 7.1, balance: 0.05 }] } as OfferStart
  Object.assign(draft.offer.value, { currencyEname: 'USD', exchange_rate: typed })
  draft.leaveRate()
  expect(draft.offer.value.exchange_rate).toBe(rate)
})

test('late answers with contacts and last deals of the previous customer are ignored', async () => {
  const draft = useOffer(1)
  // Collects one function per request, in the order of the calls, so that the test decides when
  // each is answered.
  const late: ((customer: string) => void)[] = []
  const reply = <T>(dataOf: (customer: string) => T) =>
    new Promise<{ kind: 'data'; ok: true; data: T }>((resolve) =>
      late.push((customer) => resolve({ kind: 'data', ok: true, data: dataOf(customer) })),
    )
  vi.mocked(getContacts).mockImplementation(() => reply((name) => [{ id: 1, name, phone: '', email: '' }]))
  vi.mocked(getLastDeal).mockImplementation(() =>
    reply((currencyEname) => ({ price: 1, gmt_create: '2026-01-05', currencyEname, exchange_rate: 1, beishu: 1 })),
  )
  // No customer is chosen yet, so adding products asks for no last deal and `late` stays empty.
  // The second product is refused, as its market isn't that of the offer.
  draft.addProduct({ id: 3, market: '出口' } as PickedProduct)
  draft.addProduct({ id: 4, market: '内销' } as PickedProduct)
  expect(draft.lines.rows).toHaveLength(1)
  for (const id of [1, 2]) void draft.chooseCompany({ id, name: 'Customer ' + id })
  // chooseCompany asks for the last deals of the lines first, then for the contacts, which gives
  // this order.
  const [firstDeal, firstContacts, secondDeal, secondContacts] = late
  // The answers for the first customer come last; if they were taken, they would overwrite the
  // second customer's.
  for (const answer of [secondDeal, secondContacts]) answer('second')
  for (const answer of [firstDeal, firstContacts]) answer('first')
  await flushPromises()
  expect(draft.offer.value.contactName).toBe('second')
  expect(draft.lines.rows[0].lastDealCurrency).toBe('second')

  // The new customer has no contact: the previous one is removed, typed fields stay.
  draft.offer.value.contactPhone = 'typed'
  vi.mocked(getContacts).mockResolvedValue({ kind: 'data', ok: true, data: [] })
  // The last deal asked for here is never answered. That doesn't block the test, because
  // chooseCompany only waits for the contacts.
  await draft.chooseCompany({ id: 3, name: 'Customer 3' })
  expect(draft.offer.value).toMatchObject({ contactName: '', contactPhone: 'typed' })

  // The contact of a stored draft is removed too, even if the customer's record no longer has this contact.
  const offer = { id: 7, company_id: 2, contactName: 'Ann', contactPhone: '555' }
  // put() fills in the stored contact as if it had been chosen, so the next customer clears it
  // although no contact in the list has this name.
  draft.put({ offer, productlist: [], costlist: [] } as unknown as OfferDetail)
  await draft.chooseCompany({ id: 3, name: 'Customer 3' })
  expect(draft.offer.value).toMatchObject({ contactName: '', contactPhone: '' })
})

test('a destination and quantities that are missing in a stored draft are shown as empty fields', () => {
  const draft = useOffer(1)
  const stored = { offer: { id: 7, destination_country_id: 0 }, productlist: [{ id: 1, amount: 0 }], costlist: [] }
  draft.put(stored as unknown as OfferDetail)
  expect(draft.offer.value.destination_country_id).toBeUndefined()
  expect(draft.lines.rows[0].amount).toBeUndefined()
})

test('new purchase prices are taken over before submitting, unless the user has edited the price', async () => {
  const draft = useOffer(1)
  const product = (id: number, purchase: number) =>
    ({ id, cname: `P${id}`, purchase, purchaseCurrency: 'CNY', purchaseVisible: true, market: '出口' }) as PickedProduct
  for (const id of [1, 2, 3]) draft.addProduct(product(id, 10))
  draft.lines.rows[1].purchase = 9
  // Product 1 rises from 10 to 12 and is listed. Product 2 rises as well, but its line holds the
  // edited 9. Product 3 costs the same as before.
  const list = [product(1, 12), product(2, 12), product(3, 10)]
  vi.mocked(getProducts).mockResolvedValue({ kind: 'data', ok: true, data: { list, total: 3 } })
  expect(await draft.renewCosts()).toEqual(['P1 CNY 12'])
  expect(draft.lines.rows.map(({ purchase }) => purchase)).toEqual([12, 9, 10])
  // The line already has the new price, so the same answer brings nothing to report.
  expect(await draft.renewCosts()).toEqual([])
})

test('changes in the copied offer are listed before submitting, once; sizes of a garment are told apart', async () => {
  const draft = useOffer(3)
  const store = (lines: string) => {
    const productlist = lines.split(', ').map((line) => {
      const [materialCode, amount, price] = line.split(' ')
      return { productCname: 'Shirt', materialCode, unitCname: 'PCS', amount: Number(amount), price: Number(price) }
    })
    const data = { offer: { currencyEname: 'USD' }, productlist, costlist: [] }
    // copy() and changesInOrigin() both read the offer through copyOffer, so this sets the copied
    // state first and the later ones afterwards.
    vi.mocked(copyOffer).mockResolvedValue({ kind: 'data', ok: true, data })
  }
  store('S 5 10, L 8 10')
  await draft.copy({ id: 1, type: 2, offer_number: 'PI1' })
  // Each row is compared with the one before it, not with the first. Swapped amounts show up
  // because S and L have separate names. Two lines of one size are joined by "+", and a size that
  // is gone shows "—". The last row only changes the order of the lines, which isn't a change.
  for (const [lines, ...changes] of [
    ['S 5 10, L 8 10'],
    ['S 8 10, L 5 10', '(S) 5 PCS × USD 10 → 8 PCS × USD 10', '(L) 8 PCS × USD 10 → 5 PCS × USD 10'],
    ['S 8 12, L 5 10', '(S) 8 PCS × USD 10 → 8 PCS × USD 12'],
    ['S 8 12, S 9 12', '(S) 8 PCS × USD 12 → 8 PCS × USD 12 + 9 PCS × USD 12', '(L) 5 PCS × USD 10 → —'],
    ['S 9 12, S 8 12'],
  ]) {
    store(lines)
    expect(await draft.changesInOrigin()).toEqual(changes.map((text) => `Shirt ${text}`))
    // Asking replaces the remembered figures by the current ones, so a second call finds no
    // difference.
    expect(await draft.changesInOrigin()).toEqual([])
  }
})
