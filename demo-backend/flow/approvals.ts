import type { Right } from '../../src/foundation/session/codes'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import { approvalStates, isUnderWay, offerStates, offerStepStates } from '../../src/foundation/util/stateCodes'
import type { Call } from '../actions'
import { refuse } from '../actions'
import { dismissMessages, notify } from '../messages'
import { inCareOf, isActiveUser, isAdmin, may, rightNames, userName, worksAs } from '../people'
import { collection, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { now } from '../time'
import { offerProducts, offers, payapplies, purchaseProducts, purchases, type StoredPurchase } from './records'

export type ApprovalKind = 'offer' | 'purchase' | 'payapply'
export type ApprovalState = 'waits' | 'passed' | 'refused' | 'handedUp'

/** One approver's part in the approval of a document. */
export interface Approval extends Row {
  kind: ApprovalKind
  targetid: number
  state: ApprovalState
  submitUserid: number
  approveUserid: number
  createTime: string
  /** Empty until it is decided. */
  approveTime: string
  /** The submitter's words, and the approver's. */
  submitRemark: string
  remark: string
}

export const approvals = collection<Approval>('approvals')

/** The numbers on the wire. */
const codes: Record<ApprovalKind, Record<ApprovalState, number>> = {
  offer: offerStepStates,
  purchase: approvalStates,
  payapply: approvalStates,
}
export const approvalCode = ({ kind, state }: Approval) => codes[kind][state]

const offerWords = { 1: '报价', 2: 'PI ', 3: '订单' }

interface Rules {
  rights: Right[]
  superiors: Right[]
  messages: [toApprover: MessageKind, toSubmitter: MessageKind]
  subject(id: number): { word: string; code: string; user_id: number }
  become(id: number, state: ApprovalState): void
}
/** Who decides, what the document becomes, and the messages to the approver and to the submitter. */
const rules: Record<ApprovalKind, Rules> = {
  offer: {
    rights: ['superviseSales', 'headSales'],
    superiors: ['headSales'],
    messages: ['offerWaits', 'offerDecided'],
    subject(id) {
      const { type, offer_number: code, user_id } = offers.get(id)!
      return { word: offerWords[type], code, user_id }
    },
    become(id, state) {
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
    become: (id, state) => void purchases.save({ id, approveState: codes.purchase[state] }),
  },
  payapply: {
    rights: ['preapprovePayments'],
    superiors: ['reapprovePayments'],
    messages: ['paymentWaits', 'paymentDecided'],
    subject(id) {
      const { payCode: code, user_id } = payapplies.get(id)!
      return { word: '付款申请', code, user_id }
    },
    become: (id, state) => void payapplies.save({ id, approveState: codes.payapply[state] }),
  },
}

/** The choice of approvers, as the screens read it; above a first one stand his superiors, above the administrator nobody. */
export function approversFor(kind: ApprovalKind, user: User, above = false) {
  const rights: Right[] = above ? rules[kind].superiors : rules[kind].rights
  const able = users.filter((one) => isActiveUser(one.id) && may(one, ...rights))
  const holders = able.filter(({ id }) => !above || !isAdmin(user) || id === user.id)
  const approveUserList = holders.map((one) => ({
    id: one.id,
    cname: one.cname,
    approveName: rightNames[rights.find((right) => may(one, right))!],
  }))
  const others = holders.filter(({ id }) => id !== user.id)
  // Whoever has nobody but the administrator above him may have got the document from one of his peers.
  const top = above && may(user, ...rights)
  const next = others.find((one) => isAdmin(one) === top) ?? others[0]
  return { approveUserList, approveUserid: next?.id ?? 0 }
}
type Asker = Pick<Call, 'user'>

function tell(kind: ApprovalKind, id: number, receiver: number, text: string, part: 0 | 1, reason: string[] = []) {
  const { word, code } = rules[kind].subject(id)
  const values = [word, code, ...reason]
  notify(rules[kind].messages[part], receiver, { text, values, keyword: code, sourceid: id })
}

/** News about a quotation, PI or order for colleagues, unless they caused it themselves. */
export function notifyAboutOffer(id: number, receivers: number[], text: string, kind: MessageKind, { user }: Asker) {
  const { type, offer_number: keyword } = offers.get(id)!
  const values = [offerWords[type], keyword]
  for (const receiver of new Set(receivers)) {
    if (receiver !== user.id) notify(kind, receiver, { text, values, keyword, sourceid: id })
  }
}
export const notifySeller = (id: number, text: string, kind: MessageKind, asker: Asker) =>
  notifyAboutOffer(id, [inCareOf(offers.get(id)!.user_id)], text, kind, asker)

/** Goods of an order that runs from now on wait for whoever buys. */
export function notifyBuyers({ user }: Asker) {
  const keyword = '待采购产品'
  const news = { text: '有新的{}', values: [keyword], keyword, sourceid: 0 }
  for (const { id } of users.rows) {
    if (worksAs(id, 'buyer') && id !== user.id) notify('goodsToBuy', id, news)
  }
}

function mayDecide(kind: ApprovalKind, user?: User) {
  return !!user && isActiveUser(user.id) && may(user, ...rules[kind].rights, ...rules[kind].superiors)
}

const openApprovals = (kind: ApprovalKind, id: number) => approvalsOf(kind, id).filter(({ state }) => state === 'waits')

/** Who can decide on a document: its approver may have left, or lost the right, since it was submitted. */
export const deciderOn = (kind: ApprovalKind, id: number) =>
  openApprovals(kind, id).find(({ approveUserid }) => mayDecide(kind, users.get(approveUserid)))?.approveUserid

/**
 * Whom a document goes to that is handed in, perhaps once more: the chosen one, else whoever has it. It `stays` where it
 * lies if that is he, and nothing has changed that he reads.
 */
export function approverOnResubmit(kind: ApprovalKind, id: number, chosen: unknown, changed: boolean) {
  const holder = deciderOn(kind, id)
  const approver = mayDecide(kind, users.get(chosen)) ? Number(chosen) : holder
  return { approver, stays: !changed && !!holder && approver === holder }
}

const settled = ({ kind, targetid }: Approval) => dismissMessages(rules[kind].messages[0], targetid)

/** Nobody decides on a document that has changed since it was submitted. */
export function withdraw(kind: ApprovalKind, id: number) {
  const open = openApprovals(kind, id)
  open.forEach(settled)
  approvals.remove(open.map((approval) => approval.id))
}

/** With a document that is deleted go all its approvals. */
export function deleteApprovals(kind: ApprovalKind, id: number) {
  withdraw(kind, id)
  approvals.remove(approvalsOf(kind, id).map((approval) => approval.id))
}

/** Lays a document before an approver. */
export function submit(kind: ApprovalKind, id: number, approver: unknown, asker: Asker, submitRemark = ''): Approval {
  const approveUserid = Number(approver)
  if (!mayDecide(kind, users.get(approveUserid))) refuse('请选择审核人')
  rules[kind].become(id, 'waits')
  tell(kind, id, approveUserid, '{}{}等待您审核', 0)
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

/** What waits for somebody who can no longer decide goes to the next approver. */
export function reassignApprovals(userId: number) {
  for (const approval of approvals.by('approveUserid', userId).slice()) {
    const { id, kind, targetid, submitUserid, state } = approval
    if (state !== 'waits' || mayDecide(kind, users.get(userId))) continue
    const above = approvalsOf(kind, targetid).some((one) => one.state === 'handedUp')
    const { approveUserid } = approversFor(kind, users.get(submitUserid)!, above)
    if (!approveUserid) continue
    settled(approval)
    approvals.save({ id, approveUserid })
    tell(kind, targetid, approveUserid, '{}{}等待您审核', 0)
  }
}

/** The approval that the asker may decide: his own, only once, and only while he has the right. */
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
  settled(approval)
  rules[kind].become(targetid, state)
  const reason = state === 'refused' && remark ? [remark] : []
  const result = state === 'passed' ? '{}{}已通过审核' : reason.length ? '{}{}审核未通过：{}' : '{}{}审核未通过'
  // Another may have taken the document over since.
  for (const receiver of new Set([submitUserid, rules[kind].subject(targetid).user_id]))
    tell(kind, targetid, receiver, result, 1, reason)
  if (kind === 'purchase' && state === 'passed') {
    const lines = purchaseProducts.by('purchaseid', targetid).map((line) => offerProducts.get(line.offerProductid))
    for (const order of new Set(lines.map((line) => line?.offer_id)))
      if (order) notifySeller(order, '{}{}有产品已采购', 'orderBought', asker)
  }
  return approvals.save({ id: Number(id), state, remark, approveTime: now() })
}

/** Leaves the decision to a superior. */
export function escalate(kind: ApprovalKind, id: unknown, approver: unknown, remark: string, asker: Asker) {
  const approval = openApproval(kind, id, asker)
  const { targetid } = approval
  settled(approval)
  const next = submit(kind, targetid, approver, asker, remark)
  rules[kind].become(targetid, 'handedUp')
  approvals.save({ id: Number(id), state: 'handedUp', remark, approveTime: now() })
  return next
}

export const waitingFor = (user: User, kind: ApprovalKind) =>
  approvals.by('approveUserid', user.id).filter((one) => one.kind === kind && one.state === 'waits')
/** Newest first, as histories show them. */
export const approvalsOf = (kind: ApprovalKind, id: number) =>
  approvals
    .by('targetid', id)
    .filter((one) => one.kind === kind)
    .reverse()

/** Goods that were bought with consent stay so while a change waits, as an order runs on; a refusal ends that. */
export function isBought({ id, approved, approveState }: StoredPurchase) {
  const last = approvalsOf('purchase', id).find(({ state }) => state === 'passed' || state === 'refused')
  return approveState === approvalStates.passed || (!!approved && isUnderWay(approveState) && last?.state !== 'refused')
}
