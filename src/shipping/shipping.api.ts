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

/** A page of the shipments that the user may see. */
export const getWaybills = (query: WaybillQuery) => $http.ask<Page<WaybillRow>>('waybill/getWaybillList', query)

/** A shipment with its lines. */
export const getWaybillDetail = (id: number) => $http.get<WaybillDetail>(`waybill/getDetailbyid?id=${id}`)

/** `hasfile`: only notes with a file. */
export const getWaybillNotes = (id: number, filter?: { hasfile?: 1 }) =>
  $http.askList<WaybillNote>('waybill/getCommentList', { id, ...filter })

/** A page of the lines of dispatch notes: goods that have left for a shipment. */
export async function getDispatchedLines(query: DispatchQuery) {
  const reply = await $http.ask<Page<DispatchLineRow>>('dispatch/getDispatchProductList', query)
  for (const line of reply.data?.list ?? []) line.id = line.dispatchProductid
  return reply
}

/** Batches of a product with available stock. */
export const getUsableBatches = (productid: number) =>
  $http.ask<Page<StockBatchRow>>('product/getProStock', { productid, haveUsableSurplus: 1 })
