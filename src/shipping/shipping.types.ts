import type { UploadResult } from '@/foundation/kit'
import type { LineProduct } from '@/products'

/**
 * Each record has two types: what is kept, and what the service works out from it and from its neighbours whenever it is
 * read. A listed row is both.
 */

/** Dates and texts of the eight steps, as they are filled in. */
export interface WaybillTrace {
  yujidingcang: string
  dingcangDate: string
  etdDate: string
  etaDate: string
  huodainame: string
  socode: string
  fahuoDate: string
  fahuoRemark: string
  fangxingDate: string
  bgdCode: string
  bgdNeedback: string
  bgdbackDate: string
  /** Planned and actual shipping. */
  deliveryDate: string
  sjzyDate: string
  receivetidanDate: string
  tidanhao: string
  tidanDate: string
  tidanleixing: string
  jiaodanDate: string
  jiaodanbeizhu: string
  daogangDate: string
  wanchengDate: string
  wanchengbeizhu: string
}

/** A shipment. */
export interface Waybill extends WaybillTrace {
  id?: number
  /** Left empty, the service gives the number. */
  waybillCode: string
  /** The user's own number. */
  waybillCode2: string
  companyid: number
  companyName: string
  /** Who created the order. */
  offerUserid: number
  /** Order numbers, joined by ",". */
  offerCodes: string
  currencyEname: string
  /** Units of the base currency for one of this currency. */
  exchangeRate: number
  countryid: number
  startPlace: string
  endPlace: string
  transport: string
  market: string
  needDeclaration: '是' | '否'
  tradeTerms: string
  priceTerm: string
  paymentCname: string
  paymentEname: string
  paymentDetail: string
  /** Days of credit; without them nothing falls due. */
  payday: number | null
  deliveryAddress: string
  mark: string
  remark: string
  /** Labels, joined by ",". */
  sysLabel: string
  freight: number
  user_id: number
  /** Merchandisers, ids joined by ",". */
  mers: string
  /** Unix seconds. */
  createTime: number
  updateTime: number
  lastTraceUserid: number
  lastTraceTime: string
  /** The merchandiser has registered all costs. */
  costFinish: 0 | 1
  /** What finance has set for the receipts, whatever the sums say: that they are settled, with what was open then. */
  receiveFinish?: boolean | number
  /** When it was accounted; empty until then. */
  accountDate: string
  /** The day under which the accounting counts, "yyyy-MM-dd". */
  accountingQueryDate: string
  /** The result of the accounting, in the base currency and in percent of the receipts. */
  accounted?: { profit: number; margin: number }
}

export interface WaybillFigures {
  userName: string
  offerUserName: string
  countryName: string
  /** The same as `currencyEname`. */
  currency: string
  totalPrice: number
  /** 1 to 8; 0 before the first one. */
  step: number
  receiveMoney: number
  receiveState: 0 | 1 | 2
  receiveDigest: string
  /** "yyyy-MM-dd"; empty without `payday`. */
  needReceiveDate: string
  /** `progressStates`; 3: more than ordered. */
  dispatchState: 0 | 1 | 2 | 3
  /** `rebateStates` */
  rebateStatus: 0 | 1 | 2
  preRebateMoney: number
  /** What payment requests ask for, in the shipment's currency, and one text for each of them. */
  payMoney: number
  paydigests: string[]
  lirunDigests: string
  /** Of an accounted shipment its result, else what is expected. */
  profit: number
  profitRate: number | null
}

export interface WaybillRow extends Waybill, WaybillFigures {
  id: number
}

/** Other records call its id `waybillProductid`. */
export interface WaybillLine extends LineProduct {
  id?: number
  waybillid: number
  offer_id: number
  offerProductid: number
  count: number
  price: number
  /** Percent. */
  vatrate: number
  rebaterate: number
  deliveryDate: string
  remark: string
  /** What the closed books say of the line, in the base currency: `price` per standard unit, the rest for all of it. */
  accounted?: { price: number; purchase: number; processing: number; rebate: number; duty: number }
}

export interface WaybillLineFigures {
  fenxiangzongjia: number
  offer_number: string
  /** The order line's quantity, and how much of it is on shipments. */
  amount: number
  waybillCount: number
  /** In the line's unit. */
  dispatchCount: number
  dispatchState: 0 | 1 | 2
  /** Held in stock for it, in standard units. */
  lockCount: number
}

export interface WaybillLineRow extends WaybillLine, WaybillLineFigures {
  id: number
}

export interface WaybillDetail {
  waybill: WaybillRow
  productlist: WaybillLineRow[]
}

/** The share of an order's costs that a shipment takes. */
export interface WaybillFee {
  id?: number
  waybillid: number
  offer_id: number
  fright: number
}

export interface WaybillNote {
  id?: number
  waybillInfoid: number
  type: string
  content: string
  file: UploadResult | null
  /** Unix seconds. */
  createTime: number
}

/** Conditions of the shipment lists; an absent or empty one doesn't filter. */
export interface WaybillQuery {
  index?: number
  size?: number
  keyword?: string
  productKeyword?: string
  receiveStates?: number[]
  receiveState?: number | ''
  receiveOverdue?: '1' | boolean
  accountState?: 'not calculate' | 'calculated' | ''
  needDeclaration?: '0' | '1' | ''
  sysLabel?: string
  excludeLabel?: 0 | 1
  comment?: string
  hasFile?: boolean
  costfinish?: '0' | '1' | ''
  rebateStatus?: number | ''
  invoiceKeyword?: string
  baoguandanhao?: string
  countryid?: number | ''
  /** Planned shipping. */
  tstartDate?: string | null
  tendDate?: string | null
  payName?: string
  dispatchState?: number | ''
  step?: number | ''
  /** Shipments of one order; 0 for any. */
  offerid?: number
  companyid?: number
  showPayMoney?: 1
  withPreRebate?: 0 | 1
  showRebateStatus?: '0' | '1'
  showTranDate?: boolean
  /** Due to be loaded within seven days. */
  needZhangyunin7?: 1
  /** Days of the actual shipping and of the accounting. */
  sjzyStartDate?: string
  sjzyEndDate?: string
  astartDate?: string
  aendDate?: string
  /** Least and most days since the customer's first order. */
  companyday?: string
  companyday2?: string
  /** A person ("个人"), or a department with all below it. */
  type?: string
  typeid?: number
  /** The report that asks. */
  from?: string
  orderBy?: string
  sortBy?: 'ascending' | 'descending' | null | ''
}

/** A dispatch note. */
export interface Dispatch {
  id?: number
  dispatchCode: string
  deliveryDate: string
  deliveryAddress: string
  remark: string
  userid: number
  createTime: string
}

/** Goods that left, from a purchase line or from a batch. */
export interface DispatchLine {
  id?: number
  dispatchid: number
  waybillProductid: number
  /** One of both is 0. */
  purchaseproductid: number
  warebatchid: number
  /** The stock movement's number. */
  inoutCode: string
  /** Standard units; below 0 for goods that came back after their invoice. */
  dispatchProductCount: number
  /** How many of them had been held for the shipment. */
  held?: number
  /** The line that these came back from; 0 for goods that left. */
  returnOf: number
  remark: string
  /** Needs no invoice notice. */
  noticeIgnored: 0 | 1
}

export interface DispatchLineFigures {
  dispatchProductid: number
  dispatchCode: string
  deliveryDate: string
  dispatchDeliveryAddress: string
  dispatchRemark: string
  userid: number
  userName: string
  product_id: number
  productCname: string
  materialCode: string
  productType: string
  specification: string
  productUnitCname: string
  productUnitEname: string
  unitCname: string
  unitEname: string
  returnCount: number
  type: '库存' | '采购'
  batch: string
  batchdesc: string
  purchaseid: number
  purchaseCode: string
  supplierid: number
  supplierCompanyName: string
  /** Per standard unit, in the base currency. */
  price: number
  rebatePrice: number
  /** Per standard unit, in the shipment's currency. */
  saleprice: number
  currencyEname: string
  waybillid: number
  waybillCode: string
  /** What is on the shipment, and what of it has left, in standard units. */
  waybillCount: number
  waybillDispatchCount: number
  offerProductid: number
  offer_id: number
  offer_number: string
  companyName: string
  /** On purchase invoices, and on which. */
  bindCount: number
  invoicelist: { id: number; invoiceid: number; invoiceno: string; count: number }[]
  /** On invoice notices. */
  noticeCount: number
  /** 0 nothing, 1 a part, 2 all, 3 needs none. */
  noticeState: 0 | 1 | 2 | 3
}

export interface DispatchLineRow extends DispatchLine, DispatchLineFigures {
  id: number
}

export interface DispatchQuery {
  index?: number
  size?: number
  offerCode?: string
  purchaseCode?: string
  batchCode?: string
  dispatchCode?: string
  waybillCode?: string
  supplierCompanyName?: string
  /** 0 nothing bound, 1 a part, 2 all. */
  invoiceState?: number | ''
  daterange?: string[] | null
  waybillid?: number
  waybillProductid?: number
  purchaseid?: number
  dispatchProductidList?: number[]
  /** Without lines that are wholly invoiced. */
  skepInvoiceFinished?: 1
  withInvoice?: 1
  withReturnTag?: boolean
}

export interface ReturnGoods {
  id?: number
  code: string
  createTime: string
  remark: string
  user_id: number
}

export interface ReturnLine {
  id?: number
  returngoodsid: number
  dispatchProductid: number
  /** Standard units. */
  count: number
  reason: string
}

/** A returned line, with what the dispatched line says of its goods. */
export interface ReturnRow extends ReturnLine, Omit<DispatchLineFigures, 'dispatchProductid' | 'returnCount'> {
  id: number
  code: string
  createTime: string
  /** Of the whole return. */
  remark: string
  inoutCode: string
}

export interface ReturnQuery {
  index?: number
  size?: number
  code?: string
  dispatchCode?: string
  waybillCode?: string
  offerCode?: string
  supplierCompanyName?: string
  daterange?: string[] | null
  dispatchProductid?: number
  waybillid?: number
}

/** What a shipment line took of a batch ahead of its dispatch, or gave back. */
export interface StockLock {
  id?: number
  waybillProductid: number
  warebatchid: number
  type: '锁定' | '解除锁定'
  /** Standard units. */
  count: number
  user_id: number
  createTime: string
}
