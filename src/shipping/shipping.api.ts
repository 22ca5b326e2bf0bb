import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { DispatchLineRow, DispatchQuery, WaybillNote, WaybillQuery, WaybillRow } from './shipping.types'

export const getWaybills = (query: WaybillQuery) => $http.post<Page<WaybillRow>>('waybill/getWaybillList', query)

/** `hasfile`: only those with a file. */
export const getWaybillNotes = (id: number, filter?: { hasfile?: 1 }) =>
  $http.post<WaybillNote[]>('waybill/getCommentList', { id, ...filter })

export const getDispatchedLines = (query: DispatchQuery) =>
  $http.post<Page<DispatchLineRow>>('dispatch/getDispatchProductList', query)
