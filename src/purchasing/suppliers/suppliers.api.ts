/*
 * Sends the requests about suppliers: their own data with contacts, notes, accounts, payments and
 * products. Each function turns its arguments into one request and passes the answer on without
 * keeping or checking anything, so screens have to hold the data themselves. Deletions pass an id
 * in the query text, while records are posted whole. Bought products have no request of their own
 * here but come from the purchase lines.
 */
import { $http, queryText } from '@/foundation'
import type { PaymentRequestRow } from '@/finance'
import type { UploadResult } from '@/foundation/kit'
import { approvalStates } from '@/foundation/util'
import { getPurchaseLines } from '../purchasing.api'
import type {
  PurchaseRow,
  Supplier,
  SupplierAccount,
  SupplierContact,
  SupplierNote,
  SupplierRow,
} from '../purchasing.types'

// ---- The supplier
export type SupplierForm = Partial<Supplier>
/**
 * All fields are optional, so a form can start empty. The type therefore doesn't ensure that
 * anything is filled in before it is stored.
 */
export type ContactForm = Partial<SupplierContact>

/**
 * Areas nest to any depth; `children` may be missing.
 */
export type ChinaArea = { label: string; children?: ChinaArea[] }
export const getChinaArea = () => $http.getList<ChinaArea>('setting/getChinaArea')
export const getLevels = () => $http.getList<string>('supplier/getLevel')

/** "ok", or the reason why the name can't be used. */
export const checkSupplierName = (id: number, name: string) =>
  $http.ask<string>('supplier/checkSupplierName', { id, name })
/** Stores a new supplier with his contacts. */
export const addSupplier = (supplier: SupplierForm, contacts: ContactForm[]) =>
  $http.post<SupplierRow>('supplier/addSupplierandContact', { supplier, contacts })
/** Stores a changed supplier with all his contacts. */
export const editSupplier = (supplier: SupplierForm, contactlist: ContactForm[]) =>
  $http.post('supplier/editSupplier', { supplier, contactlist })
export const setContactToTop = (id: number) => $http.do('supplier/setContactToTop' + queryText({ id }))
export const deleteSupplier = (id: number) => $http.do('supplier/delSupplier' + queryText({ id }))
export const getSupplierChanges = (id: number) =>
  $http.getList<{ userName: string; createTime: string; content: string }>(
    'supplier/getChangeRecord' + queryText({ id }),
  )

// ---- Notes and accounts
export const getSupplierNotes = (id: number) =>
  $http.getList<SupplierNote>('supplier/getSupplierComments' + queryText({ id }))
/**
 * Notes with and without an `id` go through the same path. `filelist` is required, so a note
 * without files needs an empty list. The answer is typed as the stored note, not just a success.
 */
export const saveSupplierNote = (note: {
  id?: number
  supplierid: number
  content: string
  filelist: UploadResult[]
}) => $http.post<SupplierNote>('Supplier/addSupplierComment', note)
export const deleteSupplierNote = (id: number) => $http.do('Supplier/delSupplierComment' + queryText({ id }))

/**
 * The parameter's name becomes the key in the query text: `supplierid` here, but `id` for the
 * notes. Renaming the parameter would change the request.
 */
export const getAccounts = (supplierid: number) =>
  $http.getList<SupplierAccount>('Supplier/getAccounts' + queryText({ supplierid }))
export const saveAccount = (account: SupplierAccount) => $http.post<SupplierAccount>('Supplier/addAccount', account)
export const deleteAccount = (id: number) => $http.do('Supplier/delAccount' + queryText({ id }))

// ---- Payments
export interface PaymentFigures {
  /** Still to be paid for approved purchase orders, in the base currency. */
  duePay: number
  /** Requested and not paid yet, in the base currency. */
  requested: number
  /** In the base currency. */
  payed: number
}
export const getPaymentFigures = (id: number) => $http.get<PaymentFigures>('supplier/paymentStat' + queryText({ id }))
/** Approved purchase orders that are not fully paid. */
export const getDueOrders = (id: number) => $http.getList<PurchaseRow>('supplier/duePayList' + queryText({ id }))
/**
 * `payed` selects the path: true reads `payedList`, false reads `requestedList`. Both give the
 * same kind of rows, so one table can show either.
 */
export const getPaymentRequests = (id: number, payed: boolean) =>
  $http.getList<PaymentRequestRow>(`supplier/${payed ? 'payedList' : 'requestedList'}` + queryText({ id }))

// ---- Products
export const linkProduct = (id: number, productid: number) => $http.post('SupplierProduct/add', { id, productid })
export const unlinkProduct = (id: number) => $http.do('SupplierProduct/del' + queryText({ id }))
/**
 * Asks for a single page of up to 9999 lines instead of paging, and only for approved purchases.
 * The answer holds purchase lines, not a list of distinct products.
 */
export const getBoughtProducts = (supplierid: number) =>
  getPurchaseLines({ supplierid, size: 9999, approveState: approvalStates.passed })
