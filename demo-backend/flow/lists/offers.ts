/*
 * Selects orders by a long query and turns them into rows for display. Conditions that need only
 * stored data run first, so offerRow is called just for the orders that pass them. The rest, such
 * as the progress states, are tested on the finished rows. The tests that depend on the user or on
 * a whole shipment are prepared once, before the orders are gone through.
 */
import type { OfferQuery, OfferRow } from '../../../src/sales/sales.types'
import { dateAgo, now, today } from '../../time'
import { worksOnOffer } from '../access'
import { addDays } from '../amounts'
import { offerNotes, offerProducts, offers, sellerOn, waybillProducts, type StoredOffer } from '../records'
import { offerRow } from '../sums'
import { among, inRange, hasLabel, holds, ofId, within } from '../../lists'
import { customerNames, matchesFirstOrder, matchesPayer, selectedPeople, type Asker } from './conditions'

/** Orders from which a shipment takes lines. */
const ordersOf = (waybillid: number) => new Set(waybillProducts.by('waybillid', waybillid).map((line) => line.offer_id))

/** Whether an order is to be delivered within so many days from today. */
const dueWithin = (count: unknown, { gmt_create, delivery }: StoredOffer) => {
  // An order made 10 days ago with a delivery of 12 days is due in 2 days and passes a count of 7.
  // With a delivery of 5 days it is overdue and fails, because the date must not lie before today.
  // A count that is empty or the number 0 switches the test off.
  const date = addDays(gmt_create, delivery)
  return !count || (date >= today() && date <= dateAgo(-Number(count)))
}

/** Newest first. List, pickers, export, statistics and the home screen's numbers all come from here. */
export function listOffers(query: OfferQuery, { user, language }: Asker): OfferRow[] {
  const works = worksOnOffer(user)
  // Undefined when typeid is no number or zero, and then orders of all sellers pass this
  // condition.
  const people = selectedPeople(query.type2, query.typeid, user)
  const hasFirstOrder = matchesFirstOrder(query)
  // Undefined means that no shipment was asked for. A shipment without lines gives an empty set
  // instead, which matches no order.
  const ofShipment = Number(query.waybillid) ? ordersOf(Number(query.waybillid)) : undefined
  const matches = (offer: StoredOffer) => {
    const { id } = offer
    // The seller and his department are both looked up for this one day, so an order stays with
    // the department it was counted for. Orders without an accounting date are judged by the
    // present.
    const countedOn = offer.accountingQueryDate || now()
    const lines = () => offerProducts.by('offer_id', id)
    const notes = () => offerNotes.by('offer_id', id)
    // Any accountState other than "Accounted" selects the orders without a check date. The
    // accounting period looks at accountingQueryDate only if the order has a check date.
    return (
      works(offer) &&
      among(query.type, offer.type) &&
      ofId(query.id, id) &&
      ofId(query.company_id, offer.company_id) &&
      (!ofShipment || ofShipment.has(id)) &&
      (query.owner !== 'wode' || offer.user_id === user.id) &&
      ofId(query.uids, offer.user_id) &&
      ofId(query.user_id, offer.user_id) &&
      (!people || people.has(sellerOn(offer, countedOn), countedOn)) &&
      hasFirstOrder(offer.company_id) &&
      matchesPayer(query.payName, offer.company_id) &&
      (!query.productName ||
        lines().some((line) => holds(query.productName, line.productCname, line.productType, line.specification))) &&
      ofId(query.country_id, offer.destination_country_id) &&
      among(query.costfinish, offer.costFinish) &&
      (!query.accountState || (query.accountState === 'Accounted') === !!offer.check_date) &&
      among(query.market, offer.market) &&
      dueWithin(query.delivery, offer) &&
      (!query.comment || notes().some(({ content }) => holds(query.comment, content))) &&
      (!Number(query.hasfile) || notes().some(({ file }) => file)) &&
      within(query.startDate, query.endDate, offer.gmt_create) &&
      within(query.astartDate, query.aendDate, offer.check_date && offer.accountingQueryDate)
    )
  }
  // The money range is compared after conversion: a total of 1000 at a rate of 7 is tested as
  // 7000.
  return offers.rows
    .filter(matches)
    .map((offer) => offerRow(offer, language))
    .filter(
      (row) =>
        holds(
          query.keyword,
          row.offer_number,
          row.offerCode2,
          row.label,
          ...customerNames(row.company_id, row.companyName),
        ) &&
        among(query.approveState, row.approve_state) &&
        hasLabel(query.label, query.labelExclude, row.label) &&
        among(query.waybillState, row.waybillState) &&
        among(query.purchaseState, row.purchaseState) &&
        among(query.receiveState, row.receiving_state) &&
        inRange(query.money_low, query.money_high, row.total_money * row.exchange_rate),
    )
    .sort((one, other) => other.gmt_create.localeCompare(one.gmt_create) || other.id - one.id)
}
