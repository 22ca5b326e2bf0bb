import { isApproved, isOrder, progressStates } from '../../src/foundation/util/stateCodes'
import { refuse, type Call } from '../actions'
import { readsCompany } from '../customers/access'
import { companies } from '../customers/records'
import { followedBy, keepsStock, may, staffOf, userName } from '../people'
import type { User } from '../seed/organisation'
import { approvals, type ApprovalKind } from './approvals'
import { receiptFigures, waitsForClaim } from './cash'
import {
  claims,
  dispatches,
  offerProducts,
  offers,
  payapplies,
  payapplyTargets,
  purchaseProducts,
  purchases,
  waybillProducts,
  waybills,
  type StoredDispatchLine,
  type StoredOffer,
  type StoredOfferLine,
  type StoredPayment,
  type StoredPurchase,
  type StoredReceipt,
  type StoredWaybill,
  type StoredWaybillLine,
} from './records'
import { offerLineFigures } from './sums'

/**
 * Who has to do with which document, for lists, details and changes alike. Whoever `works on` one finds it in his lists
 * and changes it; he `sees` those, too, to which links in them lead.
 */

type Asker = Pick<Call, 'user'>

export const keepsBooks = (user: User) => may(user, 'administer', 'account')

/** Leads one of its people, follows it or keeps the books. */
function concerns(user: User) {
  const [all, staff, follows] = [keepsBooks(user), staffOf(user), followedBy(user)]
  return (mers: string, ...people: number[]) => all || people.some((id) => staff.has(id)) || follows(mers)
}

export const decidesOn = ({ id: approver }: User, wanted: ApprovalKind, id: number) =>
  approvals.by('targetid', id).some(({ kind, approveUserid }) => kind === wanted && approveUserid === approver)

const readsDealsWith = (user: User, companyId: number) => {
  const company = companies.get(companyId)
  return !!company && readsCompany(user, company)
}

// ---- Purchase orders

/** Those of all buyers. */
export const seesPurchases = (user: User) =>
  may(user, 'administer', 'buy', 'manageSuppliers', 'approvePurchases', 'account')

export function seesPurchase(user: User) {
  const all = seesPurchases(user)
  return ({ user_id }: Pick<StoredPurchase, 'user_id'>) => all || user_id === user.id
}

export function seenPurchase({ user }: Asker, id: unknown): StoredPurchase {
  const purchase = purchases.get(id) ?? refuse('采购单不存在或已被删除')
  return seesPurchase(user)(purchase) ? purchase : refuse('此单据属于{}，您没有权限查看', userName(purchase.user_id))
}

// ---- Payment requests

/** The applicant's superiors, their approvers and finance. */
export function listsPayment(user: User) {
  const [staff, all] = [staffOf(user), keepsBooks(user)]
  return ({ id, user_id }: StoredPayment) => all || staff.has(user_id) || decidesOn(user, 'payapply', id)
}

const targetsOf = ({ id }: StoredPayment) => payapplyTargets.by('payapplyid', id)
const requestsFor = (id: number, type: '订单' | '出运单') =>
  payapplyTargets
    .by('targetid', id)
    .flatMap(({ targetType, payapplyid }) => (targetType === type ? payapplies.get(payapplyid)! : []))

/** Buyers work on those for purchase orders, also of each other. */
const worksOnPayment = (user: User, request: StoredPayment) =>
  listsPayment(user)(request) ||
  (may(user, 'buy') && targetsOf(request).some(({ targetType }) => targetType.startsWith('采购')))

const seesPayment = (user: User, request: StoredPayment) =>
  worksOnPayment(user, request) ||
  targetsOf(request).some(
    ({ targetType, targetid }) =>
      (targetType === '订单' && seesOffer(user, offers.get(targetid))) ||
      (targetType === '出运单' && seesWaybill(user, waybills.get(targetid))),
  )

export function seenPayment({ user }: Asker, id: unknown): StoredPayment {
  const request = payapplies.get(id) ?? refuse('付款申请不存在或已被删除')
  return seesPayment(user, request) ? request : refuse('此单据属于{}，您没有权限查看', userName(request.user_id))
}
export function workedPayment({ user }: Asker, id: unknown): StoredPayment {
  const request = payapplies.get(id) ?? refuse('付款申请不存在或已被删除')
  return worksOnPayment(user, request) ? request : refuse('此单据属于{}，您没有权限修改', userName(request.user_id))
}

// ---- Quotations, PIs and orders

export function worksOnOffer(user: User) {
  const concerned = concerns(user)
  return ({ mers, user_id }: Pick<StoredOffer, 'mers' | 'user_id'>) => concerned(mers, user_id)
}

/** Goods of a running order that are not or partly bought. */
export function waitsForBuyers(line: StoredOfferLine) {
  const offer = offers.get(line.offer_id)!
  const runs = isOrder(offer) && isApproved(offer) && !offer.check_date
  return runs && offerLineFigures(line).purchaseState < progressStates.all
}
function buysFor(user: User) {
  const [buys, sees] = [may(user, 'buy'), seesPurchase(user)]
  return (line: StoredOfferLine) =>
    purchaseProducts.by('offerProductid', line.id).some(({ purchaseid }) => sees(purchases.get(purchaseid)!)) ||
    (buys && waitsForBuyers(line))
}

/** Approvers, whoever buys or ships for it, asks for its payments, or reads what its customer has bought. */
function seesOffer(user: User, offer: StoredOffer | undefined): boolean {
  if (!offer) return false
  return (
    worksOnOffer(user)(offer) ||
    decidesOn(user, 'offer', offer.id) ||
    offerProducts.by('offer_id', offer.id).some(buysFor(user)) ||
    waybillProducts.by('offer_id', offer.id).some((line) => worksOnWaybill(user)(waybills.get(line.waybillid)!)) ||
    requestsFor(offer.id, '订单').some(listsPayment(user)) ||
    readsDealsWith(user, offer.company_id)
  )
}

const offerOf = (id: unknown) => offers.get(id) ?? refuse('订单不存在或已被删除')
/** One that the caller may look at. */
export function seenOffer({ user }: Asker, id: unknown): StoredOffer {
  const offer = offerOf(id)
  return seesOffer(user, offer) ? offer : refuse('此单据属于{}，您没有权限查看', userName(offer.user_id))
}
/** One that he works on: what changes it asks for this. */
export function workedOffer({ user }: Asker, id: unknown): StoredOffer {
  const offer = offerOf(id)
  return worksOnOffer(user)(offer) ? offer : refuse('此单据属于{}，您没有权限修改', userName(offer.user_id))
}

// ---- Shipments

export function worksOnWaybill(user: User) {
  const concerned = concerns(user)
  return ({ mers, user_id, offerUserid }: StoredWaybill) => concerned(mers, user_id, offerUserid)
}

function seesWaybill(user: User, waybill: StoredWaybill | undefined): boolean {
  if (!waybill) return false
  const orders = new Set(waybillProducts.by('waybillid', waybill.id).map(({ offer_id }) => offer_id))
  return (
    worksOnWaybill(user)(waybill) ||
    [...orders].some((id) => seesOffer(user, offers.get(id))) ||
    requestsFor(waybill.id, '出运单').some(listsPayment(user)) ||
    readsDealsWith(user, waybill.companyid)
  )
}

const waybillOf = (id: unknown) => waybills.get(id) ?? refuse('出运单不存在或已被删除')
export function seenWaybill({ user }: Asker, id: unknown): StoredWaybill {
  const waybill = waybillOf(id)
  return seesWaybill(user, waybill) ? waybill : refuse('此单据属于{}，您没有权限查看', userName(waybill.offerUserid))
}
export function workedWaybill({ user }: Asker, id: unknown): StoredWaybill {
  const waybill = waybillOf(id)
  return worksOnWaybill(user)(waybill) ? waybill : refuse('此单据属于{}，您没有权限修改', userName(waybill.offerUserid))
}

/** Whoever keeps the stock sends the goods of every shipment. */
const lineOf =
  (shipment: typeof seenWaybill) =>
  (call: Asker, id: unknown): StoredWaybillLine => {
    const line = waybillProducts.get(id) ?? refuse('出运单不存在或已被删除')
    if (!keepsStock(call.user)) shipment(call, line.waybillid)
    return line
  }
export const [seenWaybillLine, workedWaybillLine] = [lineOf(seenWaybill), lineOf(workedWaybill)]

/** What has left: buyers and whoever sends goods see it of all shipments. */
export function seesDispatched(user: User) {
  const all = seesPurchases(user) || may(user, 'addDispatches')
  const [works, staff] = [worksOnWaybill(user), staffOf(user)]
  return ({ waybillProductid, dispatchid }: Pick<StoredDispatchLine, 'waybillProductid' | 'dispatchid'>) =>
    all ||
    staff.has(dispatches.get(dispatchid)!.userid) ||
    works(waybills.get(waybillProducts.get(waybillProductid)!.waybillid)!)
}

// ---- Receipts

/** Salespeople see what waits to be claimed, and everybody what the documents that he sees have received. */
export function seesReceipt(user: User, receipt: StoredReceipt) {
  const staff = staffOf(user)
  return (
    keepsBooks(user) ||
    (may(user, 'sell') && waitsForClaim({ ...receipt, ...receiptFigures(receipt) })) ||
    claims
      .by('collectid', receipt.id)
      .some(
        ({ user_id, offer_id, waybillid }) =>
          staff.has(user_id) || seesOffer(user, offers.get(offer_id)) || seesWaybill(user, waybills.get(waybillid)),
      )
  )
}
