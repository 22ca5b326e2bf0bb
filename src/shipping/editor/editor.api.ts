import { $http } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { PaymentTerm } from '@/settings'
import { getWaybillDetail } from '../shipping.api'
import type { Waybill, WaybillFee, WaybillLine } from '../shipping.types'
import type { EditorLine } from './useWaybill'

type TypedNumbers = 'exchangeRate' | 'payday' | 'freight'
/** The head of a shipment in the editor. */
export type WaybillForm = Partial<Omit<Waybill, TypedNumbers>> & Partial<Record<TypedNumbers, Numeric>>

export interface WaybillStart {
  currencylist: { ename: string; exchangeRate: number }[]
  paymentList: PaymentTerm[]
}
/** The options for writing a shipment, with today's exchange rates. */
export const getWaybillStart = () => $http.get<WaybillStart>('waybill/beforeAddInit')

/** An order line that isn't fully on shipments, with the fields of the order that a shipment copies. */
export interface WaitingProduct extends Omit<WaybillLine, 'id' | 'waybillid' | 'count'> {
  /** The quantity of the order line. */
  amount: number
  /** The quantity of the order line on all shipments. */
  waybillCount: number
  offer_number: string
  gmt_create: string
  /** Days. */
  delivery: number
  companyid: number
  companyName: string
  offerUserid: number
  currencyEname: string
  total_money: number
  /** The order's costs. */
  saleTotalCost: number
  /** The part of the costs that shipments have charged. */
  useTotalCost: number
  /**
   * What the next shipment charges of the order's costs; below 0 for a discount, or if the costs were lowered after a shipment
   * had charged them. Without this field, the client takes the difference of the two others, as far as the order's costs go.
   */
  weifenpeifeiyong?: number
  countryid: number
  countryCname: string
  countryName: string
  /** The order's `shipping_port`. */
  startPlace: string
  /** The order's `destination_port`. */
  endPlace: string
  paymentCname: string
  /** The order's days of credit, which may differ from those of its payment method. */
  payday: number
  paymentDetail: string
  deliveryAddress: string
  priceTerm: string
  transportWay: string
  market: string
  mark: string
  offerCode2: string
  offerRemark: string
  /** Purchases for the line, separated by ";". */
  purchaseDigest: string
}

/** A stored shipment; `elsewhere` is the quantity on other shipments. */
export async function getStoredWaybill(id: number) {
  const reply = await getWaybillDetail(id)
  const productlist = reply.data?.productlist.map((line) => ({ ...line, elsewhere: line.waybillCount - line.count }))
  return { ...reply, data: reply.data && { ...reply.data, productlist: productlist ?? [] } }
}

export interface WaitingQuery {
  offer_number?: string
  companyName?: string
  offerUsername?: string
  /** "1": only lines with purchases. */
  existPurchaseProduct?: '0' | '1'
}
/** The lines of approved orders whose goods aren't all on shipments yet. */
export const getWaitingProducts = (query: WaitingQuery) =>
  $http.askList<WaitingProduct>('waybill/getWaitWaybillProduct', query)

/** The share of an order's costs that a new shipment charges. */
export type FeeEntry = Omit<WaybillFee, 'id' | 'waybillid' | 'fright'> & { code: string; fright: Numeric }

/** Stores a new shipment. `offerCodelist`: the share of each order's costs that it charges. */
export const addWaybill = (form: WaybillForm, list: EditorLine[], offerCodelist: FeeEntry[]) =>
  $http.post('waybill/addWaybill', { form, list, offerCodelist })
/** Stores a changed shipment. `list`: all lines that it has now. */
export const editWaybill = (form: WaybillForm, list: EditorLine[]) => $http.post('waybill/editWaybill', { form, list })
