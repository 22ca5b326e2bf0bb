/*
 * Lists the approvals of offers and carries out the decisions of approvers. Both lists turn stored
 * approvals into rows through `approvalRow`, which adds the figures of the offer concerned. A
 * decision is recorded first, and then takes effect on the offer: a passed order is started, while
 * a refusal is reported to the people who buy and ship for it.
 */
import { isOrder, offerStepStates } from '../../src/foundation/util/stateCodes'
import type { OfferApproval } from '../../src/sales/approval/approval.api'
import { actions, data, done, refuse } from '../actions'
import { visibleOffer } from '../flow/access'
import {
  approvalCode,
  approvals,
  approvalsOf,
  approversFor,
  decide,
  escalate,
  notifyAboutOffer,
  type Approval,
} from '../flow/approvals'
import { among, holds } from '../lists'
import { redactFigures } from '../flow/goods'
import { buyersOf, shippersOf, startOrder } from '../flow/moves'
import { offerProducts, offers } from '../flow/records'
import { offerFigures } from '../flow/sums'
import { isManager, userName } from '../people'
import { pageOf } from '../records'

/** An approval as lists show it. Remarks of the salesperson and of a previous approver have fields of their own. */
function approvalRow(approval: Approval): OfferApproval {
  // The offer must exist. The manager's list makes sure of it by filtering out approvals whose
  // offer isn't found.
  const offer = offers.get(approval.targetid)!
  const { total_profit_order, profit_margin_order } = offerFigures(offer)
  // Decides the key under which `submitRemark` is returned: `saleRemark` if the offer's seller
  // submitted the approval, else `fromRemark`. A row has only one of the two.
  const bySeller = approval.submitUserid === offer.user_id
  return {
    id: approval.id,
    offer_id: offer.id,
    offer_number: offer.offer_number,
    companyName: offer.companyName,
    offerUsername: userName(offer.user_id),
    fromUsername: userName(approval.submitUserid),
    userName: userName(approval.approveUserid),
    state: approvalCode(approval),
    gmt_create: approval.createTime,
    oper_time: approval.approveTime,
    approveRemark: approval.remark,
    [bySeller ? 'saleRemark' : 'fromRemark']: approval.submitRemark,
    preProfit: total_profit_order,
    preProfitRate: profit_margin_order,
  }
}

actions({
  'offer/getApproveList': (call) =>
    data(redactFigures(call.user, approvalsOf('offer', visibleOffer(call, call.args.id).id).map(approvalRow))),
  /** The people whom the user can choose as approver; for managers, their superiors. */
  'offer/getApproveUser': ({ user }) => data(approversFor('offer', user, isManager(user))),

  /** The approvals that the caller has to decide or has decided, newest first. */
  'manager/getApproveList'({ args, user }) {
    const found = approvals.by('approveUserid', user.id).filter((approval) => {
      // The kind is tested before the lookup, as `targetid` is an offer's id only in approvals of
      // this kind.
      const offer = approval.kind === 'offer' && offers.get(approval.targetid)
      return (
        offer &&
        among(args.type, offer.type) &&
        among(args.approveState, approvalCode(approval)) &&
        holds(args.code, offer.offer_number)
      )
    })
    // `filter` has made a new array, so reversing it in place leaves the stored order alone. Only
    // the rows of the requested page are then built, while `total` counts all matches.
    const { list, total } = pageOf(found.reverse(), args)
    return data({ list: list.map(approvalRow), total })
  },
  'manager/approveOffer'(call) {
    // Translates the sent number back into a decision. Other step states, and a missing value,
    // which becomes NaN, match neither decision and are refused.
    const state = (['passed', 'refused'] as const).find(
      (decision) => offerStepStates[decision] === Number(call.args.state),
    )
    if (!state) refuse('参数错误')
    // `decide` has to come first: it records the decision and returns the approval, whose
    // `targetid` leads to the offer.
    const offer = offers.get(decide('offer', call.id, state, String(call.args.remark ?? ''), call).targetid)!
    // Offers that aren't orders, such as quotations, can pass too, but nothing is started for
    // them.
    if (isOrder(offer) && state === 'passed') startOrder(offer, call)
    // The order may have been in force before the change: tell its buyers and shippers.
    const lines = offerProducts.by('offer_id', offer.id)
    if (state === 'refused')
      notifyAboutOffer(offer.id, [...buyersOf(lines), ...shippersOf(lines)], '{}{}审核未通过', 'orderChanged', call)
    return done()
  },
  'manager/submitUpApprove'(call) {
    escalate('offer', call.id, call.args.approveUserid, String(call.args.remark ?? ''), call)
    return done()
  },
})
