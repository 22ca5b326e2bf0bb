import { isApproved } from '../../src/foundation/util/stateCodes'
import { refuse } from '../actions'
import { offers, waybills, type StoredOffer } from './records'

/** Whether a quotation, PI or order counts: from its approval on, until one is refused. */
export const isInForce = (offer: StoredOffer) => !!offer.check_date || !!offer.approved || isApproved(offer)

/** Finance has counted what closed books say: nothing that they rest on changes until it opens them. */
export function checkBooksOpen({ offer_id = 0, waybillid = 0 }) {
  const [order, waybill] = [offers.get(offer_id), waybills.get(waybillid)]
  const closed = (order?.check_date && order.offer_number) || (waybill?.accountDate && waybill.waybillCode)
  if (closed) refuse('{}已经核算，请先清空其核算数据', closed)
}

/** Fields of records, whatever their order, to see whether something that books rest on has changed. */
export const valuesOf = <T extends object>(rows: readonly T[], ...fields: (keyof T)[]) =>
  rows
    .map((row) => JSON.stringify(fields.map((field) => row[field] ?? 0)))
    .sort()
    .join()
