/*
 * Serves what hangs on a shipment: its notes, inspection files, invoices and tax rebate. Each
 * request first fetches the shipment through an access check, for seeing or for editing, and then
 * follows the link records from its id. Inspection files have the longest path: from shipment
 * lines through dispatches and purchase lines to delivery notices and their checks, where a set
 * keeps a check that is reached twice from listing its files twice.
 */
import dayjs from 'dayjs'
import type { WaybillNote } from '../../src/shipping/shipping.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableWaybill, visibleWaybill } from '../flow/access'
import { seesFigure } from '../flow/goods'
import {
  deliveryNoticeProducts,
  dispatchProducts,
  invoices,
  invoiceWaybills,
  qualityCheckProducts,
  qualityChecks,
  rebates,
  rebateWaybills,
  waybillNotes,
  waybillProducts,
} from '../flow/records'
import { waybillFigures } from '../flow/shipments'
import { userName } from '../people'

/** The note of a request, if the caller may change its shipment. */
function workedNote(call: Call) {
  const note = waybillNotes.get(call.id) ?? refuse('记录不存在或已被删除')
  // A note has no access rule of its own, so the right to edit its shipment decides. The result of
  // the call isn't needed, just its refusal.
  editableWaybill(call, note.waybillInfoid)
  return note
}

/** Quality checks of the purchased goods that a shipment contains. */
const checksOf = (waybillid: number) =>
  new Set(
    waybillProducts
      .by('waybillid', waybillid)
      .flatMap(({ id }) => dispatchProducts.by('waybillProductid', id))
      .flatMap(({ purchaseproductid }) => deliveryNoticeProducts.by('purchaseproductid', purchaseproductid))
      .flatMap(({ id }) => qualityCheckProducts.by('deliverynoticeproductid', id))
      .map(({ qualitycheckid }) => qualityChecks.get(qualitycheckid)!),
  )

actions({
  /** Notes of a shipment, the newest first. */
  'waybill/getCommentList'(call) {
    const { id } = visibleWaybill(call, call.args.id)
    // Without hasfile all notes pass; with it, those without a file are left out.
    const notes = waybillNotes.by('waybillInfoid', id).filter(({ file }) => !call.args.hasfile || file)
    return data(notes.reverse())
  },
  /** Adds a note for each file, or a single one without a file. */
  'waybill/addWaybillComment2'(call) {
    const { id } = editableWaybill(call, call.args.waybillid)
    const { type = '', content = '', filelist = [] } = call.args
    // The list holding a single null makes the mapping below run once, so a text without files
    // still becomes a note. Three files become three notes with the same text and time.
    const files: WaybillNote['file'][] = filelist.length ? filelist : [null]
    const about = { waybillInfoid: id, type, content, createTime: dayjs().unix() }
    // Reversed to match getCommentList, which also puts the newest first.
    return data(files.map((file) => waybillNotes.add({ ...about, file })).reverse())
  },
  'waybill/addWaybillComment'(call) {
    // A field left out of the request is saved as an empty text, so the caller has to send both
    // type and content even when changing one.
    const { type = '', content = '' } = call.args
    return data(waybillNotes.save({ id: workedNote(call).id, type, content }))
  },
  'waybill/delWaybillComment'(call) {
    waybillNotes.remove(workedNote(call).id)
    return done()
  },

  'waybill/getQtyInspReport': (call) =>
    data(
      [...checksOf(visibleWaybill(call, call.id).id)].flatMap(({ filelist, createTime }) =>
        filelist.map(({ name, url, size }) => ({ name, url, size, gmt_create: createTime })),
      ),
    ),
  'invoice/getWaybillInvoiceList': (call) =>
    data(
      invoiceWaybills.by('waybillid', visibleWaybill(call, call.args.waybillid).id).map((binding) => {
        // A binding must point to an existing invoice; otherwise this line throws and the whole
        // list fails.
        const { invoiceno, supplierName, invoiceDate, taxmoney } = invoices.get(binding.invoiceid)!
        // Amount, user and time come from the binding, so they describe the link to this shipment.
        // The invoice's own total goes out separately as invocieTaxmoney.
        const { id, money, user_id, createTime } = binding
        const invoice = { invoiceno, supplierName, invoiceDate, invocieTaxmoney: taxmoney }
        return { id, ...invoice, money, userName: userName(user_id), createTime }
      }),
    ),
  /** The shipment's tax rebate, if there is one. */
  'rebateTax/getRebateWaybillList'(call) {
    const waybill = visibleWaybill(call, call.args.waybillid)
    // If the shipment has several rebate bindings, the last one counts.
    const rebate = rebates.get(rebateWaybills.by('waybillid', waybill.id).at(-1)?.rebateid)
    return data(
      rebate && {
        rebateno: rebate.rebateno,
        rebateDate: rebate.rebateDate,
        status: rebate.status,
        money: seesFigure(call.user, 'preRebateMoney') ? waybillFigures(waybill).preRebateMoney : null,
        rebateUserName: userName(rebate.user_id),
        rebateCreateTime: rebate.createTime,
      },
    )
  },
})
