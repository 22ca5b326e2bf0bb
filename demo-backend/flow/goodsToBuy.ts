import { fromStandardUnits, takeInOrder, toStandardUnits } from '../../src/foundation/util/decimals'
import { progressStates } from '../../src/foundation/util/stateCodes'
import { groupsOf } from '../lists'
import { remembered } from '../records'
import { piecesOf, roundFloat, sumOf } from './amounts'
import {
  boughtAmount,
  boughtAsParts,
  boughtComplete,
  deliveredOf,
  isBoughtLine,
  partsBought,
  partsListOf,
  sentOf,
  waybillLineFigures,
} from './boughtAndSent'
import {
  assemblyIn,
  assemblyOut,
  dispatchProducts,
  offerProducts,
  offers,
  purchaseProducts,
  stockMoves,
  warebatches,
  waybillProducts,
  type StoredBatch,
  type StoredDispatchLine,
  type StoredMove,
  type StoredOfferLine,
} from './records'

/** What still has to be bought for orders. All quantities but those of `leftToBuy` are in standard units. */

/** How much of an order line its customer gets: what has left with complete shipments or closed books, else what he ordered. */
function deliveredOrDue(line: StoredOfferLine): number {
  const shipped = waybillProducts.by('offerProductid', line.id)
  if (offers.get(line.offer_id)!.check_date) return sumOf(shipped, sentOf)
  const complete = shipped.filter((one) => waybillLineFigures(one).dispatchState === progressStates.all)
  return toStandardUnits(line.amount, line.beishu) + sumOf(complete, (one) => sentOf(one) - piecesOf(one))
}

/** How much of a product an order line needs, itself or as a part of its kits. */
function neededOf(product_id: number, line: StoredOfferLine): number {
  const part = partsListOf(line).find(({ child_product_id }) => child_product_id === product_id)
  return deliveredOrDue(line) * (line.product_id === product_id ? 1 : (part?.quantity ?? 0))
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
const totalOf = (taken: readonly { count: number }[]) => sumOf(taken, ({ count }) => count)

/** The order line for which goods came into stock: as they are, or as parts of these kits. */
function orderLineOf(move: StoredMove): StoredOfferLine | undefined {
  const boughtFor = ({ purchaseproductid }: StoredMove) =>
    offerProducts.get(purchaseProducts.get(purchaseproductid)?.offerProductid)
  if (move.type !== assemblyIn) return boughtFor(move)
  const kit = warebatches.get(move.warebatchid)!.productid
  return stockMoves
    .by('purchaseCode', move.purchaseCode)
    .filter(({ type }) => type === assemblyOut)
    .flatMap((part) => stockMoves.by('warebatchid', part.warebatchid).map(boughtFor))
    .find((line) => line?.product_id === kit)
}

/**
 * What order lines have taken from a batch beside the goods that were bought for them, and how much of this was bought for no
 * order.
 */
function takenFrom({ id }: StoredBatch) {
  const sent = dispatchProducts.by('warebatchid', id)
  const moves = groupsOf(stockMoves.by('warebatchid', id), (move) => orderLineOf(move)?.id)
  const stockedFor = (line?: number) => sumOf(moves.get(line) ?? [], ({ num }) => num)
  const orders = groupsOf(sent, ({ waybillProductid }) => waybillProducts.get(waybillProductid)!.offerProductid)
  const taken = [...orders].map(([line, goods]) => ({ line, count: Math.max(0, sentCount(goods) - stockedFor(line)) }))
  // The moves without an order include those of dispatched goods.
  const boughtForNone = Math.max(0, stockedFor(undefined) + sentCount(sent))
  return { taken, free: Math.min(boughtForNone, totalOf(taken)) }
}

/**
 * For each order line of a product, how much it has taken from stock, and how much of this is `free`: bought for no order, or
 * more than its order needs. The rest is missing for another order.
 */
const sentFromStock = remembered((product_id: number) => {
  const batches = warebatches.by('productid', product_id).map(takenFrom)
  const free = spareOf(product_id) + sumOf(batches, (batch) => batch.free)
  const allTaken = batches.flatMap((batch) => batch.taken)
  const lines = [...groupsOf(allTaken, ({ line }) => line)].map(([id, goods]) => {
    const line = offerProducts.get(id)!
    const taken = Math.max(0, totalOf(goods) - boughtAsParts(line))
    return { id, taken, unbought: Math.min(taken, toStandardUnits(line.amount - boughtAmount(line), line.beishu)) }
  })
  const unbought = lines.map((line) => line.unbought)
  const freeCounts = takeInOrder(free, unbought)
  return new Map(lines.map(({ id, taken }, at) => [id, { taken, free: freeCounts[at] }]))
})
const fromStock = ({ id, product_id }: StoredOfferLine) => sentFromStock(product_id).get(id) ?? { taken: 0, free: 0 }

/** How much of an order line still has to be bought, in its unit. */
export function leftToBuy(line: StoredOfferLine): number {
  const { taken, free } = fromStock(line)
  // Goods that needn't be bought come from stock: only those that another order needs are bought again.
  const needed = line.noPurchase ? fromStandardUnits(taken, line.beishu) : line.amount
  return Math.max(0, roundFloat(needed - boughtAmount(line, free)))
}

/** How much of each part still has to be bought for an order line. */
export function partsToBuy(line: StoredOfferLine): { product_id: number; remaining_num: number }[] {
  const kits = toStandardUnits(line.amount, line.beishu) - boughtComplete(line) - fromStock(line).free
  const bought = partsBought(line)
  return partsListOf(line).map(({ child_product_id, quantity }) => ({
    product_id: child_product_id,
    remaining_num: Math.max(0, roundFloat(quantity * kits - bought(child_product_id))),
  }))
}
