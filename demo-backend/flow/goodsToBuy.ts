import { takeInOrder, toStandardUnits } from '../../src/foundation/util/decimals'
import { groupsOf } from '../lists'
import { remembered } from '../records'
import { piecesOf, roundFloat, sumOf } from './amounts'
import {
  dispatchProducts,
  offerProducts,
  purchaseProducts,
  stockMoves,
  warebatches,
  waybillProducts,
  type StoredBatch,
  type StoredDispatchLine,
  type StoredOfferLine,
} from './records'
import {
  boughtAmount,
  boughtAsParts,
  boughtComplete,
  deliveredOf,
  isBoughtLine,
  partsBought,
  partsListOf,
} from './sums'

/** What still has to be bought for orders. All quantities but those of `leftToBuy` are in standard units. */

/** How much of a product an order line needs, itself or as a part of its kits. */
function neededOf(product_id: number, line: StoredOfferLine): number {
  const part = partsListOf(line).find(({ child_product_id }) => child_product_id === product_id)
  return toStandardUnits(line.amount, line.beishu) * (line.product_id === product_id ? 1 : (part?.quantity ?? 0))
}

/** How much of a product has come into stock for orders that need less than was bought for them. */
function spareOf(product_id: number): number {
  const bought = purchaseProducts.by('product_id', product_id).filter(isBoughtLine)
  return sumOf([...groupsOf(bought, ({ offerProductid }) => offerProductid)], ([id, lines]) => {
    const order = offerProducts.get(id)
    const spare = order ? sumOf(lines, piecesOf) - neededOf(product_id, order) : 0
    const stocked = sumOf(lines, (line) => deliveredOf(line).stocked)
    return Math.max(0, Math.min(spare, stocked))
  })
}

const sentCount = (sent: readonly StoredDispatchLine[]) => sumOf(sent, (line) => line.dispatchProductCount)

/**
 * What order lines have taken from a batch beside the goods that were bought for them, and how much of this was bought for no
 * order.
 */
function takenFrom({ id }: StoredBatch) {
  const sent = dispatchProducts.by('warebatchid', id)
  const moves = groupsOf(stockMoves.by('warebatchid', id), ({ purchaseproductid }) => {
    const bought = purchaseProducts.get(purchaseproductid)
    return offerProducts.get(bought?.offerProductid)?.id
  })
  const stockedFor = (line?: number) => sumOf(moves.get(line) ?? [], ({ num }) => num)
  const orders = groupsOf(sent, ({ waybillProductid }) => waybillProducts.get(waybillProductid)!.offerProductid)
  const taken = [...orders].map(([line, goods]) => ({ line, count: Math.max(0, sentCount(goods) - stockedFor(line)) }))
  // The moves without an order include those of dispatched goods.
  const boughtForNone = Math.max(0, stockedFor(undefined) + sentCount(sent))
  return {
    taken,
    free: Math.min(
      boughtForNone,
      sumOf(taken, ({ count }) => count),
    ),
  }
}

/**
 * For each order line of a product, how much has left from stock and needn't be bought: goods that were bought for no order, or
 * are more than their order needs. Whatever else it has taken is missing for another order.
 */
const sentFromStock = remembered((product_id: number): Map<number, number> => {
  const batches = warebatches.by('productid', product_id).map(takenFrom)
  const free = spareOf(product_id) + sumOf(batches, (batch) => batch.free)
  const taken = [...groupsOf(batches.flatMap((batch) => batch.taken), ({ line }) => line)] // prettier-ignore
  const unbought = taken.map(([id, goods]) => {
    const line = offerProducts.get(id)!
    const left = toStandardUnits(line.amount - boughtAmount(line), line.beishu)
    return Math.min(left, sumOf(goods, ({ count }) => count) - boughtAsParts(line))
  })
  const counts = takeInOrder(free, unbought)
  return new Map(taken.map(([id], at) => [id, counts[at]]))
})

/** How much of an order line still has to be bought, in its unit. */
export function leftToBuy(line: StoredOfferLine): number {
  const fromStock = sentFromStock(line.product_id).get(line.id)
  return Math.max(0, roundFloat(line.amount - boughtAmount(line, fromStock)))
}

/** How much of each part still has to be bought for an order line. */
export function partsToBuy(line: StoredOfferLine): { product_id: number; remaining_num: number }[] {
  const fromStock = sentFromStock(line.product_id).get(line.id) ?? 0
  const kits = toStandardUnits(line.amount, line.beishu) - boughtComplete(line) - fromStock
  const bought = partsBought(line)
  return partsListOf(line).map(({ child_product_id, quantity }) => ({
    product_id: child_product_id,
    remaining_num: Math.max(0, roundFloat(quantity * kits - bought(child_product_id))),
  }))
}
