import dayjs from 'dayjs'
import type { ClaimTarget } from '../../src/finance/finance.types'
import { claimTypes } from '../../src/foundation/util/stateCodes'
import { refuse, type Call } from '../actions'
import { groupsOf } from '../lists'
import { notify } from '../messages'
import { may, responsibleFor, staffOf } from '../people'
import { convertMoney, roundFloat, sumOf } from './amounts'
import { notifySeller } from './approvals'
import { checkBooksOpen } from './books'
import { canClaim, receiptFigures, sharedPart } from './cash'
import { dismissForClaimers, dismissReceiptMessages, forgetPayer, notifyOfReceipt, rememberPayer } from './payers'
import { counterpartsOf, isShipment, receiptsOf, type Document } from './receipts'
import {
  cancelledOrders,
  claims,
  collects,
  currentSeller,
  offers,
  orderOf,
  waybills,
  type StoredClaim,
  type StoredOffer,
  type StoredReceipt,
} from './records'
import { waybillFigures } from './shipments'
import { offerFigures } from './sums'

/** Parts of receipts that are claimed for orders and for shipments. The service makes some of them: `numberedReceipts.ts`. */

export type Asker = Pick<Call, 'user' | 'language'>

const mayClaim = ({ user }: Pick<Call, 'user'>, owner: number) =>
  may(user, 'account') || (may(user, 'sell') && staffOf(user).has(owner))

/** The fields of an order or shipment that a claim needs. `unpaid` is in the document's currency. */
export function claimedDocument(document: Document) {
  const { currencyEname } = document
  const { receiveMoney, paid } = receiptsOf(document)
  const common = { owner: currentSeller(document), currencyEname, receiveMoney }
  return isShipment(document)
    ? {
        ...common,
        offer_id: 0,
        waybillid: document.id,
        code: document.waybillCode,
        companyid: document.companyid,
        rate: document.exchangeRate,
        unpaid: waybillFigures(document).totalPrice - paid,
        isClosed: !!document.accountDate,
      }
    : {
        ...common,
        offer_id: document.id,
        waybillid: 0,
        code: document.offer_number,
        companyid: document.company_id,
        rate: document.exchange_rate,
        unpaid: offerFigures(document).total_money - paid,
        isClosed: !!document.check_date,
      }
}

/** A part of a receipt, and the order or shipment that claims it. */
interface Part extends Pick<StoredClaim, 'money' | 'serviceMoney' | 'remark' | 'byNumber' | 'isCounterpart'> {
  document: ReturnType<typeof claimedDocument>
}

/**
 * Whether a part of a receipt is more than the customer still owes, by a cent at least: totals may have more decimals than
 * banks can pay. A refund never is.
 */
export function exceedsTotal(
  { money, document }: Pick<Part, 'money' | 'document'>,
  { currencyEname, exchangeRate }: StoredReceipt,
) {
  const { currencyEname: currency, rate, unpaid } = document
  return money > 0 && roundFloat(convertMoney(money, [currencyEname, exchangeRate], [currency, rate]) - unpaid) >= 0.01
}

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

/** Stores claims that were checked, and tells those whom they concern. */
export function storeClaims(receipt: StoredReceipt, parts: Part[], asker: Asker) {
  for (const { document, ...part } of parts) {
    const { offer_id, waybillid, companyid, owner } = document
    const added = claims.add({
      ...part,
      collectid: receipt.id,
      offer_id,
      waybillid,
      user_id: asker.user.id,
      createTime: dayjs().unix(),
      newPayer: rememberPayer(companyid, receipt.payName),
      forBoth: !canClaim(offer_id ? 'w' : 'o'),
    })
    // Dismiss the messages of these two only: colleagues may still want to claim the rest.
    dismissForClaimers(receipt, companyid, [responsibleFor(owner), asker.user.id])
    notifyOfClaim(added, part.money > 0 ? '{}{}收到一笔款项' : '{}{}有一笔退款', asker)
  }
  dismissReceiptMessages(receipt)
  const { id: sourceid, user_id, payName: keyword } = receipt
  if (user_id !== asker.user.id)
    notify('moneyClaimed', user_id, { text: '{}的款项已被领取', values: [keyword], keyword, sourceid })
}

const findDocument = ({ type, targetid }: ClaimTarget): Document =>
  Number(type) === claimTypes.shipment
    ? (waybills.get(targetid) ?? refuse('出运单不存在或已被删除'))
    : (offers.get(targetid) ?? refuse('订单不存在或已被删除'))

/**
 * Claims parts of a receipt for orders and shipments. Orders together can claim the whole receipt, and so can
 * shipments. Returns false if a document would receive more than its total and the user hasn't confirmed this.
 */
export function claim(receiptId: unknown, targets: ClaimTarget[], asker: Asker, confirmed: boolean): boolean {
  const receipt = collects.get(receiptId) ?? refuse('收款不存在或已被删除')
  const parts = targets.map((target) => ({
    document: claimedDocument(findDocument(target)),
    money: Number(target.money),
    serviceMoney: Number(target.serviceMoney) || 0,
    remark: String(target.remark ?? ''),
    byNumber: false,
  }))
  for (const { money, document } of parts) {
    if (!money || !isFinite(money)) refuse('请输入金额')
    if (money > 0 && receipt.money < 0) refuse('这是退款，请输入负数金额')
    if (!mayClaim(asker, document.owner)) refuse('{}不是您的单据，不能认领', document.code)
    checkBooksOpen(document)
  }
  const sumFor = (kind: 'offer_id' | 'waybillid') => sumOf(parts, ({ money, document }) => (document[kind] ? money : 0))
  checkClaimed(receipt, sumFor('offer_id'), sumFor('waybillid'))
  if (!confirmed && parts.some((part) => exceedsTotal(part, receipt))) return false
  storeClaims(receipt, parts, asker)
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

export function removeClaims(removed: readonly StoredClaim[]) {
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
