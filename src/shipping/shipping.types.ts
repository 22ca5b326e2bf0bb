import type { UploadResult } from '@/foundation/kit'
import type { LineProduct } from '@/products'

/**
 * Each record has two types: one for the stored fields, and one for the figures that the service calculates for each answer.
 * A row of a list has both.
 */

/** Dates and texts of the eight steps; empty until a user enters them. */
export interface WaybillTrace {
  /** When the freight is to be booked. */
  yujidingcang: string
  /** When the freight was booked. */
  dingcangDate: string
  etdDate: string
  etaDate: string
  /** The freight forwarder. */
  huodainame: string
  /** The number of the booking. */
  socode: string
  /** When the goods left the warehouse. */
  fahuoDate: string
  /** The remark on the goods' leaving. */
  fahuoRemark: string
  /** When customs released the goods. */
  fangxingDate: string
  /** The number of the customs declaration. */
  bgdCode: string
  /** Whether the customs declaration is needed back: "是" or "否". */
  bgdNeedback: string
  /** When the customs declaration came back. */
  bgdbackDate: string
  /** The planned day of loading. */
  deliveryDate: string
  /** The actual day of loading. */
  sjzyDate: string
  /** When the bill of lading was received. */
  receivetidanDate: string
  /** The number of the bill of lading. */
  tidanhao: string
  /** The date on the bill of lading. */
  tidanDate: string
  /** The kind of the bill of lading: "空运单", "正本提单" or "电放提单". */
  tidanleixing: string
  /** When the documents were presented. */
  jiaodanDate: string
  /** The remark on the presented documents. */
  jiaodanbeizhu: string
  /** When the goods arrived at the port. */
  daogangDate: string
  /** When the shipment was completed. */
  wanchengDate: string
  /** The remark on the completion. */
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
  /** The creator of the order. */
  offerUserid: number
  /** Order numbers, joined by ",". */
  offerCodes: string
  currencyEname: string
  /** The value of one unit of the shipment's currency in the base currency. */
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
  /** Payment term in days; null: no due date. */
  payday: number | null
  deliveryAddress: string
  mark: string
  remark: string
  /** Labels, joined by ",". */
  sysLabel: string
  /** The costs that the shipment charges beside the goods, in its currency. */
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
  /** Set by finance: a number if the receipts are settled, with the amount that was open then; false if they aren't. */
  receiveFinish?: boolean | number
  /** When it was accounted; empty until then. */
  accountDate: string
  /** The statistics date of the accounting, "yyyy-MM-dd". */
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
  /** Goods and `freight` together, in the shipment's currency, like `receiveMoney`. */
  totalPrice: number
  /** 1 to 8; 0 before the first one. */
  step: number
  receiveMoney: number
  /** `progressStates` */
  receiveState: 0 | 1 | 2
  /** Received and total, such as "USD 0 / 1,400". */
  receiveDigest: string
  /** "yyyy-MM-dd"; empty without `payday`. */
  needReceiveDate: string
  /** `progressStates`; 3: all goods have left, of some more than planned. */
  dispatchState: 0 | 1 | 2 | 3
  /** `rebateStates` */
  rebateStatus: 0 | 1 | 2
  /** The expected tax rebate, in the base currency. */
  preRebateMoney: number
  /** The sum of the payment requests, in the shipment's currency. */
  payMoney: number
  /** A text for each of these payment requests. */
  paydigests: string[]
  /** The profit, such as "CNY 1,444.42 · 14.53%". */
  lirunDigests: string
  /** The result of the accounting; before it, the expected profit. In the base currency. */
  profit: number
  /** Percent. */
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
  /** Figures of the accounting in the base currency: `price` for a standard unit, the others for the whole line. */
  accounted?: { price: number; purchase: number; processing: number; rebate: number; duty: number }
}

export interface WaybillLineFigures {
  /** The line's total. */
  fenxiangzongjia: number
  offer_number: string
  /** The quantity of the order line. */
  amount: number
  /** The quantity of the order line on all shipments. */
  waybillCount: number
  /** In the line's unit. */
  dispatchCount: number
  /** `progressStates` */
  dispatchState: 0 | 1 | 2
  /** Stock that is locked for the line, in standard units. */
  lockCount: number
}

export interface WaybillLineRow extends WaybillLine, WaybillLineFigures {
  id: number
}

export interface WaybillDetail {
  waybill: WaybillRow
  productlist: WaybillLineRow[]
}

/** The share of an order's costs that a shipment charges. */
export interface WaybillFee {
  id?: number
  waybillid: number
  offer_id: number
  fright: number
}

export interface WaybillNote {
  id?: number
  waybillInfoid: number
  /** The kind of document: "报关单", "清关单", "退税单", "提(运)单" or "其他". */
  type: string
  content: string
  file: UploadResult | null
  /** Unix seconds. */
  createTime: number
}

/** Filters of the shipment lists; empty fields don't filter. */
export interface WaybillQuery {
  index?: number
  size?: number
  /** In its numbers, those of its orders, customer, creator and remark. */
  keyword?: string
  productKeyword?: string
  /** `progressStates` */
  receiveStates?: number[]
  /** `progressStates` */
  receiveState?: number | ''
  /** Only shipments with an overdue payment. */
  receiveOverdue?: '1' | boolean
  accountState?: 'not calculate' | 'calculated' | ''
  needDeclaration?: '0' | '1' | ''
  sysLabel?: string
  /** 1: only shipments without the label. */
  excludeLabel?: 0 | 1
  /** In its notes. */
  comment?: string
  /** A note has a file. */
  hasFile?: boolean
  costfinish?: '0' | '1' | ''
  /** `rebateStates` */
  rebateStatus?: number | ''
  /** In number, goods and supplier of its cost invoices. */
  invoiceKeyword?: string
  /** The number of the customs declaration. */
  baoguandanhao?: string
  countryid?: number | ''
  /** The first planned day of loading. */
  tstartDate?: string | null
  /** The last planned day of loading. */
  tendDate?: string | null
  /** A name under which the customer pays. */
  payName?: string
  /** `progressStates` */
  dispatchState?: number | ''
  /** 1 to 8; 0 before the first one. */
  step?: number | ''
  /** Shipments of one order; 0 for any. */
  offerid?: number
  companyid?: number
  /** Asks for `payMoney` and `paydigests` in each row. */
  showPayMoney?: 1
  /** Asks for `preRebateMoney` in each row. */
  withPreRebate?: 0 | 1
  /** Asks for `rebateStatus` in each row. */
  showRebateStatus?: '0' | '1'
  /** Asks for the dates of loading in each row. */
  showTranDate?: boolean
  /** Due to be loaded within seven days, or not loaded on its day. The earliest day comes first. */
  needZhangyunin7?: 1
  /** The first actual day of loading. */
  sjzyStartDate?: string
  /** The last actual day of loading. */
  sjzyEndDate?: string
  /** The first `accountingQueryDate`. */
  astartDate?: string
  /** The last `accountingQueryDate`. */
  aendDate?: string
  /** The least number of days since the customer's first order. */
  companyday?: string
  /** The largest number of days since the customer's first order. */
  companyday2?: string
  /** "个人": `typeid` is a user; otherwise a department, including those below it. */
  type?: string
  typeid?: number
  /** The report that opens the list. */
  from?: string
  /**
   * The sorted field: `totalPrice`, `deliveryDate` or `sjzyDate`, with `sortBy` as the direction. Empty: the newest
   * come first.
   */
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

/** A line of a dispatch note: goods from a purchase line or from a batch. */
export interface DispatchLine {
  id?: number
  dispatchid: number
  waybillProductid: number
  /** The purchase order's line from which the goods come; 0 for goods from stock. */
  purchaseproductid: number
  /** The stock batch from which the goods come; 0 for goods from a purchase order. */
  warebatchid: number
  /** The stock movement's number. */
  inoutCode: string
  /** In standard units; negative for goods that were returned after their invoice. */
  dispatchProductCount: number
  /** The quantity that had been locked for the shipment. */
  held?: number
  /** For returned goods, the id of the line that dispatched them; otherwise 0. */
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
  /** The quantity on the shipment, in standard units. */
  waybillCount: number
  /** The dispatched quantity of the shipment's line, in standard units. */
  waybillDispatchCount: number
  offerProductid: number
  offer_id: number
  offer_number: string
  companyName: string
  /** The quantity on purchase invoices. */
  bindCount: number
  /** The purchase invoices with this line. */
  invoicelist: { id: number; invoiceid: number; invoiceno: string; count: number }[]
  /** The quantity on invoice notices. */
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
  /** Leaves out lines that are fully invoiced. */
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

/** A returned line, with the product of the dispatched line. */
export interface ReturnRow extends ReturnLine, Omit<DispatchLineFigures, 'dispatchProductid' | 'returnCount'> {
  id: number
  code: string
  createTime: string
  /** The remark on the whole return. */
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

/** A quantity of a batch that was locked or unlocked for a shipment line. */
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
