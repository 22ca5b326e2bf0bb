import { $http, queryText } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { StockMoveRow } from '@/products'
import type { DocTemplate, Letterhead } from '@/settings'
import { getPurchase } from '../purchasing.api'
import type { PurchaseNote } from '../purchasing.types'

export const getPurchaseDetail = (id: number) => getPurchase({ id })
export const deletePurchase = (id: number) => $http.do('purchase/delPurchase' + queryText({ id }))

export const setLabels = (id: number, label: string) => $http.post('purchase/editLabel', { id, label })
/** Puts the supplier's current name into the order. The answer is this name. */
export const updateSupplierName = (id: number) => $http.do<string>('purchase/updateSupplierName' + queryText({ id }))

/** Sets the day on which the goods of a line are ready. The answer is a message for the user. */
export const setReadyDate = (id: number, date: string) => $http.post<string>('purchase/updateHuohaoDate', { date, id })
export const setAllReadyDates = (id: number, date: string) => $http.post('purchase/updateAllHuohaoDate', { id, date })

export const getChanges = (id: number) =>
  $http.getList<{ userName: string; createTime: string; content: string }>(
    'purchase/getChangeRecord' + queryText({ id }),
  )

/** Makes documents and adds them to the order's notes. */
export const makeDocuments = (id: number, head: Letterhead, templist: DocTemplate[]) =>
  $http.ask('purchase/exportPurchse', { head, id, templist })

export const saveNote = (note: PurchaseNote) => $http.post<PurchaseNote>('purchase/addComment', note)
export const deleteNote = (note: PurchaseNote) => $http.post('purchase/delComment', note)

/** The part of a payment request that is for a certain order. */
export interface OrderPayment {
  payapplyid: number
  payCode: string
  money: number
  currency: string
  exchangeRate: number
  /** `approvalStates` */
  approveState: number
  /** `paymentStates` */
  payState: number
  userName: string
  supplierCompanyName: string
  remark: string
}
/** `list`: payments for the goods. `list2`: payments for the order's other costs. */
export const getPayments = (id: number) =>
  $http.get<{ list: OrderPayment[]; list2: OrderPayment[] }>(
    'payapply/getPayapplyTargetbyPurchaseid' + queryText({ id }),
  )
export const setSettled = (id: number, settled: boolean) =>
  $http.do(`purchase/${settled ? 'setPaymentFinish' : 'setPaymentUnfinish'}` + queryText({ id }))

/** The order's goods that were taken into stock. */
export const getStocked = (query: { purchaseid: number; size: number }) =>
  $http.ask<Page<StockMoveRow>>('ware/getProstockLog', query)
