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

/** An order or a shipment, as far as its receipts go. */
interface Payable {
  own: readonly StoredClaim[]
  to: [currency: string, rate: number]
  finish: Finish
  goods(): number
  total(): number
}
const orderToPay = ({ id, currencyEname, exchange_rate, receiveFinish }: StoredOffer): Payable => {
  const goods = () => sumOf(offerProducts.by('offer_id', id), ({ price, amount }) => price * amount)
  const total = () => roundFloat(goods() + sumOf(offerCosts.by('offer_id', id), ({ salemoney }) => salemoney))
  return {
    own: claims.by('offer_id', id),
    to: [currencyEname, exchange_rate],
    finish: receiveFinish,
    goods,
    total,
  }
}
const shipmentToPay = ({ id, currencyEname, exchangeRate, receiveFinish, freight }: StoredWaybill): Payable => {
  const goods = () => sumOf(waybillProducts.by('waybillid', id), ({ price, count }) => price * count)
  return {
    own: claims.by('waybillid', id),
    to: [currencyEname, exchangeRate],
    finish: receiveFinish,
    goods,
    total: () => roundFloat(goods() + freight),
  }
}

/**
 * The claims that pay for a document: its own, and those for the others that its goods are on, as far as they are shared, each
 * with the part that pays for it. `settled` is what the customer need not pay any more, as the others are settled.
 */
function paymentsFor(document: Payable, others: [Payable, lines: StoredWaybillLine[]][]) {
  const payments = document.own.map((claim) => ({ claim, part: 1 }))
  const goodsOf = (lines: StoredWaybillLine[]) => sumOf(lines, ({ price, count }) => price * count)
  let settled = 0
  for (const [{ own, to, finish, total }, lines] of others) {
    const shared = own.map((claim) => ({ claim, part: sharedPart(claim) })).filter(({ part }) => part)
    if (!shared.length || !total() || !document.goods()) continue
    // More may be shipped than was ordered.
    const all = Math.max(
      document.goods(),
      sumOf(others, ([, lines]) => goodsOf(lines)),
    )
    const share = (document.total() * goodsOf(lines)) / all / total()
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

/** What a document has received, in its own and in the base currency, and what the customer has paid, or need not pay. */
function receiptsOf({ payments, settled }: ReturnType<typeof paymentsFor>, to: [currency: string, rate: number]) {
  const sum = (value: (own: StoredClaim[]) => number) => sumOf(payments, ({ claim, part }) => part * value([claim]))
  return {
    receiveMoney: sum((own) => receivedMoney(own, to)),
    paid: roundFloat(sum((own) => paidMoney(own, to)) + settled),
    inBase: sum(receivedInBase),
  }
}
export const receiptsOfOrder = (order: StoredOffer) =>
  receiptsOf(paymentsForOrder(order), [order.currencyEname, order.exchange_rate])
export const receiptsOfShipment = (waybill: StoredWaybill) =>
  receiptsOf(paymentsForShipment(waybill), [waybill.currencyEname, waybill.exchangeRate])

/** As screens list them: of a claim that also pays for others, only the part that is for the document. */
const claimsIn = ({ payments }: ReturnType<typeof paymentsFor>) =>
  payments.map(({ claim, part }) =>
    part === 1 ? claim : { ...claim, money: cents(part * claim.money), serviceMoney: cents(part * claim.serviceMoney) },
  )
export const claimsForOrder = (order: StoredOffer) => claimsIn(paymentsForOrder(order))
export const claimsForShipment = (waybill: StoredWaybill) => claimsIn(paymentsForShipment(waybill))

/** What accounts count as received, in the base currency: what a document sells for, if its kind claims no receipts. */
export const accountedForOrder = (order: StoredOffer) =>
  canClaim('o') ? receiptsOfOrder(order).inBase : orderToPay(order).total() * order.exchange_rate
export const accountedForShipment = (waybill: StoredWaybill) =>
  canClaim('w') ? receiptsOfShipment(waybill).inBase : shipmentToPay(waybill).total() * waybill.exchangeRate

/** What a customer still owes; below 0 he has paid too much. Once a document is settled, no rest counts. */
const owed = (rest: number, state: Progress) => roundFloat(state === progressStates.all ? Math.min(0, rest) : rest)
export const owedForOrder = (order: OfferRow) =>
  owed(order.total_money - receiptsOfOrder(order).paid, order.receiving_state)
export const owedForShipment = (waybill: WaybillRow) =>
  owed(waybill.totalPrice - receiptsOfShipment(waybill).paid, waybill.receiveState)
