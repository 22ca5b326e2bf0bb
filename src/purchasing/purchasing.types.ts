import type { UploadResult } from '@/foundation/kit'
import type { LineProduct } from '@/products'
import type { SupplierType } from './suppliers/supplierTypes'

/**
 * Each record has two types: what is kept, and what the service works out from it and from its neighbours whenever it is
 * read. A listed row is both.
 */

/** A purchase order. */
export interface Purchase {
  id?: number
  /** Left empty, the service gives the number. */
  purchaseCode: string
  supplierid: number
  supplierCompanyName: string
  contactName: string
  contactPhone: string
  currency: string
  /** Units of the base currency for one of this currency. */
  exchangeRate: number
  paymentCname: string
  paymentEname: string
  /** Days of credit. */
  payday: number
  /** Prepayment in percent. */
  propay: number
  paymentDetail: string
  preQualitytestDate: string
  /** Days ahead. */
  preQualitytestDateRemind: number
  actQualitytestDate: string
  mark: string
  deliveryPoints: string
  remark: string
  /** Labels, joined by ",". */
  label: string
  user_id: number
  /** `approvalStates` */
  approveState: number
  /** Unix seconds. */
  createTime: number
  /** What finance has set for the payments, whatever the sums say: that they are settled, with what was open then. */
  payFinish?: boolean | number
}

export interface PurchaseFigures {
  createUsername: string
  /** The sum of its costs. */
  freight: number
  totalPrice: number
  /** In lists what has been requested, in the detail and for the supplier what has been paid. */
  payMoney: number
  /** One text for each payment request. */
  paydigests: string[]
  /** `progressStates` */
  payState: 0 | 1 | 2
  /** When the payment falls due, "yyyy-MM-dd"; empty without a date of delivery. */
  payDate: string
  /** The value of what was dispatched or taken into stock. */
  comeMoney: number
  /** `progressStates` */
  fahuoState: 0 | 1 | 2
  /** `progressStates` */
  invoiceState: 0 | 1 | 2
}

export interface PurchaseRow extends Purchase, PurchaseFigures {
  id: number
}

/** Other records call its id `purchaseproductid`. */
export interface PurchaseLine extends LineProduct {
  id?: number
  purchaseid: number
  /** The order line that it is bought for; 0 for stock. */
  offerProductid: number
  /** A part of that order line's product. */
  is_bom: 0 | 1
  supplierName: string
  count: number
  /** With tax, per unit of the line, in the order's currency. */
  price: number
  /** Percent. */
  vatrate: number
  deliveryDate: string
  /** When the goods are ready. */
  huohaoDate: string
  remark: string
  /** What the order line was waiting for when this one was made, in sales units: their standard units and name. */
  waitPurchaseCount: number
  xiaoshoubeishu: number
  xiaoshouunit: string
}

export interface PurchaseLineFigures {
  fenxiangzongjia: number
  /** All three in the line's unit; `shengyushuliang` is left. */
  dispatchCount: number
  batchCount: number
  shengyushuliang: number
  /** `progressStates` */
  dispatchState: 0 | 1 | 2
  /** Of its newest arrival notice; empty without one. */
  deliverynoticeCreateTime: string
  deliverynoticeDate: string
  qualityRequired: 0 | 1 | null
  /** The newest result: passed or failed. */
  qualityCheckState: 0 | 1 | null
  /** Its goods may be dispatched or taken into stock. */
  allowDelivery: boolean
  offer_id: number
  offer_number: string
  offerUsername: string
  supplierDigest: string
}

/** With what lists of lines show of their purchase order. */
export interface PurchaseLineRow extends PurchaseLine, PurchaseLineFigures {
  id: number
  purchaseCode: string
  supplierid: number
  supplierCompanyName: string
  currency: string
  exchangeRate: number
  /** `approvalStates` */
  approveState: number
  actQualitytestDate: string
  createUsername: string
  createTime: number
}

/** A line as the detail and the editor read it. */
export interface PurchaseLineDetail extends PurchaseLine, PurchaseLineFigures {
  id: number
  firstimg: string
  /** What the order line sells, in its unit, and what it may cost: per standard unit, in the base currency. */
  amount: number
  offerPurchasePrice: number | null
  /** The product's standard price. */
  purchase: number | null
  purchaseCurrency: string
  /** Its order has notes that buyers may read. */
  existOfferCommont: boolean
  /** When asked for with `hasProductProfit`: what its order line earns at this price, as for a `PurchaseApproval`. */
  chanpinlirun?: number
  lirunlv?: number | null
  /** When asked for with `withunit`; the standard unit comes first. */
  unitlist?: ProductUnits
}

export interface PurchaseDetail {
  /** Here `payMoney` is what has been paid. */
  purchase: PurchaseRow & Partial<Pick<PurchaseApproval, 'lirun' | 'lirunlv'>>
  productlist: PurchaseLineDetail[]
  costlist: PurchaseCost[]
  /** Who has to decide on it; nobody unless it waits. */
  approveUserid?: number
}

/** One request for a decision on a purchase order. */
export interface PurchaseApproval extends Pick<
  PurchaseRow,
  'purchaseCode' | 'supplierCompanyName' | 'currency' | 'totalPrice' | 'paymentCname' | 'paymentEname'
> {
  id: number
  purchaseid: number
  /** Whose order it is. */
  purchaseUsername: string
  submitUsername: string
  /** Unix seconds, as the next one; empty until it is decided. */
  createTime: number
  approveTime: number | ''
  approveUsername: string
  /** `approvalStates` */
  approvestatus: number
  remark: string
  /** What has changed since it was last decided on. */
  digest: string
  /** What the order's sales lines earn at these prices: in the base currency, and in percent of what they sell for. */
  lirun: number
  lirunlv: number | null
}

export interface PurchaseCost {
  id?: number
  purchaseid: number
  cname: string
  ename: string
  money: number
  remark: string
}

export interface PurchaseNote {
  id?: number
  purchaseid: number
  content: string
  file: UploadResult | null
  /** Unix seconds. */
  createTime: number
}

/** What a product can be counted in. */
type ProductUnits = { id?: number; cname: string; ename: string; beishu: number }[]

/** The last purchase of a product: the price per unit of that time, which held so many standard units. */
export interface LastPurchase {
  lastPurchasePrice: number | null
  lastPurchaseCurrency: string
  lastPurchaseExchangeRate: number
  lastPurchaseDate: string
  lastPurchasebeishu: number
}

/** An order line that still has to be bought, wholly or in part. */
export interface WaitingLine extends LastPurchase, Omit<LineProduct, 'beishu'> {
  offer_id: number
  offer_number: string
  gmt_create: string
  offerProductid: number
  is_bom: 0 | 1
  /** What the order's customer has paid, in percent. */
  receivePercent: number
  supplierDigest: string
  supplierNames: string
  supplierName: string
  /** The sales unit, and its standard units. */
  amount: number
  unit: string
  xiaoshoubeishu: number
  unitlist: ProductUnits
  purchaseCount: number
  /** In stock. */
  allBatchNum: number
  /** One text for each of its shipment lines that isn't dispatched. */
  waybillDigest: string[]
  /** Days. */
  delivery: number
  purchaseRemark: string
  mark: string
  offerUsername: string
  /** Per standard unit, in the base currency. */
  offerPurchasePrice: number | null
  /** The product's standard price. */
  purchase: number | null
  purchaseCurrency: string
  vatrate: number
}

/** What purchases and their lines are both asked for; an absent or empty condition doesn't filter. */
export interface CommonQuery {
  index?: number
  size?: number
  keyword?: string
  offerCode?: string
  approveState?: number | ''
  fahuoState?: number[] | null
  purpose?: 'gonghuo' | 'beihuo' | ''
  hastax?: '0' | '1' | ''
  startDate?: string | null
  endDate?: string | null
  /** 0 for any. */
  supplierid?: number
  showFahuoState?: 1
  orderBy?: string
  sortBy?: 'ascending' | 'descending' | null | ''
}

export interface PurchaseQuery extends CommonQuery {
  /** Joined by ",". */
  ids?: string
  productKeyword?: string
  /** Both spellings are in use. */
  payStates?: number[]
  payState?: number[]
  inspection?: '0' | '1' | ''
  /** 3: needs no invoice. */
  invoiceState?: number | ''
  hasFile?: boolean
  showPayDigest?: 1
  showComeMoney?: 1
}

export interface PurchaseLineQuery extends CommonQuery {
  purchaseCode?: string
  supplierCompanyName?: string
  product_id?: number
  hasbatchCount?: 1
  /** "1": announced. */
  hasDeliveryNotice?: string
  /** "1": may be dispatched or taken into stock. */
  hasQualityCheck?: string
  withQualityCheck?: '1'
  hasProductProfit?: boolean
  weiwancheng?: boolean
}

export interface DeliveryNotice {
  id?: number
  code: string
  deliveryDate: string
  remark: string
  user_id: number
  createTime: string
}

export interface DeliveryNoticeLine {
  id?: number
  deliverynoticeid: number
  purchaseproductid: number
  /** Its goods wait for a passed check. */
  qualityRequired: 0 | 1
  remark: string
  inspectorid: number
  inspectorTime: string
}

export interface QualityCheck {
  id?: number
  code: string
  remark: string
  filelist: (UploadResult & { id: number })[]
  user_id: number
  createTime: string
  /** The notes of orders with which its files are shared. */
  noteids?: number[]
}

export interface QualityCheckLine {
  id?: number
  qualitycheckid: number
  deliverynoticeproductid: number
  /** Passed or failed. */
  state: 0 | 1
  remark: string
}

/** A line of an arrival notice, with its notice, its purchase order and what the inspectors found. */
export interface ArrivalRow extends Pick<
  PurchaseLineRow,
  | 'product_id'
  | 'productCname'
  | 'materialCode'
  | 'productType'
  | 'specification'
  | 'supplierDigest'
  | 'count'
  | 'unitCname'
  | 'unitEname'
  | 'beishu'
  | 'batchCount'
  | 'dispatchCount'
  | 'purchaseCode'
  | 'supplierCompanyName'
> {
  deliverynoticeproductid: number
  deliverynoticeid: number
  qualityRequired: 0 | 1
  deliverynoticeproductRemark: string
  deliverynoticeCode: string
  /** Of the goods' arrival. */
  deliveryDate: string
  deliverynoticeRemark: string
  deliverynoticeUserName: string
  inspectorid: number | null
  inspectorName: string
  inspectorTime: string
  /** The result, its record with the files, and who found it when; empty as long as there is none. */
  id: number | null
  /** Passed or failed. */
  state: 0 | 1 | null
  remark: string
  qualitycheckid: number | null
  code: string
  qualitycheckRemark: string
  filelist: (UploadResult & { id: number })[]
  userName: string
  createTime: string
}

export interface Supplier {
  id?: number
  companyName: string
  name: string
  level: string
  supplierCode: string
  evaluationScore: string
  type: SupplierType | ''
  companyPhone: string
  product: string
  sourcePlace: string
  country_code: string
  country_name: string
  firstArea: string
  secondArea: string
  city: string
  website: string
  address: string
  remark: string
  /** What its invoices name. */
  idrawer: string
  itaxpayerno: string
  iaddress: string
  ibank: string
  iphone: string
  iaccount: string
  updateTime: string
  updateUserid: number
}

export interface SupplierFigures {
  /** Of its first contact. */
  contactName: string
  contactPhone: string
  updateUser: string
}

export interface SupplierRow extends Supplier, SupplierFigures {
  id: number
}

export interface SupplierContact {
  id?: number
  supplierid: number
  /** Ascending within the supplier. */
  place: number
  name: string
  email: string
  position: string
  phone: string
  wechat: string
  qq: string
  remark: string
}

export interface SupplierDetail {
  supplier: SupplierRow
  /** The first one is the supplier's main contact. */
  contactlist: SupplierContact[]
}

export interface SupplierNote {
  id?: number
  supplierid: number
  content: string
  file: UploadResult | null
  /** Unix seconds. */
  createTime: number
}

export interface SupplierAccount {
  id?: number
  supplierid: number
  /** A name for this payment information. */
  name: string
  payName: string
  payAccount: string
  bankName: string
  bankAddress: string
  swiftCode: string
  remark: string
}

/** A product that a supplier delivers, with its latest price per standard unit. */
export interface SupplierQuotation {
  id?: number
  supplierid: number
  productid: number
  price: number | null
  deliveryDay: number | null
  remark: string
  priceUpdateTime: string
  /** Unix seconds. */
  createTime: number
}

export interface SupplierQuotationFigures {
  /** The supplier's name and kind. */
  companyName: string
  type: Supplier['type']
  cname: string
  productCode: string
  model_number: string
  standard: string
  purchaseCurrency: string
  unitCname: string
}

export interface SupplierQuotationRow extends SupplierQuotation, SupplierQuotationFigures {
  id: number
}

/** Conditions of the supplier list; an absent or empty one doesn't filter. */
export interface SupplierQuery {
  index?: number
  size?: number
  keyword?: string
  type?: Supplier['type']
  /** A type that is left out. */
  notype?: Supplier['type']
  /** Suppliers of these products. */
  productidList?: number[]
}
