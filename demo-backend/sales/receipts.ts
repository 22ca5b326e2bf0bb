/*
 * Shows what a customer has paid and still has to pay for an offer, and lets users plan payments
 * or mark the offer as settled. Reading goes through `visibleOffer`, each change through
 * `editableOffer`.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import { claimRows, editableOffer, visibleOffer } from '../flow/access'
import { manualFinish } from '../flow/cash'
import { receiptsOf, claimsFor } from '../flow/receipts'
import { parseForm } from '../flow/forms'
import { redactFigures } from '../flow/goods'
import { expectedReceiptsOf, receiptIdsOf } from '../flow/lists/finance'
import { offers, preReceives } from '../flow/records'
import { offerFigures, offerRow } from '../flow/sums'
import { textIn } from '../texts'
import { dateAgo, today } from '../time'

/** The note that an expected receipt is overdue or due within a week. */
const dueNote = ({ oper_date: date, isPaid }: ReturnType<typeof expectedReceiptsOf>[number], { language }: Call) =>
  isPaid ? '' : date < today() ? textIn(language, '已逾期') : date <= dateAgo(-7) ? textIn(language, '7天内到期') : ''

function settle(call: Call, settled: boolean) {
  call.need('account')
  const offer = editableOffer(call, call.id)
  // Without the manual mark, the state follows from the figures alone and not from an earlier
  // decision.
  const { receiving_state, total_money } = offerFigures({ ...offer, receiveFinish: undefined })
  // With a total of 1000 and 940 paid, 60 is still open.
  const open = total_money - receiptsOf(offer).paid
  offers.save({ id: offer.id, receiveFinish: manualFinish(settled, receiving_state, open) })
  return done()
}

actions({
  'offer/getReceiveList'(call) {
    const offer = visibleOffer(call, call.id)
    const row = offerRow(offer, call.language)
    return data({
      prelist: expectedReceiptsOf(row).map((expected) => ({ ...expected, desc: dueNote(expected, call) })),
      actlist: claimRows(call, claimsFor(offer)),
      offer: redactFigures(call.user, row),
    })
  },
  'offer/addPreReceving'(call) {
    const { id: offer_id } = editableOffer(call, call.args.offer_id)
    const form = parseForm({ receiving_money: 0, oper_date: '', remark: '' }, call.args)
    // Written as a negation so that NaN is refused along with zero and negative amounts.
    if (!(form.receiving_money > 0)) refuse('请输入正确的金额')
    if (!form.oper_date) refuse('请输入正确的时间')
    // Searched among this offer's payments only; an id from another offer finds nothing and leads
    // to a new record.
    const stored = preReceives.by('offer_id', offer_id).find(({ id }) => id === call.id)
    // If both the amount and the day are new, this is the next payment. If only one is, the old payment is corrected.
    const isNext = stored?.receiving_money !== form.receiving_money && stored?.oper_date !== form.oper_date
    // A correction keeps the receipts noted earlier. From 500 to 600 on the same day is a
    // correction; with a new day as well, the list is taken afresh.
    const known = stored && !isNext ? stored.known : receiptIdsOf(offer_id)
    preReceives.save({ ...form, offer_id, id: stored?.id, known })
    return done()
  },
  'offer/removePreReceive'(call) {
    const expected = preReceives.get(call.id) ?? refuse('参数错误')
    // The offer's id comes from the stored payment, not from the request, so the check covers the
    // offer that really changes.
    editableOffer(call, expected.offer_id)
    preReceives.remove(expected.id)
    return done()
  },
  'offer/setReceiveFinish': (call) => settle(call, true),
  'offer/setReceiveUnfinish': (call) => settle(call, false),
})
