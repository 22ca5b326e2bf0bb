/*
 * Serves the actions on a single offer: small edits, submission, deletion, notes, parts lists, and
 * the step from an order to a shipment. An action first fetches the offer through visibleOffer,
 * editableOffer or ownOffer, which settles what the caller may do. Then come the checks that can
 * refuse, and only then the writes, so a refused call leaves the records as they were. Most field
 * edits go through the shared change function, while a line's purchase price is logged and saved
 * separately.
 */
import { canBeSubmitted } from '../../src/foundation/util/stateCodes'
import type { OfferNote } from '../../src/sales/sales.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableOffer, visibleOffer } from '../flow/access'
import { companies } from '../customers/records'
import { countries } from '../countries'
import { cents } from '../flow/amounts'
import { deleteApprovals, notifyAboutOffer, submit } from '../flow/approvals'
import { checkBooksOpen } from '../flow/books'
import { isBoughtLine, partsListOf } from '../flow/boughtAndSent'
import { chargesOn } from '../flow/cash'
import { archiveCancelledOrder } from '../flow/claims'
import { noteLeftOut } from '../flow/costShares'
import { announceEarlierReceipts } from '../flow/numberedReceipts'
import { changesOf, logChanges, loggedChange } from '../flow/changes'
import { tellOfDelay } from '../flow/delays'
import { parseForm } from '../flow/forms'
import { buyersOf, checkPaid, checkShippable, handShipmentsOver } from '../flow/moves'
import {
  offerCosts,
  offerNotes,
  offerProducts,
  offers,
  preReceives,
  products,
  purchaseProducts,
  waybillFees,
  waybillProducts,
  waybills,
  type StoredOffer,
} from '../flow/records'
import { partsToBuy } from '../flow/goodsToBuy'
import { offerFigures, offerLineFigures, typedLabels } from '../flow/sums'
import { documentNumber } from '../flow/terms'
import { chosenMers } from '../people'
import type { Collection, Row } from '../records'
import { addWaybill } from '../seed/documents'
import { textIn } from '../texts'
import { now } from '../time'
import { ownOffer } from './editor'
import { loggedFields } from './save'

/**
 * Bound once to the offer collection and its logged fields, so the edits below only pass the
 * offer, the new values and the call.
 */
const change = loggedChange('offer', offers, loggedFields)

/** A line of an offer, if the caller may see the offer. */
function visibleLine(call: Call) {
  // The line is searched among the lines of the visible offer only. A line id that belongs to
  // another offer is refused, even if it exists.
  const offer = visibleOffer(call, call.args.id)
  return offerProducts.by('offer_id', offer.id).find(({ id }) => id === Number(call.args.line)) ?? refuse('参数错误')
}

/** Refuses to delete an offer that has purchases, shipments, payments or receipts, or that an order refers to. */
function checkUnused(offer: StoredOffer) {
  // Purchases and shipments hang on the offer's lines, not on the offer, so each line is looked up
  // in both collections. One bought or shipped line is enough to block the deletion.
  const { id } = offer
  const used = offerProducts
    .by('offer_id', id)
    .some(
      (line) =>
        purchaseProducts.by('offerProductid', line.id).some(isBoughtLine) ||
        waybillProducts.by('offerProductid', line.id).length,
    )
  if (used || chargesOn(id, '订单').length)
    refuse('此单据已有采购、出运或付款记录，不能删除；不再收款时，请财务勾选收款“结清”')
  // Any total other than zero blocks the deletion, a negative one too. Receipts that were fully
  // refunded add up to zero and pass.
  if (cents(offerFigures(offer).receiveMoney)) refuse('此单据的收款尚未退款或取消认领，不能删除')
  // An order names the PI it came from in its piid, so this looks for offers that point back to
  // this one.
  if (offers.by('piid', id).length) refuse('此PI已被订单关联，不能删除')
}

/**
 * Collects the ids first and removes them in one call, so the collection isn't changed while it is
 * being filtered.
 */
const removeRecordsOf = <T extends Row & { offer_id: number }>(rows: Collection<T>, { id }: StoredOffer) =>
  rows.remove(rows.filter(({ offer_id }) => offer_id === id).map((row) => row.id))

actions({
  'offers/:id/products/:line/bom': (call) =>
    data(
      partsListOf(visibleLine(call)).map(({ id, child_product_id, quantity }) => {
        // Each part must still exist as a product, because reading the fields of a missing one
        // would throw.
        const { cname, productCode: product_code, model_number, standard } = products.get(child_product_id)!
        const part = { product_id: child_product_id, child_product_id }
        return { id, ...part, quantity, cname, product_code, model_number, standard }
      }),
    ),
  'offers/:id/products/:line/bomPurchaseProgress': (call) => data(partsToBuy(visibleLine(call))),

  'offer/updateExchangeRate'(call) {
    call.need('account')
    const exchange_rate = Number(call.args.exchangeRate)
    // The negated comparison also catches NaN: "abc" becomes NaN, which would slip through a test
    // for `<= 0`. Infinity is greater than 0 and needs the second test.
    if (!(exchange_rate > 0) || !isFinite(exchange_rate)) refuse('汇率必须大于0')
    const offer = editableOffer(call, call.id)
    checkBooksOpen({ offer_id: offer.id })
    change(offer, { exchange_rate }, call)
    return data({ exchangeRate: exchange_rate })
  },
  'offer/reloadCustomerName'(call) {
    const offer = editableOffer(call, call.id)
    // The offer holds its own copy of the customer's name. This fetches the present name from the
    // customer record, and refuses if that record is gone.
    const companyName = companies.get(offer.company_id)?.name ?? refuse('客户不存在或已被删除')
    change(offer, { companyName }, call)
    return data({ companyName })
  },
  'offer/updateProductPrice'(call) {
    call.need('seeProfits')
    // Here call.id is the id of a line. The offer, and with it the right to edit, is found through
    // the line's offer_id.
    const line = offerProducts.get(call.id) ?? refuse('参数错误')
    const { value } = call.args
    const purchase = Number(value)
    // Number('') and Number(null) are both 0, so without the first test a cleared field would be
    // stored as a price of 0. A typed 0 is accepted.
    if ((value ?? '') === '' || !(purchase >= 0) || !isFinite(purchase)) refuse('请输入正确的金额')
    const offer = editableOffer(call, line.offer_id)
    checkBooksOpen({ offer_id: offer.id })
    // The price belongs to a line, but the change is logged under the offer. The old price is
    // therefore laid over a copy of the offer to form the "before" side, and it is read before the
    // save below.
    logChanges('offer', [{ ...offer, purchase: line.purchase }, { purchase }], { purchase: '采购价' }, call.user)
    return data({ purchase: offerProducts.save({ id: line.id, purchase }).purchase })
  },
  'offer/editOfferLabel'(call) {
    change(editableOffer(call, call.id), { label: typedLabels(String(call.args.label ?? '')) }, call)
    return done()
  },
  'offer/updateMers'(call) {
    const offer = editableOffer(call, call.args.offerid)
    const { mers } = change(offer, chosenMers(call.args.mers, offer), call)
    // Comes after the change, because the shipments follow the offer's newly chosen mers.
    handShipmentsOver(offer)
    return data({ mers })
  },
  'offer/getChangeRecord': (call) => data(changesOf('offer', visibleOffer(call, call.id).id, call)),

  'offer/addOffertoApprove'(call) {
    // Only the owner may submit or delete an offer; the edits above ask for editableOffer instead.
    const offer = ownOffer(call, call.id)
    if (!canBeSubmitted(offer)) refuse('此单据现在不能提交审核')
    submit('offer', offer.id, call.args.approveUserid, call)
    return data(textIn(call.language, '已提交审核'))
  },

  'offer/deloffer'(call) {
    const offer = ownOffer(call, call.id)
    checkBooksOpen({ offer_id: offer.id })
    checkUnused(offer)
    // Runs while the offer's lines, costs and receipts still exist; the removals below take them
    // away.
    archiveCancelledOrder(offer)
    removeRecordsOf(offerProducts, offer)
    removeRecordsOf(offerCosts, offer)
    removeRecordsOf(offerNotes, offer)
    removeRecordsOf(preReceives, offer)
    removeRecordsOf(waybillFees, offer)
    deleteApprovals('offer', offer.id)
    // The offer goes last, after the records that refer to it by offer_id.
    offers.remove(offer.id)
    return done()
  },

  'offer/addOfferComment2'(call) {
    const { id } = editableOffer(call, call.args.offer_id)
    const { content = '', allow2p, file = null } = call.args as Partial<OfferNote>
    const note = { offer_id: id, content, allow2p: allow2p ? (1 as const) : (0 as const), file }
    const stored = offerNotes.by('offer_id', id).find(({ id: noteId }) => noteId === call.id)
    // An id that matches no note of this offer is refused, so a note can't be changed through
    // another offer.
    if (call.id && !stored) refuse('参数错误')
    // Buyers hear of a note when it becomes visible to them or its text changes. If a visible note
    // "A" is sent again as "A", nobody is told; "B" instead of "A", or a hidden "A" made visible,
    // counts as new.
    const isNewToBuyers = note.allow2p && !(stored?.allow2p && stored.content === content)
    const buyers = isNewToBuyers ? buyersOf(offerProducts.by('offer_id', id)) : []
    notifyAboutOffer(id, buyers, '{}{}有供采购查看的新批注或附件', 'orderChanged', call)
    // An edit keeps the stored file, whatever file was sent, and leaves the creation time alone.
    // Only a new note gets gmt_create.
    return data(
      offerNotes.save(stored ? { ...note, id: stored.id, file: stored.file } : { ...note, gmt_create: now() }),
    )
  },
  'offer/delOfferComment'(call) {
    const note = offerNotes.get(call.id) ?? refuse('参数错误')
    editableOffer(call, note.offer_id)
    offerNotes.remove(note.id)
    return done()
  },

  /** Creates a shipment with all goods of the order that aren't on a shipment yet. */
  'waybill/createWaybillbyOrder'(call) {
    const order = editableOffer(call, call.id)
    checkShippable(order)
    // Finds what is left to ship per line: 100 ordered with 60 on shipments leaves 40. Lines with
    // nothing left, or with more shipped than ordered, drop out.
    const lines = offerProducts
      .by('offer_id', order.id)
      .map((line) => ({ line, count: line.amount - offerLineFigures(line).waybillCount }))
      .filter(({ count }) => count > 0)
    if (!lines.length) refuse('此订单的产品已全部安排出运')
    checkPaid([order])
    const typed = { waybillCode: '', waybillCode2: '', deliveryDate: '', needDeclaration: '' }
    const { waybillCode, waybillCode2, deliveryDate, needDeclaration } = parseForm(typed, call.args)
    // Only a typed number is tested for being taken. An empty one passes and is replaced by a
    // generated number below.
    if (waybillCode && waybills.by('waybillCode', waybillCode).length) refuse('单号{}已被使用', waybillCode)
    const country = countries.find(({ id }) => id === order.destination_country_id)?.code
    const about = { user: call.user, country, orders: [order.offer_number] }
    // The arguments are worked out before the call, so a missing delivery date refuses before any
    // shipment is added. The shipment belongs to the caller, but takes its mers and payday from
    // the order.
    const { id } = addWaybill(
      '',
      {
        created: now(),
        waybillCode: waybillCode || documentNumber('waybill', about),
        waybillCode2,
        deliveryDate: deliveryDate || refuse('请输入正确的时间'),
        needDeclaration: needDeclaration === '否' ? '否' : '是',
        payday: order.payday,
        user_id: call.user.id,
        mers: order.mers,
      },
      lines,
    )
    noteLeftOut(order.id)
    announceEarlierReceipts([order])
    tellOfDelay(id, call)
    return data({ id })
  },
})
