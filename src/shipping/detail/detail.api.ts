import { $http } from '@/foundation'
import type { Page, UploadResult } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { StockBatchRow } from '@/products'
import type { ReturnRow, WaybillNote, WaybillTrace } from '../shipping.types'

export const deleteWaybill = (id: number) => $http.do(`Waybill/delWaybill?id=${id}`)

export const setExchangeRate = (id: number, exchangeRate: number) =>
  $http.post<{ exchangeRate: number }>('waybill/updateExchangeRate', { id, exchangeRate })
export const setLabels = (id: number, label: string) => $http.post('waybill/editLabel', { id, label })
export const setMerchandisers = (waybillid: number, ids: number[]) =>
  $http.post<{ mers: string }>('waybill/updateMers', { mers: ids.join(','), waybillid })
export const getChanges = (id: number) =>
  $http.getList<{ userName: string; createTime: string; content: string }>(`waybill/getChangeRecord?id=${id}`)
export const getReturns = (waybillid: number) =>
  $http.ask<Page<ReturnRow>>('returngoods/getReturnGoodsProductList', { waybillid, index: 1, size: 9999 })

// ---- Stock that is locked for a line
export interface LockRecord {
  batch: string
  count: number
  type: '锁定' | '解除锁定'
  userName: string
  createTime: string
}
export const getLocks = (lineId: number) => $http.getList<LockRecord>(`waybill/getLockedInfo?id=${lineId}`)
/**
 * Locks goods in stock for a line: `bindCount` of each batch, in standard units. Returns the quantity that is locked
 * for the line then.
 */
export const lockBatches = (id: number, locaklist: (StockBatchRow & { bindCount: Numeric })[]) =>
  $http.post<{ lockCount: number }>('waybill/lockBatch', { id, locaklist })
export const unlockBatches = (lineId: number) => $http.do(`waybill/unlockBatch?id=${lineId}`)

// ---- Trace
export interface Trace extends WaybillTrace {
  id: number
  /** 1 to 8; 0 before the first one. */
  step: number
  lastTraceUsername: string
  lastTraceTime: string
}
type TraceFile = UploadResult & { id: number }
interface TraceDetail {
  waybill: Trace
  /** The customs declaration. */
  baoguandan?: TraceFile | null
  /** The bill of lading. */
  tidan?: TraceFile | null
}
export const getTrace = (id: number) => $http.get<TraceDetail>(`waybill/getTrace?id=${id}`)
/** Saves a field and returns the whole trace. */
export const saveTraceField = (id: number, key: keyof WaybillTrace, value: string) =>
  $http.post<Trace>('waybill/updateTraceStep', { id, key, value })

// ---- Notes: the service adds one for each file
export const addNotes = (waybillid: number, { type, content }: WaybillNote, filelist: UploadResult[]) =>
  $http.post<WaybillNote[]>('waybill/addWaybillComment2', { waybillid, type, content, filelist, rename: '' })
export const editNote = (note: WaybillNote) =>
  $http.post<WaybillNote>('waybill/addWaybillComment', { ...note, waybillid: note.waybillInfoid })
export const deleteNote = ({ id }: WaybillNote) => $http.do(`waybill/delWaybillComment?id=${id}`)

// ---- Quality reports, invoices and rebates
export const getInspectionReports = (id: number) =>
  $http.getList<{ name: string; url: string; size: number; gmt_create: string }>(`waybill/getQtyInspReport?id=${id}`)

/** An expense invoice, with the amount for the shipment. */
export interface ExpenseInvoice {
  id: number
  invoiceno: string
  supplierName: string
  invoiceDate: string
  invocieTaxmoney: number
  money: number
  userName: string
  createTime: string
}
export const getExpenseInvoices = (waybillid: number) =>
  $http.askList<ExpenseInvoice>('invoice/getWaybillInvoiceList', { waybillid })

export interface WaybillRebate {
  rebateno: string
  /** Null for users who may not see purchase prices. */
  money: number | null
  rebateDate: string
  rebateUserName: string
  status: 0 | 1 | null
  rebateCreateTime: string
}
/** The tax rebate of a shipment, if there is one. */
export async function getRebate(waybillid: number) {
  const reply = await $http.ask<WaybillRebate | null>('RebateTax/getRebateWaybillList', { waybillid })
  return { ...reply, data: reply.data ? [reply.data] : [] }
}
