import dayjs from 'dayjs'
import { formatDate, progressStates } from '@/foundation/util'
import type { WaybillRow } from './shipping.types'

export const accountStates = [
  { label: '未核算', value: 'not calculate' },
  { label: '已核算', value: 'calculated' },
] as const

/** The dispatch state of a shipment line. */
export const lineDispatchState = (state: number) => ['未发', '部分', '全部##state'][state] ?? ''
export const lineStateKind = (state: number) => ['', 'warning', 'success'][state]

type Receivable = Pick<WaybillRow, 'payday' | 'needReceiveDate' | 'receiveState'>

/** The day on which the payment is due; empty without a payment term. */
export const receivableDate = ({ payday, needReceiveDate }: Receivable) =>
  (payday ?? '') === '' ? '' : formatDate(needReceiveDate)

/** Whether an unpaid shipment is due within a week, or overdue. */
export function isDue(waybill: Receivable) {
  const date = receivableDate(waybill)
  return !!date && waybill.receiveState !== progressStates.all && dayjs().isAfter(dayjs(date).subtract(7, 'day'))
}
