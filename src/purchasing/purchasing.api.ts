import { $http, queryText } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type { Page } from '@/foundation/kit'
import type {
  PurchaseApproval,
  PurchaseDetail,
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

/** A page of the purchase orders that the user may see. */
export const getPurchases = (query: PurchaseQuery) => $http.ask<Page<PurchaseRow>>('purchase/getPageList', query)
/**
 * A purchase order with its lines and costs. `withunit`: with the units of each product. `hasProductProfit`: with the
 * profit of each line.
 */
export const getPurchase = (query: { id: number; withunit?: 1; hasProductProfit?: 'yes' }) =>
  $http.get<PurchaseDetail>('purchase/getPurchaseDetail' + queryText(query))
export const getPurchaseLines = (query: PurchaseLineQuery) =>
  $http.ask<Page<PurchaseLineRow>>('purchase/getPurchaseProductPageList', query)

/** All requests to approve a purchase order, with the decisions. */
export const getApprovalsOf = (id: number) =>
  $http.getList<PurchaseApproval>('purchase/getApproveListbyPurchaseid' + queryText({ id }))

/** `hasfile`: only notes with a file. */
export const getPurchaseNotes = (id: number, filter?: { hasfile?: 1 }) =>
  $http.askList<PurchaseNote>('purchase/getCommentList', { id, ...filter })

/** A page of suppliers. */
export const getSuppliers = (query: SupplierQuery) => $http.ask<Page<SupplierRow>>('supplier/getSupplierList', query)

/** A supplier with his contacts. */
export const getSupplier = (id: number) => $http.get<SupplierDetail>('supplier/getDetailbyid' + queryText({ id }))

/** The products that a supplier delivers, with his prices. */
export const getQuotations = (supplierid: number) =>
  $http.getList<SupplierQuotationRow>('SupplierProduct/getProducts' + queryText({ supplierid }))
export const updateQuotation = (quotation: SupplierQuotationRow) =>
  $http.post<SupplierQuotationRow>('supplier/updateProductSupplierPrice', cloneWithNulls(quotation))
