// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { amountOf, signFault } from './bindings'
import type { InvoicedGoods } from './invoices.api'

/**
 * The two prices differ so that the amount reveals which was used: 6 × 12.5 = 75 or 6 × 9 = 54.
 */
const line = { type: '采购', rebatePrice: 12.5, price: 9 } as InvoicedGoods
test.each<[string, Partial<InvoicedGoods>, number | undefined]>([
  ['bought goods at their rebate price', { invoiceCount: 6 }, 75],
  ['goods from stock at their own', { invoiceCount: 6, type: '库存' }, 54],
  ['an emptied quantity', { invoiceCount: null }, undefined],
])('accounts for %s', (_case, fields, amount) => expect(amountOf({ ...line, ...fields })).toBe(amount))

// An amount of 0 follows the rule for positive invoices: it takes 5 and refuses -5. A quantity of
// 0 fits either sign.
test.each<[taxmoney: number, counts: number[], takes: boolean]>([
  [-300, [-5, 0], true],
  [-300, [-5, 5], false],
  [0, [5, 0], true],
  [0, [5, -5], false],
])('an invoice of %d takes lines of %j: %j', (taxmoney, counts, takes) => {
  // `signFault` gives false or an error text, so the negation means that the lines are taken.
  expect(!signFault(taxmoney, counts.map((dispatchProductCount) => ({ dispatchProductCount })))).toBe(takes) // prettier-ignore
})
