import { offerTypes } from '../../src/foundation/util/stateCodes'
import { roundFloat, sumOf } from '../flow/amounts'
import { isInForce } from '../flow/books'
import { claimRow, sharedPart } from '../flow/cash'
import {
  claims,
  offers,
  orderOf,
  receivedTime,
  sellerOn,
  waybills,
  type StoredOffer,
  type StoredWaybill,
} from '../flow/records'
import { waybillRow } from '../flow/shipments'
import { offerRow } from '../flow/sums'
import type { Row } from '../records'

/** A row of the performance details: an order, a shipment or a claim, with the fields of its amount. */
export interface Entry extends Row {
  /** The receipt of a claim. */
  collectid?: number
  /** The entry only corrects what other wages have counted of the record. */
  isCorrection?: true
  /** Orders and shipments that earlier wages have paid, such as "order 5": the amount is without their goods. */
  excluded?: string[]
  [shown: string]: unknown
}

interface Measure {
  kind: 'shipment' | 'order' | 'claim'
  /** The field with the amount and, unless that is in the base currency, the one with the exchange rate. */
  amount: string
  rate?: string
}
/** What each commission type counts. */
export const measures: Record<number, Measure> = {
  1: { kind: 'shipment', amount: 'profit' },
  2: { kind: 'claim', amount: 'money', rate: 'exchangeRate' },
  3: { kind: 'shipment', amount: 'totalPrice', rate: 'exchangeRate' },
  4: { kind: 'order', amount: 'total_profit_order' },
  5: { kind: 'claim', amount: 'money', rate: 'exchangeRate' },
  6: { kind: 'order', amount: 'total_money', rate: 'exchange_rate' },
}
export const amountOf = (type: number) => (entry: Entry) => Number(entry[measures[type].amount])
export const withAmount = (type: number, entry: Entry, amount: number): Entry => ({
  ...entry,
  [measures[type].amount]: amount,
})
export const rateOf = (type: number) => (entry: Entry) => {
  const { rate } = measures[type]
  return rate ? Number(entry[rate]) : 1
}
/** The sum of the entries in the base currency. */
export const worthOf = (type: number, entries: readonly Entry[]) =>
  sumOf(entries, (entry) => amountOf(type)(entry) * rateOf(type)(entry))

export function shipmentEntry(type: number, shipment: StoredWaybill): Entry {
  const { id, waybillCode, accountingQueryDate, createTime, profit, totalPrice, exchangeRate } = waybillRow(shipment)
  return type === 1
    ? { id, waybillCode, accountingQueryDate, profit }
    : { id, waybillCode, createTime, totalPrice, exchangeRate }
}
export function orderEntry(type: number, order: StoredOffer): Entry {
  const { id, offer_number, accountingQueryDate, gmt_create, ...figures } = offerRow(order)
  const { total_profit_order, total_money, exchange_rate } = figures
  return type === 4
    ? { id, offer_number, accountingQueryDate, total_profit_order }
    : { id, offer_number, gmt_create, total_money, exchange_rate }
}

/**
 * A salesperson's sales, receipts or profits that count for the commission type, from the days that `isDue` accepts.
 * Profits count only once the books are closed.
 */
export function performance(
  { type, userid }: { type: number; userid: number },
  isDue: (time: string | number) => boolean,
): Entry[] {
  const isOwn = (document: StoredOffer | StoredWaybill | undefined, time: string | number, soldAt = time) =>
    !!document && !!time && isDue(time) && sellerOn(document, soldAt) === userid
  switch (measures[type].kind) {
    case 'shipment':
      return waybills
        .filter((shipment) =>
          isOwn(shipment, type === 3 ? shipment.createTime : shipment.accountDate && shipment.accountingQueryDate),
        )
        .map((shipment) => shipmentEntry(type, shipment))
    case 'order':
      return offers
        .by('type', offerTypes.order)
        .filter(isInForce)
        .filter((order) => isOwn(order, type === 6 ? order.gmt_create : order.check_date && order.accountingQueryDate))
        .map((order) => orderEntry(type, order))
    case 'claim':
      return claims.rows.flatMap((claim): Entry[] => {
        // Where only orders or only shipments claim receipts, their claims count for both types.
        const part = !!claim.waybillid === (type === 2) ? 1 : sharedPart(claim)
        const order = orderOf(claim)
        const isRefused = !!order && !isInForce(order) && !!offers.get(order.id)
        const document = waybills.get(claim.waybillid) ?? order
        if (!part || isRefused || !isOwn(document, claim.createTime, receivedTime(claim))) return []
        const { id, collectid, offer_number, waybillCode, createTime, exchangeRate } = claimRow(claim)
        const number = { [type === 2 ? 'waybillCode' : 'offer_number']: waybillCode || offer_number }
        return [{ id, collectid, ...number, createTime, money: roundFloat(part * claim.money), exchangeRate }]
      })
  }
}
