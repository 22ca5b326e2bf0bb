/*
 * Checks how linesOf matches the lists to an order line and converts their quantities, and how
 * shownShare turns a width into a percentage.
 */
import { expect, test } from 'vitest'
import { linesOf, shownShare } from './progress'
import type { OrderProgress } from './progress.api'

// Each purchase is [count, beishu]. First case: 5 × 12 + 30 × 1 = 90 pieces. Second: 24 pieces /
// 12 = 2 boxes bought, and 240 / 12 = 20 sent.
test.each([
  ['pieces that were bought in boxes', 1, [[5, 12], [30, 1]], 0, 90, 0], // prettier-ignore
  ['boxes that were bought in pieces', 12, [[24, 1]], 240, 2, 20],
])('quantities count in the unit that was sold: %s', (_case, beishu, purchases, pieces, bought, sent) => {
  const of = { offerProductid: 1 }
  // The purchase with offerProductid 2 belongs to another line, so its 7 must not enter the sum.
  const [line] = linesOf({
    offer: { currencyEname: 'USD' },
    productlist: [{ id: 1, amount: 100, beishu }],
    purchaselist: [...purchases.map(([count, beishu]) => ({ ...of, count, beishu })), { offerProductid: 2, count: 7 }],
    waybilllist: [{ ...of, id: 5, count: 40 }],
    // The second dispatch belongs to no shipment of this line, but still counts as sent.
    dispatchlist: [{ ...of, waybillProductid: 5, dispatchProductCount: pieces }, { ...of, waybillProductid: 6, dispatchProductCount: 0 }], // prettier-ignore
  } as unknown as OrderProgress)
  expect(line.sums).toEqual([100, bought, 40, sent])
  expect(line.planned[0].sent).toHaveLength(1)
  expect(line.sent).toHaveLength(2)
})

// 1250 pixels have room for 12 whole lines, and 12 of 30 is 40 %. With fewer lines than fit, the
// share exceeds 100.
test.each([
  [1000, 25, 40],
  [1000, 8, 125],
  [1250, 30, 40],
])('a chart %i pixels wide over %i lines begins with %i %%', (width, lines, share) => {
  expect(shownShare(width, lines)).toBe(share)
})
