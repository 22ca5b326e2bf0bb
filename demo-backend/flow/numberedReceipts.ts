import { covered } from '../../src/foundation/util/decimals'
import { progressStates } from '../../src/foundation/util/stateCodes'
import { convertMoney, roundFloat } from './amounts'
import { canClaim, receiptFigures } from './cash'
import { claimedDocument, claimsWith, exceedsTotal, removeClaims, storeClaims, type Asker } from './claims'
import { documentsNamed, notifyOfCounterparts, notifyOfReceipt, rememberPayer } from './payers'
import { counterpartsOf, isShipment, type Document } from './receipts'
import {
  claims,
  collects,
  orderOf,
  waybillProducts,
  type StoredOffer,
  type StoredReceipt,
  type StoredWaybill,
} from './records'
import { offerFigures } from './sums'

/**
 * The service itself claims receipts that carry the number of an order or shipment. Where a shipment has all goods of an
 * order, or an order all goods of a shipment, money for the named document is claimed for this counterpart, too.
 */

const only = <T>(documents: readonly T[]) => (documents.length === 1 ? documents[0] : undefined)

const onlyOrderOn = (waybill: StoredWaybill) => only(counterpartsOf(waybill)) as StoredOffer | undefined
const shipmentWithAll = (order: StoredOffer) =>
  offerFigures(order).waybillState === progressStates.all
    ? (only(counterpartsOf(order)) as StoredWaybill | undefined)
    : undefined

/** The order and the shipment that a receipt names, or the counterpart of the named one, if these can claim receipts. */
function documentsFor(receipt: StoredReceipt) {
  const { orders, shipments } = documentsNamed(receipt)
  const [namedOrder, namedShipment] = [only(orders), only(shipments)]
  if (namedOrder && namedShipment && namedOrder.company_id !== namedShipment.companyid) return []
  const order = orders.length ? namedOrder : namedShipment && onlyOrderOn(namedShipment)
  const shipment = shipments.length ? namedShipment : namedOrder && shipmentWithAll(namedOrder)
  return [
    order && canClaim('o') && { document: order, isCounterpart: !namedOrder },
    shipment && canClaim('w') && { document: shipment, isCounterpart: !namedShipment },
  ].filter((found) => !!found)
}

/** What orders, or shipments, haven't claimed of a receipt yet. */
function restFor(document: Document, receipt: StoredReceipt) {
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
  return roundFloat(receipt.money - (isShipment(document) ? waybillReceiveMoney : offerReceiveMoney))
}

/**
 * The payment of which a refund gives back the part that still waits: the customer had paid twice or too much, or nobody has
 * claimed it. Otherwise the refund is of money that the order has received, and what waits may be for another order.
 */
function waitingPaymentOf(refund: StoredReceipt) {
  const isNew = refund.money < 0 && !claims.by('collectid', refund.id).length
  const [named] = isNew ? documentsFor(refund) : []
  if (!named) return
  const document = claimedDocument(named.document)
  const unpaid = Math.min(document.unpaid, document.receiveMoney)
  if (!exceedsTotal({ money: -refund.money, document: { ...document, unpaid } }, refund)) return
  return collects.find(
    (payment) =>
      payment.currencyEname === refund.currencyEname &&
      restFor(named.document, payment) === -refund.money &&
      documentsFor(payment)[0]?.document === named.document,
  )
}

/**
 * Claims the rest of a receipt for the order or shipment whose number it carries, and as much for its counterpart, unless
 * their books are closed. More than a document's total may be for others, too: that waits until a salesperson divides it.
 * Returns false if nothing was claimed. `isPaidBack`: for a payment and its refund, which together are never too much.
 */
export function claimByNumber(receipt: StoredReceipt, asker: Asker, isPaidBack = false): boolean {
  const payment = !isPaidBack && waitingPaymentOf(receipt)
  if (payment && claimByNumber(payment, asker, true)) return claimByNumber(receipt, asker, true)

  const documents = documentsFor(receipt)
  const parts = documents
    .map(({ document, isCounterpart }) => ({
      document: claimedDocument(document),
      money: restFor(document, receipt),
      serviceMoney: 0,
      remark: '',
      byNumber: true,
      isCounterpart,
    }))
    .filter(({ money, document }) => money && !document.isClosed)

  // A counterpart stands for the named document if documents of that kind can't claim receipts.
  const isMain = ({ isCounterpart }: { isCounterpart: boolean }) => !isCounterpart || documents.length === 1
  const isTooMuch = (part: (typeof parts)[number]) => !isPaidBack && exceedsTotal(part, receipt)
  const main = parts.filter((part) => isMain(part) && !isTooMuch(part))
  if (!main.length) return false

  const [first] = main
  const counterparts = parts
    .filter((part) => !isMain(part))
    .map((part) => ({ ...part, money: covered(part.money, first.money) }))
    .filter((part) => {
      if (part.money <= 0) return part.money < 0 && part.document.receiveMoney > 0
      // Rates of an order and its shipment may differ: money in another currency has to fit only one of them.
      return !isTooMuch({ ...part, document: { ...part.document, rate: first.document.rate } })
    })
  storeClaims(receipt, [...main, ...counterparts], asker)
  notifyOfCounterparts(receipt, asker)
  return true
}

/**
 * When a shipment is deleted or has lost all goods of an order: money that the service has claimed for one of them, as the
 * receipt names the other, waits to be claimed again.
 */
export function separateClaims(waybillid: number) {
  const lines = waybillProducts.by('waybillid', waybillid)
  const separated = claims.by('waybillid', waybillid).flatMap((claim) => {
    const pair = claimsWith(claim)
    const { orders } = documentsNamed(collects.get(claim.collectid)!)
    const orderId = pair.find(({ offer_id }) => offer_id)?.offer_id ?? only(orders)?.id
    const isApart = !lines.length || (!!orderId && !lines.some(({ offer_id }) => offer_id === orderId))
    return isApart ? pair.filter((one) => one.isCounterpart && !orderOf(one)?.check_date) : []
  })
  removeClaims(separated)
  // Salespeople are told even if they have changed the shipment themselves.
  for (const { collectid } of separated) {
    const receipt = collects.get(collectid)!
    if (claims.by('collectid', collectid).length) notifyOfCounterparts(receipt)
    else notifyOfReceipt(receipt)
  }
}

/**
 * When goods of these orders were put on a shipment: their earlier receipts wait to be claimed for it. So does what the
 * service has claimed for another shipment while that had all goods, if it is too much now.
 */
export function announceEarlierReceipts(orders: readonly StoredOffer[]) {
  for (const order of orders) {
    const shipments = counterpartsOf(order) as StoredWaybill[]
    if (shipments.length > 1) shipments.forEach(returnExcess)
    for (const id of new Set(claims.by('offer_id', order.id).map(({ collectid }) => collectid)))
      notifyOfCounterparts(collects.get(id)!)
  }
}

function returnExcess(shipment: StoredWaybill) {
  if (shipment.accountDate) return
  for (const claim of claims.by('waybillid', shipment.id).filter(({ isCounterpart }) => isCounterpart)) {
    const { unpaid, currencyEname, rate, companyid } = claimedDocument(shipment)
    const receipt = collects.get(claim.collectid)!
    const overpaid = convertMoney(-unpaid, [currencyEname, rate], [receipt.currencyEname, receipt.exchangeRate])
    const excess = covered(claim.money, overpaid)
    if (excess < 0.01) continue
    // Wages know claims by their ids: a claim with another amount is another one.
    removeClaims([claim])
    const money = roundFloat(claim.money - excess)
    if (money) claims.add({ ...claim, id: undefined, money, newPayer: rememberPayer(companyid, receipt.payName) })
    // If orders claim receipts, `announceEarlierReceipts` finds this one by its order.
    if (!canClaim('o')) notifyOfReceipt(receipt)
  }
}
