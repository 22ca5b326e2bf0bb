import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { StockBatchRow } from '@/products'
import type { PurchaseLineRow } from '@/purchasing'
import { leftToCome } from '../bought'
import type { DispatchLineRow, ReturnQuery, ReturnRow, WaybillLineRow } from '../shipping.types'
import { proposeBatches, proposePurchases, type sentLine } from './binding'

/** A shipment line that isn't fully dispatched. */
export interface WaitingGoods extends Pick<
  WaybillLineRow,
  | 'offerProductid'
  | 'product_id'
  | 'offer_number'
  | 'productCname'
  | 'materialCode'
  | 'productType'
  | 'specification'
  | 'attribute'
  | 'unitCname'
  | 'unitEname'
  | 'beishu'
  | 'count'
  | 'dispatchCount'
> {
  waybillProductid: number
  waybillCode: string
  /** The quantity that purchase orders have available, in the line's unit. */
  keyongcaigou: number
  /** In stock, in standard units. */
  batchCount: number
  /** The planned day of loading. */
  deliveryDate: string
  waybillCreateTime: number
  waybillProductRemark: string
}

export interface WaitingQuery {
  waybillid?: number
  waybillCode?: string
  offerCode?: string
  keyword?: string
}

export const getWaitingGoods = (query: WaitingQuery) =>
  $http.askList<WaitingGoods>('dispatch/getWaitDispatchProduct', query)

/** Batches of the product, with a proposed quantity from each. */
export async function readBatches(line: WaitingGoods) {
  const { product_id: productid, waybillProductid } = line
  const reply = await $http.askList<StockBatchRow>('ware/getWaybillMatchStock', { productid, waybillProductid })
  return { ...reply, data: reply.data && proposeBatches(line, reply.data) }
}
/** Purchase lines for the order line, with a proposed quantity from each. */
export async function readPurchases(line: WaitingGoods) {
  const path = `dispatch/dispatchablePurchaseProduct?offerProductid=${line.offerProductid}`
  const reply = await $http.getList<PurchaseLineRow & { deliveryNoticeDate: string }>(path)
  const bought = reply.data?.map((one) => ({
    ...one,
    shengyushuliang: leftToCome(one),
    deliverynoticeDate: one.deliveryNoticeDate,
  }))
  return { ...reply, data: bought && proposePurchases(line, bought) }
}

export interface DispatchForm {
  dispatchCode?: string
  deliveryDate?: string | null
  deliveryAddress?: string
  remark?: string
}
/** Whether a line can be dispatched, and the reason if not. */
export interface DispatchResult {
  success: boolean
  remark: string
}
/** Stores a dispatch note, unless one of its lines can't be dispatched. The answer has a result for each line. */
export const addDispatch = (form: DispatchForm, list: ReturnType<typeof sentLine>[]) =>
  $http.post<DispatchResult[]>('dispatch/addDispatch', { form, list })

// ---- Dispatched and returned goods
export const changeNote = (id: number, form: DispatchForm) => $http.post('dispatch/editDispatchInfo', { id, ...form })
export const deleteLine = (id: number) => $http.do(`Dispatch/delDispatchProduct?id=${id}`)

export interface ReturnForm {
  /** Left empty, the service gives the number. */
  code: string
  createTime: string
  remark: string
}
export interface ReturnDraft extends Pick<
  DispatchLineRow,
  | 'dispatchProductid'
  | 'productCname'
  | 'materialCode'
  | 'productType'
  | 'specification'
  | 'waybillCode'
  | 'unitCname'
  | 'unitEname'
> {
  count: Numeric
  reason: string
}
/** Stores a return of dispatched goods. */
export const addReturn = (data: ReturnForm, productlist: ReturnDraft[]) =>
  $http.post('ReturnGoods/add', { data, productlist })
export const getReturnedLines = (query: ReturnQuery) =>
  $http.ask<Page<ReturnRow>>('returngoods/getReturnGoodsProductList', query)
