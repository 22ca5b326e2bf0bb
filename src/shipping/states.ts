import dayjs from 'dayjs'
import { formatDate, progressStates } from '@/foundation/util'
import type { WaybillRow } from './shipping.types'

export const accountStates = [
  { label: '未核算', value: 'not calculate' },
  { label: '已核算', value: 'calculated' },
] as const

/** How much of a shipment line has left. */
export const lineDispatchState = (state: number) => ['未发', '部分', '全部##state'][state] ?? ''
export const lineStateKind = (state: number) => ['', 'warning', 'success'][state]

type Receivable = Pick<WaybillRow, 'payday' | 'needReceiveDate' | 'receiveState'>

/** When the money should be there; without days of credit it never falls due. */
export const receivableDate = ({ payday, needReceiveDate }: Receivable) =>
  (payday ?? '') === '' ? '' : formatDate(needReceiveDate)

/** From a week before the money should be there until it is. */
export function isDue(waybill: Receivable) {
  const date = receivableDate(waybill)
  return !!date && waybill.receiveState !== progressStates.all && dayjs().isAfter(dayjs(date).subtract(7, 'day'))
}
