// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { EditorLine } from './newLine'
import { earlierPrice, lineFault, sentLines } from './offerLine'

// Each row changes a deal in USD at rate 7 with beishu 1 on both sides. Into EUR at 7.7, 10 × 7 /
// 7.7 gives 9.0909. Within one currency the rates don't count: 10 × 12 / 1 = 120 and 10 × 1 / 3 =
// 3.3333. If the unit is the same too, 0.00355 comes back unrounded.
test.each<[string, EditorLine, { currencyEname: string; exchange_rate: number }, number | undefined]>([
  ['into another currency', { lastDealPrice: 10 }, { currencyEname: 'EUR', exchange_rate: 7.7 }, 9.0909],
  ['for another unit', { lastDealPrice: 10, beishu: 12 }, { currencyEname: 'USD', exchange_rate: 7.15 }, 120],
  ['from another unit', { lastDealPrice: 10, lastDealBeishu: 3 }, { currencyEname: 'USD', exchange_rate: 7 }, 3.3333],
  ['of a resistor', { lastDealPrice: 0.00355 }, { currencyEname: 'USD', exchange_rate: 7 }, 0.00355],
  ['without a rate', { lastDealPrice: 10 }, { currencyEname: 'EUR', exchange_rate: 0 }, undefined],
])('the last price %s', (_case, line, offer, price) => {
  const deal = { lastDealCurrency: 'USD', lastDealExchange: 7, lastDealBeishu: 1, beishu: 1, ...line }
  expect(earlierPrice(deal, offer)).toBe(price)
})

test('purchase prices are sent in the base currency, and converted only once; hidden ones are not sent', () => {
  const rates = { base: 'CNY', rates: { CNY: 1, USD: 7.1234567 } }
  const dollars = { purchase: 10, purchaseCurrency: 'USD', purchaseVisible: true }
  const [sent, hidden, unknown, emptied] = sentLines(
    [
      dollars,
      { ...dollars, purchaseVisible: false },
      { ...dollars, purchaseCurrency: 'XAU' },
      { ...dollars, purchase: null },
    ],
    rates,
  )
  expect(sent).toMatchObject({ sort: 0, purchase: 71.2346, purchaseCurrency: 'CNY' })
  // The sent line already names the base currency, so 71.2346 isn't multiplied by the dollar rate
  // again.
  expect(sentLines([sent], rates)[0].purchase).toBe(71.2346)
  expect(hidden.purchase).toBeNull()
  // Without a rate, the price keeps its own currency, so the two still belong together.
  expect(unknown).toMatchObject({ purchase: 10, purchaseCurrency: 'XAU' })
  expect(emptied.purchase).toBe('')
})

// The faulty line comes second, hence index 1. Missing values are reported before wrong ones: with
// amount 0 and no price, the price is named.
test.each([
  [
    { amount: null, price: 1 },
    { line: 1, field: '数量', text: '请填写产品数量' },
  ],
  [
    { amount: 0, price: null },
    { line: 1, field: '单价', text: '请填写产品价格' },
  ],
  [
    { amount: 0, price: 1 },
    { line: 1, field: '数量', text: '数量必须大于0' },
  ],
  [
    { amount: 1, price: -1 },
    { line: 1, field: '单价', text: '单价不能为负数' },
  ],
  [{ amount: 0.5, price: 0 }, undefined],
])('the fault of a line with %o is %o', (line, fault) => {
  expect(lineFault([{ amount: 1, price: 1 }, line])).toEqual(fault)
})
