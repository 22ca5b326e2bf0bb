/*
 * Confirms the costs of an order, either as they stand or with amounts sent along, and then
 * notifies the seller. Both requests end in confirm, which checks right and access before it
 * changes anything.
 */
import type { OfferCost } from '../../src/sales/sales.types'
import { actions, done, refuse, type Call } from '../actions'
import { editableOffer } from '../flow/access'
import { notifySeller } from '../flow/approvals'
import { confirmCosts } from '../flow/moves'

function confirm(call: Call, offerId: unknown, lines?: Partial<OfferCost>[]) {
  call.need('followOrders')
  const { id } = editableOffer(call, offerId)
  confirmCosts(id, lines, call.user)
  notifySeller(id, '{}{}的费用已确认', 'costsConfirmed', call)
  return done()
}

actions({
  'offer/confirmCostAll/:id': (call) => confirm(call, call.args.id),
  'offer/confirmCost'(call) {
    const lines: Partial<OfferCost>[] = call.args.costlist ?? []
    // One missing or empty amount refuses the whole list; 0 is a valid amount.
    if (lines.some(({ mermoney }) => !isFinite(parseFloat(String(mermoney))))) refuse('请输入费用')
    return confirm(call, call.args.offerid, lines)
  },
})
