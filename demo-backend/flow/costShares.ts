import { covered } from '../../src/foundation/util/decimals'
import { isApproved, isOrder } from '../../src/foundation/util/stateCodes'
import { idList } from '../records'
import { roundFloat, sumOf } from './amounts'
import { amountOnShipments } from './boughtAndSent'
import {
  offerCosts,
  offerProducts,
  offers,
  waybillFees,
  waybillProducts,
  waybills,
  type StoredOffer,
  type StoredWaybill,
} from './records'

/**
 * Shipments take over the costs of their orders; a discount is a cost below 0. `waybillFees` has these shares. Whatever else a
 * shipment charges, a merchandiser has added himself.
 *
 * - A new shipment proposes the costs of the order that no other shipment has taken over.
 * - If the costs change later, the next shipment takes over the change. If too few goods are left for it, the newest shipment in
 *   open books takes it over, and the people of this shipment are told.
 * - All other shipments stay as their customers were billed.
 * - What a merchandiser types stays: an amount that the order gets later isn't charged twice, and what he leaves out doesn't come
 *   back by itself. Only a new shipment proposes it again.
 * - What a deleted shipment had taken over is open again.
 */

export const isApprovedOrder = (offer: StoredOffer) => isOrder(offer) && isApproved(offer)

const costsOf = (offer_id: number) => sumOf(offerCosts.by('offer_id', offer_id), ({ salemoney }) => salemoney)

/** What an order's costs are more than its shipments have taken over. The next shipment proposes it. */
export const openCosts = (offer_id: number) =>
  roundFloat(costsOf(offer_id) - sumOf(waybillFees.by('offer_id', offer_id), ({ fright }) => fright))

/** The open costs without those that a merchandiser has left out. */
function dueCosts(offer_id: number) {
  const open = openCosts(offer_id)
  return roundFloat(open - covered(offers.get(offer_id)!.leftOutCosts ?? 0, open))
}

/** Notes that shipments follow the order's present costs, and that the open ones were left out, except those that are due. */
export const noteLeftOut = (id: number, due = 0) =>
  offers.save({ id, leftOutCosts: roundFloat(openCosts(id) - due), formerCosts: costsOf(id) })

/**
 * Earlier versions didn't note what was left out. In their orders, all costs that no shipment has charged count as left out:
 * otherwise, the next change of the order or a shipment would charge them.
 */
export function keepFormerCharges() {
  for (const order of offers.filter((one) => isApprovedOrder(one) && one.formerCosts === undefined))
    noteLeftOut(order.id)
}

/** What a shipment charges beside its shares in the costs of orders. */
const ownCharge = ({ id, freight }: Pick<StoredWaybill, 'id' | 'freight'>) =>
  roundFloat(freight - sumOf(waybillFees.by('waybillid', id), ({ fright }) => fright))

/** Changes a shipment's share in the costs of an order. */
export function takeOverCosts(waybillid: number, offer_id: number, costs: number) {
  const { id, fright = 0 } = waybillFees.by('offer_id', offer_id).find((fee) => fee.waybillid === waybillid) ?? {}
  if (costs) waybillFees.save({ id, waybillid, offer_id, fright: roundFloat(fright + costs) })
}

/**
 * Divides what a merchandiser lets a stored shipment charge among its orders. Those with new lines add their open costs, as the
 * editor has proposed. If he charges less than all shares, the newest orders leave out a part of theirs; if he charges more, the
 * rest counts for open costs of the orders, and what exceeds these is his own charge.
 */
export function shareCosts(
  shipment: StoredWaybill,
  freight: number,
  lines: readonly { id?: number; offer_id: number }[],
) {
  const { id } = shipment
  const own = ownCharge(shipment)
  const orders = [...new Set(lines.map(({ offer_id }) => offer_id))]
  const isProposed = (order: number) => lines.some((line) => !line.id && line.offer_id === order)
  const former = waybillFees.by('waybillid', id).filter(({ offer_id }) => !orders.includes(offer_id))

  waybillFees.remove(former.map((fee) => fee.id))
  for (const order of orders.filter(isProposed)) takeOverCosts(id, order, openCosts(order))
  const shares = waybillFees.by('waybillid', id).map(({ offer_id, fright }) => ({ offer_id, fright: -fright }))
  const open = orders.map((offer_id) => ({ offer_id, fright: openCosts(offer_id) }))
  const rest = ownCharge({ id, freight })
  let change = roundFloat(rest - covered(own, rest))
  for (const { offer_id, fright } of [...shares.reverse(), ...open, ...former]) {
    const costs = covered(change, fright)
    takeOverCosts(id, offer_id, costs)
    change = roundFloat(change - costs)
    const { leftOutCosts = 0 } = offers.get(offer_id)!
    if (orders.includes(offer_id)) offers.save({ id: offer_id, leftOutCosts: roundFloat(leftOutCosts - costs) })
  }
}

/**
 * After an order's costs, goods or shipments have changed: costs that are due wait for the next shipment if the goods that are
 * left are worth them. Otherwise, the newest shipment in open books charges them. Returns the people of this shipment.
 */
export function chargeDueCosts(id: number): number[] {
  const shipments = [...new Set(waybillProducts.by('offer_id', id).map(({ waybillid }) => waybillid))]
    .sort((one, other) => other - one)
    .map((waybillid) => waybills.get(waybillid)!)
  // A merchandiser may have charged an amount before the salesperson entered it in the order.
  let change = roundFloat(costsOf(id) - (offers.get(id)!.formerCosts ?? 0))
  for (const shipment of shipments) {
    const costs = covered(covered(dueCosts(id), change), ownCharge(shipment))
    takeOverCosts(shipment.id, id, costs)
    change = roundFloat(change - costs)
  }
  const due = dueCosts(id)
  noteLeftOut(id, due)

  const goodsLeft = sumOf(
    offerProducts.by('offer_id', id),
    (line) => line.price * Math.max(0, line.amount - amountOnShipments(line)),
  )
  /** Whether a shipment's goods are worth the credit and what it gives already. */
  const isWorth = ({ id: waybillid, freight }: StoredWaybill) =>
    due > 0 ||
    sumOf(waybillProducts.by('waybillid', waybillid), ({ price, count }) => price * count) + Math.min(0, freight) >=
      -due
  const open = shipments.filter(({ accountDate }) => !accountDate)
  const shipment = open.find(isWorth) ?? open[0]
  if (!due || !shipment || goodsLeft >= Math.abs(due)) return []
  takeOverCosts(shipment.id, id, due)
  waybills.save({ id: shipment.id, freight: roundFloat(shipment.freight + due) })
  return [shipment.user_id, ...idList(shipment.mers)]
}
