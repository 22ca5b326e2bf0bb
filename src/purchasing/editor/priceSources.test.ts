/*
 * Checks what `priceFrom` gives for each price source, above all at which step it rounds. A table
 * pairs a source, a line and an order's currency with the expected price; the helpers only build a
 * line's price fields. The last test follows an unrounded unit price through to the total.
 */
import { expect, test } from 'vitest'
import { formatMoney, utils } from '@/foundation/util'
import { priceFrom, type PriceSource } from './priceSources'

const last = (price: number | null, currency: string, rate: number, beishu: number) => ({
  lastPurchasePrice: price,
  lastPurchaseCurrency: currency,
  lastPurchaseExchangeRate: rate,
  lastPurchasebeishu: beishu,
})
const standard = (purchase: number | null, purchaseCurrency: string) => ({ purchase, purchaseCurrency })
const euro = { currency: 'EUR', exchangeRate: 7.8 }

// Prices are compared exactly, so they show where rounding happens: USD 10 × 7.1 / 7.8 becomes
// 9.1026 and only then × 2 = 18.2052; rounding last would give 18.2051.
test.each<[PriceSource, object, object, number | undefined]>([
  ['biaozhun', { ...standard(10, 'CNY'), beishu: 12 }, {}, 120],
  ['biaozhun', { ...standard(10, 'USD'), beishu: 1 }, euro, 9.1026],
  ['biaozhun', { ...standard(10, 'USD'), beishu: 2 }, euro, 18.2052],
  ['biaozhun', { ...standard(14.2523, 'CNY'), beishu: 0.001 }, {}, 0.0142523],
  ['biaozhun', { ...standard(0.0127, 'CNY'), beishu: 5000 }, { currency: 'USD', exchangeRate: 7.2 }, 8.82],
  ['biaozhun', standard(null, 'USD'), euro, undefined],
  ['gongyingshang', { ...standard(3, 'USD'), supplierPurchasePrice: 10, beishu: 2 }, euro, 18.2052],
  ['gongyingshang', standard(3, 'USD'), euro, undefined],
  ['shangci', { ...last(100, 'CNY', 1, 12), beishu: 1 }, {}, 8.3333],
  ['shangci', { ...last(10, 'USD', 7, 1), beishu: 2 }, {}, 140],
  ['shangci', { ...last(8.8, 'CNY', 1, 5000), beishu: 1 }, {}, 0.00176],
  ['shangci', { ...last(100 / 12, 'CNY', 1, 1 / 12), beishu: 1 / 12 }, {}, 100 / 12],
  ['shangci', { ...last(10, 'CNY', 1, 0), beishu: 1 }, {}, undefined],
  ['dingdan', { offerPurchasePrice: 5, beishu: 12 }, { currency: 'USD', exchangeRate: 7 }, 8.5716],
  ['dingdan', { offerPurchasePrice: 5, beishu: 12 }, { currency: 'USD', exchangeRate: null }, 60],
])('%s of %o in %o: %s', (source, line, order, price) => {
  // A case's order overrides these defaults, also with a rate of null, which then counts as 1.
  const base = { currency: 'CNY', exchangeRate: 1, base: 'CNY', rates: { CNY: 1, USD: 7.1, EUR: 7.8 } }
  expect(priceFrom(source, line, { ...base, ...order })).toBe(price)
})

test('2,400 pieces of CNY 100 a dozen cost 20,000.00', () => {
  const order = { currency: 'CNY', base: 'CNY', rates: {} }
  // In the same currency the price isn't rounded: 8.3333 × 2,400 would be 19,999.92.
  const price = priceFrom('biaozhun', { ...standard(100, 'CNY'), beishu: 1 / 12 }, order)
  expect(formatMoney(price)).toBe('8.3333')
  expect(formatMoney(utils.numMul([price, 2400]))).toBe('20,000.00')
})
