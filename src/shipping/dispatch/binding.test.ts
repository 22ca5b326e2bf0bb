/*
 * Runs the matching of shipment lines with stock batches and purchase lines on partial, cast rows.
 * A proposal keeps one entry for each source, with undefined where nothing is taken. Binding drops
 * the empty entries and totals the rest in standard units, so the expected quantities are in the
 * source's unit and the expected totals are not.
 */
import { expect, test } from 'vitest'
import type { StockBatchRow } from '@/products'
import type { PurchaseLineRow } from '@/purchasing'
import {
  bindAllBatches,
  bindAllPurchases,
  bindBatches,
  bindPurchases,
  isTooMuch,
  proposeBatches,
  proposePurchases,
} from './binding'
import type { WaitingGoods } from './dispatch.api'

/** Still to be sent: so many units of two standard units each. */
const line = (units: number) => ({ count: units + 3, dispatchCount: 3, beishu: 2 }) as WaitingGoods
const batches = (...usable: number[]) => usable.map((usableNum) => ({ usableNum }) as StockBatchRow)
const bought = (...left: [shengyushuliang: number, beishu: number, allowDelivery?: boolean][]) =>
  left.map(
    ([shengyushuliang, beishu, allowDelivery = true]) =>
      ({ shengyushuliang, beishu, allowDelivery }) as PurchaseLineRow,
  )
const counts = (sources: { willbindcount?: unknown }[]) => sources.map(({ willbindcount }) => willbindcount)

// Five units are 10 standard units: the first batch gives 4, the empty one nothing, the third the
// remaining 6. Batches that hold too little give a partial binding of 7, and a line without need
// gives no binding at all.
test.each([
  [5, [4, 0, 9, 5], [4, undefined, 6, undefined], 10],
  [5, [4, 3], [4, 3], 7],
  [0, [4], [undefined], undefined],
])('%j units take of batches of %j', (need, usable, taken, bound) => {
  const proposal = proposeBatches(line(need), batches(...usable))
  expect(counts(proposal)).toEqual(taken)
  expect(bindBatches(proposal)?.count).toBe(bound)
})

// 1487.9 yards are 1360.53576 metres. Taking 1360.5 already counts as the same quantity, so the
// remaining 0.03576 is dropped; after 1360 metres the gap is real and 0.53576 comes from the next
// batch.
test('yards take whole metres: no centimetres come from the lot of another order', () => {
  const yards = { count: 1487.9, dispatchCount: 0, beishu: 0.9144 } as WaitingGoods
  expect(counts(proposeBatches(yards, batches(1360.5, 749.8)))).toEqual([1360.5, undefined])
  expect(counts(proposePurchases(yards, bought([1360.5, 1], [749.8, 1])))).toEqual([1360.5, undefined])
  expect(counts(proposeBatches(yards, batches(1360, 749.8)))).toEqual([1360, 0.53576])
})

test('two lines of one product share its batches from the top; what is held for the first is its own', () => {
  const stock = (...rows: [batch: string, usableNum: number, lockCount: number][]) =>
    rows.map(([batch, usableNum, lockCount]) => ({ batch, usableNum, lockCount, allNum: 10 }) as StockBatchRow)
  const shares = (...found: StockBatchRow[][]) =>
    bindAllBatches([line(3), line(3)], found).map((binding) => counts(binding!.sources))
  // Nothing of A is held here, since 4 - 10 + 6 is 0. The first line takes 4 of A and 2 of B,
  // which leaves the second line only B.
  const free = stock(['A', 4, 6], ['B', 10, 0])
  expect(shares(free, free)).toEqual([[4, 2], [6]])
  // The first line sees 10 usable in A because 6 are locked for it. Its 6 don't reduce the 4 that
  // the second line sees.
  expect(shares(stock(['A', 10, 6]), stock(['A', 4, 6]))).toEqual([[6], [4]])
})

// The need is 10 standard units. In the second case 2 sets of three cover 6, and the other 4 are 4
// / 3 sets; rounding that would make the total miss 10.
test.each<[string, number, Parameters<typeof bought>, unknown[], number | undefined]>([
  ['each in its own unit', 5, [[3, 2], [5, 2]], [3, 2], 10], // prettier-ignore
  ['the last one gets the unrounded rest', 5, [[2, 3], [5, 3]], [2, 4 / 3], 10], // prettier-ignore
  ['what waits for its check is left out', 5, [[9, 2, false], [9, 2]], [undefined, 5], 10], // prettier-ignore
  ['nothing is left', 5, [[0, 2]], [undefined], undefined],
])('purchases: %s', (_name, need, left, taken, bound) => {
  const proposal = proposePurchases(line(need), bought(...left))
  expect(counts(proposal)).toEqual(taken)
  expect(bindPurchases(proposal)?.count).toBe(bound)
})

// Multiplied out, 3.3333 boxes of 12 are 39.9996 pieces, yet neither line may lose a fraction.
// What the first line takes is recorded in pieces, so 20 remain for the second.
test('two lines that share the last 3.3333 boxes of a purchase get 20 pieces each', () => {
  const boxes = [{ purchaseCode: 'CG1', shengyushuliang: 3.3333, beishu: 12, allowDelivery: true } as PurchaseLineRow]
  expect(bindAllPurchases([line(10), line(10)], [boxes, boxes]).map((binding) => binding?.count)).toEqual([20, 20])
})

// 33.3333 sets of three multiply to 99.9999, but a binding of 100 pieces must not count as too
// much.
test.each([
  ['the rest and 240 more', 300, 2, 840, true],
  ['the rest', 300, 2, 600, false],
  ['a hundred pieces, which are 33.3333 sets of three', 33.3333, 3, 100, false],
])('%s: more than the line still has to send?', (_what, units, beishu, count, expected) => {
  const binding = { type: '库存' as const, count, sources: [] }
  expect(isTooMuch({ ...line(units), beishu, remark: '', binding })).toBe(expected)
})
