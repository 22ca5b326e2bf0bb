/*
 * Checks the labels that the state classes, their instances and the formatters give, then compares
 * the classes with the numbers in `stateCodes`, and at last tests the lists of choices. The
 * expected labels are the Chinese source texts, so `t` has to give these back without the
 * `##state` mark.
 */
import { expect, test } from 'vitest'
import * as codes from './stateCodes'
import * as states from './states'

const { OfferApproveState, PayApplyApproveState, PayApplyPayState, PurchaseApproveState, PurchasePayState } = states

// A class and its instance may answer differently for the same number, so the rows test both: 0 is
// a draft for the static `PurchaseApproveState` and nothing for its instance.
test.each<[string, unknown, string]>([
  ['a record', new OfferApproveState().getLabel({ approve_state: 3 }), '待审核'],
  ['a bare value', new OfferApproveState().getLabel(0), '草稿'],
  ['an unknown value', new OfferApproveState().getLabel(99), ''],
  ['no record', new OfferApproveState().getLabel(null), ''],
  ['a state outside the list of choices', new PayApplyApproveState().getLabel(5), '已退回'],
  ['a number as text', new PurchaseApproveState().getLabel('3'), '已拒绝'],
  ['a number as text, where only numbers count', new PurchasePayState().getLabel('1'), ''],
  ['a static state', PurchaseApproveState.getLabel(0), '草稿'],
  ['that state in the label form', new PurchaseApproveState().getLabel(0), ''],
  ['unpaid, as a label', new PayApplyPayState().getLabel({ payState: 1 }), '待付'],
  ['unpaid, static', PayApplyPayState.getLabel(1), '未付'],
  ['a column', states.RebateStatus.tableFormatter()({ status: 0 }, {}, 1), '已退税'],
  ['the kind of an offer', states.offerTypeFormatter({ type: 3 }), '订单'],
  ['received, by the older field', states.offerReceiveStateFormatter({ receiving_state: 0, receiveState: 2 }), '全部'],
  ['nothing received', states.offerReceiveStateFormatter({ receiving_state: 0 }), '未收'],
  ['claimed', states.collectWaybillReceiveStateFormatter({ offerReceiveState: 0, waybillReceiveState: 1 }), '部分'],
])('%s', (_what, label, expected) => expect(label).toBe(expected))

// The third entry names the code that has no label in the class; without it, all the codes need
// one.
test.each<[keyof typeof states, codes: Record<string, number>, nameless?: string]>([
  ['OfferType', codes.offerTypes],
  ['OfferApproveState', codes.offerStates],
  ['OfferApproveRecordState', codes.offerStepStates],
  ['PurchaseApproveState', codes.approvalStates, 'returned'],
  ['PayApplyApproveState', codes.approvalStates, 'draft'],
  ['PayApplyPayState', codes.paymentStates],
  ['RebateStatus', codes.rebateStates],
  ['OfferProductPurchaseState', codes.progressStates],
])('%s has a label for each state', (name, codes, nameless = '') => {
  const labels = states[name] as typeof states.StaticEnum
  // `getLabel` gives an empty text for an unknown number, which is how a missing state shows up
  // here.
  const found = Object.keys(codes).filter((state) => !labels.getLabel(codes[state]))
  expect(found.join()).toBe(nameless)
})

test('states are compared by name and offered as choices', () => {
  const approval = new PayApplyApproveState()
  expect(approval.tjsj.value).toBe(4)
  expect(approval.stateList.map((entry) => entry.value)).toEqual([1, 2, 3, 4])
  expect(approval.stateList2.map((entry) => entry.value)).toEqual([1, 2, 3, 5])
  // Tests identity, not equality: the list and the named member share one object.
  expect(approval.stateList[0]).toBe(approval.ds)
  expect(PurchaseApproveState.getValue('已提交上级')).toBe(4)
  // The draft (0) comes from the static list; the instance has no such entry.
  expect(PurchaseApproveState.selectOptionsExclude([4]).map((option) => option.value)).toEqual([0, 1, 2, 3])
  expect(states.UserRoleCode.selectOptions()).toContainEqual({ label: '采购', value: 7 })
  expect(states.OfferWaybillState.entries()).toEqual(['未出', '部分', '全部'])
})
