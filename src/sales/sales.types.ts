import type { UploadResult } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import type { LineProduct, ProductRow } from '@/products'

/**
 * Most records have two types: the fields that are stored (`Offer`), and those that the service calculates whenever the
 * record is read (`OfferFigures`). The rows of lists have both (`OfferRow`).
 */

/** A quotation (1), PI (2) or order (3). */
export interface Offer {
  id?: number
  type: OfferKind
  /** If it is empty, the service assigns a number. */
  offer_number: string
  /** The user's own number. */
  offerCode2: string
  company_id: number
  companyName: string
  contactName: string
  contactPhone: string
  contactEmail: string
  /** The company header (name, address, logo) on printed documents. */
  headid: number
  currencyEname: string
  /** Units of the base currency for one of this currency. */
  exchange_rate: number
  market: string
  transportWay: string
  priceTerm: string
  destination_country_id: number
  shipping_port: string
  destination_port: string
  /** The PI that an order comes from. */
  piid: number | null
  picode: string
  /** Labels, joined by ",". */
  label: string
  /** Days. */
  effective_day: number | null
  /** Days from the order to the delivery. */
  delivery: number
  paymentCname: string
  paymentEname: string
  paymentNeedApprove: 0 | 1
  /** Days of credit. */
  payday: number
  payment_detail: string
  /** An amount in the offer's currency, which the prices contain. */
  commission: number | null
  commission_name: string
  mark: string
  remark: string
  user_id: number
  /** Merchandisers, ids joined by ",". */
  mers: string
  /** `offerStates`; 8 is shown while `check_date` is set. */
  approve_state: number
  /** Approved before: the offer still counts while a change to it waits for approval. */
  approved?: boolean
  gmt_create: string
  gmt_modified: string
  /** The merchandiser has registered all costs. */
  costFinish: 0 | 1
  /**
   * Set by finance, whatever the receipts add up to. A number: settled, with this amount still open. False: not
   * settled.
   */
  receiveFinish?: boolean | number
  /** When the order was accounted; empty until then. */
  check_date: string
  /** The day for which reports count the accounted order, "yyyy-MM-dd". */
  accountingQueryDate: string
  /** The result of the accounting, in the base currency and in percent of the receipts. */
  accounted?: { profit: number; margin: number }
}

export interface OfferFigures {
  userName: string
  headName: string
  countryCname: string
  /** The lines (`fenxiangzongjia`) and the salesperson's costs (`salemoney`) together, in the offer's currency. */
  total_money: number
  /** The costs as the salesperson has entered them: the sum of `salemoney`. */
  saleTotalCost: number
  /** The costs as the merchandiser has confirmed them: the sum of `mermoney`. They don't change `total_money`. */
  merTotalCost: number
  /** Costs that shipments have taken over. */
  useTotalCost: number
  /** In the offer's currency. */
  receiveMoney: number
  /** `progressStates` */
  receiving_state: 0 | 1 | 2
  /** Received and total, such as "USD 0 / 1,400". */
  receiveDigest: string
  /** `progressStates` */
  purchaseState: 0 | 1 | 2 | 3
  /** `progressStates` */
  waybillState: 0 | 1 | 2
  /** The sum of the payment requests for the offer, in its currency. */
  payMoney: number
  /** A text for each of these payment requests. */
  paydigests: string[]
  /** Such as "Camping table × 80 PCS; Parasol × 40 PCS". */
  productDigests: string
  /** The profit, such as "CNY 1,444.42 · 14.53%". */
  lirunDigests: string
  /** The accounted profit; before the accounting, the expected one. In the base currency. */
  total_profit_order: number
  /** Percent of the receipts; before the accounting, of the total. */
  profit_margin_order: number | null
}

export interface OfferRow extends Offer, OfferFigures {
  id: number
}

/** A product in an offer. Other records call the line's id `offerProductid`. */
export interface OfferLine extends LineProduct {
  id?: number
  offer_id: number
  sort: number
  /** 1 fixed, 2 variable. */
  price_type: number
  price_term: string
  img: string
  amount: number
  /** Per unit of the line, in the offer's currency. */
  price: number
  deliveryDate: string
  /** Percent. */
  vatrate: number
  /** The rebate of the VAT at export, in percent. */
  rebaterate: number
  /** The export duty, in percent. */
  exportrate: number
  /** The product's profit rate in percent. */
  basicProfit: number
  /** Processing, per standard unit. */
  finishedCost: number
  /** Per standard unit, in the base currency. */
  purchase: number | null
  purchaseCurrency: string
  /** The recommended prices, such as "12.5-14". */
  commendPrice: string
  remark: string
  purchaseRemark: string
  /** The goods needn't be bought: `purchaseState` is 3. */
  noPurchase: 0 | 1
  /** The parts that were bought for the line, if the product's parts have changed since. */
  bill?: { id: number; child_product_id: number; quantity: number }[]
  /** Entered by finance for the whole line, in the base currency. */
  accounted?: { unitPrice: number; purchase: number; rebate: number; duty: number }
}

export interface OfferLineFigures {
  /** The line's total: price × amount. */
  fenxiangzongjia: number
  /** The same as `unitCname`. */
  unit: string
  /** The quantity on purchase orders, in the line's unit. */
  purchaseCount: number
  /** The quantity on shipments, in the line's unit. */
  waybillCount: number
  /** `progressStates`. In answers for an editor, 3 only if a user has chosen it: the editor sends it back. */
  purchaseState: 0 | 1 | 2 | 3
  /** The product is a kit, made of parts. */
  is_bom: 0 | 1
  priceTerms: string
}

export interface OfferLineRow extends OfferLine, OfferLineFigures {
  id: number
}

/** The last order in which a customer bought a product: price and unit, currency and rate, time. */
export interface LastDeal {
  lastDealPrice: number
  lastDealBeishu: number
  lastDealCurrency: string
  lastDealExchange: number
  lastDealTime: string
}

/** A line with the further data that editors and details show. */
export interface OfferLineDetail extends OfferLineRow, Partial<LastDeal> {
  /** Whether the user may see the purchase price. */
  purchaseVisible: boolean
  /** Whether the user may see the profit rate. */
  basicProfitVisible: boolean
  /** Whether the user may see the processing cost. */
  finishedCostVisible: boolean
  /** The cost of one unit (purchase and processing), in the offer's currency. */
  price_exw?: number | null
  /** Only if the request has `withunit` and `withimglist`. */
  unitlist?: ProductRow['unitlist']
  imglist?: ProductRow['imglist']
}

/** A cost that is charged beside the products, such as freight. */
export interface OfferCost {
  id?: number
  offer_id: number
  cname: string
  ename: string
  /** As the salesperson has entered it, in the offer's currency. */
  salemoney: number
  saleremark: string
  /** The merchandiser who has confirmed the costs. */
  merid: number
  /** As the merchandiser has confirmed it, in the offer's currency. */
  mermoney: number | null
  merremark: string
  confirmTime: string
}

export interface OfferCostRow extends OfferCost {
  id: number
  merName: string
}

export interface OfferDetail {
  offer: OfferRow
  productlist: OfferLineDetail[]
  costlist: OfferCostRow[]
  /** The approver, while the offer waits for approval. */
  approveUserid?: number
  /** The customer belongs to a colleague: the user may not open the customer's record. */
  foreignCustomer?: boolean
}

export interface OfferNote {
  id?: number
  offer_id: number
  content: string
  /** Buyers may read the note. */
  allow2p: 0 | 1
  file: UploadResult | null
  gmt_create: string
}

/** An expected receipt. */
export interface PreReceive {
  id?: number
  offer_id: number
  receiving_money: number
  oper_date: string
  remark: string
}

/** Conditions of the offer lists; an absent or empty one doesn't filter. */
export interface OfferQuery {
  index?: number
  size?: number
  id?: number | string
  type?: number | string
  /** In number, own number, label and customer. */
  keyword?: string
  /** A name under which the customer pays. */
  payName?: string
  productName?: string
  /** "wode": only those of the user; "suoyou": all that he may see. */
  owner?: 'wode' | 'suoyou'
  /**
   * "creator", or "creandmer" for creator and merchandisers. May be ignored: users only see offers on which they work.
   */
  user_role?: string
  user_id?: number
  organization_id?: number
  country_id?: number | ''
  /** Salespeople, ids joined by ",". */
  uids?: string
  /** `offerStates` */
  approveState?: number[]
  label?: string
  /** "1": only offers without the label. */
  labelExclude?: '0' | '1'
  /** `progressStates` */
  waybillState?: number | ''
  /** `progressStates` */
  purchaseState?: number | ''
  /** `progressStates` */
  receiveState?: number[]
  costfinish?: 0 | 1 | ''
  accountState?: 'Not Accounted' | 'Accounted' | ''
  market?: string
  /** The least total, in the base currency. */
  money_low?: number | string
  /** The largest total, in the base currency. */
  money_high?: number | string
  /** To be delivered within so many days from today. */
  delivery?: number | string
  /** In its notes. */
  comment?: string
  /** 1: a note has a file. */
  hasfile?: 0 | 1
  /** The first day on which it was created. */
  startDate?: string | null
  /** The last day on which it was created. */
  endDate?: string | null
  /** Orders of one shipment; 0 for any. */
  waybillid?: number
  company_id?: number
  /** Asks for `payMoney` and `paydigests` in each row. */
  showPayMoney?: 0 | 1
  /** Asks for `productDigests` in each row. */
  showProductDigest?: boolean
  /** Days of `accountingQueryDate`. */
  astartDate?: string
  aendDate?: string
  /** The least number of days since the customer's first order. */
  companyday?: string
  /** The largest number of days since the customer's first order. */
  companyday2?: string
  /** With "个人", `typeid` is a person, otherwise a department, which includes those below it. */
  type2?: string
  typeid?: number
}

/** The sales targets of a salesperson or a department for the months of a year. */
export interface SaleTarget {
  id?: number
  /** Either `user_id` or `department_id` is 0. */
  user_id: number
  department_id: number
  /** The year. */
  age: number
  months: number[]
}

/** A request for prices to a colleague in purchasing. */
export interface Inquiry {
  id?: number
  inquiryCode: string
  userid: number
  /** The buyer who has to answer. */
  anUserid: number
  market: string
  deliveryPoints: string
  remark: string
  createTime: string
}

export interface InquiryLine {
  id?: number
  inquiryid: number
  productid: number
  count: number
  brand: string
  remark: string
  price: number | null
  currency: string
  purchaseValidDate: string
  VAT_rate: number
  deliveryDay: number | null
  minCount: number | null
  replyRemark: string
  /** When the buyer answered; empty until then. */
  anTime: string
}

export interface InquiryLineFigures {
  userid: number
  userName: string
  anUserid: number
  anUsername: string
  inquiryCode: string
  market: string
  deliveryPoints: string
  inquiryRemark: string
  createTime: string
  atthCount: number
  cname: string
  productCode: string
  model_number: string
  standard: string
  unitCname: string
  unitEname: string
  tradeTerms: string
}

export interface InquiryLineRow extends InquiryLine, InquiryLineFigures {
  id: number
}

/** A message about a line of an inquiry: `inquiryid` is the id of that line. */
export interface InquiryComment {
  id?: number
  inquiryid: number
  content: string
  createTime: string
  userid: number
}

/** A file of a whole inquiry. */
export interface InquiryFile extends UploadResult {
  id?: number
  source_id: number
  gmt_create: string
}

/** A part of a product that an order line sells whole. */
export interface OfferPart {
  /** Both are the part's id. */
  product_id: number
  child_product_id: number
  cname: string
  product_code: string
  model_number: string
  standard: string
  /** How many of the part are in one kit. */
  quantity: number
}

/** Where the goods of an order's or a shipment's line came from, as its accounting shows it. */
export interface DeliverySource {
  source: '采购' | '库存'
  count: number
  unit: string
  /** The purchase price. */
  price: number
  /** Only for purchased goods (采购). */
  purchaseid?: number
  purchaseCode?: string
  name?: string
  purchaseCurrency?: string
  /** `progressStates` */
  payState?: 0 | 1 | 2
  purchaseOtherPayment?: number
  /** Only for goods from stock (库存). */
  batch?: string
  inoutCode?: string
}
