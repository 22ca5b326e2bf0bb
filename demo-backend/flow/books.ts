import { isApproved, isOrder } from '../../src/foundation/util/stateCodes'
import { refuse } from '../actions'
import { offerCosts, offerProducts, offers, waybills, type StoredOffer } from './records'

/** Whether a quotation, PI or order counts: from its approval on, until a later change of it is refused. */
export const isInForce = (offer: StoredOffer) => !!offer.check_date || !!offer.approved || isApproved(offer)

/** Whether a customer buys something with this offer. Free samples aren't a deal; a mould that he pays for is. */
export const isDeal = (offer: StoredOffer) =>
  isOrder(offer) &&
  isInForce(offer) &&
  (offerProducts.by('offer_id', offer.id).some(({ price }) => price > 0) ||
    offerCosts.by('offer_id', offer.id).some(({ salemoney }) => salemoney > 0))

/** Refuses a change to an order or shipment whose books finance has closed. */
export function checkBooksOpen({ offer_id = 0, waybillid = 0 }) {
  const [order, waybill] = [offers.get(offer_id), waybills.get(waybillid)]
  const closed = (order?.check_date && order.offer_number) || (waybill?.accountDate && waybill.waybillCode)
  if (closed) refuse('{}已经核算，请先清空其核算数据', closed)
}

/** These fields of all rows as one text, to see whether a value has changed. The rows' order doesn't matter. */
export const valuesOf = <T extends object>(rows: readonly T[], ...fields: (keyof T)[]) =>
  rows
    .map((row) => JSON.stringify(fields.map((field) => row[field] ?? 0)))
    .sort()
    .join()
