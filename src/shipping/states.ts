import dayjs from 'dayjs'
import type { WaybillFigures } from './shipping.types'

export const accountStates = [
  { label: '未核算', value: 'not calculate' },
  { label: '已核算', value: 'calculated' },
] as const

/** How much of a shipment line has left. */
export const lineDispatchState = (state: number) => ['未发', '部分', '全部##state'][state] ?? ''
export const lineStateKind = (state: number) => ['', 'warning', 'success'][state]

/** From a week before the money should be there until it is. */
export const isDue = ({ needReceiveDate, receiveState }: Pick<WaybillFigures, 'needReceiveDate' | 'receiveState'>) =>
  !!needReceiveDate && receiveState !== 2 && dayjs().isAfter(dayjs(needReceiveDate).subtract(7, 'day'))
