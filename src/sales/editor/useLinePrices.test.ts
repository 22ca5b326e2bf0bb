// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { getRecommendedPrice, getRecommendedPrices, type EarlierSale, type OfferStart } from './editor.api'
import { useOffer } from './useOffer'

vi.mock('./editor.api')
vi.mock('@/products', () => ({ getProducts: vi.fn() }))

const [metre, kilogram, roll] = [
  { cname: '米', ename: 'm', beishu: 1 },
  { cname: '千克', ename: 'kg', beishu: 5.67 },
  { cname: '卷', ename: 'roll', beishu: 50 },
]
/** A metre costs EUR 1.50 to 1.67. */
const rangeFor = (beishu = 1) => ({ price_low: 1.5 * beishu, price_high: Math.round(167 * beishu) / 100 })
let draft: ReturnType<typeof useOffer>
beforeEach(() => {
  // The index of each line is sent back, because askPrices finds the line's key by it.
  vi.mocked(getRecommendedPrices).mockImplementation(({ productlist }) =>
    Promise.resolve({
      kind: 'data',
      ok: true,
      data: productlist.map(({ index, beishu }) => ({ index, ...rangeFor(beishu) })),
    }),
  )
  vi.mocked(getRecommendedPrice).mockImplementation(({ beishu }) =>
    Promise.resolve({ kind: 'data', ok: true, data: rangeFor(beishu) }),
  )
  draft = useOffer(1)
  const currencylist = [
    { ename: 'USD', exchangeRate: 7.1, balance: 0 },
    { ename: 'EUR', exchangeRate: 7.8, balance: 0 },
  ]
  draft.start.value = { currencylist } as OfferStart
  // Without a rate, takeEarlier would only show a warning and leave the price as it is.
  Object.assign(draft.offer.value, { currencyEname: 'EUR', exchange_rate: 7.8 })
  const unit = { unitCname: '米', unitEname: 'm', beishu: 1, unitlist: [metre, kilogram, roll] }
  // Both lines have the same product, amount and unit, so one range serves both.
  draft.lines.rows = [1, 2].map((id) => ({ id, product_id: 3, amount: 100, ...unit }) as never)
})

test('recommended prices follow the unit, typed ones stay', async () => {
  const { prices, lines } = draft
  await prices.askPrices()
  prices.takeRecommended('price_high')
  await flushPromises()
  // The source of the recommended price was kept under the price 1.67. With 1.8 the line no longer
  // finds it, so a change of unit leaves the price alone.
  lines.rows[1].price = 1.8
  // The service may give stored lines new ids.
  lines.takeStored(lines.rows.map((line) => ({ ...line, id: line.id! + 10 })))
  for (const line of lines.rows) {
    // The second choice comes before the answer to the first one.
    prices.changeUnit(line, '卷')
    // The price is empty by now, so this call finds no source and only sets the unit. The request
    // for the roll is still open: when it ends, take() sees beishu 5.67 instead of 50 and asks
    // again.
    prices.changeUnit(line, '千克')
  }
  await flushPromises()
  // For the kilogram, 167 × 5.67 = 946.89 is rounded to 947, which gives 9.47.
  expect(lines.rows.map(({ price, unitEname }) => [price, unitEname])).toEqual([
    [9.47, 'kg'],
    [1.8, 'kg'],
  ])
})

test('a recommended price is only shown for the values that it was asked for', async () => {
  const { prices, lines, offer } = draft
  await prices.askPrices()
  const [line] = lines.rows
  expect(prices.recommended(line)).toBe('1.5-1.67')
  for (const [record, change] of [
    [line, { amount: 200 }],
    [line, { beishu: 50 }],
    [offer.value, { exchange_rate: 7.9 }],
    [offer.value, { currencyEname: 'USD' }],
    [offer.value, { market: '内销' }],
  ] as const) {
    const before = { ...record }
    Object.assign(record, change)
    expect(prices.recommended(line)).toBe('')
    Object.assign(record, before)
  }
  // An amount typed as text counts as the same number, so the range is still found.
  expect(prices.recommended({ ...line, amount: '100' })).toBe('1.5-1.67')
})

// USD 80 for a roll is 80 × 7.1 / 7.8 = EUR 72.8205, and 1.4564 for a metre. Back on the roll, the
// price is worked out from the deal again; 1.4564 × 50 would give 72.82. The last two rows expect
// no price, before and after the change of unit.
test.each<[string, Partial<EarlierSale>, price?: number, perRoll?: number]>([
  ['of the same unit and currency', { price: 1.23456, currency: 'EUR', unitCname: '米' }, 1.23456, 61.728],
  ['for a roll, in dollars', { price: 80, currency: 'USD', unitCname: '卷' }, 1.4564, 72.8205],
  ['for a unit that the product no longer has', { price: 80, currency: 'EUR', unitCname: '箱' }],
  ['in a currency that is no longer used', { price: 80, currency: 'ITL', unitCname: '米' }],
])('an earlier price %s', async (_case, sale, ...prices) => {
  const [line] = draft.lines.rows
  draft.prices.takeEarlier(line, sale as EarlierSale)
  await flushPromises()
  const perMetre = line.price
  draft.prices.changeUnit(line, '卷')
  await flushPromises()
  expect([perMetre, line.price]).toEqual([prices[0], prices[1]])
})
