/*
 * Lists shipment goods that wait to be sent, dispatches them from stock batches or straight from
 * purchase lines, and deletes such dispatches again. In a dispatch, sourcesOf first checks what
 * each line takes and converts it to standard units; records, stock and locks change after all
 * lines have passed. Each stored line remembers how much locked stock it used up, so that deleting
 * it can lock the same quantity again. Two exported helpers tell whether a shipment line's goods
 * are all back and clear away the records of deleted shipment lines.
 */
import dayjs from 'dayjs'
import { fromStandardUnits, toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { progressStates } from '../../src/foundation/util/stateCodes'
import type { DispatchResult, WaitingGoods, WaitingQuery } from '../../src/shipping/dispatch/dispatch.api'
import { actions, data, done, refuse, Refusal, type Call } from '../actions'
import { editableWaybillLine, seesDispatched, worksOnWaybill } from '../flow/access'
import { roundFloat, sumOf } from '../flow/amounts'
import { isPurchaseInForce } from '../flow/approvals'
import { checkBooksOpen, isInForce } from '../flow/books'
import { waybillLineFigures } from '../flow/boughtAndSent'
import { parseForm } from '../flow/forms'
import { batchRow, productStock, redactCosts, usableStock } from '../flow/goods'
import { holds, ofId } from '../lists'
import { purchaseLineRow } from '../flow/lists/purchases'
import { moveStock } from '../flow/moves'
import {
  dispatches,
  dispatchProducts,
  invoiceNoticeProducts,
  invoiceProducts,
  offers,
  purchaseProducts,
  purchases,
  returnGoods,
  returnProducts,
  warebatches,
  waybillProducts,
  waybills,
  type StoredWaybillLine,
} from '../flow/records'
import { invoicedCount } from '../flow/sums'
import { keepsStock } from '../people'
import { textIn } from '../texts'
import { now, today } from '../time'
import { lockedFor, lockStock, unlockStock, unlockSpareStock } from './locks'

/** Purchase lines for an order line, the earliest purchase first; without purchases that aren't approved, and without parts. */
const boughtFor = (offerProductid: number) =>
  purchaseProducts
    .by('offerProductid', offerProductid)
    .filter(({ is_bom, purchaseid }) => !is_bom && isPurchaseInForce(purchases.get(purchaseid)!))
    .map(purchaseLineRow)
    .sort((one, other) => one.createTime - other.createTime || one.id - other.id)

/**
 * Purchase lines can be counted in different units, so their remaining quantities are added up in
 * standard units and then converted to the unit of the shipment line. For example, 5 boxes of 12
 * and 10 single pieces are 70 pieces.
 */
function waitingGoods(line: StoredWaybillLine): WaitingGoods {
  const { waybillCode, deliveryDate, createTime } = waybills.get(line.waybillid)!
  const deliverable = boughtFor(line.offerProductid).filter(({ allowDelivery }) => allowDelivery)
  return {
    ...line,
    ...waybillLineFigures(line),
    waybillProductid: line.id,
    waybillCode,
    deliveryDate,
    waybillCreateTime: createTime,
    keyongcaigou: fromStandardUnits(
      sumOf(deliverable, ({ shengyushuliang, beishu }) => toStandardUnits(shengyushuliang, beishu)),
      line.beishu,
      ...deliverable.map(({ beishu }) => beishu),
    ),
    batchCount: productStock(line.product_id),
    waybillProductRemark: line.remark,
  }
}

/** Shipment lines that aren't fully dispatched, the newest shipment first. */
function listGoodsToDispatch(query: WaitingQuery, { user }: Call) {
  // Users who keep stock see the lines of all shipments, others those of shipments they work on.
  const mayDispatch = keepsStock(user) ? () => true : worksOnWaybill(user)
  return waybillProducts
    .filter((line) => {
      const waybill = waybills.get(line.waybillid)!
      return (
        ofId(query.waybillid, line.waybillid) &&
        mayDispatch(waybill) &&
        holds(query.waybillCode, waybill.waybillCode) &&
        holds(query.keyword, line.productCname, line.productType, line.materialCode) &&
        waybillLineFigures(line).dispatchState < progressStates.all
      )
    })
    .map(waitingGoods)
    .filter((line) => holds(query.offerCode, line.offer_number))
    .sort(
      (one, other) => other.waybillCreateTime - one.waybillCreateTime || one.waybillProductid - other.waybillProductid,
    )
}

// ---- Dispatch

/** Whether all dispatched goods of a shipment line were returned, and no invoice or invoice notice names them. */
export function isReturned(waybillProductid: number) {
  // The quantities have to add up to 0, so a partial return isn't enough. A line that was never
  // dispatched passes too.
  const sent = dispatchProducts.by('waybillProductid', waybillProductid)
  const named = ({ id }: (typeof sent)[number]) =>
    invoiceProducts.by('dispatchProductid', id).length || invoiceNoticeProducts.by('dispatchProductid', id).length
  return !sumOf(sent, ({ dispatchProductCount }) => dispatchProductCount) && !sent.some(named)
}

/** Deletes the dispatched and returned lines of deleted shipment lines, and the notes that are empty then. */
export function deleteDispatched(waybillProductids: number[]) {
  // Both lists are collected before anything is removed, since returned lines are found through
  // the ids of the dispatched ones.
  const deleted = waybillProductids.flatMap((id) => dispatchProducts.by('waybillProductid', id))
  const returned = deleted.flatMap(({ id }) => returnProducts.by('dispatchProductid', id))
  dispatchProducts.remove(deleted.map(({ id }) => id))
  returnProducts.remove(returned.map(({ id }) => id))
  const [notes, returns] = [
    deleted.map(({ dispatchid }) => dispatchid),
    returned.map(({ returngoodsid }) => returngoodsid),
  ]
  // Looked up after the removal: a note that still has lines of other shipment lines stays.
  dispatches.remove(notes.filter((id) => !dispatchProducts.by('dispatchid', id).length))
  returnGoods.remove(returns.filter((id) => !returnProducts.by('returngoodsid', id).length))
}

/**
 * A line as the request sends it. With type '库存' the ids in purchaselist are batches and the
 * quantities standard units; with another type they are purchase lines, counted in the purchase's
 * own unit.
 */
interface Sent {
  waybillProductid: number
  type?: string
  remark?: string
  purchaselist?: { id: number; willbindcount: unknown }[]
}

/** The quantity that a line takes from one batch or purchase line, in standard units. */
interface Taken {
  /**
   * One of the two ids is 0: the batch id for goods straight from a purchase, the purchase line id
   * for goods from stock.
   */
  warebatchid: number
  purchaseproductid: number
  count: number
}

/**
 * Checks the batches or purchase lines from which a line takes its goods. `before`: the lines above it in the same note,
 * whose goods are no longer available; those that were locked for them weren't available anyway.
 */
function sourcesOf(line: StoredWaybillLine, sent: Sent, before: { line: StoredWaybillLine; taken: Taken[] }[]) {
  const takenBefore = (field: 'warebatchid' | 'purchaseproductid', id: number) =>
    sumOf(before.flatMap(({ taken }) => taken), (source) => (source[field] === id ? source.count : 0)) // prettier-ignore
  const order = offers.get(line.offer_id)!
  if (!isInForce(order)) refuse('订单{}未通过审核，不能发货', order.offer_number)
  const sources = sent.purchaselist ?? []
  if (!sources.length) refuse('产品必须绑定库存或采购')
  return sources.map(({ id, willbindcount }): Taken => {
    const count = Number(willbindcount)
    if (!(count > 0) || !isFinite(count)) refuse('数量必须大于0')
    if (sent.type === '库存') {
      const batch = warebatches.get(id)
      // An unknown batch is refused here as well, since its product is undefined.
      if (batch?.productid !== line.product_id) refuse('参数错误')
      // usableStock already leaves out what is locked for other lines, so goods that a line above
      // takes from its own lock would be subtracted twice. Take a batch of 10 with 4 locked for
      // the line above, which takes 6: usable here are 6, minus 6 taken, plus 4 freed, which gives
      // the 4 that are really left.
      const freed = sumOf(before, (other) => {
        const taken = sumOf(other.taken, ({ warebatchid, count }) => (warebatchid === batch.id ? count : 0))
        return Math.min(taken, lockedFor(other.line.id, batch.id))
      })
      if (count > roundFloat(usableStock(batch.id, line.id) - takenBefore('warebatchid', batch.id) + freed)) {
        refuse('{}：批次{}的可用库存不足', nameWithCode(line), batch.batch)
      }
      return { warebatchid: batch.id, purchaseproductid: 0, count }
    }
    const bought = boughtFor(line.offerProductid).find((one) => one.id === Number(id)) ?? refuse('参数错误')
    if (!bought.allowDelivery) refuse('质检未通过或未质检')
    // Both quantities are converted before they are compared, so that a fraction such as 40 / 12
    // boxes counts as 40 pieces.
    const [pieces, left] = [count, bought.shengyushuliang].map((quantity) => toStandardUnits(quantity, bought.beishu))
    if (pieces > roundFloat(left - takenBefore('purchaseproductid', bought.id))) {
      refuse('{}：采购单{}的剩余数量不足', nameWithCode(line), bought.purchaseCode)
    }
    return { warebatchid: 0, purchaseproductid: bought.id, count: pieces }
  })
}

/**
 * The number is padded to four digits: 7 on 4 May 2026 gives FH2605040007. Longer numbers aren't
 * cut.
 */
export const nextCode = (kind: 'FH' | 'TH', next: number) =>
  `${kind}${dayjs().format('YYMMDD')}${String(next).padStart(4, '0')}`

const emptyNote = { dispatchCode: '', deliveryDate: '', deliveryAddress: '', remark: '' }
function readNote(sent: object, id?: number) {
  const note = parseForm(emptyNote, sent)
  const code = note.dispatchCode.trim()
  // A blank code skips the check, and the caller chooses one. When a note is edited, its own id is
  // passed, so it may keep its code.
  const other = code && dispatches.by('dispatchCode', code).find((one) => one.id !== id)
  if (other) refuse('单号{}已被使用', code)
  return { ...note, dispatchCode: code, deliveryDate: note.deliveryDate || today() }
}

actions({
  'dispatch/getWaitDispatchProduct': (call) => data(listGoodsToDispatch(call.args, call)),
  'ware/getWaybillMatchStock'({ args, user }) {
    const batches = warebatches
      .by('productid', Number(args.productid))
      .map((batch) => ({ ...batchRow(batch), usableNum: usableStock(batch.id, Number(args.waybillProductid)) }))
      .filter(({ allNum }) => allNum > 0)
    return data(redactCosts(user, batches))
  },
  'dispatch/dispatchablePurchaseProduct'({ args, user, need }) {
    need('addDispatches')
    const lines = boughtFor(Number(args.offerProductid))
    return data(
      redactCosts(
        user,
        lines.map((line) => ({ ...line, deliveryNoticeDate: line.deliverynoticeDate })),
      ),
    )
  },

  /** Dispatches all lines, or none if one of them is refused. The answer has a result for each line. */
  'dispatch/addDispatch'(call) {
    const { user, language } = call
    call.need('addDispatches')
    // Read outside the try block below: a code that is already used refuses the whole request
    // instead of a single line.
    const note = readNote(call.args.form ?? {})
    const ready: { line: StoredWaybillLine; taken: Taken[]; remark: string }[] = []
    const results = ((call.args.list ?? []) as Sent[]).map((sent): DispatchResult => {
      try {
        const line = editableWaybillLine(call, sent.waybillProductid)
        if (ready.some((other) => other.line.id === line.id)) refuse('已存在此出运产品')
        // sourcesOf runs before the push, so `ready` holds just the accepted lines above this one.
        // Nothing is stored yet.
        ready.push({ line, taken: sourcesOf(line, sent, ready), remark: String(sent.remark ?? '') })
        return { success: true, remark: textIn(language, '可以发货，等待其他产品') }
      } catch (refusal) {
        // A refusal becomes the result of its line and the remaining lines are still checked;
        // other errors end the request.
        if (!(refusal instanceof Refusal)) throw refusal
        return { success: false, remark: textIn(language, refusal.message, ...refusal.values) }
      }
    })
    if (!results.length) refuse('请先选择出运产品')
    // One failed line is enough to leave here, before the first record is written.
    if (results.some(({ success }) => !success)) return data(results)

    const dispatchCode = note.dispatchCode || nextCode('FH', dispatches.next)
    const { id: dispatchid } = dispatches.add({ ...note, dispatchCode, userid: user.id, createTime: now() })
    for (const { line, taken, remark } of ready) {
      for (const { count, warebatchid, purchaseproductid } of taken) {
        const details = { type: '发货出库', purchaseCode: dispatchCode, user_id: user.id, waybillProductid: line.id }
        // Goods from a batch leave the stock as a negative movement. Goods straight from a
        // purchase were never in stock, so they have no movement and an empty code.
        const inoutCode = warebatchid ? moveStock(warebatches.get(warebatchid)!, -count, details).code : ''
        // The quantity released from the line's lock is stored as `held`; deleting the dispatch
        // locks that much again.
        const held = unlockStock(line.id, warebatchid, count, user)
        dispatchProducts.add({
          dispatchid,
          waybillProductid: line.id,
          warebatchid,
          purchaseproductid,
          inoutCode,
          remark,
          dispatchProductCount: count,
          held,
          returnOf: 0,
          noticeIgnored: 0,
        })
      }
      unlockSpareStock(line, user)
    }
    return data(results)
  },

  /** Returns the goods of the deleted line to their batch or purchase line. */
  'dispatch/delDispatchProduct'(call) {
    call.need('addDispatches')
    const line = dispatchProducts.get(call.id) ?? refuse('记录不存在或已被删除')
    if (dispatches.get(line.dispatchid)!.userid !== call.user.id) refuse('只能删除自己创建的发货单')
    const { id, warebatchid, dispatchProductCount } = line
    checkBooksOpen(waybillProducts.get(line.waybillProductid)!)
    if (
      line.returnOf ||
      invoicedCount(id) ||
      returnProducts.by('dispatchProductid', id).length ||
      invoiceNoticeProducts.by('dispatchProductid', id).length
    ) {
      refuse('此产品已有退货、发票或开票通知，不能删除')
    }
    // Goods that came straight from a purchase need no movement, as none was made when they were
    // sent.
    if (warebatchid) {
      moveStock(warebatches.get(warebatchid)!, dispatchProductCount, { type: '退货入库', user_id: call.user.id })
    }
    dispatchProducts.remove(id)
    // Comes after the goods are back in the batch and the dispatch line is gone, so there is stock
    // to lock again.
    if (line.held) lockStock(line.waybillProductid, warebatchid, line.held, call.user)
    // Checked after the removal, so that the note goes with its last line.
    if (!dispatchProducts.by('dispatchid', line.dispatchid).length) dispatches.remove(line.dispatchid)
    return done()
  },
  'dispatch/editDispatchInfo'(call) {
    const { id, dispatchCode } = dispatches.get(call.args.id) ?? refuse('记录不存在或已被删除')
    // Seeing one line of the note is enough to edit its head.
    if (!dispatchProducts.by('dispatchid', id).some(seesDispatched(call.user))) refuse('您没有权限执行此操作')
    const note = readNote(call.args, id)
    // A blank code keeps the present one instead of clearing it.
    dispatches.save({ ...note, id, dispatchCode: note.dispatchCode || dispatchCode })
    return done()
  },
})
