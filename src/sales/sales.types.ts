import type { UploadResult } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import type { LineProduct, ProductRow } from '@/products'

/**
 * Each record has two types: what is kept, and what the service works out from it and from its neighbours whenever it is
 * read. A listed row is both.
 */

/** A quotation (1), PI (2) or order (3). */
export interface Offer {
  id?: number
  type: OfferKind
  /** Left empty, the service gives the number. */
  offer_number: string
  /** The user's own number. */
  offerCode2: string
  company_id: number
  companyName: string
  contactName: string
  contactPhone: string
  contactEmail: string
  /** The company header on its documents. */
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
  delivery: number
  paymentCname: string
  paymentEname: string
  paymentNeedApprove: 0 | 1
  /** Days of credit. */
  payday: number
  payment_detail: string
  commission: number | null
  commission_name: string
  mark: string
  remark: string
  user_id: number
  /** Merchandisers, ids joined by ",". */
  mers: string
  /** `offerStates`; 8 is shown while `check_date` is set. */
  approve_state: number
  /** It ran before, so it goes on counting while a change waits for approval. */
  approved?: boolean
  gmt_create: string
  gmt_modified: string
  /** The merchandiser has registered all costs. */
  costFinish: 0 | 1
  /** What finance has set for the receipts, whatever the sums say: that they are settled, with what was open then. */
  receiveFinish?: boolean | number
  /** When it was accounted; empty until then. */
  check_date: string
  /** The day under which the accounting counts, "yyyy-MM-dd". */
  accountingQueryDate: string
  /** The result of the accounting, in the base currency and in percent of the receipts. */
  accounted?: { profit: number; margin: number }
}

export interface OfferFigures {
  userName: string
  headName: string
  countryCname: string
  total_money: number
  saleTotalCost: number
  merTotalCost: number
  /** Costs that shipments have taken over. */
  useTotalCost: number
  receiveMoney: number
  /** `progressStates` */
  receiving_state: 0 | 1 | 2
  /** Received and total, such as "USD 0 / 1,400". */
  receiveDigest: string
  /** `progressStates` */
  purchaseState: 0 | 1 | 2 | 3
  /** `progressStates` */
  waybillState: 0 | 1 | 2
  /** What payment requests ask for, in the offer's currency, and one text for each of them. */
  payMoney: number
  paydigests: string[]
  /** Such as "Camping table × 80 PCS; Parasol × 40 PCS". */
  productDigests: string
  /** The profit, such as "CNY 1,444.42 · 14.53%". */
  lirunDigests: string
  /** Of an accounted order its result, else what is expected. */
  total_profit_order: number
  profit_margin_order: number | null
}

export interface OfferRow extends Offer, OfferFigures {
  id: number
}

/** Other records call its id `offerProductid`. */
export interface OfferLine extends LineProduct {
  id?: number
  offer_id: number
  sort: number
  /** 1 fixed, 2 variable. */
  price_type: number
  price_term: string
  img: string
  amount: number
  price: number
  deliveryDate: string
  /** Percent. */
  vatrate: number
  rebaterate: number
  exportrate: number
  basicProfit: number
  finishedCost: number
  /** Per standard unit, in the base currency. */
  purchase: number | null
  purchaseCurrency: string
  commendPrice: string
  remark: string
  purchaseRemark: string
  /** Nothing has to be bought for it: `purchaseState` 3. */
  noPurchase: 0 | 1
  /** Made of parts. */
  is_bom: 0 | 1
  /** The parts with which it was bought, once its product is made of others. */
  bill?: { id: number; child_product_id: number; quantity: number }[]
  /** What finance has entered for the whole line, in the base currency. */
  accounted?: { unitPrice: number; purchase: number; rebate: number; duty: number }
}

export interface OfferLineFigures {
  /** The line's total. */
  fenxiangzongjia: number
  /** The same as `unitCname`. */
  unit: string
  /** Both in the line's unit. */
  purchaseCount: number
  waybillCount: number
  /** `progressStates` */
  purchaseState: 0 | 1 | 2 | 3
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

/** A line with what editors and details draw beside it. */
export interface OfferLineDetail extends OfferLineRow, Partial<LastDeal> {
  /** What the user may see of purchase price, profit rate and processing cost. */
  purchaseVisible: boolean
  basicProfitVisible: boolean
  finishedCostVisible: boolean
  /** What one costs the company, in the document's currency. */
  price_exw?: number | null
  /** When asked for with `withunit` and `withimglist`. */
  unitlist?: ProductRow['unitlist']
  imglist?: ProductRow['imglist']
}

export interface OfferCost {
  id?: number
  offer_id: number
  cname: string
  ename: string
  salemoney: number
  saleremark: string
  /** The merchandiser's confirmation. */
  merid: number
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
  /** Who has to decide on it, while it waits. */
  approveUserid?: number
  /** Its customer is a colleague's, whom the user may not open. */
  foreignCustomer?: boolean
}

export interface OfferNote {
  id?: number
  offer_id: number
  content: string
  /** Buyers may read it. */
  allow2p: 0 | 1
  file: UploadResult | null
  gmt_create: string
}

/** A receipt that is expected. */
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
  keyword?: string
  payName?: string
  productName?: string
  owner?: 'wode' | 'suoyou'
  user_role?: string
  user_id?: number
  organization_id?: number
  country_id?: number | ''
  /** Salespeople, ids joined by ",". */
  uids?: string
  approveState?: number[]
  label?: string
  labelExclude?: '0' | '1'
  waybillState?: number | ''
  purchaseState?: number | ''
  receiveState?: number[]
  costfinish?: 0 | 1 | ''
  accountState?: 'Not Accounted' | 'Accounted' | ''
  market?: string
  money_low?: number | string
  money_high?: number | string
  delivery?: number | string
  comment?: string
  hasfile?: 0 | 1
  startDate?: string | null
  endDate?: string | null
  /** Orders of one shipment; 0 for any. */
  waybillid?: number
  company_id?: number
  showPayMoney?: 0 | 1
  showProductDigest?: boolean
  /** The accounting's days. */
  astartDate?: string
  aendDate?: string
  /** Least and most days since the customer's first order. */
  companyday?: string
  companyday2?: string
  /** A person ("个人"), or a department with all below it. */
  type2?: string
  typeid?: number
}

/** A month's target of a salesperson or a department. */
export interface SaleTarget {
  id?: number
  /** One of both is 0. */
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
  /** When it was answered; empty until then. */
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

/** Belongs to a line, though its field is called `inquiryid`. */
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
  /** Both name the part. */
  product_id: number
  child_product_id: number
  cname: string
  product_code: string
  model_number: string
  standard: string
  /** In one kit. */
  quantity: number
}

/** Where the goods of an order's or a shipment's line came from, as its accounting shows it. */
export interface DeliverySource {
  source: '采购' | '库存'
  count: number
  unit: string
  /** The purchase price. */
  price: number
  /** Of a purchase. */
  purchaseid?: number
  purchaseCode?: string
  name?: string
  purchaseCurrency?: string
  /** `progressStates` */
  payState?: 0 | 1 | 2
  purchaseOtherPayment?: number
  /** Of a stock batch. */
  batch?: string
  inoutCode?: string
}
