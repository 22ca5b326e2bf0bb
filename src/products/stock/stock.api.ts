/*
 * Sends the requests about stock batches: reading them with their movements and locks, and
 * changing them by taking goods out, renaming, pricing or returning goods to a purchase. A batch's
 * id links the calls, as the changes need the id that a listed row carries. Each function hands
 * the service's reply to its caller, and none reads the list again after a change.
 */
import { $http, queryText } from '@/foundation'
import { selectData, type Page, type PageQuery } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { StockBatchRow, StockMoveQuery, StockMoveRow } from '../products.types'

export interface BatchQuery extends PageQuery {
  keyword?: string
  /** "1": only batches that hold stock. */
  haveSurplus?: '1' | '0'
  /** 1: only batches with usable stock. */
  haveUsableSurplus?: number
  productid?: number
  wareid?: ''
  orgid?: number
}
export const getBatches = (query: BatchQuery) => $http.ask<Page<StockBatchRow>>('product/getProStock', query)
/** The batch as it is stored now; a list's row may be out of date. */
export const getBatch = ({ id, productid }: Pick<StockBatchRow, 'id' | 'productid'>) =>
  selectData(getBatches({ productid, index: 1, size: 9999 }), ({ list }) => list.find((batch) => batch.id === id))
/**
 * For the log of a single batch, the query carries its id as `warebatchid`.
 */
export const getMoves = (query: StockMoveQuery) => $http.ask<Page<StockMoveRow>>('ware/getProstockLog', query)

export interface StockOutLine {
  id: number
  num: Numeric
  remark: string
  shelfNum: string
}
/**
 * The service takes a list; this sends one line per call, so several lines are separate requests
 * that can fail separately.
 */
export const takeOut = (line: StockOutLine) => $http.post('ware/outProStock', { list: [line] })
/**
 * Name and description travel together, so a caller that changes one passes the other along as it
 * stands.
 */
export const renameBatch = (batch: Pick<StockBatchRow, 'id' | 'batch' | 'batchdesc'>) =>
  $http.post('ware/editbatch', batch)
export const priceBatch = (batch: { id: number; price: Numeric; vatrate: Numeric }) =>
  $http.post('ware/editPrice', batch)

export interface BatchLock {
  type: string
  userName: string
  count: number
  waybillCode: string
  createTime: string
}
export const getBatchLocks = (id: number) => $http.getList<BatchLock>('ware/getLockDetail' + queryText({ id }))

/** In standard units. */
export const returnToPurchase = (batchid: number, purchaseProductid: number, count: Numeric) =>
  $http.post('ware/return2PurchaseProduct', { count, purchaseProductid, batchid })
