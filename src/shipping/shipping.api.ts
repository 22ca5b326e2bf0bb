import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { StockBatchRow } from '@/products'
import type {
  DispatchLineRow,
  DispatchQuery,
  WaybillDetail,
  WaybillNote,
  WaybillQuery,
  WaybillRow,
} from './shipping.types'

export const getWaybills = (query: WaybillQuery) => $http.ask<Page<WaybillRow>>('waybill/getWaybillList', query)

export const getWaybillDetail = (id: number) => $http.get<WaybillDetail>(`waybill/getDetailbyid?id=${id}`)

/** `hasfile`: only notes with a file. */
export const getWaybillNotes = (id: number, filter?: { hasfile?: 1 }) =>
  $http.askList<WaybillNote>('waybill/getCommentList', { id, ...filter })

export async function getDispatchedLines(query: DispatchQuery) {
  const reply = await $http.ask<Page<DispatchLineRow>>('dispatch/getDispatchProductList', query)
  for (const line of reply.data?.list ?? []) line.id = line.dispatchProductid
  return reply
}

/** Batches of a product with available stock. */
export const getUsableBatches = (productid: number) =>
  $http.ask<Page<StockBatchRow>>('product/getProStock', { productid, haveUsableSurplus: 1 })
