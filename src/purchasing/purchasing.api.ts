import { $http, queryText } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type { Page } from '@/foundation/kit'
import type {
  PurchaseApproval,
  PurchaseLineQuery,
  PurchaseLineRow,
  PurchaseNote,
  PurchaseQuery,
  PurchaseRow,
  SupplierDetail,
  SupplierQuery,
  SupplierQuotationRow,
  SupplierRow,
} from './purchasing.types'

export const getPurchases = (query: PurchaseQuery) => $http.ask<Page<PurchaseRow>>('purchase/getPageList', query)
export const getPurchaseLines = (query: PurchaseLineQuery) =>
  $http.ask<Page<PurchaseLineRow>>('purchase/getPurchaseProductPageList', query)

/** All requests to approve a purchase order, with the decisions. */
export const getApprovalsOf = (id: number) =>
  $http.getList<PurchaseApproval>('purchase/getApproveListbyPurchaseid' + queryText({ id }))

/** `hasfile`: only notes with a file. */
export const getPurchaseNotes = (id: number, filter?: { hasfile?: 1 }) =>
  $http.askList<PurchaseNote>('purchase/getCommentList', { id, ...filter })

export const getSuppliers = (query: SupplierQuery) => $http.ask<Page<SupplierRow>>('supplier/getSupplierList', query)

export const getSupplier = (id: number) => $http.get<SupplierDetail>('supplier/getDetailbyid' + queryText({ id }))

/** The products that a supplier delivers, with his prices. */
export const getQuotations = (supplierid: number) =>
  $http.getList<SupplierQuotationRow>('SupplierProduct/getProducts' + queryText({ supplierid }))
export const updateQuotation = (quotation: SupplierQuotationRow) =>
  $http.post<SupplierQuotationRow>('supplier/updateProductSupplierPrice', cloneWithNulls(quotation))
