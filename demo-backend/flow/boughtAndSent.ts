import { fromStandardUnits, toStandardUnits } from '../../src/foundation/util/decimals'
import { isPendingOrApproved } from '../../src/foundation/util/stateCodes'
import type { WaybillLineFigures } from '../../src/shipping/shipping.types'
import { doneOf, piecesOf, progress, roundFloat, sumOf } from './amounts'
import {
  bomLines,
  dispatchProducts,
  offerProducts,
  offers,
  products,
  purchaseProducts,
  purchases,
  stockLocks,
  stockMoves,
  waybillProducts,
  type StoredOfferLine,
  type StoredPurchaseLine,
  type StoredWaybillLine,
} from './records'

/** How much of an order, purchase or shipment line was bought, put on shipments and sent. */

// ---- Purchases

/**
 * Whether the goods of a purchase line count as bought, so that nobody buys them again. Those of drafts and refused
 * orders don't, unless the order was approved before: they may be on their way.
 */
export function isBoughtLine({ purchaseid }: StoredPurchaseLine) {
  const { approved, approveState = 0 } = purchases.get(purchaseid) ?? {}
  return approved || isPendingOrApproved(approveState)
}

/** How much of a purchase line has been dispatched, and how much taken into stock, in standard units. */
export const deliveredOf = ({ id }: StoredPurchaseLine) => ({
  dispatched: sumOf(dispatchProducts.by('purchaseproductid', id), (line) => line.dispatchProductCount),
  stocked: sumOf(stockMoves.by('purchaseproductid', id), ({ num }) => num),
})

// ---- Orders

/** The purchases of parts for an order line. */
export const boughtParts = (offerProductid: number) =>
  purchaseProducts.by('offerProductid', offerProductid).filter((line) => line.is_bom && isBoughtLine(line))

/**
 * The parts of an order line's product. If some were bought before the product's parts changed, the former ones count.
 */
export const partsListOf = ({ id, product_id, bill }: StoredOfferLine) =>
  (boughtParts(id).length && bill) || bomLines.by('product_id', product_id)

/** Creates a function that counts how much of a part was bought for an order line, in standard units. */
export const partsBought = (line: StoredOfferLine) => {
  const parts = boughtParts(line.id)
  return (product: number) => sumOf(parts, (part) => (part.product_id === product ? piecesOf(part) : 0))
}
/** How much of an order line's product was bought complete, not as single parts. */
export const boughtComplete = (line: StoredOfferLine) =>
  sumOf(purchaseProducts.by('offerProductid', line.id), (purchased) =>
    !purchased.is_bom && isBoughtLine(purchased) ? piecesOf(purchased) : 0,
  )

/** The complete kits that the parts make which were bought for an order line. */
export function boughtAsParts(line: StoredOfferLine): number {
  const bought = partsBought(line)
  const kits = partsListOf(line).map(({ child_product_id, quantity }) =>
    Math.floor(roundFloat(bought(child_product_id) / quantity)),
  )
  return kits.length ? Math.min(...kits) : 0
}
/** The amount bought for an order line, in standard units. */
const boughtFor = (line: StoredOfferLine) => boughtComplete(line) + boughtAsParts(line)

/** How much of an order line was bought, in its unit. `others`: pieces that needn't be bought. */
export function boughtAmount(line: StoredOfferLine, others = 0) {
  const units = purchaseProducts.by('offerProductid', line.id).filter(isBoughtLine)
  return doneOf(line.amount, line.beishu, boughtFor(line) + others, ...units.map(({ beishu }) => beishu))
}

/** The amount of an order line that is on shipments, in the line's present unit: shipments may have a former one. */
export function amountOnShipments({ id, amount, beishu }: StoredOfferLine) {
  const shipped = waybillProducts.by('offerProductid', id)
  const pieces = sumOf(shipped, piecesOf)
  return doneOf(amount, beishu, pieces, ...shipped.map((line) => line.beishu))
}

// ---- Shipments

/** How much of a shipment line has been dispatched, in standard units. */
export const sentOf = ({ id }: StoredWaybillLine) =>
  sumOf(dispatchProducts.by('waybillProductid', id), ({ dispatchProductCount }) => dispatchProductCount)

/** The sizes of the units in which dispatched goods were bought. */
export const boughtUnitsOf = (sent: readonly { purchaseproductid: number }[]) =>
  sent.map(({ purchaseproductid }) => purchaseProducts.get(purchaseproductid)?.beishu ?? 1)

export function waybillLineFigures(line: StoredWaybillLine): WaybillLineFigures {
  const { id, beishu, count, product_id, offerProductid, offer_id } = line
  const ordered = offerProducts.get(offerProductid)
  /** The order may count in another unit by now. */
  const inThisUnit = (quantity: number) => fromStandardUnits(toStandardUnits(quantity, ordered!.beishu), beishu)
  const units = boughtUnitsOf(dispatchProducts.by('waybillProductid', id))
  const dispatchCount = doneOf(count, beishu, sentOf(line), ...units)
  const missing = (100 * (count - dispatchCount)) / (count || 1)
  const enough = dispatchCount > 0 && missing < (products.get(product_id)?.allowShippingDeviation ?? 0)
  return {
    fenxiangzongjia: roundFloat(line.price * count),
    offer_number: offers.get(offer_id)?.offer_number ?? '',
    amount: ordered ? inThisUnit(ordered.amount) : 0,
    waybillCount: ordered ? inThisUnit(amountOnShipments(ordered)) : 0,
    dispatchCount,
    dispatchState: enough ? 2 : progress(dispatchCount, count),
    lockCount: lockedCount(stockLocks.by('waybillProductid', id)),
  }
}
export const lockedCount = (locks: readonly { type: string; count: number }[]) =>
  sumOf(locks, ({ type, count }) => (type === '锁定' ? count : -count))
