/*
 * Answers the requests that read offers: lists, one offer with its lines and costs, offers by the
 * state of their costs, and notes. A single offer is looked up through `visibleOffer` and lists
 * come from `listOffers`, both of which get the caller. The detail calls share `offerDetail`,
 * which builds each line with `offerLineRow` and adds the customer's last deal from the price
 * module.
 */
import { roundPrice } from '../../src/foundation/util/decimals'
import { offerStates } from '../../src/foundation/util/stateCodes'
import { actions, data, type Call } from '../actions'
import { mayOpenCompany } from '../customers/access'
import { companies } from '../customers/records'
import { decidesOn, visibleOffer, worksOnOffer } from '../flow/access'
import { deciderOn } from '../flow/approvals'
import { paged } from '../lists'
import { listOffers } from '../flow/lists/offers'
import { filesOf, redactFigures, unitsOf, visibleFigures } from '../flow/goods'
import { offerCosts, offerNotes, offerProducts, products, type StoredOfferLine } from '../flow/records'
import { offerLineFigures, offerRow, shownPurchaseState } from '../flow/sums'
import { userName } from '../people'
import { lastDeal } from './prices'

/** A line of an offer with its figures. Costs that the caller may not see are left out. */
function offerLineRow(line: StoredOfferLine, { user, args }: Pick<Call, 'user' | 'args'>) {
  const product = products.get(line.product_id)!
  const imglist = filesOf(product.id, '图片')
  // Later spreads win over earlier ones with the same key. The line's own image comes before the
  // product's first one, and without either `img` is an empty string.
  return {
    ...redactFigures(user, line),
    ...offerLineFigures(line),
    img: line.img || (imglist[0]?.url ?? ''),
    ...visibleFigures(user),
    ...(Number(args.withunit) === 1 && { unitlist: unitsOf(product) }),
    ...(Number(args.withimglist) === 1 && { imglist }),
  }
}

export function offerDetail(call: Call) {
  const offer = visibleOffer(call, call.args.id)
  return {
    offer: redactFigures(call.user, offerRow(offer, call.language)),
    productlist: offerProducts.by('offer_id', offer.id).map((line) => {
      const row = offerLineRow(line, call)
      // Computed from the stored line, because `row` may lack the costs. With purchase 10,
      // finishedCost 2, beishu 5 and exchange rate 6 this is (10 + 2) * 5 / 6 = 10.
      const cost = (((line.purchase ?? 0) + line.finishedCost) * line.beishu) / offer.exchange_rate
      // Both costs must be visible: the sum together with one of them would reveal the other.
      const price_exw = row.purchaseVisible && row.finishedCostVisible ? roundPrice(cost, 2) : null
      // The offer's own id is excluded, or an order could show up as its own last deal.
      return { ...row, price_exw, ...lastDeal(offer.company_id, line.product_id, offer.id) }
    }),
    costlist: offerCosts.by('offer_id', offer.id).map((cost) => ({ ...cost, merName: userName(cost.merid) })),
    approveUserid: deciderOn('offer', offer.id),
    foreignCustomer: !mayOpenCompany(call.user, companies.get(offer.company_id)),
  }
}

actions({
  'offer/getOfferList2': (call) => paged(redactFigures(call.user, listOffers(call.args, call)), call.args),
  'offer/getOfferDetailbyid': (call) => data(offerDetail(call)),
  'offer/getOfferDetailbyid/:id': (call) => data(offerDetail(call)),
  /** Only for display: editors read the offer by the calls above. */
  'offers/:id/detail'(call) {
    const { productlist, ...detail } = offerDetail(call)
    const shown = productlist.map((line) => ({ ...line, purchaseState: shownPurchaseState(line, line.purchaseState) }))
    return data({ ...detail, productlist: shown })
  },

  /** Offers whose costs wait for the merchandiser's confirmation, or whose costs are confirmed. */
  'offer/getFreightList'(call) {
    const waits = call.args.state !== '已确认'
    // No filters are passed, so the request only picks the state and the page. An offer past the
    // waiting state is listed only if at least one of its costs has a `confirmTime`.
    const found = listOffers({}, call).filter(({ id, approve_state }) =>
      waits
        ? approve_state === offerStates.costsWait
        : approve_state > offerStates.costsWait && offerCosts.by('offer_id', id).some((cost) => cost.confirmTime),
    )
    return paged(redactFigures(call.user, found), call.args)
  },

  /** An offer's notes, newest first. Buyers always get only the notes that are meant for them. */
  'offer/getCommentList'(call) {
    const { id, hasfile, allow2p } = call.args
    const offer = visibleOffer(call, id)
    // Sending `allow2p` narrows the answer even for users who could see all notes.
    const seesAll = !allow2p && (worksOnOffer(call.user)(offer) || decidesOn(call.user, 'offer', offer.id))
    return data(
      offerNotes
        .by('offer_id', offer.id)
        .filter((note) => (!hasfile || note.file) && (seesAll || note.allow2p))
        .reverse(),
    )
  },
})
