import { refuse } from '../actions'
import { offers, waybills, type StoredOffer } from './records'

/** Whether a quotation, PI or order counts: from its approval on, until one is refused. */
export const runs = ({ check_date, approve_state, approved }: StoredOffer) =>
  !!check_date || !!approved || [4, 5].includes(approve_state)

/** Finance has counted what closed books say: nothing that they rest on changes until it opens them. */
export function checkOpen({ offer_id = 0, waybillid = 0 }) {
  if (offers.get(offer_id)?.check_date) refuse('此订单已经核算，重新核算请先清空核算数据')
  if (waybills.get(waybillid)?.accountDate) refuse('此出运单已经核算，重新核算请先清空核算数据')
}

/** Fields of records, whatever their order, to see whether something that books rest on has changed. */
export const valuesOf = <T extends object>(rows: readonly T[], ...fields: (keyof T)[]) =>
  rows
    .map((row) => JSON.stringify(fields.map((field) => row[field] ?? 0)))
    .sort()
    .join()
