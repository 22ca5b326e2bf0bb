/*
 * Checks that a payment request's total is split among its items as each row states, and that two
 * ways of rounding a product agree. A row gives the total and its items with the money due and the
 * part expected. In the row of three equal items, 100 over 300 gives 33.33, 33.34 and 33.33, as
 * each fraction of a cent moves on to the next item.
 */
import { expect, test } from 'vitest'
import type { PaymentTargetType } from '../../src/finance/finance.types'
import { numMul } from '../../src/foundation/util/decimals'
import { cents } from './amounts'
import { splitTotal } from './cash'

// prettier-ignore
test.each<[string, total: number, items: [PaymentTargetType, money: number, asked: number][]]>([
  ['the proposed total holds the goods alone', 1584, [['采购单', 1584, 1584], ['采购其他费用', 350, 0]]],
  ['further costs get what the goods leave', 1684, [['采购单', 1584, 1584], ['采购其他费用', 350, 100]]],
  ['nothing is left for further costs', 1000, [['采购单', 1584, 1000], ['采购其他费用', 350, 0]]],
  ['a surplus is for the goods', 5000, [['采购单', 1584, 4650], ['采购其他费用', 350, 350]]],
  ['nothing was due yet', 5200, [['采购单', 0, 2600], ['采购单', 0, 2600]]],
  ['a surplus is shared in proportion to the amounts', 4500, [['采购单', 200, 3000], ['采购单', 100, 1500], ['采购单', 0, 0]]],
  ['a surplus beside a credit note', 200, [['订单', 1000, 1100], ['订单', -900, -900]]],
  ['a surplus over further costs alone', 500, [['采购其他费用', 350, 350]]],
  ['a credit note is taken off', 800, [['采购单', 1000, 1000], ['采购其他费用', -200, -200]]],
  ['a credit note is left for later', 1000, [['采购单', 1000, 1000], ['采购其他费用', -200, 0]]],
  ['shared to the cent', 100, [['采购单', 100, 33.33], ['采购单', 100, 33.34], ['采购单', 100, 33.33]]],
  ['orders and shipments name the same costs', 300, [['订单', 500, 300], ['出运单', 200, 120], ['出运单', 300, 180]]],
  ['a surplus over orders and shipments', 600, [['订单', 500, 600], ['出运单', 500, 600], ['采购其他费用', 0, 0]]],
  ['further costs beside an order', 500, [['订单', 500, 500], ['出运单', 400, 400], ['采购其他费用', 50, 0]]],
  ['money that comes back', -300, [['订单', 300, 0], ['出运单', -500, -300]]],
  ['two purchases settle each other', 0, [['采购单', 100, 100], ['采购单', -100, -100]]],
])('%s', (_case, total, items) => {
  // The result comes back kind by kind, so a row must list items of one kind together, or amounts
  // would be compared with those of other items.
  const sent = items.map(([targetType, money]) => ({ targetType, money }))
  expect(splitTotal(total, sent).map(({ money }) => money)).toEqual(items.map(([, , asked]) => asked))
})

// Several of these products end in half a cent, such as 0.335 × 3 = 1.005 or 2.675, which binary
// numbers can't hold exactly and simple rounding may take down.
test('amounts are rounded to the same cent by client and service', () => {
  for (const [price, count] of [
    [0.025, 3],
    [0.335, 3],
    [1.15, 33.5],
    [2.675, 1],
    [0.0315, 1000],
  ])
    // prettier-ignore
    expect(cents(price * count)).toBe(numMul([price, count], 2))
})
