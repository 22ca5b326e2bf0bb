import { $http } from '@/foundation'
import type { ScheduleItem } from '../workbench.types'

export type StoredItem = ScheduleItem & { id: number }

/** The entries between `start` and `end`; `end` itself is not included. */
export const getScheduleItems = (start: string, end: string) =>
  $http.askList<StoredItem>('schedule/getMonthEvent', { start, end })
export const saveScheduleItem = (item: Partial<ScheduleItem> & { daterange: [string, string] }) =>
  $http.post<StoredItem>('schedule/add3', item)
export const deleteScheduleItem = (id: number) => $http.do(`schedule/del?id=${id}`)
