import { progressStates } from '../../src/foundation/util/stateCodes'
import type { OfferRow } from '../../src/sales/sales.types'
import type { WaybillRow } from '../../src/shipping/shipping.types'
import { groupsOf } from '../lists'
import { cents, roundFloat, sumOf, type Progress } from './amounts'
import { canClaim, paidMoney, receivedMoney, receivedInBase, receiptState, sharedPart, type Finish } from './cash'
import {
  claims,
  offerCosts,
  offerProducts,
  offers,
  waybillProducts,
  waybills,
  type StoredClaim,
  type StoredOffer,
  type StoredWaybill,
  type StoredWaybillLine,
} from './records'

/** The fields of an order or shipment from which its receipts are calculated. */
interface Payable {
  ownClaims: readonly StoredClaim[]
  to: [currency: string, rate: number]
  finish: Finish
  goods(): number
  total(): number
}
const orderToPay = ({ id, currencyEname, exchange_rate, receiveFinish }: StoredOffer): Payable => {
  const goods = () => sumOf(offerProducts.by('offer_id', id), ({ price, amount }) => price * amount)
  const total = () => roundFloat(goods() + sumOf(offerCosts.by('offer_id', id), ({ salemoney }) => salemoney))
  return {
    ownClaims: claims.by('offer_id', id),
    to: [currencyEname, exchange_rate],
    finish: receiveFinish,
    goods,
    total,
  }
}
const shipmentToPay = ({ id, currencyEname, exchangeRate, receiveFinish, freight }: StoredWaybill): Payable => {
  const goods = () => sumOf(waybillProducts.by('waybillid', id), ({ price, count }) => price * count)
  return {
    ownClaims: claims.by('waybillid', id),
    to: [currencyEname, exchangeRate],
    finish: receiveFinish,
    goods,
    total: () => roundFloat(goods() + freight),
  }
}

/**
 * The claims that pay for a document, each with the part that does: its own, and shared ones of the `others`, which are
 * an order's shipments or a shipment's orders. `settled` is the amount that the customer needn't pay any more, because
 * the others count as settled.
 */
function paymentsFor(document: Payable, others: [Payable, lines: StoredWaybillLine[]][]) {
  const payments = document.ownClaims.map((claim) => ({ claim, part: 1 }))
  const goodsOf = (lines: StoredWaybillLine[]) => sumOf(lines, ({ price, count }) => price * count)
  let settled = 0
  for (const [{ ownClaims, to, finish, total }, lines] of others) {
    const shared = ownClaims.map((claim) => ({ claim, part: sharedPart(claim) })).filter(({ part }) => part)
    if (!shared.length || !total() || !document.goods()) continue
    // More may be shipped than was ordered.
    const allGoods = Math.max(
      document.goods(),
      sumOf(others, ([, lines]) => goodsOf(lines)),
    )
    const share = (document.total() * goodsOf(lines)) / allGoods / total()
    payments.push(...shared.map(({ claim, part }) => ({ claim, part: part * share })))
    const paid = sumOf(shared, ({ claim, part }) => part * paidMoney([claim], to))
    if (receiptState(paid, total(), to[1], finish) === progressStates.all)
      settled += share * Math.max(0, total() - paid)
  }
  return { payments, settled }
}
const paymentsForOrder = (order: StoredOffer) =>
  paymentsFor(
    orderToPay(order),
    [...groupsOf(waybillProducts.by('offer_id', order.id), ({ waybillid }) => waybillid)].map(([id, lines]) => [
      shipmentToPay(waybills.get(id)!),
      lines,
    ]),
  )
const paymentsForShipment = (waybill: StoredWaybill) =>
  paymentsFor(
    shipmentToPay(waybill),
    [...groupsOf(waybillProducts.by('waybillid', waybill.id), ({ offer_id }) => offer_id)].map(([id, lines]) => [
      orderToPay(offers.get(id)!),
      lines,
    ]),
  )

/**
 * The money that a document has received, in its own currency (`receiveMoney`) and in the base currency (`inBase`), and
 * what the customer has paid, or needn't pay any more (`paid`).
 */
function receiptsOf({ payments, settled }: ReturnType<typeof paymentsFor>, to: [currency: string, rate: number]) {
  const sum = (value: (rows: StoredClaim[]) => number) => sumOf(payments, ({ claim, part }) => part * value([claim]))
  return {
    receiveMoney: sum((rows) => receivedMoney(rows, to)),
    paid: roundFloat(sum((rows) => paidMoney(rows, to)) + settled),
    inBase: sum(receivedInBase),
  }
}
export const receiptsOfOrder = (order: StoredOffer) =>
  receiptsOf(paymentsForOrder(order), [order.currencyEname, order.exchange_rate])
export const receiptsOfShipment = (waybill: StoredWaybill) =>
  receiptsOf(paymentsForShipment(waybill), [waybill.currencyEname, waybill.exchangeRate])

/** Claims for a document's list. If a claim also pays for others, its amounts are only the part for this document. */
const claimsIn = ({ payments }: ReturnType<typeof paymentsFor>) =>
  payments.map(({ claim, part }) =>
    part === 1 ? claim : { ...claim, money: cents(part * claim.money), serviceMoney: cents(part * claim.serviceMoney) },
  )
export const claimsForOrder = (order: StoredOffer) => claimsIn(paymentsForOrder(order))
export const claimsForShipment = (waybill: StoredWaybill) => claimsIn(paymentsForShipment(waybill))

/** The receipts in a document's accounts, in the base currency. If its kind can't claim receipts, its total counts. */
export const accountedForOrder = (order: StoredOffer) =>
  canClaim('o') ? receiptsOfOrder(order).inBase : orderToPay(order).total() * order.exchange_rate
export const accountedForShipment = (waybill: StoredWaybill) =>
  canClaim('w') ? receiptsOfShipment(waybill).inBase : shipmentToPay(waybill).total() * waybill.exchangeRate

/** What a customer still owes, or a negative amount if he has paid too much. A settled document has no rest. */
const owed = (rest: number, state: Progress) => roundFloat(state === progressStates.all ? Math.min(0, rest) : rest)
export const owedForOrder = (order: OfferRow) =>
  owed(order.total_money - receiptsOfOrder(order).paid, order.receiving_state)
export const owedForShipment = (waybill: WaybillRow) =>
  owed(waybill.totalPrice - receiptsOfShipment(waybill).paid, waybill.receiveState)
