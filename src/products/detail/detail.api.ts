import { $http, queryText } from '@/foundation'
import type { Page, UploadResult } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import type { SupplierQuotationRow } from '@/purchasing'
import type { InquiryLineRow } from '@/sales'
import type { ProductFile } from '../products.types'

// ---- Files
export type StoredProductFile = ProductFile & { id: number }
export const addProductFile = (source_id: number, type: ProductFile['type'], file: UploadResult) =>
  $http.post<StoredProductFile>('product/uploadProductFile2', { ...file, status: 'success', type, source_id })
export const deleteProductFile = (id: number) => $http.delete('product/delProductFile2' + queryText({ id }))
export const moveFileToTop = (id: number) =>
  $http.do<StoredProductFile>('product/toppingProductFile' + queryText({ id }))
export const renameFile = (file: ProductFile) => $http.post('setting/updateFileName', file)

// ---- Sales and purchases
interface HistoryLine {
  price: number
  unitCname: string
  unitEname: string
  /** Standard units in one unit of the line. */
  beishu: number
}
export interface SaleHistoryLine extends HistoryLine {
  offer_number: string
  companyName: string
  currencyEname: string
  exchange_rate: number
  amount: number
  userName: string
  gmt_create: string
}
export interface PurchaseHistoryLine extends HistoryLine {
  purchaseCode: string
  supplierCompanyName: string
  currency: string
  exchangeRate: number
  count: number
  vatrate: number
  createUsername: string
  /** Unix seconds. */
  createTime: number
}
/** `type`: `offerTypes`. */
export const getSales = (id: number, type: OfferKind) =>
  $http.getList<SaleHistoryLine>('product/getSaleHistroy' + queryText({ id, type }))
export const getPurchases = (id: number) =>
  $http.getList<PurchaseHistoryLine>('product/getPurchaseHistroy' + queryText({ id }))

/** A customer to whom the product was shipped. */
export interface ProductBuyer {
  companyid: number
  companyName: string
  levelName: string
  customerProductCode: string
  countryName: string
  last_contact: string
  /** The customer's owner. */
  userName: string
  recentCount: number
  /** In the base currency. */
  recentMoney: number
  waybillList: { waybillCode: string; price: number; count: number; unitCname: string }[] | null
}
export interface Period {
  startDate: string
  endDate: string
}
export const getBuyers = (productid: number, period: Period) =>
  $http.askList<ProductBuyer>('product/getFouceCompanyWaybillData2', { productid, companyid: 0, ...period })

export interface ProductChange {
  userName: string
  createTime: string
  content: string
}
export const getProductChanges = (id: number) =>
  $http.getList<ProductChange>('product/getChangeRecord' + queryText({ id }))

// ---- Suppliers
export const getProductSuppliers = (productid: number) =>
  $http.getList<SupplierQuotationRow>('SupplierProduct/getProducts' + queryText({ productid }))
export const linkSupplier = (id: number, productid: number) => $http.post('SupplierProduct/add', { id, productid })
export const unlinkSupplier = (id: number) => $http.do('SupplierProduct/del' + queryText({ id }))

// ---- Inquiries
export const getProductInquiries = (productid: number) =>
  $http.ask<Page<InquiryLineRow>>('Inquiry/getInquiryProductList', {
    index: 1,
    size: 9999,
    total: 0,
    keyword: '',
    productid,
  })
export interface Message {
  id?: number
  inquiryid: number
  content: string
  createTime?: string
  userid?: number
  userName?: string
}
export const getMessages = (id: number) => $http.getList<Message>('Inquiry/getInquiryComment' + queryText({ id }))
export const saveMessage = (message: Message) => $http.post<Message>('Inquiry/addInquiryComment', message)
export const deleteMessage = (message: Message) => $http.post('Inquiry/delInquiryComment', message)
