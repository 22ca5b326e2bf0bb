import dayjs from 'dayjs'
import type {
  Claim,
  Invoice,
  InvoiceLine,
  InvoiceNotice,
  InvoiceNoticeLine,
  InvoiceShipment,
  PaymentRequest,
  PaymentTarget,
  Rebate,
  RebateShipment,
  Receipt,
} from '../../src/finance/finance.types'
import type {
  BomLine,
  CustomField,
  CustomFieldValue,
  Product,
  ProductDiscount,
  ProductFile,
  ProductGroup,
  ProductUnit,
  StockBatch,
  StockMove,
} from '../../src/products/products.types'
import type {
  DeliveryNotice,
  DeliveryNoticeLine,
  Purchase,
  PurchaseCost,
  PurchaseLine,
  PurchaseNote,
  QualityCheck,
  QualityCheckLine,
  Supplier,
  SupplierAccount,
  SupplierContact,
  SupplierQuotation,
} from '../../src/purchasing/purchasing.types'
import type {
  Inquiry,
  InquiryComment,
  InquiryFile,
  InquiryLine,
  Offer,
  OfferCost,
  OfferLine,
  OfferNote,
  PreReceive,
  SaleTarget,
} from '../../src/sales/sales.types'
import type {
  Dispatch,
  DispatchLine,
  ReturnGoods,
  ReturnLine,
  StockLock,
  Waybill,
  WaybillFee,
  WaybillLine,
  WaybillNote,
} from '../../src/shipping/shipping.types'
import { collection, type Row } from '../records'
import { now } from '../time'

/** A changed field with its values before and after the change. */
export interface Change {
  label: string
  before: string
  after: string
}

/** A record as it is stored, without figures that follow from other records: `sums.ts` calculates these. */
export type Stored<T> = T & Row
/** Former salespeople, each until a time ("yyyy-MM-dd HH:mm:ss"). Money that came in before still counts for them. */
interface HandedOver {
  formerSellers?: { user_id: number; until: string }[]
}
export interface StoredOffer extends Stored<Offer>, HandedOver {
  /** Costs (below 0: a discount) that a merchandiser has left out of the shipments: only he charges them later. */
  leftOutCosts?: number
  /** The order's costs when its shipments last followed them. */
  formerCosts?: number
  /** The last day on which a shipment gave back goods of this order: they wait for another ship. */
  leftBehind?: string
}
export type StoredOfferLine = Stored<OfferLine>
export interface StoredPurchase extends Stored<Purchase> {
  /** The order was approved once. Its goods stay bought while a change waits for approval, or is refused. */
  approved?: boolean
}
export interface StoredExpected extends Stored<PreReceive> {
  /** The receipts that the order had when this one was planned: only others can pay for it. */
  known: number[]
}
export type StoredPurchaseLine = Stored<PurchaseLine>
export type StoredWaybill = Stored<Waybill> & HandedOver
export type StoredWaybillLine = Stored<WaybillLine>
export type StoredDispatchLine = Stored<DispatchLine>
export interface StoredClaim extends Stored<Claim> {
  /** The claim was made while only orders, or only shipments, could claim receipts: it counts for both. */
  forBoth?: boolean
  /** Made by the service, though the receipt doesn't carry this document's number, but that of its order or shipment. */
  isCounterpart?: boolean
}
export interface StoredReceipt extends Stored<Receipt> {
  /**
   * The row of the bank statement from which the receipt was imported. Finance may have corrected the receipt since.
   */
  statement?: Pick<Receipt, 'registrationDate' | 'payName' | 'currencyEname' | 'money' | 'collectCode2'>
}
export type StoredPayment = Stored<PaymentRequest>
export type StoredInvoice = Stored<Invoice>
export interface StoredProduct extends Stored<Product> {
  /** Imported from a sheet without the column 规格: a later sheet may give the specification. */
  standardUnknown?: boolean
}
export type StoredBatch = Stored<StockBatch>
export type StoredMove = Stored<StockMove>

// Sales
export const offers = collection<StoredOffer>('offers')
/** Orders that were deleted after their money was paid back: the receipts still refer to them. */
export const cancelledOrders = collection<StoredOffer>('cancelledOrders')
export const offerProducts = collection<Stored<OfferLine>>('offerProducts')
export const offerCosts = collection<Stored<OfferCost>>('offerCosts')
export const offerNotes = collection<Stored<OfferNote>>('offerNotes')
export const preReceives = collection<StoredExpected>('preReceives')
export const saleTargets = collection<Stored<SaleTarget>>('saleTargets')
export const inquiries = collection<Stored<Inquiry>>('inquiries')
export const inquiryProducts = collection<Stored<InquiryLine>>('inquiryProducts')
export const inquiryComments = collection<Stored<InquiryComment>>('inquiryComments')
export const inquiryFiles = collection<Stored<InquiryFile>>('inquiryFiles')

export const currentSeller = (document: StoredOffer | StoredWaybill) =>
  'offerUserid' in document ? document.offerUserid : document.user_id
/** The salesperson of an order or shipment at a time. */
export const sellerOn = (document: StoredOffer | StoredWaybill, time: string | number) => {
  const text = typeof time === 'number' ? dayjs.unix(time).format('YYYY-MM-DD HH:mm:ss') : time
  return document.formerSellers?.find(({ until }) => text <= until)?.user_id ?? currentSeller(document)
}
/**
 * The time at which claimed money came in. Money that is claimed later, or claimed again, still counts for the seller of
 * that day.
 */
export const receivedTime = ({ collectid, createTime }: StoredClaim) =>
  Math.min(createTime, dayjs(collects.get(collectid)!.registrationDate).endOf('day').unix())
/** The field to save when an order or shipment goes to another salesperson. */
export const withFormerSeller = (document: StoredOffer | StoredWaybill) => ({
  formerSellers: [...(document.formerSellers ?? []), { user_id: currentSeller(document), until: now() }],
})

// Purchasing
export const purchases = collection<StoredPurchase>('purchases')
export const purchaseProducts = collection<Stored<PurchaseLine>>('purchaseProducts')
export const purchaseCosts = collection<Stored<PurchaseCost>>('purchaseCosts')
export const purchaseNotes = collection<Stored<PurchaseNote>>('purchaseNotes')
export const deliveryNotices = collection<Stored<DeliveryNotice>>('deliveryNotices')
export const deliveryNoticeProducts = collection<Stored<DeliveryNoticeLine>>('deliveryNoticeProducts')
export const qualityChecks = collection<Stored<QualityCheck>>('qualityChecks')
export const qualityCheckProducts = collection<Stored<QualityCheckLine>>('qualityCheckProducts')
export const suppliers = collection<Stored<Supplier>>('suppliers')
export const supplierContacts = collection<Stored<SupplierContact>>('supplierContacts')
export const supplierAccounts = collection<Stored<SupplierAccount>>('supplierAccounts')
export const supplierProducts = collection<Stored<SupplierQuotation>>('supplierProducts')

// Shipping
export const waybills = collection<StoredWaybill>('waybills')
export const waybillProducts = collection<Stored<WaybillLine>>('waybillProducts')
export const waybillFees = collection<Stored<WaybillFee>>('waybillFees')
export const waybillNotes = collection<Stored<WaybillNote>>('waybillNotes')
export const dispatches = collection<Stored<Dispatch>>('dispatches')
export const dispatchProducts = collection<Stored<DispatchLine>>('dispatchProducts')
export const returnGoods = collection<Stored<ReturnGoods>>('returnGoods')
export const returnProducts = collection<Stored<ReturnLine>>('returnProducts')
export const stockLocks = collection<Stored<StockLock>>('stockLocks')

// Products
export const products = collection<Stored<Product>>('products')
export const productUnits = collection<Stored<ProductUnit>>('productUnits')
export const productDiscounts = collection<Stored<ProductDiscount>>('productDiscounts')
export const customFields = collection<Stored<CustomField>>('customFields')
export const customFieldValues = collection<
  Pick<Required<CustomFieldValue>, 'productid' | 'value'> & { customFieldid: number } & Row
>('customFieldValues')
export const productChanges = collection<
  { productid: number; user_id: number; createTime: string; fields: Change[] } & Row
>('productChanges')
export const productFiles = collection<Stored<ProductFile>>('productFiles')
export const productGroups = collection<Stored<ProductGroup>>('productGroups')
export const bomLines = collection<Stored<BomLine>>('bomLines')
export const warebatches = collection<Stored<StockBatch>>('warebatches')
export const stockMoves = collection<Stored<StockMove>>('stockMoves')
/** The two types of stock moves of an assembly: kits in, parts out. Both have the assembly's number as `purchaseCode`. */
export const [assemblyIn, assemblyOut] = ['组装入库', '组装出库']

// Finance
export const collects = collection<StoredReceipt>('collects')
export const claims = collection<StoredClaim>('claims')
export const orderOf = ({ offer_id }: Pick<StoredClaim, 'offer_id'>) =>
  offers.get(offer_id) ?? cancelledOrders.get(offer_id)
export const payapplies = collection<Stored<PaymentRequest>>('payapplies')
export const payapplyTargets = collection<Stored<PaymentTarget>>('payapplyTargets')
export const invoices = collection<Stored<Invoice>>('invoices')
export const invoiceProducts = collection<Stored<InvoiceLine>>('invoiceProducts')
export const invoiceWaybills = collection<Stored<InvoiceShipment>>('invoiceWaybills')
export const invoiceNotices = collection<Stored<InvoiceNotice>>('invoiceNotices')
export const invoiceNoticeProducts = collection<Stored<InvoiceNoticeLine>>('invoiceNoticeProducts')
export const rebates = collection<Stored<Rebate>>('rebates')
export const rebateWaybills = collection<Stored<RebateShipment>>('rebateWaybills')
