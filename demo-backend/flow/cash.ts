import type {
  ClaimRow,
  PaymentRequestRow,
  PaymentTarget,
  PaymentTargetType,
  ReceiptFigures,
  ReceiptRow,
} from '../../src/finance/finance.types'
import { askedOf, type PaymentSums } from '../../src/foundation/util/paymentSums'
import { isUnderWay, paymentStates, progressStates } from '../../src/foundation/util/stateCodes'
import { groupsOf } from '../lists'
import { userName } from '../people'
import { orgset } from '../seed/organisation'
import { textIn } from '../texts'
import { cents, converted, money, progress, sumOf, type Progress } from './amounts'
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

const claimed = (own: readonly StoredClaim[], to: [string, number], part: (claim: StoredClaim) => number) =>
  sumOf(own, (claim) => {
    const { currencyEname, exchangeRate } = collects.get(claim.collectid)!
    return converted(part(claim), [currencyEname, exchangeRate], to)
  })
/** What receipts have brought, without bank charges. */
export const receivedMoney = (own: readonly StoredClaim[], to: [currency: string, rate: number]) =>
  claimed(own, to, ({ money }) => money)
/** What customers have paid: banks keep some of it. */
export const paidMoney = (own: readonly StoredClaim[], to: [currency: string, rate: number]) =>
  receivedMoney(own, to) + claimed(own, to, ({ money, serviceMoney }) => (money > 0 ? serviceMoney : 0))
export const receivedInBase = (own: readonly StoredClaim[]) =>
  sumOf(own, ({ collectid, money }) => money * collects.get(collectid)!.exchangeRate)

export type Finish = boolean | number | undefined
/** What finance has set, as long as no more is open than then. */
export const manualState = (finish: Finish, open: number): Progress | undefined =>
  finish === undefined || (typeof finish === 'number' && cents(open) > finish)
    ? undefined
    : finish === false
      ? progressStates.part
      : progressStates.all

/** What finance has set holds; a small rest doesn't count, if the organisation says so. */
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
export const canClaim = (book: 'o' | 'w') => orgset().reveiveTarget.includes(book)
/**
 * Which part of a claim, from 0 to 1, counts for the other kind of documents too: all of it, if these can't claim, or couldn't
 * then, less what they have claimed of the same receipt.
 */
export function sharedPart({ forBoth, offer_id, collectid }: StoredClaim) {
  if (!forBoth && canClaim(offer_id ? 'w' : 'o')) return 0
  const others = claims.by('collectid', collectid).filter((claim) => !claim.offer_id === !!offer_id)
  const claimed = sumOf(others, ({ money }) => money) / collects.get(collectid)!.money
  return Math.min(1, Math.max(0, 1 - claimed))
}

/** What finance says of it. "Not settled" is only kept against figures that say settled, so that it follows them again. */
export const manualFinish = (settled: boolean, figures: Progress, open: number): Finish =>
  settled ? cents(open) : figures === progressStates.all ? false : undefined

const targetCodes: Record<PaymentTargetType, (id: number) => string | undefined> = {
  采购单: (id) => purchases.get(id)?.purchaseCode,
  采购其他费用: (id) => purchases.get(id)?.purchaseCode,
  订单: (id) => offers.get(id)?.offer_number,
  出运单: (id) => waybills.get(id)?.waybillCode,
}
/** The number of the document that is paid for, which may have got another one since; nothing once it is deleted. */
export const targetCode = ({ targetType, targetid }: Pick<PaymentTarget, 'targetType' | 'targetid'>) =>
  targetCodes[targetType]?.(targetid)

/** A request's items, each with what the total really asks for it: those of a kind share what it is less or more. */
export function splitTotal<T extends Pick<PaymentTarget, 'targetType' | 'money'>>(total: number, items: readonly T[]) {
  const kinds = [...groupsOf(items, ({ targetType }) => targetType)]
  const sums: PaymentSums = Object.fromEntries(kinds.map(([type, own]) => [type, sumOf(own, ({ money }) => money)]))
  const asked = askedOf(total, sums)
  return kinds.flatMap(([type, own]) => {
    const [sum, part] = [sums[type]!, asked[type]!]
    if (part === sum) return own
    // By their amounts, evenly if nothing is due yet; credit notes are used whole.
    const weight = ({ money }: T) => Math.max(1e-6, money * sum)
    const all = sumOf(own, weight)
    /** Fractions of a cent, which the next one gets. */
    let rest = 0
    return own.map((item) => {
      const due = rest + item.money + ((part - sum) * weight(item)) / all
      const money = cents(due)
      rest = due - money
      return { ...item, money }
    })
  })
}

/** The payment requests that charge a document, without refused and returned ones, and with what they ask for it. */
export const chargesOn = (id: number, ...types: PaymentTargetType[]) =>
  payapplyTargets
    .by('targetid', id)
    .filter(({ targetType }) => types.includes(targetType))
    .map(({ id, payapplyid }) => ({ id, request: payapplies.get(payapplyid)! }))
    .filter(({ request }) => isUnderWay(request.approveState))
    .map(({ id, request }) => {
      const items = splitTotal(request.money, payapplyTargets.by('payapplyid', request.id))
      return { target: items.find((item) => item.id === id)!, request }
    })
type Charge = ReturnType<typeof chargesOn>[number]

export const chargedMoney = (charges: Charge[], to: [currency: string, rate: number]) =>
  sumOf(charges, ({ target, request }) => converted(target.money, [request.currency, request.exchangeRate], to))
export const chargedInBase = (charges: Charge[]) =>
  sumOf(charges, ({ target, request }) => target.money * request.exchangeRate)
export const paymentDigests = (charges: Charge[], language: Language) =>
  charges.map(({ target, request }) => {
    const state = textIn(language, request.payState === paymentStates.paid ? '已付' : '待付')
    return `${request.payCode} ${request.payType && textIn(language, request.payType)} ${money(request.currency, target.money)} ${state}`
  })

/** One receipt in its two books: what orders have claimed of it, and what shipments have. A cancelled order is never shipped. */
export function receiptFigures({ id, money, user_id }: StoredReceipt): ReceiptFigures {
  const own = claims.by('collectid', id)
  const book = (target: 'offer_id' | 'waybillid') =>
    sumOf(own, (claim) => (claim[target] || cancelledOrders.get(claim.offer_id) ? 1 : sharedPart(claim)) * claim.money)
  const [offerReceiveMoney, waybillReceiveMoney] = [book('offer_id'), book('waybillid')]
  const state = (claimed: number) => progress(Math.abs(claimed), Math.abs(money))
  return {
    userName: userName(user_id),
    offerReceiveMoney,
    offerReceiveState: state(offerReceiveMoney),
    waybillReceiveMoney,
    waybillReceiveState: state(waybillReceiveMoney),
  }
}

/** In one of the books that the organisation uses. */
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
