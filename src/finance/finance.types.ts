import type { UploadResult } from '@/foundation/kit'
import type { ClaimType } from '@/foundation/util'
import type { WaybillRow } from '@/shipping'

/**
 * Most records have two types: the stored fields (`Receipt`), and those that the service computes at each reading
 * (`ReceiptFigures`). A listed row (`ReceiptRow`) has both.
 */

/** Money that reached one of the organisation's accounts. */
export interface Receipt {
  id?: number
  collectCode: string
  /**
   * Typed by the user. The number of an order or shipment claims the receipt for it, up to its total: also for the
   * shipment with all goods of this order, or for the only order of this shipment.
   */
  collectCode2: string
  /** "yyyy-MM-dd" */
  registrationDate: string
  currencyEname: string
  /** Units of the base currency for one of this currency. */
  exchangeRate: number
  /** Without bank charges; below 0 for money that went out. */
  money: number
  payName: string
  payAccount: string
  receiveAccount: string
  countryid: number
  countryName: string
  payMethod: string
  purpose: string
  remark: string
  filelist: UploadResult[]
  user_id: number
}

export interface ReceiptFigures {
  userName: string
  /** Claimed for orders. The same money is claimed for shipments again: never add the two. */
  offerReceiveMoney: number
  /** `progressStates` */
  offerReceiveState: 0 | 1 | 2
  waybillReceiveMoney: number
  /** `progressStates` */
  waybillReceiveState: 0 | 1 | 2
}

export interface ReceiptRow extends Receipt, ReceiptFigures {
  id: number
}

/** A part of a receipt that belongs to an order or to a shipment. */
export interface Claim {
  id?: number
  collectid: number
  /** The order that has claimed the money; 0 for a claim of a shipment. */
  offer_id: number
  /** The shipment that has claimed the money; 0 for a claim of an order. */
  waybillid: number
  /** In the receipt's currency, without bank charges. */
  money: number
  /** Bank charges, which the customer has paid on top of `money`. */
  serviceMoney: number
  remark: string
  user_id: number
  /** Unix seconds. */
  createTime: number
  /** This claim has added the payer's name to the customer: undoing it takes the name away again. */
  newPayer?: boolean
  /** Made by the service, as the receipt carries the document's number, or that of its order or shipment. */
  byNumber?: boolean
}

export interface ClaimFigures {
  userName: string
  /** The order or shipment. */
  targetid: number
  offer_number: string
  waybillCode: string
  /** All further fields are the receipt's. */
  currencyEname: string
  exchangeRate: number
  collectCode: string
  registrationDate: string
  countryName: string
  collectMoney: number
  collectuserName: string
  payName: string
  payAccount: string
  receiveAccount: string
  purpose: string
  collectRemark: string
  offerReceiveMoney: number
  waybillReceiveMoney: number
  /** `progressStates` */
  waybillReceiveState: 0 | 1 | 2
}

export interface ClaimRow extends Claim, ClaimFigures {
  id: number
}

/** An order or shipment that gets a part of a receipt, as `collect/receive` takes it. */
export interface ClaimTarget {
  targetid: number
  type: ClaimType
  money: number | null
  serviceMoney: number | null
  remark: string
}

export interface PaymentRequest {
  id?: number
  payCode: string
  payType: string
  money: number
  currency: string
  /** Units of the base currency for one of this currency. */
  exchangeRate: number
  /** The rate before finance paid at that of the day. */
  requestedRate?: number
  /** When it should be paid, "yyyy-MM-dd". */
  payTime: string
  purpose: string
  remark: string
  supplierid: number
  supplierCompanyName: string
  accountid: number
  supplierPayName: string
  supplierPayAccount: string
  supplierBankName: string
  supplierBankAddress: string
  user_id: number
  /** Unix seconds. */
  createTime: number
  /** `approvalStates` */
  approveState: number
  /** 1 waits, 3 paid. */
  payState: 1 | 3
  /** Of the payment itself; empty before it. */
  payTime2: string
  payMethod: string
  payUserid: number
  payRemark: string
  /** The request's documents. */
  atthlist: (UploadResult & { id: number })[]
  /** The bank's payment slips. */
  atthlist2: (UploadResult & { id: number })[]
}

export interface PaymentRequestFigures {
  userName: string
  payUsername: string
}

export interface PaymentRequestRow extends PaymentRequest, PaymentRequestFigures {
  id: number
}

export type PaymentTargetType = '采购单' | '采购其他费用' | '订单' | '出运单'

/** A document that a payment request pays, with the amount for it. */
export interface PaymentTarget {
  id?: number
  payapplyid: number
  targetid: number
  targetType: PaymentTargetType
  targetCode: string
  /** In the request's currency. */
  money: number
  digest: string
  remark: string
  /** "1" settles the costs of its order or shipment. */
  setFinish: '0' | '1' | ''
  /** The breakdown of the amount, as JSON: rows with `type` and `money`. */
  muitJson: string
}

export interface Invoice {
  id?: number
  type: '采购发票' | '费用发票' | ''
  supplierid: number
  supplierName: string
  /** Without tax; below 0 for goods that came back. */
  money: number
  /** With tax. */
  taxmoney: number
  invoiceno: string
  invoiceCode: string
  invoiceDate: string
  idrawer: string
  itaxpayerno: string
  ibank: string
  iaccount: string
  iaddress: string
  iphone: string
  product: string
  remark: string
  imgUrl: string
  user_id: number
}

export interface InvoiceFigures {
  userName: string
  /** The part of the amount for which goods or shipments are named. */
  bindMoney: number
  /** `progressStates`: of `taxmoney`, how much `bindMoney` covers. */
  moneyStatus: 0 | 1 | 2
}

export interface InvoiceRow extends Invoice, InvoiceFigures {
  id: number
}

/** A dispatched line on a purchase invoice; `invoiceCount` is the invoiced part of it, in standard units. */
export interface InvoiceLine {
  id?: number
  invoiceid: number
  dispatchProductid: number
  invoiceCount: number
}

/** A shipment on an expense invoice, with its share of the amount. */
export interface InvoiceShipment {
  id?: number
  invoiceid: number
  waybillid: number
  money: number
  user_id: number
  createTime: string
}

/** Tells a supplier what to invoice. */
export interface InvoiceNotice {
  id?: number
  code: string
  remark: string
  supplierid: number
  headid: number
  user_id: number
  createTime: string
}

export interface InvoiceNoticeLine {
  id?: number
  invoicenoticeid: number
  dispatchProductid: number
  /** Standard units. */
  count: number
}

/** A tax rebate for shipments. */
export interface Rebate {
  id?: number
  rebateno: string
  rebateDate: string
  remark: string
  /** Pending or refunded. */
  status: 0 | 1 | null
  imgUrl: string
  user_id: number
  createTime: string
}

export interface RebateShipment {
  id?: number
  rebateid: number
  waybillid: number
  /** Once it was refunded. */
  money?: number
}

export interface RebateFigures {
  userName: string
  /** The refund that is expected for the shipments. */
  money: number
  waybillList: WaybillRow[]
}

export interface RebateRow extends Rebate, RebateFigures {
  id: number
}
