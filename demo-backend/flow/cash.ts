import type {
  ClaimRow,
  PaymentRequestRow,
  PaymentTarget,
  PaymentTargetType,
  ReceiptFigures,
  ReceiptRow,
} from '../../src/finance/finance.types'
import { requestedSums, type PaymentSums } from '../../src/foundation/util/paymentSums'
import { isPendingOrApproved, paymentStates, progressStates } from '../../src/foundation/util/stateCodes'
import { groupsOf } from '../lists'
import { userName } from '../people'
import { orgset } from '../seed/organisation'
import { textIn } from '../texts'
import { cents, convertMoney, money, progress, sumOf, type Progress } from './amounts'
import {
  cancelledOrders,
  claims,
  collects,
  offers,
  orderOf,
  payapplies,
  payapplyTargets,
  purchases,
  waybills,
  type StoredClaim,
  type StoredPayment,
  type StoredReceipt,
} from './records'
import { accountingConfigs } from './terms'

export type Language = 'zh' | 'en'

const claimed = (rows: readonly StoredClaim[], to: [string, number], part: (claim: StoredClaim) => number) =>
  sumOf(rows, (claim) => {
    const { currencyEname, exchangeRate } = collects.get(claim.collectid)!
    return convertMoney(part(claim), [currencyEname, exchangeRate], to)
  })
/** The money that claims have brought, after bank charges. */
export const receivedMoney = (rows: readonly StoredClaim[], to: [currency: string, rate: number]) =>
  claimed(rows, to, ({ money }) => money)
/** The money that customers have paid, before bank charges. */
export const paidMoney = (rows: readonly StoredClaim[], to: [currency: string, rate: number]) =>
  receivedMoney(rows, to) + claimed(rows, to, ({ money, serviceMoney }) => (money > 0 ? serviceMoney : 0))
export const receivedInBase = (rows: readonly StoredClaim[]) =>
  sumOf(rows, ({ collectid, money }) => money * collects.get(collectid)!.exchangeRate)

/** Set by finance: true for settled, false for not settled, a number for settled until more than this is open. */
export type Finish = boolean | number | undefined
/** The state that finance has set; none if more is open now than at that time. */
export const manualState = (finish: Finish, open: number): Progress | undefined =>
  finish === undefined || (typeof finish === 'number' && cents(open) > finish)
    ? undefined
    : finish === false
      ? progressStates.part
      : progressStates.all

/** The state that finance has set, else that of the figures. The organisation can choose to ignore a small rest. */
export function receiptState(money: number, total: number, rate: number, finish?: Finish): Progress {
  const set = manualState(finish, total - money)
  if (set) return set
  const { is_autoclearing, balance, balance_percent } = accountingConfigs.rows[0]
  const rest = total - money
  if (money > 0 && is_autoclearing && (rest * rate < balance || rest < (total * balance_percent) / 100))
    return progressStates.all
  return total <= 0 ? progressStates.all : progress(cents(money), cents(total))
}

/** Whether the organisation claims receipts for orders ("o") or for shipments ("w"). */
export const canClaim = (documents: 'o' | 'w') => orgset().reveiveTarget.includes(documents)
/**
 * The part of a claim, from 0 to 1, that also pays for documents of the other kind: an order's claim for its shipments,
 * and a shipment's for its orders. More than 0 only if these can't claim receipts, or couldn't when the claim was made.
 * The part of the receipt that they have claimed themselves is taken off.
 */
export function sharedPart({ forBoth, offer_id, collectid }: StoredClaim) {
  if (!forBoth && canClaim(offer_id ? 'w' : 'o')) return 0
  const others = claims.by('collectid', collectid).filter((claim) => !claim.offer_id === !!offer_id)
  const claimed = sumOf(others, ({ money }) => money) / collects.get(collectid)!.money
  return Math.min(1, Math.max(0, 1 - claimed))
}

/** The value to store for finance's choice. "Not settled" is only stored if the figures say settled. */
export const manualFinish = (settled: boolean, figures: Progress, open: number): Finish =>
  settled ? cents(open) : figures === progressStates.all ? false : undefined

const targetCodes: Record<PaymentTargetType, (id: number) => string | undefined> = {
  采购单: (id) => purchases.get(id)?.purchaseCode,
  采购其他费用: (id) => purchases.get(id)?.purchaseCode,
  订单: (id) => offers.get(id)?.offer_number,
  出运单: (id) => waybills.get(id)?.waybillCode,
}
/** The present number of the document that is paid for; none if it was deleted. */
export const targetCode = ({ targetType, targetid }: Pick<PaymentTarget, 'targetType' | 'targetid'>) =>
  targetCodes[targetType]?.(targetid)

/** Splits a request's total among its items. If it isn't their sum, items of one kind share the difference. */
export function splitTotal<T extends Pick<PaymentTarget, 'targetType' | 'money'>>(total: number, items: readonly T[]) {
  const kinds = [...groupsOf(items, ({ targetType }) => targetType)]
  const sums: PaymentSums = Object.fromEntries(kinds.map(([type, group]) => [type, sumOf(group, ({ money }) => money)]))
  const asked = requestedSums(total, sums)
  return kinds.flatMap(([type, group]) => {
    const [sum, part] = [sums[type]!, asked[type]!]
    if (part === sum) return group
    // Shared in proportion to the amounts, or evenly if nothing is due yet. Credit notes are used whole.
    const weight = ({ money }: T) => Math.max(1e-6, money * sum)
    const allWeights = sumOf(group, weight)
    /** Fractions of a cent, which the next item gets. */
    let rest = 0
    return group.map((item) => {
      const due = rest + item.money + ((part - sum) * weight(item)) / allWeights
      const money = cents(due)
      rest = due - money
      return { ...item, money }
    })
  })
}

/** Payment requests for a document, with their items for it. Refused and returned requests are left out. */
export const chargesOn = (id: number, ...types: PaymentTargetType[]) =>
  payapplyTargets
    .by('targetid', id)
    .filter(({ targetType }) => types.includes(targetType))
    .map(({ id, payapplyid }) => ({ id, request: payapplies.get(payapplyid)! }))
    .filter(({ request }) => isPendingOrApproved(request.approveState))
    .map(({ id, request }) => {
      const items = splitTotal(request.money, payapplyTargets.by('payapplyid', request.id))
      return { target: items.find((item) => item.id === id)!, request }
    })
type Charge = ReturnType<typeof chargesOn>[number]

export const chargedMoney = (charges: Charge[], to: [currency: string, rate: number]) =>
  sumOf(charges, ({ target, request }) => convertMoney(target.money, [request.currency, request.exchangeRate], to))
export const chargedInBase = (charges: Charge[]) =>
  sumOf(charges, ({ target, request }) => target.money * request.exchangeRate)
export const paymentDigests = (charges: Charge[], language: Language) =>
  charges.map(({ target, request }) => {
    const state = textIn(language, request.payState === paymentStates.paid ? '已付' : '待付')
    return `${request.payCode} ${request.payType && textIn(language, request.payType)} ${money(request.currency, target.money)} ${state}`
  })

/**
 * How much of a receipt orders have claimed, and how much shipments. Claims of a cancelled order count for both, as it
 * is never shipped.
 */
export function receiptFigures({ id, money, user_id }: StoredReceipt): ReceiptFigures {
  const ownClaims = claims.by('collectid', id)
  const claimedFor = (target: 'offer_id' | 'waybillid') =>
    sumOf(
      ownClaims,
      (claim) => (claim[target] || cancelledOrders.get(claim.offer_id) ? 1 : sharedPart(claim)) * claim.money,
    )
  const [offerReceiveMoney, waybillReceiveMoney] = [claimedFor('offer_id'), claimedFor('waybillid')]
  const state = (claimed: number) => progress(Math.abs(claimed), Math.abs(money))
  return {
    userName: userName(user_id),
    offerReceiveMoney,
    offerReceiveState: state(offerReceiveMoney),
    waybillReceiveMoney,
    waybillReceiveState: state(waybillReceiveMoney),
  }
}

/** Whether orders or shipments can still claim a part of a receipt. */
export function waitsForClaim(receipt: Pick<ReceiptRow, 'money' | 'offerReceiveState' | 'waybillReceiveState'>) {
  const { money, offerReceiveState, waybillReceiveState } = receipt
  const open =
    (canClaim('o') && offerReceiveState < progressStates.all) ||
    (canClaim('w') && waybillReceiveState < progressStates.all)
  return !!money && open
}

export function claimRow(claim: StoredClaim): ClaimRow {
  const receipt = collects.get(claim.collectid)!
  const {
    userName: collectuserName,
    money: collectMoney,
    remark: collectRemark,
    ...from
  } = {
    ...receipt,
    ...receiptFigures(receipt),
  }
  return {
    ...from,
    ...claim,
    collectuserName,
    collectMoney,
    collectRemark,
    userName: userName(claim.user_id),
    targetid: claim.offer_id || claim.waybillid,
    offer_number: orderOf(claim)?.offer_number ?? '',
    waybillCode: waybills.get(claim.waybillid)?.waybillCode ?? '',
  }
}

export const paymentRow = (request: StoredPayment): PaymentRequestRow => ({
  ...request,
  userName: userName(request.user_id),
  payUsername: userName(request.payUserid),
})

/** A payment request with its part for one document. */
export const chargeRow = ({ target, request }: Charge) => ({
  ...paymentRow(request),
  payapplyid: request.id,
  money: target.money,
})
