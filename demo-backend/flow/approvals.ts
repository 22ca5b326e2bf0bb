import type { Right } from '../../src/foundation/session/codes'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import { approvalStates, isPendingOrApproved, offerStates, offerStepStates } from '../../src/foundation/util/stateCodes'
import type { Call } from '../actions'
import { refuse } from '../actions'
import { dismissMessages, notify } from '../messages'
import { isActiveUser, isAdmin, may, responsibleFor, rightNames, userName, worksAs } from '../people'
import { collection, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { now } from '../time'
import { offerProducts, offers, payapplies, purchaseProducts, purchases, type StoredPurchase } from './records'

export type ApprovalKind = 'offer' | 'purchase' | 'payapply'
export type ApprovalState = 'waits' | 'passed' | 'refused' | 'handedUp'

/** An approver's decision on a document, or the request for it. */
export interface Approval extends Row {
  kind: ApprovalKind
  targetid: number
  state: ApprovalState
  submitUserid: number
  approveUserid: number
  createTime: string
  /** Empty until the approver has decided. */
  approveTime: string
  submitRemark: string
  /** The approver's remark. */
  remark: string
}

export const approvals = collection<Approval>('approvals')

/** The client's codes for the states. */
const codes: Record<ApprovalKind, Record<ApprovalState, number>> = {
  offer: offerStepStates,
  purchase: approvalStates,
  payapply: approvalStates,
}
export const approvalCode = ({ kind, state }: Approval) => codes[kind][state]

const offerWords = { 1: '报价', 2: 'PI ', 3: '订单' }

interface Rules {
  /** An approver has one of these `rights`, his superior one of `superiors`. */
  rights: Right[]
  superiors: Right[]
  messages: [toApprover: MessageKind, toSubmitter: MessageKind]
  subject(id: number): { word: string; code: string; user_id: number }
  setState(id: number, state: ApprovalState): void
}
const rules: Record<ApprovalKind, Rules> = {
  offer: {
    rights: ['superviseSales', 'headSales'],
    superiors: ['headSales'],
    messages: ['offerWaits', 'offerDecided'],
    subject(id) {
      const { type, offer_number: code, user_id } = offers.get(id)!
      return { word: offerWords[type], code, user_id }
    },
    setState(id, state) {
      const approve_state = offerStates[state === 'handedUp' ? 'waits' : state]
      offers.save({ id, approve_state, ...(state === 'refused' && { approved: false }) })
    },
  },
  purchase: {
    rights: ['approvePurchases'],
    superiors: ['approvePurchases'],
    messages: ['purchaseWaits', 'purchaseDecided'],
    subject(id) {
      const { purchaseCode: code, user_id } = purchases.get(id)!
      return { word: '采购单', code, user_id }
    },
    setState: (id, state) => void purchases.save({ id, approveState: codes.purchase[state] }),
  },
  payapply: {
    rights: ['preapprovePayments'],
    superiors: ['reapprovePayments'],
    messages: ['paymentWaits', 'paymentDecided'],
    subject(id) {
      const { payCode: code, user_id } = payapplies.get(id)!
      return { word: '付款申请', code, user_id }
    },
    setState: (id, state) => void payapplies.save({ id, approveState: codes.payapply[state] }),
  },
}

/**
 * The approvers that a screen offers, and the one that it proposes. `above`: the superiors of an approver who passes
 * the decision on; an administrator can only choose himself.
 */
export function approversFor(kind: ApprovalKind, user: User, above = false) {
  const rights: Right[] = above ? rules[kind].superiors : rules[kind].rights
  const approvers = users.filter((approver) => isActiveUser(approver.id) && may(approver, ...rights))
  const holders = approvers.filter(({ id }) => !above || !isAdmin(user) || id === user.id)
  const approveUserList = holders.map((approver) => ({
    id: approver.id,
    cname: approver.cname,
    approveName: rightNames[rights.find((right) => may(approver, right))!],
  }))
  const others = holders.filter(({ id }) => id !== user.id)
  // A superior himself passes documents on to the administrator: his peers may have passed this one on to him.
  const isTop = above && may(user, ...rights)
  const proposed = others.find((approver) => isAdmin(approver) === isTop) ?? others[0]
  return { approveUserList, approveUserid: proposed?.id ?? 0 }
}
type Asker = Pick<Call, 'user'>

function notifyUser(
  kind: ApprovalKind,
  id: number,
  receiver: number,
  text: string,
  toSubmitter: 0 | 1,
  reason: string[] = [],
) {
  const { word, code } = rules[kind].subject(id)
  const values = [word, code, ...reason]
  notify(rules[kind].messages[toSubmitter], receiver, { text, values, keyword: code, sourceid: id })
}

/** Sends colleagues a message about a quotation, PI or order, but none to `asker`, who caused it. */
export function notifyAboutOffer(id: number, receivers: number[], text: string, kind: MessageKind, asker?: Asker) {
  const { type, offer_number: keyword } = offers.get(id)!
  const values = [offerWords[type], keyword]
  for (const receiver of new Set(receivers)) {
    if (receiver !== asker?.user.id) notify(kind, receiver, { text, values, keyword, sourceid: id })
  }
}
export const notifySeller = (id: number, text: string, kind: MessageKind, asker: Asker) =>
  notifyAboutOffer(id, [responsibleFor(offers.get(id)!.user_id)], text, kind, asker)

/** Tells all buyers that there are new goods to buy. */
export function notifyBuyers({ user }: Asker) {
  const keyword = '待采购产品'
  const message = { text: '有新的{}', values: [keyword], keyword, sourceid: 0 }
  for (const { id } of users.rows) {
    if (worksAs(id, 'buyer') && id !== user.id) notify('goodsToBuy', id, message)
  }
}

function mayDecide(kind: ApprovalKind, user?: User) {
  return !!user && isActiveUser(user.id) && may(user, ...rules[kind].rights, ...rules[kind].superiors)
}

const openApprovals = (kind: ApprovalKind, id: number) => approvalsOf(kind, id).filter(({ state }) => state === 'waits')

/** The approver who can decide on a document. None if he has left or lost the right since it was submitted. */
export const deciderOn = (kind: ApprovalKind, id: number) =>
  openApprovals(kind, id).find(({ approveUserid }) => mayDecide(kind, users.get(approveUserid)))?.approveUserid

/**
 * The approver of a document that is submitted, perhaps once more: the chosen one, else the present one. `stays`: the
 * present approval goes on, because the approver is the same and nothing has changed for him.
 */
export function approverOnResubmit(kind: ApprovalKind, id: number, chosen: unknown, changed: boolean) {
  const holder = deciderOn(kind, id)
  const approver = mayDecide(kind, users.get(chosen)) ? Number(chosen) : holder
  return { approver, stays: !changed && !!holder && approver === holder }
}

const dismissRequest = ({ kind, targetid }: Approval) => dismissMessages(rules[kind].messages[0], targetid)

/** Takes a document back from its approver, because it has changed since it was submitted. */
export function withdrawApproval(kind: ApprovalKind, id: number) {
  const open = openApprovals(kind, id)
  open.forEach(dismissRequest)
  approvals.remove(open.map((approval) => approval.id))
}

/** Deletes all approvals of a document that is being deleted. */
export function deleteApprovals(kind: ApprovalKind, id: number) {
  withdrawApproval(kind, id)
  approvals.remove(approvalsOf(kind, id).map((approval) => approval.id))
}

export function submit(kind: ApprovalKind, id: number, approver: unknown, asker: Asker, submitRemark = ''): Approval {
  const approveUserid = Number(approver)
  if (!mayDecide(kind, users.get(approveUserid))) refuse('请选择审核人')
  rules[kind].setState(id, 'waits')
  notifyUser(kind, id, approveUserid, '{}{}等待您审核', 0)
  return approvals.add({
    kind,
    targetid: id,
    state: 'waits',
    submitUserid: asker.user.id,
    approveUserid,
    createTime: now(),
    approveTime: '',
    submitRemark,
    remark: '',
  })
}

/** If a user can no longer decide, the documents that wait for him go to the next approver. */
export function reassignApprovals(userId: number) {
  for (const approval of approvals.by('approveUserid', userId).slice()) {
    const { id, kind, targetid, submitUserid, state } = approval
    if (state !== 'waits' || mayDecide(kind, users.get(userId))) continue
    const above = approvalsOf(kind, targetid).some((previous) => previous.state === 'handedUp')
    const { approveUserid } = approversFor(kind, users.get(submitUserid)!, above)
    if (!approveUserid) continue
    dismissRequest(approval)
    approvals.save({ id, approveUserid })
    notifyUser(kind, targetid, approveUserid, '{}{}等待您审核', 0)
  }
}

/** The approval that a user wants to decide. Only its approver may, only once, and only while he has the right. */
function openApproval(kind: ApprovalKind, id: unknown, { user }: Asker): Approval {
  const approval = approvals.get(id)
  if (!approval || approval.kind !== kind) refuse('审核记录不存在')
  if (approval.approveUserid !== user.id) refuse('此单据由{}审核', userName(approval.approveUserid))
  if (approval.state !== 'waits') refuse('此单据已经审核')
  if (!mayDecide(kind, user)) refuse('您没有权限执行此操作')
  return approval
}

export function decide(kind: ApprovalKind, id: unknown, state: 'passed' | 'refused', remark: string, asker: Asker) {
  const approval = openApproval(kind, id, asker)
  const { targetid, submitUserid } = approval
  dismissRequest(approval)
  rules[kind].setState(targetid, state)
  const reason = state === 'refused' && remark ? [remark] : []
  const result = state === 'passed' ? '{}{}已通过审核' : reason.length ? '{}{}审核未通过：{}' : '{}{}审核未通过'
  // A colleague may have taken the document over since it was submitted.
  for (const receiver of new Set([submitUserid, rules[kind].subject(targetid).user_id]))
    notifyUser(kind, targetid, receiver, result, 1, reason)
  if (kind === 'purchase' && state === 'passed') {
    const lines = purchaseProducts.by('purchaseid', targetid).map((line) => offerProducts.get(line.offerProductid))
    for (const order of new Set(lines.map((line) => line?.offer_id)))
      if (order) notifySeller(order, '{}{}有产品已采购', 'orderBought', asker)
  }
  return approvals.save({ id: Number(id), state, remark, approveTime: now() })
}

/** Passes the decision on to a superior. */
export function escalate(kind: ApprovalKind, id: unknown, approver: unknown, remark: string, asker: Asker) {
  const approval = openApproval(kind, id, asker)
  const { targetid } = approval
  dismissRequest(approval)
  const next = submit(kind, targetid, approver, asker, remark)
  rules[kind].setState(targetid, 'handedUp')
  approvals.save({ id: Number(id), state: 'handedUp', remark, approveTime: now() })
  return next
}

export const openApprovalsOf = (user: User, kind: ApprovalKind) =>
  approvals.by('approveUserid', user.id).filter((approval) => approval.kind === kind && approval.state === 'waits')
/** Newest first. */
export const approvalsOf = (kind: ApprovalKind, id: number) =>
  approvals
    .by('targetid', id)
    .filter((approval) => approval.kind === kind)
    .reverse()

/**
 * Whether a purchase order is in force: it is approved, or was approved before and a change waits for approval. A
 * refused change ends this.
 */
export function isPurchaseInForce({ id, approved, approveState }: StoredPurchase) {
  const last = approvalsOf('purchase', id).find(({ state }) => state === 'passed' || state === 'refused')
  return (
    approveState === approvalStates.passed ||
    (!!approved && isPendingOrApproved(approveState) && last?.state !== 'refused')
  )
}
