import { $http } from '@/foundation'
import type { DispatchSource, Unit } from '@/foundation/util'

/**
 * The purchases, shipments and dispatches of an order. Quantities are in each line's own unit, dispatched ones in
 * standard units.
 */
export interface OrderProgress {
  offer: { currencyEname: string }
  productlist: SoldLine[]
  purchaselist: BoughtLine[]
  waybilllist: PlannedLine[]
  dispatchlist: SentLine[]
}

/** A line of the order. */
export interface SoldLine extends Unit {
  id: number
  productCname: string
  materialCode?: string
  productType: string
  specification: string
  price: number
  amount: number
  purchaseCount: number
  waybillCount: number
}

/** A line of a purchase order. */
export interface BoughtLine extends Unit {
  id: number
  offerProductid: number
  purchaseid: number
  purchaseCode: string
  count: number
  currency: string
  price: number | null
  huohaoDate: string
  deliverynoticeDate: string
  deliveryDate: string
  batchCount: number
  dispatchCount: number
}

/** A line of a shipment. */
export interface PlannedLine extends Unit {
  id: number
  offerProductid: number
  waybillInfoid: number
  waybillCode: string
  count: number
  lockCount: number
  dispatchCount: number
}

/** A line of a dispatch note. */
export interface SentLine extends DispatchSource {
  id: number
  offerProductid: number
  waybillProductid: number
  dispatchCode: string
  dispatchProductCount: number
  type: '采购' | '库存'
  currency: string
  price: number | null
  /** The purchase order's number, or that of the stock movement. */
  relatedCode: string
}

export const getOrderProgress = (id: number) => $http.get<OrderProgress>(`offer/getOfferDispatch?id=${id}`)
