import dayjs from 'dayjs'
import type { ClaimTarget } from '../../src/finance/finance.types'
import { covered } from '../../src/foundation/util/decimals'
import { claimTypes, progressStates, type ClaimType } from '../../src/foundation/util/stateCodes'
import { refuse, type Call } from '../actions'
import { groupsOf } from '../lists'
import { notify } from '../messages'
import { may, responsibleFor, staffOf } from '../people'
import { cents, convertMoney, roundFloat, sumOf } from './amounts'
import { notifySeller } from './approvals'
import { checkBooksOpen } from './books'
import { canClaim, receiptFigures, sharedPart } from './cash'
import {
  dismissForClaimers,
  dismissReceiptMessages,
  documentsNamed,
  forgetPayer,
  notifyOfCounterparts,
  notifyOfReceipt,
  rememberPayer,
} from './payers'
import { counterpartsOf, receiptsOf } from './receipts'
import {
  cancelledOrders,
  claims,
  collects,
  offers,
  orderOf,
  waybillProducts,
  waybills,
  type StoredClaim,
  type StoredOffer,
  type StoredReceipt,
  type StoredWaybill,
} from './records'
import { waybillFigures } from './shipments'
import { offerFigures } from './sums'

/** Parts of receipts that are claimed for orders and for shipments. */

type Asker = Pick<Call, 'user' | 'language'>

const mayClaim = ({ user }: Pick<Call, 'user'>, owner: number) =>
  may(user, 'account') || (may(user, 'sell') && staffOf(user).has(owner))

/**
 * The fields of an order or shipment that a claim needs. `unpaid` is the amount that the customer still owes, in the
 * document's currency.
 */
function claimedDocument({ type, targetid }: Pick<ClaimTarget, 'type' | 'targetid'>) {
  if (Number(type) === claimTypes.shipment) {
    const waybill = waybills.get(targetid) ?? refuse('出运单不存在或已被删除')
    const { waybillCode: code, currencyEname, exchangeRate: rate, offerUserid: owner, companyid } = waybill
    const { receiveMoney, paid } = receiptsOf(waybill)
    const unpaid = waybillFigures(waybill).totalPrice - paid
    return { code, currencyEname, rate, owner, companyid, receiveMoney, unpaid, isClosed: !!waybill.accountDate }
  }
  const offer = offers.get(targetid) ?? refuse('订单不存在或已被删除')
  const { offer_number: code, currencyEname, exchange_rate: rate, user_id: owner, company_id: companyid } = offer
  const { receiveMoney, paid } = receiptsOf(offer)
  const unpaid = offerFigures(offer).total_money - paid
  return { code, currencyEname, rate, owner, companyid, receiveMoney, unpaid, isClosed: !!offer.check_date }
}
type ClaimedDocument = ReturnType<typeof claimedDocument>

/** Whether a part of a receipt is more than the customer still owes. A refund never is. */
const exceedsTotal = (money: number, { currencyEname, exchangeRate }: StoredReceipt, document: ClaimedDocument) =>
  money > 0 &&
  cents(convertMoney(money, [currencyEname, exchangeRate], [document.currencyEname, document.rate]) - document.unpaid) >
    0

/**
 * Refuses if orders or shipments would claim more than a receipt has. `orders` and `shipments` are the changes of the
 * claimed amounts.
 */
function checkClaimed(receipt: StoredReceipt, orders: number, shipments: number) {
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
  // Refunds have negative amounts.
  const exceeds = (claimed: number) => roundFloat(claimed * Math.sign(receipt.money)) > Math.abs(receipt.money)
  if (exceeds(offerReceiveMoney + orders)) refuse('订单认领金额超过收款金额')
  if (exceeds(waybillReceiveMoney + shipments)) refuse('出运认领金额超过收款金额')
}

/** Tells an order's salesperson about a claim. If only shipments claim receipts, those who have sold the goods are told. */
function notifyOfClaim({ offer_id, waybillid, forBoth }: StoredClaim, text: string, asker: Asker) {
  const order = offers.get(offer_id)
  const shipped = waybillid && forBoth ? (counterpartsOf(waybills.get(waybillid)!) as StoredOffer[]) : []
  for (const [{ id }] of groupsOf(order ? [order] : shipped, ({ user_id }) => user_id).values())
    notifySeller(id, text, 'paid', asker)
}

/**
 * Claims parts of a receipt for orders and shipments. Orders together can claim the whole receipt, and so can
 * shipments. Returns false if a document would receive more than its total and the user hasn't confirmed this.
 */
export function claim(
  receiptId: unknown,
  targets: ClaimTarget[],
  asker: Asker,
  confirmed: boolean,
  byNumber = false,
): boolean {
  const receipt = collects.get(receiptId) ?? refuse('收款不存在或已被删除')
  const wanted = targets.map((target) => {
    const id = Number(target.targetid)
    const ids =
      Number(target.type) === claimTypes.shipment ? { offer_id: 0, waybillid: id } : { offer_id: id, waybillid: 0 }
    return { ...target, money: Number(target.money), document: claimedDocument(target), ids }
  })
  for (const { money, document, ids } of wanted) {
    if (!money || !isFinite(money)) refuse('请输入金额')
    if (money > 0 && receipt.money < 0) refuse('这是退款，请输入负数金额')
    if (!mayClaim(asker, document.owner)) refuse('{}不是您的单据，不能认领', document.code)
    checkBooksOpen(ids)
  }
  const parts = (type: ClaimType) => sumOf(wanted, (target) => (Number(target.type) === type ? target.money : 0))
  checkClaimed(receipt, parts(claimTypes.order), parts(claimTypes.shipment))
  if (!confirmed && wanted.some(({ money, document }) => exceedsTotal(money, receipt, document))) return false
  for (const { money, serviceMoney, remark, document, ids } of wanted) {
    const added = claims.add({
      collectid: receipt.id,
      ...ids,
      money,
      serviceMoney: Number(serviceMoney) || 0,
      remark: String(remark ?? ''),
      user_id: asker.user.id,
      createTime: dayjs().unix(),
      newPayer: rememberPayer(document.companyid, receipt.payName),
      byNumber,
      forBoth: !canClaim(ids.offer_id ? 'w' : 'o'),
    })
    // Dismiss the messages of these two only: colleagues may still want to claim the rest.
    dismissForClaimers(receipt, document.companyid, [responsibleFor(document.owner), asker.user.id])
    notifyOfClaim(added, money > 0 ? '{}{}收到一笔款项' : '{}{}有一笔退款', asker)
  }
  dismissReceiptMessages(receipt)
  const { id: sourceid, user_id, payName: keyword } = receipt
  if (user_id !== asker.user.id)
    notify('moneyClaimed', user_id, { text: '{}的款项已被领取', values: [keyword], keyword, sourceid })
  return true
}

/**
 * A claim that the user may change: his own, any if he works in finance, and those that the service has made for his
 * documents by a receipt's number. The money may be for other documents, too.
 */
export function editableClaim(id: unknown, asker: Pick<Call, 'user'>): StoredClaim {
  const claim = claims.get(id) ?? refuse('认领记录不存在')
  const seller = waybills.get(claim.waybillid)?.offerUserid ?? orderOf(claim)?.user_id
  const isOwn = claim.user_id === asker.user.id || (claim.byNumber && !!seller && mayClaim(asker, seller))
  if (!isOwn && !may(asker.user, 'account')) refuse('只能修改自己的认领记录')
  return claim
}

/**
 * A claim and the one that the service has made with it, for the same money: those for an order and its shipment are dated
 * and undone together.
 */
export const claimsWith = (claim: StoredClaim) =>
  claim.byNumber ? claims.by('collectid', claim.collectid).filter(({ byNumber }) => byNumber) : [claim]

function removeClaims(removed: readonly StoredClaim[]) {
  claims.remove(removed.map(({ id }) => id))
  for (const claim of removed) if (claim.newPayer) forgetPayer(claim)
}

/** Removes claims of a receipt that were made together. The caller tells the salespeople. */
export function undoClaims(undone: readonly StoredClaim[]) {
  undone.forEach(checkBooksOpen)
  // Without a negative claim, the other claims may be more than the receipt.
  const sumFor = (counts: (claim: StoredClaim) => unknown) =>
    sumOf(undone, (claim) => (counts(claim) ? -claim.money : 0))
  checkClaimed(
    collects.get(undone[0].collectid)!,
    sumFor(({ offer_id }) => offer_id),
    sumFor(({ offer_id, waybillid }) => waybillid || cancelledOrders.get(offer_id)),
  )
  removeClaims(undone)
}

/** Tells salespeople that their orders have lost these claims. */
export const notifyOfUndone = (undone: readonly StoredClaim[], asker: Asker) =>
  undone.forEach((claim) => notifyOfClaim(claim, '{}{}的一笔收款已取消认领', asker))

export function undoClaim(id: unknown, asker: Asker) {
  const undone = claimsWith(editableClaim(id, asker))
  undoClaims(undone)
  notifyOfReceipt(collects.get(undone[0].collectid)!, asker)
  notifyOfUndone(undone, asker)
}

/**
 * Keeps a cancelled order if it has claims: the receipt and its refund still refer to it. Its claims now count for
 * shipments, too, as the order will have none.
 */
export function archiveCancelledOrder(order: StoredOffer) {
  const claimsByReceipt = groupsOf(claims.by('offer_id', order.id), ({ collectid }) => collectid)
  for (const [id, parts] of claimsByReceipt) {
    const added = sumOf(parts, (claim) => (1 - sharedPart(claim)) * claim.money)
    checkClaimed(collects.get(id)!, 0, added)
  }
  if (claimsByReceipt.size) cancelledOrders.add(order)
}

// ---- Receipts that name an order or shipment

const only = <T>(documents: readonly T[]) => (documents.length === 1 ? documents[0] : undefined)

/** The order whose goods are the only ones on a shipment: money for the shipment is money for this order. */
const onlyOrderOn = (waybill: StoredWaybill) => only(counterpartsOf(waybill)) as StoredOffer | undefined

/** The shipment that has all goods of an order: money for the order is money for this shipment. */
const shipmentWithAll = (order: StoredOffer) =>
  offerFigures(order).waybillState === progressStates.all
    ? (only(counterpartsOf(order)) as StoredWaybill | undefined)
    : undefined

/**
 * Claims the rest of a receipt for the order or shipment whose number it carries, and as much for its counterpart if there
 * is only one, unless their books are closed. More than a document's total may be for others, too: that waits until a
 * salesperson divides it. Returns false if nothing was claimed.
 */
export function claimByNumber(receipt: StoredReceipt, asker: Asker): boolean {
  const { orders, shipments } = documentsNamed(receipt)
  const named = { order: only(orders), waybill: only(shipments) }
  if (named.order && named.waybill && named.order.company_id !== named.waybill.companyid) return false
  const order = orders.length ? named.order : named.waybill && onlyOrderOn(named.waybill)
  const waybill = shipments.length ? named.waybill : named.order && shipmentWithAll(named.order)
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
  const target = (type: ClaimType, targetid: number, claimed: number, isNamed: boolean) => {
    const about = { type, targetid, serviceMoney: 0, remark: '' }
    return { ...about, isNamed, money: roundFloat(receipt.money - claimed), document: claimedDocument(about) }
  }
  const targets = [
    ...(order && canClaim('o') ? [target(claimTypes.order, order.id, offerReceiveMoney, !!named.order)] : []),
    ...(waybill && canClaim('w')
      ? [target(claimTypes.shipment, waybill.id, waybillReceiveMoney, !!named.waybill)]
      : []),
  ]
  const open = targets.filter(({ money, document }) => money && !document.isClosed)
  // If its kind of document claims no receipts, the counterpart stands for the named one.
  const main = open.filter(
    ({ isNamed, money, document }) => (isNamed || targets.length === 1) && !exceedsTotal(money, receipt, document),
  )
  if (!main.length) return false
  const [{ money: most, document }] = main
  const counterparts = open
    .filter((one) => !one.isNamed && !main.includes(one))
    .map((one) => ({ ...one, money: covered(one.money, most) }))
    // Rates of an order and its shipment may differ: money in another currency has to fit only one of them.
    .filter(({ money, document: own }) =>
      money > 0 ? !exceedsTotal(money, receipt, { ...own, rate: document.rate }) : money < 0 && own.receiveMoney > 0,
    )
  claim(receipt.id, [...main, ...counterparts], asker, true, true)
  for (const { id, offer_id, waybillid } of claims.by('collectid', receipt.id).filter(({ byNumber }) => byNumber))
    claims.save({ id, isCounterpart: offer_id !== named.order?.id && waybillid !== named.waybill?.id })
  notifyOfCounterparts(receipt, asker)
  return true
}

/** Tells salespeople what has to be claimed again after a shipment has changed, even if they have changed it themselves. */
function announce(receipt: StoredReceipt) {
  if (claims.by('collectid', receipt.id).length) notifyOfCounterparts(receipt)
  else notifyOfReceipt(receipt)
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
    const order = pair.find(({ offer_id }) => offer_id)?.offer_id ?? only(orders)?.id
    const isApart = lines.every(({ offer_id }) => order && offer_id !== order)
    return isApart ? pair.filter((one) => one.isCounterpart && !orderOf(one)?.check_date) : []
  })
  removeClaims(separated)
  for (const { collectid } of separated) announce(collects.get(collectid)!)
}

/**
 * When goods of these orders were put on a shipment: their earlier receipts wait to be claimed for it. So does what the
 * service has claimed for another shipment while that had all goods, if it is too much now.
 */
export function announceEarlierReceipts(orders: readonly StoredOffer[]) {
  for (const order of orders) {
    const shipments = counterpartsOf(order) as StoredWaybill[]
    if (shipments.length > 1) for (const shipment of shipments) returnExcess(shipment)
    for (const id of new Set(claims.by('offer_id', order.id).map(({ collectid }) => collectid)))
      notifyOfCounterparts(collects.get(id)!)
  }
}

function returnExcess({ id: targetid, accountDate }: StoredWaybill) {
  if (accountDate) return
  for (const claim of claims.by('waybillid', targetid).filter(({ isCounterpart }) => isCounterpart)) {
    const { unpaid, currencyEname, rate, companyid } = claimedDocument({ type: claimTypes.shipment, targetid })
    const receipt = collects.get(claim.collectid)!
    const overpaid = convertMoney(-unpaid, [currencyEname, rate], [receipt.currencyEname, receipt.exchangeRate])
    const excess = covered(claim.money, overpaid)
    if (excess <= 0) continue
    // Wages know claims by their ids: a claim with another amount is another one.
    removeClaims([claim])
    const money = roundFloat(claim.money - excess)
    if (money) claims.add({ ...claim, id: undefined, money, newPayer: rememberPayer(companyid, receipt.payName) })
    // If orders claim receipts, `announceEarlierReceipts` finds this one by its order.
    if (!canClaim('o')) notifyOfReceipt(receipt)
  }
}
