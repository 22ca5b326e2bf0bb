import dayjs from 'dayjs'
import { creditLimit } from '../customers/trade'
import { offerCosts, offerProducts, offers, type StoredOffer, type StoredOfferLine } from '../flow/records'
import { offerFigures } from '../flow/sums'
import { orgset, type User } from '../seed/organisation'
import { recommended } from './prices'

const isApproved = ({ approve_state }: Pick<StoredOffer, 'approve_state'>) => [4, 5].includes(approve_state)

/** What an approver agrees to. */
export const pricesOf = ({ id, currencyEname }: StoredOffer) =>
  [currencyEname, offerFigures(offers.get(id)!).total_money, ...offerProducts.by('offer_id', id).map(unitPrice)].join()
const unitPrice = (line: StoredOfferLine) => `${line.product_id}: ${perPiece(line)}`
const perPiece = ({ price, beishu }: StoredOfferLine) => price / (beishu || 1)

/** Whoever changes what was agreed to asks for it again, unless changes are approved automatically. */
export const staysApproved = (offer: StoredOffer, former?: { prices: string }) =>
  isApproved(offer) && (orgset().autoReviewWhenEditOffer || pricesOf(offer) === former?.prices)

/** All its products were quoted to the customer at these prices or less, and approved, not long ago. */
function isQuoted({ id, company_id, currencyEname }: StoredOffer) {
  const since = dayjs().subtract(Number(orgset().orderValidday), 'day').format('YYYY-MM-DD')
  const quoted = offers
    .by('company_id', company_id)
    .filter(
      (one) => one.type === 1 && isApproved(one) && one.currencyEname === currencyEname && one.gmt_create >= since,
    )
    .flatMap((quotation) => offerProducts.by('offer_id', quotation.id))
  return offerProducts
    .by('offer_id', id)
    .every((line) => quoted.some((one) => one.product_id === line.product_id && perPiece(one) <= perPiece(line)))
}

/** What becomes of a document that is handed in, and the code that tells the user. */
export function review(offer: StoredOffer, approver: boolean, user: User): [state: number, code: string] {
  const { id, type, exchange_rate: rate, company_id, payday } = offer
  const rules = orgset()
  const [noCosts, automatic] = {
    1: [rules.offerNoneedFreight, rules.offerAutoApprove],
    2: [rules.piNoneedFreight, rules.offerAutoApprove],
    3: [rules.orderNoneedFreight, rules.orderAutoApprove],
  }[type]
  const within = (may: 'discount_low' | 'discount_medium') =>
    offerProducts.by('offer_id', id).every((line) => {
      const { price_low, price_high } = recommended({ ...line, rate }, may)
      return price_high > 0 && line.price >= price_low
    })
  const total = offerFigures(offer).total_money * rate
  const credit = type === 3 && payday > 0 && rules.enableCustomerCredit && creditLimit(company_id)

  if (!noCosts && offerCosts.by('offer_id', id).some(({ salemoney }) => salemoney > 0)) {
    return [1, user.auths.includes(406) ? '2' : '1']
  }
  if (user.auths.includes(1002)) return [4, '5']
  if (!credit || !credit.creditLimit || total <= credit.remainingCreditLimit) {
    if (user.auths.includes(1001) && within('discount_medium')) return [4, '7']
    if (automatic && total <= Number(rules.orderMoneyLimit)) return [4, '4']
    if (type === 3 && total <= Number(rules.offerExemptionLimit)) return [4, '4']
    if (within('discount_low') || (type > 1 && isQuoted(offer))) return [4, '4']
  }
  return approver ? [3, '6'] : [7, '8']
}
