/*
 * Lets approvers list the purchase orders sent to them and pass, refuse or hand them up. The
 * decisions themselves are made by `decide` and `escalate`; the handlers here add the checks
 * around them. Refusing checks the costs before the decision, while passing compares quantities
 * after it and only warns. For the list, each request is joined with its order, its profit and the
 * changes it brings.
 */
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { PurchaseApproval } from '../../src/purchasing/purchasing.types'
import { actions, data, done, warn, type Call } from '../actions'
import { doneOf, piecesOf, sumOf } from '../flow/amounts'
import { approvalCode, approvals, approversFor, decide, escalate, type Approval } from '../flow/approvals'
import { changesOf } from '../flow/changes'
import { among, paged } from '../lists'
import { offerProducts, purchaseProducts, purchases, type StoredPurchaseLine } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { may, userName } from '../people'
import dayjs from 'dayjs'
import { checkCostOpen } from './costs'
import { purchaseProfit } from './profit'

/** The changes to an order since the last decision, or since the last request if nobody has decided on it. */
function changesBefore({ id, targetid, createTime }: Approval, reader: Pick<Call, 'user' | 'language'>) {
  // Ids of orders can equal those of other kinds of targets, so the kind is compared too. The last
  // request with a smaller id is the previous one.
  const previous = approvals.by('targetid', targetid).findLast((other) => other.kind === 'purchase' && other.id < id)
  const since = previous && (previous.approveTime || previous.createTime)
  // Changes after the request are left out, so an old request keeps its text when the order is
  // edited again. After a decision at 10:00 and a request at 12:00, a change at 10:00 isn't
  // listed, but one at 12:00 is.
  const changes = changesOf('purchase', targetid, reader).filter((change) => change.createTime <= createTime)
  // The first request for an order has no predecessor and lists no changes.
  return since ? changes.flatMap((change) => (change.createTime > since ? change.content : [])).join('\n') : ''
}

/**
 * Takes the reader first, so that the result can be passed to `map`.
 */
export const approvalRow =
  (reader: Pick<Call, 'user' | 'language'>) =>
  (approval: Approval): PurchaseApproval => {
    const purchase = purchases.get(approval.targetid)!
    const { purchaseCode, supplierCompanyName, currency, paymentCname, paymentEname, user_id } = purchase
    const { createTime, approveTime, remark, submitRemark } = approval
    // The approver's remark replaces the one sent with the request. The profit is spread last and
    // would win over a field of the same name.
    return {
      purchaseCode,
      supplierCompanyName,
      currency,
      paymentCname,
      paymentEname,
      id: approval.id,
      purchaseid: purchase.id,
      totalPrice: purchaseFigures(purchase).totalPrice,
      purchaseUsername: userName(user_id),
      submitUsername: userName(approval.submitUserid),
      createTime: dayjs(createTime).unix(),
      approveUsername: userName(approval.approveUserid),
      approveTime: approveTime && dayjs(approveTime).unix(),
      approvestatus: approvalCode(approval),
      remark: remark || submitRemark,
      digest: changesBefore(approval, reader),
      ...purchaseProfit(purchase.id),
    }
  }

/** Whether more was bought for a sales order's line than it sells now: its quantity may have been reduced. */
function exceedsOrder({ offerProductid, is_bom }: StoredPurchaseLine) {
  // A line marked `is_bom` has no sales line to compare with, so the result is undefined and
  // counts as no excess.
  const order = is_bom ? undefined : offerProducts.get(offerProductid)
  // Only lines of passed purchases count; orders still waiting or refused don't use up the
  // quantity.
  const approved = purchaseProducts
    .by('offerProductid', offerProductid)
    .filter((line) => !line.is_bom && purchases.get(line.purchaseid)!.approveState === approvalStates.passed)
  // Lines may differ in `beishu`, so their pieces are added up and the `beishu` of each is handed
  // to `doneOf` for the comparison.
  const units = approved.map(({ beishu }) => beishu)
  return order && doneOf(order.amount, order.beishu, sumOf(approved, piecesOf), ...units) > order.amount
}

const remarkOf = ({ args }: Call) => String(args.remark ?? '')

actions({
  /** Orders that the caller has to approve or has decided on, newest first. */
  'purchase/getApprovelist'(call) {
    const { args, user } = call
    const requests = approvals
      .by('approveUserid', user.id)
      .filter((approval) => approval.kind === 'purchase' && among(args.approveState, approvalCode(approval)))
    // `filter` has made a new array, so reversing it in place doesn't disturb the collection.
    return paged(requests.reverse().map(approvalRow(call)), args)
  },
  /** Approvers get the list of their superiors, to hand an order up. */
  'purchase/getApproveUser': ({ user }) => data(approversFor('purchase', user, may(user, 'approvePurchases'))),

  'purchase/passPurchaseApprove'(call) {
    const { targetid } = decide('purchase', call.id, 'passed', remarkOf(call), call)
    const lines = purchaseProducts.by('purchaseid', targetid)
    // Compares each line by itself with the quantity that is stored on it as waiting;
    // `exceedsOrder` below adds up all passed purchases against the sales line as it is now. Lines
    // without a sales line are skipped. Each check names just the first line that it finds.
    const over = lines.find(
      (line) =>
        line.offerProductid &&
        doneOf(line.waitPurchaseCount, line.xiaoshoubeishu, piecesOf(line), line.beishu) > line.waitPurchaseCount,
    )
    if (over) warn('已通过审核，但{}的采购数量超出当时销售待采购数量', nameWithCode(over))
    const tooMuch = lines.find(exceedsOrder)
    if (tooMuch) warn('已通过审核，但{}的采购总量现已超出订单数量', nameWithCode(tooMuch))
    return done()
  },
  'purchase/refusePurchaseApprove'(call) {
    // An unknown id gives undefined here and skips the cost check, which leaves the handling of
    // that id to `decide`.
    const purchase = purchases.get(approvals.get(call.id)?.targetid)
    // A refused change leaves the goods bought; a refused order doesn't.
    if (purchase && !purchase.approved) purchaseProducts.by('purchaseid', purchase.id).forEach(checkCostOpen)
    // Comes after the cost check: if `checkCostOpen` throws for a line, no decision is made.
    decide('purchase', call.id, 'refused', remarkOf(call), call)
    return done()
  },
  'purchase/submitUpPurchaseApprove'(call) {
    escalate('purchase', call.id, call.args.approveUserid, remarkOf(call), call)
    return done()
  },
})
