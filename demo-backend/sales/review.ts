import dayjs from 'dayjs'
import { toStandardUnits } from '../../src/foundation/util/decimals'
import { isApproved, offerStates, offerTypes } from '../../src/foundation/util/stateCodes'
import { creditLimit } from '../customers/trade'
import { sumOf } from '../flow/amounts'
import { approverOnResubmit } from '../flow/approvals'
import { owedFor } from '../flow/receipts'
import { offerCosts, offerProducts, offers, type StoredOffer, type StoredOfferLine } from '../flow/records'
import { offerFigures, offerRow } from '../flow/sums'
import { may } from '../people'
import { orgset, type User } from '../seed/organisation'
import { recommendedPrice } from './prices'

/** The values that an approval covers: customer, amounts and payment terms. A change of them needs a new approval. */
export function approvedValues(offer: StoredOffer) {
  const { id, company_id, currencyEname, exchange_rate, paymentCname, payday, payment_detail } = offer
  const prices = offerProducts.by('offer_id', id).map((line) => `${line.product_id}: ${perPiece(line)}`)
  const costs = offerCosts.by('offer_id', id).flatMap(({ salemoney }) => salemoney || [])
  const { total_money, saleTotalCost } = offerFigures(offer)
  return {
    saleTotalCost,
    amounts: [company_id, currencyEname, exchange_rate, total_money, ...prices.sort(), ...costs].join(),
    terms: [paymentCname, payday, payment_detail].join(),
  }
}
export type ApprovedValues = ReturnType<typeof approvedValues>
const perPiece = ({ price, beishu }: StoredOfferLine) => price / (beishu || 1)
const pieces = ({ amount, beishu }: StoredOfferLine) => toStandardUnits(amount, beishu || 1)

/** Whether recent approved quotations gave the customer all these products at the same prices or lower ones. */
function isQuoted({ id, company_id, currencyEname }: StoredOffer, loss: number) {
  const since = dayjs().subtract(Number(orgset().orderValidday), 'day').format('YYYY-MM-DD')
  const quotations = offers
    .by('company_id', company_id)
    .filter(
      (offer) =>
        offer.type === offerTypes.quotation &&
        isApproved(offer) &&
        offer.currencyEname === currencyEname &&
        offer.gmt_create >= since,
    )
  const lines = offerProducts.by('offer_id', id)
  return lines.every((line) => {
    // Free goods are compared with free goods only: any price is higher than that of a quoted free sample.
    const isAlike = ({ product_id, price }: StoredOfferLine) => product_id === line.product_id && !price === !line.price
    const ordered = sumOf(lines.filter(isAlike), pieces)
    return quotations.some((quotation) => {
      const quoted = offerProducts.by('offer_id', quotation.id).filter(isAlike)
      // More free goods than quoted need an approver only if the order makes a loss.
      if (!line.price && loss) return ordered <= sumOf(quoted, pieces)
      // A price for more than is ordered counts only if the quotation has none for a smaller quantity.
      const most = Math.max(ordered, Math.min(...quoted.map(pieces)))
      return quoted.some((other) => pieces(other) <= most && perPiece(other) <= perPiece(line))
    })
  })
}

/** The next state of a submitted offer, and the code of the client's message about it. */
function nextState(offer: StoredOffer, approver: boolean, user: User): [state: number, code: string] {
  const { id, type, currencyEname: currency, exchange_rate: rate, company_id, payday, paymentNeedApprove } = offer
  const rules = orgset()
  const [skipsCosts, isAutomatic] = {
    [offerTypes.quotation]: [rules.offerNoneedFreight, rules.offerAutoApprove],
    [offerTypes.pi]: [rules.piNoneedFreight, rules.offerAutoApprove],
    [offerTypes.order]: [rules.orderNoneedFreight, rules.orderAutoApprove],
  }[type]
  const isWithin = (discount: 'discount_low' | 'discount_medium') =>
    offerProducts.by('offer_id', id).every((line) => {
      const { price_low, price_high } = recommendedPrice(line, { currency, rate }, discount)
      return price_high > 0 && line.price >= price_low
    })
  const row = offerRow(offer)
  const total = row.total_money * rate
  // Where nothing checks the prices, the loss counts towards the limits: with a slipped decimal point, a big order looks
  // small.
  const loss = Math.max(0, -row.total_profit_order)
  const credit = type === offerTypes.order && payday > 0 && rules.enableCustomerCredit && creditLimit(company_id, id)
  const isBeyondCredit = credit && credit.creditLimit && owedFor(row) * rate > credit.remainingCreditLimit

  if (
    !skipsCosts &&
    offerCosts.by('offer_id', id).some(({ salemoney, confirmTime }) => salemoney > 0 && !confirmTime)
  ) {
    return [offerStates.costsWait, may(user, 'followOrders') ? '2' : '1']
  }
  if (may(user, 'headSales')) return [offerStates.autoPassed, '5']
  if (!paymentNeedApprove && !isBeyondCredit) {
    if (may(user, 'superviseSales') && isWithin('discount_medium')) return [offerStates.autoPassed, '7']
    if (type === offerTypes.order && total + loss <= Number(rules.offerExemptionLimit))
      return [offerStates.autoPassed, '4']
    const limit = Number(rules.orderMoneyLimit)
    const isFairPrice = () => isWithin('discount_low') || (type !== offerTypes.quotation && isQuoted(offer, loss))
    if ((isAutomatic && total + loss <= limit) || (total <= limit && isFairPrice()))
      return [offerStates.autoPassed, '4']
  }
  return approver ? [offerStates.waits, '6'] : [offerStates.costless, '8']
}

/**
 * The next state of an offer that may have been submitted before. An approved offer keeps its approval if the approved
 * values (`before`) haven't changed, or if the company's rules allow the change. If an offer that waits for approval
 * has changed, it is submitted again: the approver has read other values.
 */
export function review(
  offer: StoredOffer,
  { before, chosen, hasNewNote }: { before?: ApprovedValues; chosen: unknown; hasNewNote: boolean },
  user: User,
): { state: number; code: string; approver?: number; keepsApproval?: boolean } {
  const now = approvedValues(offer)
  const [sameAmounts, sameTerms] = [now.amounts === before?.amounts, now.terms === before?.terms]
  const unchanged = { state: offer.approve_state, code: '8', keepsApproval: true }
  if (
    isApproved(offer) &&
    (sameAmounts || orgset().autoReviewWhenEditOffer) &&
    (sameTerms || !offer.paymentNeedApprove)
  )
    return unchanged

  const { approver, stays } = approverOnResubmit('offer', offer.id, chosen, hasNewNote || !sameAmounts || !sameTerms)
  if (stays) return unchanged
  const [state, code] = nextState(offer, !!approver, user)
  // An offer that waits for approval still needs it after a change, even if a new offer wouldn't. New costs are confirmed
  // first.
  return offer.approve_state === offerStates.waits && approver && state !== offerStates.costsWait
    ? { state: offerStates.waits, code: '6', approver }
    : { state, code, approver }
}
