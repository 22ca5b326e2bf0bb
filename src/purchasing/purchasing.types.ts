import type { UploadResult } from '@/foundation/kit'
import type { LineProduct } from '@/products'
import type { SupplierType } from './suppliers/supplierTypes'

/**
 * Each record has two types: one for the stored fields, and one, called `…Figures`, for those that the service
 * calculates for each answer. A row of a list has both.
 */

/** A purchase order. */
export interface Purchase {
  id?: number
  /** Empty: the service chooses the number. */
  purchaseCode: string
  supplierid: number
  supplierCompanyName: string
  contactName: string
  contactPhone: string
  currency: string
  /** The value of one unit of `currency` in the base currency. */
  exchangeRate: number
  paymentCname: string
  paymentEname: string
  /** Days of credit. */
  payday: number
  /** Prepayment in percent. */
  propay: number
  paymentDetail: string
  preQualitytestDate: string
  /** The buyer is reminded so many days before `preQualitytestDate`. */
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
  /** Finance has marked the order as paid or unpaid by hand. A number: as paid, when so many cents were still open. */
  payFinish?: boolean | number
}

export interface PurchaseFigures {
  createUsername: string
  /** The sum of the costs besides the goods. */
  freight: number
  totalPrice: number
  /** In lists the requested amount; in the order's detail and in that of the supplier the paid one. */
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

/** A line of a purchase order. In other records, `purchaseproductid` is its id. */
export interface PurchaseLine extends LineProduct {
  id?: number
  purchaseid: number
  /** The id of the sales order's line that the goods are for; 0 for stock. */
  offerProductid: number
  /** 1: the goods are a part of that line's product. */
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
  /** The quantity that the sales order's line needed when this line was added, in the unit of the sales order. */
  waitPurchaseCount: number
  /** Standard units in one unit of the sales order. */
  xiaoshoubeishu: number
  /** The name of that unit. */
  xiaoshouunit: string
}

export interface PurchaseLineFigures {
  /** The line's total. */
  fenxiangzongjia: number
  /** The dispatched quantity, in the line's unit like the next two. */
  dispatchCount: number
  /** The quantity that was taken into stock. */
  batchCount: number
  /** The quantity that is neither dispatched nor in stock. */
  shengyushuliang: number
  /** `progressStates` */
  dispatchState: 0 | 1 | 2
  /** When the newest arrival notice was written; empty without one. */
  deliverynoticeCreateTime: string
  deliverynoticeDate: string
  qualityRequired: 0 | 1 | null
  /** The newest inspection. 1: passed, 0: failed. */
  qualityCheckState: 0 | 1 | null
  /** Whether the goods may be dispatched or taken into stock. */
  allowDelivery: boolean
  offer_id: number
  offer_number: string
  offerUsername: string
  supplierDigest: string
}

/** A row in lists of lines, with fields of its purchase order. */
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

/** A line in the detail and in the editor of a purchase order. */
export interface PurchaseLineDetail extends PurchaseLine, PurchaseLineFigures {
  id: number
  firstimg: string
  /** The quantity of the sales order's line, in its unit. */
  amount: number
  /** The purchase price in the sales order: per standard unit, in the base currency. */
  offerPurchasePrice: number | null
  /** The product's standard price. */
  purchase: number | null
  purchaseCurrency: string
  /** The sales order has notes that buyers may read. */
  existOfferCommont: boolean
  /** Only with `hasProductProfit`: the profit of the sales order's line at this price, as in `PurchaseApproval`. */
  chanpinlirun?: number
  lirunlv?: number | null
  /** Only with `withunit`; the standard unit comes first. */
  unitlist?: ProductUnits
}

export interface PurchaseDetail {
  /** `payMoney` is the paid amount here. */
  purchase: PurchaseRow & Partial<Pick<PurchaseApproval, 'lirun' | 'lirunlv'>>
  productlist: PurchaseLineDetail[]
  costlist: PurchaseCost[]
  /** The user who has to approve the order; only while it waits for approval. */
  approveUserid?: number
}

/** A request to approve a purchase order, and the decision on it. */
export interface PurchaseApproval extends Pick<
  PurchaseRow,
  'purchaseCode' | 'supplierCompanyName' | 'currency' | 'totalPrice' | 'paymentCname' | 'paymentEname'
> {
  id: number
  purchaseid: number
  /** The buyer who has written the order. */
  purchaseUsername: string
  submitUsername: string
  /** Unix seconds. */
  createTime: number
  /** Unix seconds; empty before the decision. */
  approveTime: number | ''
  approveUsername: string
  /** `approvalStates` */
  approvestatus: number
  remark: string
  /** The changes since the last decision. */
  digest: string
  /** The profit of the sales orders at these purchase prices, in the base currency. */
  lirun: number
  /** The profit in percent of the sales price. */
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

/** The units of a product. `beishu`: standard units in one of them. */
type ProductUnits = { id?: number; cname: string; ename: string; beishu: number }[]

/** The last purchase of a product. The price is for a unit of `lastPurchasebeishu` standard units. */
export interface LastPurchase {
  lastPurchasePrice: number | null
  lastPurchaseCurrency: string
  lastPurchaseExchangeRate: number
  lastPurchaseDate: string
  lastPurchasebeishu: number
}

/** A sales order's line whose goods still have to be bought, wholly or in part. */
export interface WaitingLine extends LastPurchase, Omit<LineProduct, 'beishu'> {
  offer_id: number
  offer_number: string
  gmt_create: string
  offerProductid: number
  is_bom: 0 | 1
  /** How much of the order the customer has paid, in percent. */
  receivePercent: number
  supplierDigest: string
  supplierNames: string
  supplierName: string
  /** The sold quantity. */
  amount: number
  /** The unit in which the order sells. */
  unit: string
  /** Standard units in one `unit`. */
  xiaoshoubeishu: number
  unitlist: ProductUnits
  /** The quantity that needn't be bought any more: it was bought for the order, or has left from stock. */
  purchaseCount: number
  /** In stock, in standard units. */
  allBatchNum: number
  /** A text for each shipment line of these goods that isn't dispatched. */
  waybillDigest: string[]
  /** Days. */
  delivery: number
  purchaseRemark: string
  mark: string
  offerUsername: string
  /** The purchase price in the order: per standard unit, in the base currency. */
  offerPurchasePrice: number | null
  /** The product's standard price. */
  purchase: number | null
  purchaseCurrency: string
  vatrate: number
}

/** Conditions for purchase orders and for their lines. An absent or empty condition doesn't filter. */
export interface CommonQuery {
  index?: number
  size?: number
  keyword?: string
  offerCode?: string
  /** `approvalStates` */
  approveState?: number | ''
  /** `progressStates` of the delivery. */
  fahuoState?: number[] | null
  /** Bought for orders ("gonghuo") or for stock ("beihuo"). */
  purpose?: 'gonghuo' | 'beihuo' | ''
  /** "1": with VAT. */
  hastax?: '0' | '1' | ''
  /** The first day on which the purchase order was created. */
  startDate?: string | null
  /** The last day on which the purchase order was created. */
  endDate?: string | null
  /** 0 for any. */
  supplierid?: number
  showFahuoState?: 1
  /**
   * The sorted field, with `sortBy` as the direction: `preQualitytestDate` or `actQualitytestDate`, of lines also
   * `deliveryDate` and `huohaoDate`. Empty: the newest come first.
   */
  orderBy?: string
  sortBy?: 'ascending' | 'descending' | null | ''
}

export interface PurchaseQuery extends CommonQuery {
  /** Joined by ",". */
  ids?: string
  productKeyword?: string
  /** `progressStates` */
  payStates?: number[]
  /** The same as `payStates`. */
  payState?: number[]
  /** "1": inspected, with an `actQualitytestDate`. */
  inspection?: '0' | '1' | ''
  /** `progressStates`, or 3 for orders that need no invoice. */
  invoiceState?: number | ''
  hasFile?: boolean
  showPayDigest?: 1
  showComeMoney?: 1
}

export interface PurchaseLineQuery extends CommonQuery {
  purchaseCode?: string
  supplierCompanyName?: string
  product_id?: number
  /** Only lines with goods in stock. */
  hasbatchCount?: 1
  /** "1": only lines with an arrival notice. */
  hasDeliveryNotice?: string
  /** "1": only lines whose goods may be dispatched or taken into stock. */
  hasQualityCheck?: string
  withQualityCheck?: '1'
  hasProductProfit?: boolean
  /** Always false; may be ignored. */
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
  /** 1: the goods have to pass an inspection before they are dispatched or taken into stock. */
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
  /** Ids of notes of sales orders that have copies of the files. */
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

/** A line of an arrival notice, with fields of the notice, of the purchase order and of the inspection. */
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
  /** The day on which the goods arrive. */
  deliveryDate: string
  deliverynoticeRemark: string
  deliverynoticeUserName: string
  inspectorid: number | null
  inspectorName: string
  inspectorTime: string
  /** The id of the inspection's result. This and all following fields are empty before the inspection. */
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
  /** The issuer on the supplier's invoices. */
  idrawer: string
  /** The issuer's tax number. */
  itaxpayerno: string
  /** The issuer's address. */
  iaddress: string
  /** The issuer's bank. */
  ibank: string
  /** The issuer's phone. */
  iphone: string
  /** The issuer's account. */
  iaccount: string
  updateTime: string
  updateUserid: number
}

export interface SupplierFigures {
  /** The name of the first contact. */
  contactName: string
  /** The phone number of the first contact. */
  contactPhone: string
  updateUser: string
}

export interface SupplierRow extends Supplier, SupplierFigures {
  id: number
}

export interface SupplierContact {
  id?: number
  supplierid: number
  /** Contacts are sorted by this number. */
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
  /** The supplier's name. */
  companyName: string
  /** The supplier's type. */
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
  /** Leaves out suppliers of this type. */
  notype?: Supplier['type']
  /** Only suppliers of these products. */
  productidList?: number[]
}
