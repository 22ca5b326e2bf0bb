import { progressStates } from '../../src/foundation/util/stateCodes'
import type { OfferRow } from '../../src/sales/sales.types'
import type { WaybillRow } from '../../src/shipping/shipping.types'
import { groupsOf } from '../lists'
import { cents, roundFloat, sumOf } from './amounts'
import { canClaim, paidMoney, receivedMoney, receivedInBase, receiptState, sharedPart } from './cash'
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

export type Document = StoredOffer | StoredWaybill
export const isShipment = (document: Document): document is StoredWaybill => 'offerUserid' in document

const rateOf = (document: Document) => (isShipment(document) ? document.exchangeRate : document.exchange_rate)
const claimsOn = (document: Document) => claims.by(isShipment(document) ? 'waybillid' : 'offer_id', document.id)
const shippedGoods = (lines: readonly StoredWaybillLine[]) => sumOf(lines, ({ price, count }) => price * count)
const goodsOf = (document: Document) =>
  isShipment(document)
    ? shippedGoods(waybillProducts.by('waybillid', document.id))
    : sumOf(offerProducts.by('offer_id', document.id), ({ price, amount }) => price * amount)
const costsOf = (document: Document) =>
  isShipment(document) ? document.freight : sumOf(offerCosts.by('offer_id', document.id), ({ salemoney }) => salemoney)
const totalOf = (document: Document) => roundFloat(goodsOf(document) + costsOf(document))

/** An order's shipments or a shipment's orders, each with the shipped lines that both have. */
function linkedTo(document: Document): [Document, StoredWaybillLine[]][] {
  if (isShipment(document)) {
    const byOrder = groupsOf(waybillProducts.by('waybillid', document.id), ({ offer_id }) => offer_id)
    return [...byOrder].map(([id, lines]) => [offers.get(id)!, lines])
  }
  const byShipment = groupsOf(waybillProducts.by('offer_id', document.id), ({ waybillid }) => waybillid)
  return [...byShipment].map(([id, lines]) => [waybills.get(id)!, lines])
}

/** An order's shipments or a shipment's orders. */
export const counterpartsOf = (document: Document) => linkedTo(document).map(([other]) => other)

/** More may be shipped than was ordered. */
const allGoodsOf = (document: Document, linked = linkedTo(document)) =>
  Math.max(goodsOf(document), shippedGoods(linked.flatMap(([, lines]) => lines)))

/** The part, from 0 to 1, of an order's or shipment's goods that is also in those of its counterparts that `isWanted` accepts. */
export const partIn = (document: Document, isWanted: (counterpart: Document) => boolean) =>
  sumOf(linkedTo(document), ([other, lines]) => (isWanted(other) ? shippedGoods(lines) : 0)) / allGoodsOf(document) || 0

/**
 * The claims that pay for an order or shipment, each with the part that does: its own, and shared ones of the documents
 * that are linked to it. `settled` is the amount that the customer needn't pay any more, because these count as settled.
 */
function paymentsFor(document: Document) {
  const payments = claimsOn(document).map((claim) => ({ claim, part: 1 }))
  const linked = linkedTo(document)
  let settled = 0
  for (const [other, lines] of linked) {
    const shared = claimsOn(other)
      .map((claim) => ({ claim, part: sharedPart(claim) }))
      .filter(({ part }) => part)
    const [goods, total] = shared.length ? [goodsOf(document), totalOf(other)] : [0, 0]
    if (!goods || !total) continue
    const share = (totalOf(document) * shippedGoods(lines)) / allGoodsOf(document, linked) / total
    payments.push(...shared.map(({ claim, part }) => ({ claim, part: part * share })))
    const paid = sumOf(shared, ({ claim, part }) => part * paidMoney([claim], [other.currencyEname, rateOf(other)]))
    if (receiptState(paid, total, rateOf(other), other.receiveFinish) === progressStates.all)
      settled += share * Math.max(0, total - paid)
  }
  return { payments, settled }
}

/**
 * The money that an order or shipment has received, in its own currency (`receiveMoney`) and in the base currency
 * (`inBase`), and what the customer has paid, or needn't pay any more (`paid`).
 */
export function receiptsOf(document: Document) {
  const { payments, settled } = paymentsFor(document)
  const own: [string, number] = [document.currencyEname, rateOf(document)]
  const sum = (value: (rows: StoredClaim[]) => number) => sumOf(payments, ({ claim, part }) => part * value([claim]))
  return {
    receiveMoney: sum((rows) => receivedMoney(rows, own)),
    paid: roundFloat(sum((rows) => paidMoney(rows, own)) + settled),
    inBase: sum(receivedInBase),
  }
}

/** Claims for a document's list. If a claim also pays for others, its amounts are only the part for this document. */
export const claimsFor = (document: Document) =>
  paymentsFor(document).payments.map(({ claim, part }) =>
    part === 1 ? claim : { ...claim, money: cents(part * claim.money), serviceMoney: cents(part * claim.serviceMoney) },
  )

/** The receipts in a document's accounts, in the base currency. If its kind can't claim receipts, its total counts. */
export const accountedFor = (document: Document) =>
  canClaim(isShipment(document) ? 'w' : 'o') ? receiptsOf(document).inBase : totalOf(document) * rateOf(document)

/** What a customer still owes, or a negative amount if he has paid too much. A settled document has no rest. */
export function owedFor(row: OfferRow | WaybillRow) {
  const [total, state] =
    'offerUserid' in row ? [row.totalPrice, row.receiveState] : [row.total_money, row.receiving_state]
  const rest = total - receiptsOf(row).paid
  return roundFloat(state === progressStates.all ? Math.min(0, rest) : rest)
}
