import dayjs from 'dayjs'
import { isApproved, offerStates, offerTypes } from '../../src/foundation/util/stateCodes'
import { creditLimit } from '../customers/trade'
import { approverOnResubmit } from '../flow/approvals'
import { owedFor } from '../flow/receipts'
import { offerCosts, offerProducts, offers, type StoredOffer, type StoredOfferLine } from '../flow/records'
import { offerFigures, offerRow } from '../flow/sums'
import { may } from '../people'
import { orgset, type User } from '../seed/organisation'
import { recommended } from './prices'

/** The values that an approval covers: customer, amounts and payment terms. A change of them needs a new approval. */
export function agreed(offer: StoredOffer) {
  const { id, company_id, currencyEname, exchange_rate, paymentCname, payday, payment_detail } = offer
  const prices = offerProducts.by('offer_id', id).map((line) => `${line.product_id}: ${perPiece(line)}`)
  const costs = offerCosts.by('offer_id', id).flatMap(({ salemoney }) => salemoney || [])
  return {
    amounts: [
      company_id,
      currencyEname,
      exchange_rate,
      offerFigures(offer).total_money,
      ...prices.sort(),
      ...costs,
    ].join(),
    terms: [paymentCname, payday, payment_detail].join(),
  }
}
export type Agreed = ReturnType<typeof agreed>
const perPiece = ({ price, beishu }: StoredOfferLine) => price / (beishu || 1)

/** Whether recent approved quotations gave the customer all these products at the same prices or lower ones. */
function isQuoted({ id, company_id, currencyEname }: StoredOffer) {
  const since = dayjs().subtract(Number(orgset().orderValidday), 'day').format('YYYY-MM-DD')
  const quoted = offers
    .by('company_id', company_id)
    .filter(
      (one) =>
        one.type === offerTypes.quotation &&
        isApproved(one) &&
        one.currencyEname === currencyEname &&
        one.gmt_create >= since,
    )
    .flatMap((quotation) => offerProducts.by('offer_id', quotation.id))
  return offerProducts
    .by('offer_id', id)
    .every((line) => quoted.some((one) => one.product_id === line.product_id && perPiece(one) <= perPiece(line)))
}

/** The next state of a submitted document, and the code by which the client tells the user. */
function judge(offer: StoredOffer, approver: boolean, user: User): [state: number, code: string] {
  const { id, type, currencyEname: currency, exchange_rate: rate, company_id, payday, paymentNeedApprove } = offer
  const rules = orgset()
  const [noCosts, automatic] = {
    [offerTypes.quotation]: [rules.offerNoneedFreight, rules.offerAutoApprove],
    [offerTypes.pi]: [rules.piNoneedFreight, rules.offerAutoApprove],
    [offerTypes.order]: [rules.orderNoneedFreight, rules.orderAutoApprove],
  }[type]
  const within = (may: 'discount_low' | 'discount_medium') =>
    offerProducts.by('offer_id', id).every((line) => {
      const { price_low, price_high } = recommended(line, { currency, rate }, may)
      return price_high > 0 && line.price >= price_low
    })
  const row = offerRow(offer)
  const total = row.total_money * rate
  const credit = type === offerTypes.order && payday > 0 && rules.enableCustomerCredit && creditLimit(company_id, id)
  const beyondCredit = credit && credit.creditLimit && owedFor(row) * rate > credit.remainingCreditLimit

  if (!noCosts && offerCosts.by('offer_id', id).some(({ salemoney, confirmTime }) => salemoney > 0 && !confirmTime)) {
    return [offerStates.costsWait, may(user, 'followOrders') ? '2' : '1']
  }
  if (may(user, 'headSales')) return [offerStates.autoPassed, '5']
  if (!paymentNeedApprove && !beyondCredit) {
    if (may(user, 'superviseSales') && within('discount_medium')) return [offerStates.autoPassed, '7']
    if (type === offerTypes.order && total <= Number(rules.offerExemptionLimit)) return [offerStates.autoPassed, '4']
    const fair = () => automatic || within('discount_low') || (type !== offerTypes.quotation && isQuoted(offer))
    if (total <= Number(rules.orderMoneyLimit) && fair()) return [offerStates.autoPassed, '4']
  }
  return approver ? [offerStates.waits, '6'] : [offerStates.costless, '8']
}

/**
 * The same for one that may have been handed in before. What was agreed to stays agreed to, unless the rules let no change
 * pass unseen; what still waits is laid before its approver anew once it has changed, as he has read something else.
 */
export function review(
  offer: StoredOffer,
  { former, chosen, noted }: { former?: Agreed; chosen: unknown; noted: boolean },
  user: User,
): { state: number; code: string; approver?: number; stays?: boolean } {
  const now = agreed(offer)
  const [amounts, terms] = [now.amounts === former?.amounts, now.terms === former?.terms]
  const kept = { state: offer.approve_state, code: '8', stays: true }
  if (isApproved(offer) && (amounts || orgset().autoReviewWhenEditOffer) && (terms || !offer.paymentNeedApprove))
    return kept

  const { approver, stays } = approverOnResubmit('offer', offer.id, chosen, noted || !amounts || !terms)
  if (stays) return kept
  const [state, code] = judge(offer, !!approver, user)
  // A change doesn't spare a document that waits its approval, but its new costs are confirmed first.
  return offer.approve_state === offerStates.waits && approver && state !== offerStates.costsWait
    ? { state: offerStates.waits, code: '6', approver }
    : { state, code, approver }
}
