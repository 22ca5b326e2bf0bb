import { isApproved, isOrder } from '../../src/foundation/util/stateCodes'
import { refuse, type Call } from '../actions'
import { mayOpenCompany } from '../customers/access'
import { companies } from '../customers/records'
import { followedBy, keepsStock, may, staffOf, userName } from '../people'
import type { User } from '../seed/organisation'
import { approvals, type ApprovalKind } from './approvals'
import { chargeRow, claimRow, receiptFigures, waitsForClaim, type chargesOn } from './cash'
import {
  claims,
  collects,
  dispatches,
  offerProducts,
  offers,
  orderOf,
  payapplies,
  payapplyTargets,
  purchaseProducts,
  purchases,
  waybillProducts,
  waybills,
  type StoredClaim,
  type StoredDispatchLine,
  type StoredOffer,
  type StoredOfferLine,
  type StoredPayment,
  type StoredPurchase,
  type StoredReceipt,
  type StoredWaybill,
  type StoredWaybillLine,
} from './records'
import { leftToBuy } from './goodsToBuy'

/**
 * Rights to see and change documents. A user who `works on` a document finds it in his lists and may change it. He also
 * `sees` the documents that these link to, without changing them.
 */

type Asker = Pick<Call, 'user'>

export const keepsBooks = (user: User) => may(user, 'administer', 'account')

/** Whether the user keeps the books, follows a document (`mers`) or leads one of its people. */
function involvementOf(user: User) {
  const [seesAll, staff, follows] = [keepsBooks(user), staffOf(user), followedBy(user)]
  return (mers: string, ...people: number[]) => seesAll || people.some((id) => staff.has(id)) || follows(mers)
}

export function worksOnOffer(user: User) {
  const isInvolved = involvementOf(user)
  return ({ mers, user_id }: Pick<StoredOffer, 'mers' | 'user_id'>) => isInvolved(mers, user_id)
}

export function worksOnWaybill(user: User) {
  const isInvolved = involvementOf(user)
  return ({ mers, user_id, offerUserid }: StoredWaybill) => isInvolved(mers, user_id, offerUserid)
}

/** Whether the user works on the order or the shipment that a claim names. */
function worksOn(user: User, { offer_id = 0, waybillid = 0 }) {
  const [order, waybill] = [orderOf({ offer_id }), waybills.get(waybillid)]
  return (!!order && worksOnOffer(user)(order)) || (!!waybill && worksOnWaybill(user)(waybill))
}

export const decidesOn = ({ id: approver }: User, wanted: ApprovalKind, id: number) =>
  approvals.by('targetid', id).some(({ kind, approveUserid }) => kind === wanted && approveUserid === approver)

// ---- Purchase orders

/** Whether the user sees the purchase orders of all buyers. */
export const seesPurchases = (user: User) =>
  may(user, 'administer', 'buy', 'manageSuppliers', 'approvePurchases', 'account')

export function seesPurchase(user: User) {
  const seesAll = seesPurchases(user)
  return ({ user_id }: Pick<StoredPurchase, 'user_id'>) => seesAll || user_id === user.id
}

export function visiblePurchase({ user }: Asker, id: unknown): StoredPurchase {
  const purchase = purchases.get(id) ?? refuse('采购单不存在或已被删除')
  return seesPurchase(user)(purchase) ? purchase : refuse('此单据属于{}，您没有权限查看', userName(purchase.user_id))
}

// ---- Payment requests

/** The list of payment requests shows a request to the applicant, his superiors, its approvers and finance. */
export function listsPayment(user: User) {
  const [staff, seesAll] = [staffOf(user), keepsBooks(user)]
  return ({ id, user_id }: StoredPayment) => seesAll || staff.has(user_id) || decidesOn(user, 'payapply', id)
}

const targetsOf = ({ id }: StoredPayment) => payapplyTargets.by('payapplyid', id)
const requestsFor = (id: number, type: '订单' | '出运单') =>
  payapplyTargets
    .by('targetid', id)
    .flatMap(({ targetType, payapplyid }) => (targetType === type ? payapplies.get(payapplyid)! : []))

/** Buyers may also change each other's requests for purchase orders. */
const worksOnPayment = (user: User, request: StoredPayment) =>
  listsPayment(user)(request) ||
  (may(user, 'buy') && targetsOf(request).some(({ targetType }) => targetType.startsWith('采购')))

/** Users who see all purchase orders also see all payment requests. */
const seesPayment = (user: User, request: StoredPayment) =>
  seesPurchases(user) ||
  worksOnPayment(user, request) ||
  targetsOf(request).some(
    ({ targetType, targetid: id }) =>
      (targetType === '订单' && worksOn(user, { offer_id: id })) ||
      (targetType === '出运单' && worksOn(user, { waybillid: id })),
  )

export function visiblePayment({ user }: Asker, id: unknown): StoredPayment {
  const request = payapplies.get(id) ?? refuse('付款申请不存在或已被删除')
  return seesPayment(user, request) ? request : refuse('此单据属于{}，您没有权限查看', userName(request.user_id))
}
export function editablePayment({ user }: Asker, id: unknown): StoredPayment {
  const request = payapplies.get(id) ?? refuse('付款申请不存在或已被删除')
  return worksOnPayment(user, request) ? request : refuse('此单据属于{}，您没有权限修改', userName(request.user_id))
}

// ---- Quotations, PIs and orders

/** Whether an order's goods still have to be bought: the order is approved and its books are open. */
export function waitsForBuyers(line: StoredOfferLine) {
  const offer = offers.get(line.offer_id)!
  return isOrder(offer) && isApproved(offer) && !offer.check_date && leftToBuy(line) > 0
}
function buysFor(user: User) {
  const [isBuyer, sees] = [may(user, 'buy'), seesPurchase(user)]
  return (line: StoredOfferLine) =>
    purchaseProducts.by('offerProductid', line.id).some(({ purchaseid }) => sees(purchases.get(purchaseid)!)) ||
    (isBuyer && waitsForBuyers(line))
}

/**
 * An order is also seen by its approvers, and by people who buy or ship its goods, request payments or see its
 * customer.
 */
const seesOffer = (user: User, offer: StoredOffer) =>
  worksOnOffer(user)(offer) ||
  decidesOn(user, 'offer', offer.id) ||
  offerProducts.by('offer_id', offer.id).some(buysFor(user)) ||
  waybillProducts.by('offer_id', offer.id).some(({ waybillid }) => worksOn(user, { waybillid })) ||
  requestsFor(offer.id, '订单').some(listsPayment(user)) ||
  mayOpenCompany(user, companies.get(offer.company_id))

const offerOf = (id: unknown) => offers.get(id) ?? refuse('订单不存在或已被删除')
export function visibleOffer({ user }: Asker, id: unknown): StoredOffer {
  const offer = offerOf(id)
  return seesOffer(user, offer) ? offer : refuse('此单据属于{}，您没有权限查看', userName(offer.user_id))
}
export function editableOffer({ user }: Asker, id: unknown): StoredOffer {
  const offer = offerOf(id)
  return worksOnOffer(user)(offer) ? offer : refuse('此单据属于{}，您没有权限修改', userName(offer.user_id))
}

// ---- Shipments

export const seesWaybill = (user: User, waybill: StoredWaybill) =>
  worksOnWaybill(user)(waybill) ||
  waybillProducts.by('waybillid', waybill.id).some(({ offer_id }) => worksOn(user, { offer_id })) ||
  requestsFor(waybill.id, '出运单').some(listsPayment(user)) ||
  mayOpenCompany(user, companies.get(waybill.companyid))

const waybillOf = (id: unknown) => waybills.get(id) ?? refuse('出运单不存在或已被删除')
export function visibleWaybill({ user }: Asker, id: unknown): StoredWaybill {
  const waybill = waybillOf(id)
  return seesWaybill(user, waybill) ? waybill : refuse('此单据属于{}，您没有权限查看', userName(waybill.offerUserid))
}
export function editableWaybill({ user }: Asker, id: unknown): StoredWaybill {
  const waybill = waybillOf(id)
  return worksOnWaybill(user)(waybill) ? waybill : refuse('此单据属于{}，您没有权限修改', userName(waybill.offerUserid))
}

/** Users who keep the stock dispatch the goods of all shipments; others need a right to the shipment. */
const lineOf =
  (checkShipment: typeof visibleWaybill) =>
  (call: Asker, id: unknown): StoredWaybillLine => {
    const line = waybillProducts.get(id) ?? refuse('出运单不存在或已被删除')
    if (!keepsStock(call.user)) checkShipment(call, line.waybillid)
    return line
  }
export const [visibleWaybillLine, editableWaybillLine] = [lineOf(visibleWaybill), lineOf(editableWaybill)]

/** Buyers and people who dispatch goods see the dispatched goods of all shipments. */
export function seesDispatched(user: User) {
  const seesAll = seesPurchases(user) || may(user, 'addDispatches')
  const [works, staff] = [worksOnWaybill(user), staffOf(user)]
  return ({ waybillProductid, dispatchid }: Pick<StoredDispatchLine, 'waybillProductid' | 'dispatchid'>) =>
    seesAll ||
    staff.has(dispatches.get(dispatchid)!.userid) ||
    works(waybills.get(waybillProducts.get(waybillProductid)!.waybillid)!)
}

// ---- Receipts

/** Salespeople see receipts that wait to be claimed; everybody sees those claimed for documents that he works on. */
export function seesReceipt(user: User, receipt: StoredReceipt) {
  const staff = staffOf(user)
  return (
    keepsBooks(user) ||
    (may(user, 'sell') && waitsForClaim({ ...receipt, ...receiptFigures(receipt) })) ||
    claims.by('collectid', receipt.id).some((claim) => staff.has(claim.user_id) || worksOn(user, claim))
  )
}

// ---- Links

/** Replaces the id of a document that the user may not open by 0, so that the page shows no link to it. */
export const zeroUnless = <Field extends string>(isSeen: boolean, field: Field) => (isSeen ? {} : { [field]: 0 })

/** Documents that a request pays for. Users who may change the request get all ids, because saving sends them back. */
export function targetRows({ user }: Asker, request: StoredPayment) {
  const needsIds = worksOnPayment(user, request)
  return targetsOf(request).map((target) => {
    const { targetType, targetid } = target
    const [order, waybill] = [
      targetType === '订单' && offers.get(targetid),
      targetType === '出运单' && waybills.get(targetid),
    ]
    const isShut = (order && !seesOffer(user, order)) || (waybill && !seesWaybill(user, waybill))
    return { ...target, ...zeroUnless(needsIds || !isShut, 'targetid') }
  })
}
export const claimRows = ({ user }: Asker, rows: readonly StoredClaim[]) =>
  rows.map((claim) => {
    const receipt = collects.get(claim.collectid)!
    return { ...claimRow(claim), ...zeroUnless(seesReceipt(user, receipt), 'collectid') }
  })
export const chargeRows = ({ user }: Asker, charges: ReturnType<typeof chargesOn>) =>
  charges.map((charge) => ({ ...chargeRow(charge), ...zeroUnless(seesPayment(user, charge.request), 'payapplyid') }))
