import dayjs from 'dayjs'
import type { UploadResult } from '../../src/foundation/kit'
import type { PaymentTarget, PaymentTargetType } from '../../src/finance/finance.types'
import type { PaymentApproval, PaymentApprovalRow, PaymentDetail } from '../../src/finance/payments/payments.api'
import { approvalStates, isPendingOrApproved, paymentStates } from '../../src/foundation/util/stateCodes'
import { PayApplyApproveState } from '../../src/foundation/util/states'
import { actions, data, done, refuse, type Call } from '../actions'
import {
  editableOffer,
  editablePayment,
  editableWaybill,
  targetRows,
  visiblePayment,
  visiblePurchase,
} from '../flow/access'
import {
  approvalCode,
  approvals,
  approvalsOf,
  deleteApprovals,
  approversFor,
  decide,
  escalate,
  submit,
  withdrawApproval,
  type Approval,
} from '../flow/approvals'
import { cents, convertMoney, sumOf } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { chargedMoney, chargesOn, paymentDigests, paymentRow, splitTotal, targetCode } from '../flow/cash'
import { changesOf, logChanges, loggedChange } from '../flow/changes'
import { parseForm } from '../flow/forms'
import { among, dayOf, paged } from '../lists'
import { listPayments } from '../flow/lists/finance'
import { listPurchases } from '../flow/lists/purchases'
import { markCostsComplete } from '../flow/moves'
import { payapplies, payapplyTargets, purchases, suppliers } from '../flow/records'
import type { Stored, StoredPayment, StoredPurchase } from '../flow/records'
import { paidForGoods, purchaseFigures } from '../flow/sums'
import { currencyList, payTypes } from '../flow/terms'
import { notify } from '../messages'
import { userName } from '../people'
import { orgset } from '../seed/organisation'
import { exportSheet } from '../sheets'
import { now } from '../time'

/** The fields that the editor sends. */
export const emptyRequest = {
  payCode: '',
  payType: '',
  money: 0,
  currency: '',
  exchangeRate: 0,
  payTime: '',
  purpose: '',
  remark: '',
  supplierid: 0,
  supplierCompanyName: '',
  accountid: 0,
  supplierPayName: '',
  supplierPayAccount: '',
  supplierBankName: '',
  supplierBankAddress: '',
}
export const emptyTarget = {
  targetid: 0,
  targetType: '' as PaymentTargetType,
  money: 0,
  digest: '',
  remark: '',
  muitJson: '',
  setFinish: '' as PaymentTarget['setFinish'],
}
const unpaid = { payState: paymentStates.open, payTime2: '', payMethod: '', payUserid: 0 } as const

type Asked = Pick<StoredPayment, 'money' | 'currency' | 'exchangeRate'>
type Charged = Pick<PaymentTarget, 'targetid' | 'targetType' | 'money'>
/** Whether a payment, with the others, is above the purchase's total. */
function overpays({ currency, exchangeRate }: Asked, money: number, purchase: StoredPurchase, others: number) {
  const added = convertMoney(money, [currency, exchangeRate], [purchase.currency, purchase.exchangeRate])
  // Rates differ a little from one document to the next, and suppliers round their invoices.
  const most = purchaseFigures(purchase).totalPrice * (purchase.currency === currency ? 1 : 1.05) + 1
  return others + added >= most
}

/** The part of a purchase order's total that no payment request covers yet, in the currency of this request. */
function openFor({ currency, exchangeRate }: Asked, { targetid, money }: Charged, id?: number) {
  const purchase = purchases.get(targetid)!
  const own: [string, number] = [purchase.currency, purchase.exchangeRate]
  const others = chargesOn(targetid, '采购单').filter(({ request }) => request.id !== id)
  const left = purchaseFigures(purchase).totalPrice - chargedMoney(others, own)
  return Math.max(0, convertMoney(left, own, [currency, exchangeRate]) - money)
}
/**
 * Shares a request's total among its purchases, where it is more than their items, by what each has still open. Items
 * whose amount has a breakdown stay.
 */
function filledUp<Target extends Charged & { muitJson: string }>(request: Asked, targets: Target[], id?: number) {
  const isGoods = ({ targetType }: Charged) => targetType === '采购单'
  const goods = targets.filter(isGoods)
  const total = (items: Charged[]) => sumOf(items.filter(isGoods), ({ money }) => money)
  const more = cents(total(splitTotal(request.money, targets)) - total(targets))
  const left = goods.map((item) => ({ ...item, money: item.muitJson ? 0 : openFor(request, item, id) }))
  if (more <= 0 || !left.some(({ money }) => money > 0)) return targets
  const added = splitTotal(more, left)
  return targets.map((target) =>
    isGoods(target) ? { ...target, money: cents(target.money + added[goods.indexOf(target)].money) } : target,
  )
}

/** Refuses a request that finance couldn't pay, before anybody approves it. */
function checkAsked(request: Asked, targets: Charged[], id?: number) {
  for (const { targetid, targetType, money } of splitTotal(request.money, targets)) {
    const purchase = targetType === '采购单' && purchases.get(targetid)
    if (!purchase || !(money > 0)) continue
    const { purchaseCode, currency, exchangeRate } = purchase
    const others = chargesOn(targetid, '采购单').filter((charge) => charge.request.id !== id)
    const asked = chargedMoney(others, [currency, exchangeRate])
    if (!overpays(request, money, purchase, asked)) continue
    const total = `${currency} ${purchaseFigures(purchase).totalPrice}`
    const own = `${request.currency} ${money}`
    refuse('采购单{}总金额{}，其他付款申请已有{}，本次申请{}，请核对金额', purchaseCode, total, asked, own)
  }
}

/** Refuses to pay for purchases that were refused, or made smaller, after the payment had been approved. */
function checkBought(request: StoredPayment) {
  for (const { targetid, targetType, money } of splitTotal(request.money, targetsOf(request.id))) {
    const purchase = targetType === '采购单' && purchases.get(targetid)
    if (!purchase) continue
    if (purchase.approveState !== approvalStates.passed) refuse('采购单{}未通过审核，不能付款', purchase.purchaseCode)
    if (overpays(request, money, purchase, paidForGoods(purchase)))
      refuse('付款将超过采购单{}的总金额{}，请退回后修改', purchase.purchaseCode, purchaseFigures(purchase).totalPrice)
  }
}

/** A request that finance may pay or return. */
function approvedPayment(call: Call, id: unknown) {
  call.need('account')
  const request = visiblePayment(call, id)
  if (request.approveState !== approvalStates.passed) refuse('付款申请尚未通过审核')
  return request
}

/** Costs of orders and shipments are "费用完成" as long as a request that says so is neither refused nor returned. */
function settleCosts(targets: Pick<PaymentTarget, 'targetid' | 'targetType' | 'setFinish'>[]) {
  for (const { targetid, targetType, setFinish } of targets) {
    if (setFinish !== '1' || (targetType !== '订单' && targetType !== '出运单')) continue
    const finished = chargesOn(targetid, targetType).some(({ target }) => target.setFinish === '1')
    markCostsComplete(targetType, targetid, finished)
  }
}
const targetsOf = (id: number) => payapplyTargets.by('payapplyid', id).slice()

type Charges = (readonly [type: PaymentTargetType, id: number, inBase: number])[]
/** The amounts that a payment request charges to its documents; none while it is refused or returned. */
const chargesOf = (
  { money: total, exchangeRate, approveState = approvalStates.waits }: Asked & { approveState?: number },
  targets: Charged[],
): Charges =>
  isPendingOrApproved(approveState)
    ? splitTotal(total, targets).map(({ targetType, targetid, money }) => [targetType, targetid, money * exchangeRate])
    : []

/** Refuses to change what is charged to orders and shipments whose books are closed. */
function checkBooks(before: Charges, after: Charges = []) {
  for (const charge of [...before, ...after]) {
    const [type, id, inBase] = charge
    const stays = [before, after].every((all) => all.some((other) => String(other) === String(charge)))
    if (stays || !inBase) continue
    if (type === '订单') checkBooksOpen({ offer_id: id })
    if (type === '出运单') checkBooksOpen({ waybillid: id })
  }
}

const chargeable = {
  采购单: visiblePurchase,
  采购其他费用: visiblePurchase,
  订单: editableOffer,
  出运单: editableWaybill,
}
/** Reads an item: the caller must work on its document, unless the request charges it already. */
const readTarget = (call: Call, charged: PaymentTarget[]) => (sent: object) => {
  const target = parseForm(emptyTarget, sent)
  const { targetType, targetid } = target
  const code = targetCode(target) ?? refuse('单据不存在或已被删除')
  if (!charged.some((item) => item.targetType === targetType && item.targetid === targetid))
    chargeable[targetType](call, targetid)
  return { ...target, targetCode: code }
}

/** The supplier of the goods, who isn't always the payee. */
function supplierOf({ targetType, targetid }: PaymentTarget) {
  const bought = targetType === '采购单' ? purchases.get(targetid) : undefined
  return bought && { supplierid: bought.supplierid, supplierCompanyName: bought.supplierCompanyName }
}

/** Gives files ids that no file of another request has, as they are deleted by the id alone. */
function numberedFiles(files: UploadResult[]) {
  const ids = payapplies.rows.flatMap(({ atthlist, atthlist2 }) => [...atthlist, ...atthlist2].map(({ id }) => id))
  const last = Math.max(0, ...ids)
  return files.map(({ url, name, size }, index) => ({ id: last + index + 1, url, name, size }))
}

const approvalRow = (approval: Approval): PaymentApproval => ({
  id: approval.id,
  payapplyid: approval.targetid,
  approveState: approvalCode(approval),
  submitUsername: userName(approval.submitUserid),
  approveUsername: userName(approval.approveUserid),
  createTime: dayjs(approval.createTime).unix(),
  approveTime: approval.approveTime,
  remark: approval.remark,
})
function listedApproval(approval: Approval): PaymentApprovalRow {
  const request = payapplies.get(approval.targetid)!
  const { payCode, supplierCompanyName, payTime, payType, money, currency, approveState, user_id } = request
  return {
    ...approvalRow(approval),
    payCode,
    supplierCompanyName,
    payTime,
    payType,
    money,
    currency,
    payapplyApproveState: approveState,
    payapplyUsername: userName(user_id),
  }
}

const remarkOf = ({ args }: Call) => String(args.remark ?? '')
function setRemark(call: Call, field: 'remark' | 'payRemark', label: string) {
  const change = loggedChange('payapply', payapplies, { [field]: label })
  change(editablePayment(call, call.id), { [field]: remarkOf(call) }, call)
  return done()
}

const columns: [title: string, value: (row: ReturnType<typeof paymentRow>) => string | number][] = [
  ['单号', (row) => row.payCode],
  ['供应商', (row) => row.supplierCompanyName],
  ['总金额', (row) => row.money],
  ['币种', (row) => row.currency],
  ['类型', (row) => row.payType],
  ['付款状态', (row) => (row.payState === paymentStates.paid ? '已付' : '待付')],
  ['审核状态', (row) => PayApplyApproveState.getLabel(row.approveState)],
  ['期望付款日期', (row) => row.payTime],
  ['付款时间', (row) => row.payTime2],
  ['申请人', (row) => row.userName],
  ['用途', (row) => row.purpose],
  ['备注', (row) => row.remark],
]

actions({
  // ---- Writing
  'payapply/beforeadd': ({ user }) =>
    data({
      ...approversFor('payapply', user),
      currencylist: currencyList(),
      payTypeList: payTypes.rows,
      orgset: orgset(),
    }),
  'purchase/getPurchaseListWithCode': (call) =>
    data(listPurchases({}, call).filter(({ purchaseCode }) => purchaseCode === String(call.args.code).trim())),

  'Payapply/addPayapply'(call) {
    const { form, targetlist = [], filelist = [], approveUserid } = call.args
    const stored = form.id ? editablePayment(call, form.id) : undefined
    if (stored?.approveState === approvalStates.passed) refuse('付款申请已通过审核，不能修改')
    const request = parseForm(emptyRequest, form)
    if (!suppliers.get(request.supplierid)) refuse('请选择供应商')
    if (!payTypes.by('name', request.payType).length) refuse('请选择付款类型')
    if (!(request.exchangeRate > 0)) refuse('请输入正确的汇率')
    const charged = stored ? targetsOf(stored.id) : []
    const targets = filledUp(request, (targetlist as object[]).map(readTarget(call, charged)), stored?.id)
    const { approveUserList } = approversFor('payapply', call.user)
    if (!approveUserList.some(({ id }) => id === Number(approveUserid))) refuse('请选择审核人')
    checkBooks(stored ? chargesOf(stored, charged) : [], chargesOf(request, targets))
    checkAsked(request, targets, stored?.id)

    const firstValues = {
      approveState: approvalStates.draft,
      user_id: call.user.id,
      createTime: dayjs().unix(),
      payRemark: '',
      atthlist: [],
      atthlist2: [],
    }
    const code = `FK${dayjs().format('YYMMDD')}${String(payapplies.next).padStart(3, '0')}`
    const { id } = payapplies.save({
      ...(stored ?? firstValues),
      ...request,
      ...unpaid,
      payCode: request.payCode.trim() || stored?.payCode || code,
    })
    const atthlist = [...(stored?.atthlist ?? []), ...numberedFiles(filelist)]
    payapplies.save({ id, atthlist })
    payapplyTargets.remove(charged.map((target) => target.id))
    for (const target of targets) payapplyTargets.add({ ...target, payapplyid: id })
    withdrawApproval('payapply', id)
    submit('payapply', id, approveUserid, call)
    settleCosts([...charged, ...targets])
    return done()
  },

  // ---- Lists
  'Payapply/getPayapplyList': (call) => paged(listPayments(call.args, call), call.args),
  'Payapply/exportPayapplyList'(call) {
    return exportSheet(
      call,
      '付款申请',
      columns.map(([title]) => title),
      listPayments(call.args, call).map((row) => columns.map(([, value]) => value(row))),
    )
  },
  'payapply/editPayapplyRemark': (call) => setRemark(call, 'remark', '备注'),
  'payapply/editPayRemark'(call) {
    call.need('account')
    return setRemark(call, 'payRemark', '付款备注')
  },
  'payapply/getChangeLog'(call) {
    const changes = changesOf('payapply', visiblePayment(call, call.id).id, call)
    return data(changes.map(({ userName: createName, ...change }) => ({ ...change, createName })))
  },

  // ---- One request
  'payapply/getPayapplyDetail'(call) {
    const request = visiblePayment(call, call.id)
    const others = ({ targetid, targetType }: Stored<PaymentTarget>) =>
      paymentDigests(chargesOn(targetid, targetType), call.language).join('; ')
    const shown = targetRows(call, request)
    const targetlist = targetsOf(request.id).map((target, at) => ({
      ...shown[at],
      ...supplierOf(target),
      targetCode: targetCode(target) ?? target.targetCode,
      payDigest: others(target),
    }))
    const form = { ...paymentRow(request), createDate: dayOf(request.createTime) }
    return data({ form, targetlist } satisfies PaymentDetail)
  },
  /** Payment requests for a purchase order's other costs, such as freight. */
  'payapply/purchaseOther'(call) {
    const charges = chargesOn(visiblePurchase(call, call.id).id, '采购其他费用')
    return data(charges.map(({ target, request }) => ({ ...paymentRow(request), money: target.money })))
  },
  'Payapply/delPayapply'(call) {
    const request = editablePayment(call, call.id)
    const { id, approveState } = request
    if (approveState === approvalStates.passed || approveState === approvalStates.handedUp)
      refuse('付款申请已通过审核或已提交上级，不能删除')
    const targets = targetsOf(id)
    checkBooks(chargesOf(request, targets))
    payapplyTargets.remove(targets.map((target) => target.id))
    deleteApprovals('payapply', id)
    payapplies.remove(id)
    settleCosts(targets)
    return done()
  },

  'payapply/getPayapplyFile': (call) => data(visiblePayment(call, call.id).atthlist),
  'payapply/getPayapplyPayInfo': (call) => data(visiblePayment(call, call.id).atthlist2),
  'payapply/addFile'(call) {
    const request = editablePayment(call, call.id)
    const field = call.args.vstype === '水单' ? 'atthlist2' : 'atthlist'
    payapplies.save({ id: request.id, [field]: [...request[field], ...numberedFiles(call.args.filelist)] })
    return done()
  },
  'payapply/delPayapplyFile'(call) {
    for (const field of ['atthlist', 'atthlist2'] as const) {
      const owner = payapplies.find((request) => request[field].some(({ id }) => id === call.id))
      if (!owner) continue
      const { id } = editablePayment(call, owner.id)
      payapplies.save({ id, [field]: owner[field].filter((file) => file.id !== call.id) })
    }
    return done()
  },

  // ---- Approval
  /** The caller's own approvals, newest first. */
  'Payapply/getPayapplyApproveList'({ args, user }) {
    const own = approvals
      .by('approveUserid', user.id)
      .filter((approval) => approval.kind === 'payapply' && among(args.state, approvalCode(approval)))
    return paged(own.reverse().map(listedApproval), args)
  },
  'Payapply/getApproveListbyPayapplyid': (call) =>
    data(approvalsOf('payapply', visiblePayment(call, call.id).id).reverse().map(approvalRow)),
  'payapply/getApproveUser': ({ user }) => data(approversFor('payapply', user, true)),
  'Payapply/passPayapplyApprove'(call) {
    decide('payapply', call.id, 'passed', remarkOf(call), call)
    return done()
  },
  'Payapply/refusePayapplyApprove'(call) {
    const request = payapplies.get(approvals.get(call.id)?.targetid)
    if (request) checkBooks(chargesOf(request, targetsOf(request.id)))
    const { targetid } = decide('payapply', call.id, 'refused', remarkOf(call), call)
    settleCosts(targetsOf(targetid))
    return done()
  },
  'Payapply/upPayapplyApprove'(call) {
    escalate('payapply', call.id, call.args.approveUserid, remarkOf(call), call)
    return done()
  },

  // ---- Paying
  'Payapply/payPayapply'(call) {
    const { data: payment, filelist = [] } = call.args
    const request = approvedPayment(call, payment.id)
    if (request.payState === paymentStates.paid) refuse('付款申请已经付款')
    checkBought(request)
    const { remark, ...given } = parseForm({ payTime2: '', payMethod: '', remark: '', exchangeRate: 0 }, payment)
    const exchangeRate = given.exchangeRate || request.exchangeRate
    if (exchangeRate < 0) refuse('请输入正确的汇率')
    const targets = targetsOf(request.id)
    checkBooks(chargesOf(request, targets), chargesOf({ ...request, exchangeRate }, targets))
    return data(
      paymentRow(
        payapplies.save({
          id: request.id,
          ...given,
          payTime2: given.payTime2 || now(),
          exchangeRate,
          requestedRate: request.exchangeRate,
          payState: paymentStates.paid,
          payUserid: call.user.id,
          payRemark: remark,
          atthlist2: [...request.atthlist2, ...numberedFiles(filelist)],
        }),
      ),
    )
  },
  'Payapply/calcelPayapply'(call) {
    const request = approvedPayment(call, call.id)
    checkBooks(chargesOf(request, targetsOf(request.id)))
    const exchangeRate = request.requestedRate ?? request.exchangeRate
    const payment = { ...unpaid, payRemark: '', atthlist2: [], exchangeRate, requestedRate: undefined }
    const returned = payapplies.save({ id: request.id, approveState: approvalStates.returned, ...payment })
    settleCosts(targetsOf(request.id))
    const reason = remarkOf(call)
    logChanges('payapply', [{ ...request, payRemark: '' }, { payRemark: reason }], { payRemark: '财务退回' }, call.user)
    const { id: sourceid, user_id, payCode } = request
    const text = reason ? '付款申请{}已被财务退回：{}' : '付款申请{}已被财务退回'
    const news = { text, values: [payCode, ...(reason ? [reason] : [])], keyword: payCode, sourceid }
    if (user_id !== call.user.id) notify('paymentDecided', user_id, news)
    return data(paymentRow(returned))
  },
})
