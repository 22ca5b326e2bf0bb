import { $http } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { PaymentTerm } from '@/settings'
import { getWaybillDetail } from '../shipping.api'
import type { Waybill, WaybillFee, WaybillLine } from '../shipping.types'

type TypedNumbers = 'exchangeRate' | 'payday' | 'freight'
/** The head of a shipment that is being written; a stored one has its figures too. */
export type WaybillForm = Partial<Omit<Waybill, TypedNumbers>> & Partial<Record<TypedNumbers, Numeric>>

export interface WaybillStart {
  currencylist: { ename: string; exchangeRate: number }[]
  paymentList: PaymentTerm[]
}
export const getWaybillStart = () => $http.get<WaybillStart>('waybill/beforeAddInit')

/** A line of an order that isn't wholly on shipments yet, with what a shipment takes over from the order. */
export interface WaitingProduct extends Omit<WaybillLine, 'id' | 'waybillid' | 'count'> {
  /** The order line's quantity, and how much of it is on shipments. */
  amount: number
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
  /** The order's costs, and what shipments have taken of them. */
  saleTotalCost: number
  useTotalCost: number
  countryid: number
  countryCname: string
  countryName: string
  startPlace: string
  endPlace: string
  paymentCname: string
  paymentDetail: string
  deliveryAddress: string
  priceTerm: string
  transportWay: string
  market: string
  mark: string
  offerCode2: string
  offerRemark: string
  /** Purchases of it, separated by ";". */
  purchaseDigest: string
}

/** With what other shipments plan of each order line. */
export async function getStoredWaybill(id: number) {
  const reply = await getWaybillDetail(id)
  const productlist = reply.data?.productlist.map((line) => ({ ...line, elsewhere: line.waybillCount - line.count }))
  return { ...reply, data: reply.data && { ...reply.data, productlist: productlist ?? [] } }
}

export interface WaitingQuery {
  offer_number?: string
  companyName?: string
  offerUsername?: string
  /** "1": only what has been purchased. */
  existPurchaseProduct?: '0' | '1'
}
export const getWaitingProducts = (query: WaitingQuery) =>
  $http.askList<WaitingProduct>('waybill/getWaitWaybillProduct', query)

/** What a new shipment takes of each order's costs. */
export type FeeEntry = Omit<WaybillFee, 'id' | 'waybillid' | 'fright'> & { code: string; fright: Numeric }

export const addWaybill = (form: WaybillForm, list: object[], offerCodelist: FeeEntry[]) =>
  $http.post('waybill/addWaybill', { form, list, offerCodelist })
export const editWaybill = (form: WaybillForm, list: object[]) => $http.post('waybill/editWaybill', { form, list })
