import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { PurchaseApproval } from '../../src/purchasing/purchasing.types'
import { actions, data, done, warn, type Call } from '../actions'
import { snapToTotal, sumOf } from '../flow/amounts'
import { approvalCode, approvals, approversFor, decide, escalate, type Approval } from '../flow/approvals'
import { changesOf } from '../flow/changes'
import { among, paged } from '../lists'
import { offerProducts, purchaseProducts, purchases, type StoredPurchaseLine } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { may, userName } from '../people'
import dayjs from 'dayjs'
import { purchaseProfit } from './profit'

/** What has changed since the last decision, or since it was last asked for. */
function changesBefore({ id, targetid, createTime }: Approval, reader: Pick<Call, 'user' | 'language'>) {
  const former = approvals.by('targetid', targetid).findLast((one) => one.kind === 'purchase' && one.id < id)
  const since = former && (former.approveTime || former.createTime)
  const changes = changesOf('purchase', targetid, reader).filter((one) => one.createTime <= createTime)
  return since ? changes.flatMap((one) => (one.createTime > since ? one.content : [])).join('\n') : ''
}

export const approvalRow =
  (reader: Pick<Call, 'user' | 'language'>) =>
  (approval: Approval): PurchaseApproval => {
    const purchase = purchases.get(approval.targetid)!
    const { purchaseCode, supplierCompanyName, currency, paymentCname, paymentEname, user_id } = purchase
    const { createTime, approveTime, remark, submitRemark } = approval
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

/** By more than the decimals of the lines' units can tell. */
const exceeds = (bought: number, needed: number, ...lines: StoredPurchaseLine[]) =>
  snapToTotal(bought, needed, ...lines.map(({ beishu }) => beishu)) > needed

/** The order may have fallen since it was bought for. */
function exceedsOrder({ offerProductid, is_bom }: StoredPurchaseLine) {
  const order = is_bom ? undefined : offerProducts.get(offerProductid)
  const approved = purchaseProducts
    .by('offerProductid', offerProductid)
    .filter((one) => !one.is_bom && purchases.get(one.purchaseid)!.approveState === approvalStates.passed)
  const bought = sumOf(approved, ({ count, beishu }) => count * beishu)
  return order && exceeds(bought, order.amount * order.beishu, ...approved)
}

const remarkOf = ({ args }: Call) => String(args.remark ?? '')

actions({
  /** The caller's own, newest first. */
  'purchase/getApprovelist'(call) {
    const { args, user } = call
    const own = approvals
      .by('approveUserid', user.id)
      .filter((one) => one.kind === 'purchase' && among(args.approveState, approvalCode(one)))
    return paged(own.reverse().map(approvalRow(call)), args)
  },
  /** Whoever decides himself is offered his superiors. */
  'purchase/getApproveUser': ({ user }) => data(approversFor('purchase', user, may(user, 'approvePurchases'))),

  'purchase/passPurchaseApprove'(call) {
    const { targetid } = decide('purchase', call.id, 'passed', remarkOf(call), call)
    const lines = purchaseProducts.by('purchaseid', targetid)
    const over = lines.find(
      (line) =>
        line.offerProductid && exceeds(line.count * line.beishu, line.waitPurchaseCount * line.xiaoshoubeishu, line),
    )
    if (over) warn('已通过审核，但{}的采购数量超出当时销售待采购数量', over.productCname)
    const tooMuch = lines.find(exceedsOrder)
    if (tooMuch) warn('已通过审核，但{}的采购总量现已超出订单数量', tooMuch.productCname)
    return done()
  },
  'purchase/refusePurchaseApprove'(call) {
    decide('purchase', call.id, 'refused', remarkOf(call), call)
    return done()
  },
  'purchase/submitUpPurchaseApprove'(call) {
    escalate('purchase', call.id, call.args.approveUserid, remarkOf(call), call)
    return done()
  },
})
