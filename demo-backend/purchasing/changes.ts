/*
 * Changes, annotates or deletes a single purchase order and lists its approvals, changes and
 * payments. Every handler reaches its order through visiblePurchase, directly or by way of
 * editablePurchase, which also checks purchasing rights; calls that name a line or a note go from
 * that row to its order first. Labels and the supplier name are written through change. Dates of
 * lines are saved directly, after which the former lines go to tellOfLateGoods for comparison.
 */
import dayjs from 'dayjs'
import type { PurchaseNote } from '../../src/purchasing/purchasing.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { visiblePurchase } from '../flow/access'
import { approvalsOf, deleteApprovals } from '../flow/approvals'
import { chargesOn, chargeRow, manualFinish } from '../flow/cash'
import { changesOf, loggedChange } from '../flow/changes'
import { redactFigures } from '../flow/goods'
import {
  purchaseCosts,
  purchaseNotes,
  purchaseProducts,
  purchases,
  suppliers,
  type StoredPurchase,
} from '../flow/records'
import { paidForGoods, purchaseFigures, typedLabels } from '../flow/sums'
import { textIn } from '../texts'
import { approvalRow } from './approvals'
import { checkCostOpen } from './costs'
import { tellOfLateGoods } from './lateGoods'
import { isUsed } from './lists'
import { loggedFields } from './save'

/** A purchase order that the caller may change. */
function editablePurchase(call: Call, id: unknown): StoredPurchase {
  call.need('buy', 'approvePurchases')
  return visiblePurchase(call, id)
}

/**
 * Takes the order as fetched, the fields to change and the call; the bulk handlers use it too.
 * What settle stores goes to purchases.save directly and so doesn't pass through here.
 */
export const change = loggedChange('purchase', purchases, loggedFields)

function settle(call: Call, settled: boolean) {
  call.need('account')
  const purchase = visiblePurchase(call, call.id)
  // Works on a copy without payFinish, so that payState is calculated without an earlier manual
  // setting. manualFinish also gets the amount still open: with a total of 1000 and 400 paid for
  // goods, that is 600.
  const { payState, totalPrice } = purchaseFigures({ ...purchase, payFinish: undefined })
  purchases.save({ id: purchase.id, payFinish: manualFinish(settled, payState, totalPrice - paidForGoods(purchase)) })
  return done()
}

/**
 * An empty remark on the target also falls back to that of the request, and the result replaces
 * any remark from chargeRow.
 */
const paymentsFor = (id: number, type: '采购单' | '采购其他费用') =>
  chargesOn(id, type).map((charge) => ({
    ...chargeRow(charge),
    remark: charge.target.remark || charge.request.remark,
  }))

actions({
  'purchase/editLabel'(call) {
    change(editablePurchase(call, call.id), { label: typedLabels(String(call.args.label ?? '')) }, call)
    return done()
  },
  'purchase/updateSupplierName'(call) {
    const { supplierid } = visiblePurchase(call, call.id)
    // The order holds its own copy of the name, which this refreshes from the supplier's record. A
    // supplier that isn't found ends the call before anything is stored.
    const supplierCompanyName = suppliers.get(supplierid)?.companyName ?? refuse('供应商不存在或已被删除')
    change(editablePurchase(call, call.id), { supplierCompanyName }, call)
    return data(supplierCompanyName)
  },
  /** `id` is the id of the line. */
  'purchase/updateHuohaoDate'(call) {
    const line = purchaseProducts.get(call.id) ?? refuse('记录不存在或已被删除')
    // Called for its checks alone: the request names a line, so access has to be tested on the
    // order that the line belongs to.
    editablePurchase(call, line.purchaseid)
    purchaseProducts.save({ id: line.id, huohaoDate: String(call.args.date ?? '') })
    // Must follow the save: `line` still has the former date, and tellOfLateGoods compares it with
    // the stored row.
    tellOfLateGoods([line], call)
    return data(textIn(call.language, '已修改货好时间'))
  },
  'purchase/updateAllHuohaoDate'(call) {
    const { id } = editablePurchase(call, call.id)
    // Unlike the change of a single line, which accepts an empty date, this one refuses it before
    // any line is saved.
    const huohaoDate = String(call.args.date ?? '') || refuse('请输入正确的时间')
    // The copy holds the former lines for the comparison below, whatever the saves do to the list.
    const lines = purchaseProducts.by('purchaseid', id).slice()
    for (const line of lines) purchaseProducts.save({ id: line.id, huohaoDate })
    tellOfLateGoods(lines, call)
    return done()
  },
  'purchase/delPurchase'(call) {
    const purchase = editablePurchase(call, call.id)
    if (isUsed(purchase)) refuse('此采购单已有到货、发货、入库或付款记录，不能删除')
    // All refusals come before the first removal, so an order is never left half deleted by them.
    // checkCostOpen also reads the order and its lines, which must still exist.
    purchaseProducts.by('purchaseid', purchase.id).forEach(checkCostOpen)
    for (const rows of [purchaseProducts, purchaseCosts, purchaseNotes] as const) {
      rows.remove(rows.rows.flatMap(({ id, purchaseid }) => (purchaseid === purchase.id ? id : [])))
    }
    deleteApprovals('purchase', purchase.id)
    purchases.remove(purchase.id)
    return done()
  },

  'purchase/getApproveListbyPurchaseid'(call) {
    const requests = approvalsOf('purchase', visiblePurchase(call, call.id).id)
    return data(redactFigures(call.user, requests.map(approvalRow(call))))
  },
  'purchase/getChangeRecord': (call) => data(changesOf('purchase', visiblePurchase(call, call.id).id, call)),

  'purchase/addComment'(call) {
    const { id: purchaseid } = visiblePurchase(call, call.args.purchaseid)
    const { content = '', file = null } = call.args as Partial<PurchaseNote>
    // Searches the notes of this order alone, so the id of another order's note is refused. A call
    // without an id adds a new note.
    const stored = purchaseNotes.by('purchaseid', purchaseid).find(({ id }) => id === call.id)
    if (call.id && !stored) refuse('记录不存在或已被删除')
    // Only the text of a stored note changes: the request doesn't contain its file.
    return data(
      purchaseNotes.save(
        stored ? { id: stored.id, content } : { purchaseid, content, file, createTime: dayjs().unix() },
      ),
    )
  },
  'purchase/delComment'(call) {
    const note = purchaseNotes.get(call.id) ?? refuse('记录不存在或已被删除')
    // The request gives just the id of the note, so access is checked through the order it belongs
    // to.
    visiblePurchase(call, note.purchaseid)
    purchaseNotes.remove(note.id)
    return done()
  },

  'payapply/getPayapplyTargetbyPurchaseid'(call) {
    const { id } = visiblePurchase(call, call.id)
    return data({ list: paymentsFor(id, '采购单'), list2: paymentsFor(id, '采购其他费用') })
  },
  'purchase/setPaymentFinish': (call) => settle(call, true),
  'purchase/setPaymentUnfinish': (call) => settle(call, false),
})
