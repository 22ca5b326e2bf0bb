import { $http, queryText } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import { cloneWithNulls, type Numeric } from '@/foundation/util'
import type { Letterhead } from '@/settings'
import type { DispatchLineRow } from '@/shipping'
import type { Invoice, InvoiceRow } from '../finance.types'

/** An invoice that is being written. */
export type InvoiceForm = Partial<Omit<InvoiceRow, 'money' | 'taxmoney'>> & { money?: Numeric; taxmoney?: Numeric }

/** The fields that the service has read from an invoice's picture. */
export interface Recognised {
  pic: { url: string }
  data: Partial<Invoice>
}

/** Reads an invoice's picture. */
export function recognise(file: File) {
  const body = new FormData()
  body.append('file', file)
  // The invoice can't be stored until its picture is read: without an answer, that must end.
  return $http.ask<Recognised>('Invoice/invoiceDiscern2', body, { timeout: 180_000 })
}

/** An invoice of a supplier. */
export const getInvoice = (id: number) => $http.get<InvoiceRow>('Invoice/getInvoice' + queryText({ id }))
/** Stores an invoice of a supplier. */
export const saveInvoice = (invoice: InvoiceForm) =>
  $http.post(`Invoice/${invoice.id ? 'editInvoice' : 'addInvoice'}`, invoice)
export const deleteInvoice = (invoice: InvoiceForm) => $http.post('Invoice/delInvoice', cloneWithNulls(invoice))

export interface InvoiceQuery extends PageQuery {
  supplierid?: number
  /** Number, supplier or who registered it. */
  keyword: string
  /** `progressStates`, as a text. */
  moneyStatus: string
  type?: Invoice['type']
  /** The direction: "ascending", or "descending" and "desc". */
  sortby: string | null
  /** The sorted field: `invoiceDate`, or "id" at first, for the newest. */
  orderby?: string
}
/** A page of suppliers' invoices. */
export const getInvoices = (query: InvoiceQuery) => $http.ask<Page<InvoiceRow>>('invoice/getInvoiceList', query)

// ---- What invoices pay for

/** A dispatched line on a purchase invoice; the `id` is that of its link, which new ones don't have yet. */
export interface InvoicedGoods extends Omit<DispatchLineRow, 'id'> {
  id?: number
  invoiceCount?: Numeric
}
export const getGoods = (invoiceid: number) =>
  $http.getList<InvoicedGoods>('invoice/getInvoicedispatchproductList' + queryText({ invoiceid }))
export const bindGoods = (
  invoiceid: number,
  invoicedispatchproductlist: Pick<InvoicedGoods, 'dispatchProductid' | 'invoiceCount'>[],
) => $http.post('invoice/bindproduct', { invoiceid, invoicedispatchproductlist })
export const releaseGoods = (id: number) => $http.do('invoice/delbindproduct' + queryText({ id }))

/** A shipment on a cost invoice. */
export interface InvoicedShipment {
  /** Of the link; new ones have none. */
  id?: number
  waybillid: number
  invoiceid: number
  money?: Numeric
  /** The invoice's amount with tax. */
  invocieTaxmoney: number
  /** The part of the invoice's amount that is charged to shipments. */
  bindMoney: number
  waybillCode: string
  companyName: string
  currencyEname: string
  totalPrice: number
  waybillUserName: string
  /** Unix seconds. */
  waybillCreateTime: number
}
export const getShipments = (invoiceid: number) =>
  $http.getList<InvoicedShipment>('invoice/getInvoiceWaybillList' + queryText({ invoiceid }))
export const bindShipments = (invoiceid: number, waybilllist: Pick<InvoicedShipment, 'waybillid' | 'money'>[]) =>
  $http.post('invoice/bindwaybill', { invoiceid, waybilllist })
export const releaseShipment = (id: number) => $http.do('invoice/unbindwaybill' + queryText({ id }))

// ---- Notices that tell suppliers what to invoice

/** A dispatched line, and the notice that it stands on, if any. */
export interface NoticeLine extends DispatchLineRow {
  invoicenoticeid?: number
  /** Of the notice. */
  code: string
  createTime: string
  /** On this notice. */
  count?: Numeric
  cname: string
  /** The name as declared at customs: the invoice must show the same. */
  clearanceName: string
  /** The type as declared at customs. */
  clearanceType: string
  /** The unit as declared at customs. */
  clearanceUnit: string
  invoicePrice: number
  invoiceCount: number
  vatrate: number
  /** The user who dispatched the goods; `userName` wrote the notice. */
  dispatchUserName: string
}
export interface NoticeQuery extends PageQuery {
  /** `noticeState` */
  states: number[]
  /** `progressStates` of the invoiced quantity. */
  invoiceStates: number[]
  code?: string
  supplierCompanyName?: string
  dispatchCode?: string
  waybillCode?: string
  offerCode?: string
  purchaseCode?: string
  daterange?: string[] | null
}
/** Notice lines have no id of their own: that of the dispatched line serves. */
function withIds(lines: NoticeLine[] = []) {
  for (const line of lines) line.id = line.dispatchProductid
}
export async function getNoticeLines(query: NoticeQuery | { invoicenoticeid: number }) {
  const reply = await $http.ask<Page<NoticeLine>>('Invoice/getInvoiceNoticeProductList', query)
  withIds(reply.data?.list)
  return reply
}
export const ignoreLine = (line: NoticeLine, ignored: boolean) =>
  $http.post(`invoice/${ignored ? 'ignore' : 'unignore'}InvoiceNotice`, cloneWithNulls(line))

export interface Notice {
  data: { id: number; code: string; remark: string }
  productlist: NoticeLine[]
  header?: Letterhead
}
/** An invoice notice with its lines. */
export async function getNotice(id: number) {
  const reply = await $http.ask<Notice>('invoice/getInvoiceNoticeDetail', { id })
  withIds(reply.data?.productlist)
  return reply
}
/** Stores an invoice notice, which tells suppliers what to invoice. */
export const saveNotice = (notice: Notice) =>
  $http.post<Pick<Notice, 'data'>>(`invoice/${notice.data.id ? 'edit' : 'add'}InvoiceNotice`, notice)
export const findNotices = (code: string) =>
  $http.getList<{ id: number; code: string }>('invoice/matchInvoiceNoticeCode' + queryText({ code }))
