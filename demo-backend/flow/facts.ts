import { toStandardUnits } from '../../src/foundation/util/decimals'
import { isPendingOrApproved, offerTypes, paymentStates, type OfferKind } from '../../src/foundation/util/stateCodes'
import { dayOf } from '../lists'
import { roundFloat } from './amounts'
import { isPurchaseInForce } from './approvals'
import { isDeal, isInForce } from './books'
import { sharedPart } from './cash'
import { accountedFor } from './receipts'
import {
  receivedTime,
  claims,
  collects,
  dispatches,
  dispatchProducts,
  offerCosts,
  offerProducts,
  offers,
  orderOf,
  payapplies,
  purchaseCosts,
  purchaseProducts,
  purchases,
  sellerOn,
  waybillProducts,
  waybills,
  type StoredOffer,
  type StoredWaybill,
} from './records'

/**
 * The basis of sales goals, customers' figures and reports. Each line of a document is a fact, and each of its costs is
 * one without a product. For a number of documents, count different ids.
 */
export interface Fact {
  /** The document's id. */
  id: number
  /** "yyyy-MM-dd" */
  date: string
  /** The amount in the base currency, at the document's own rate. It isn't rounded: answers round the sums. */
  base: number
  /** In standard units. */
  quantity: number
  user_id: number
  company_id: number
  country_id: number
  product_id: number
}

const none = { quantity: 0, user_id: 0, company_id: 0, country_id: 0, product_id: 0 }

/** The seller, customer and country that an order counts for. The seller is the one who had the order at that time. */
const aboutOffer = (offer: StoredOffer, time: string | number) => ({
  user_id: sellerOn(offer, time),
  company_id: offer.company_id,
  country_id: offer.destination_country_id,
})
const aboutWaybill = (waybill: StoredWaybill, time: string | number) => ({
  user_id: sellerOn(waybill, time),
  company_id: waybill.companyid,
  country_id: waybill.countryid,
})

/** The lines and costs of an order, dated `time`. */
function offerFacts(offer: StoredOffer, time: string): Fact[] {
  const { id, exchange_rate: rate } = offer
  const sharedFields = { ...none, ...aboutOffer(offer, time), id, date: time.slice(0, 10) }
  return [
    ...offerProducts.by('offer_id', id).map(({ price, amount, beishu, product_id }) => ({
      ...sharedFields,
      base: price * amount * rate,
      quantity: toStandardUnits(amount, beishu),
      product_id,
    })),
    ...offerCosts.by('offer_id', id).map(({ salemoney }) => ({ ...sharedFields, base: salemoney * rate })),
  ]
}

/** Quotations, PIs or orders that have been approved. */
export const factsOfOffers = (type: OfferKind): Fact[] =>
  offers
    .by('type', type)
    .filter(isInForce)
    .flatMap((offer) => offerFacts(offer, offer.gmt_create))

/** Customer id → the day of the first deal. */
export function firstDeals(): Map<number, string> {
  const firsts = new Map<number, string>()
  for (const offer of offers.by('type', offerTypes.order)) {
    const date = offer.gmt_create.slice(0, 10)
    if (date < (firsts.get(offer.company_id) ?? '9') && isDeal(offer)) firsts.set(offer.company_id, date)
  }
  return firsts
}

export const factsOfPurchases = (): Fact[] =>
  purchases.filter(isPurchaseInForce).flatMap(({ id, exchangeRate: rate, createTime, user_id }) => {
    const sharedFields = { ...none, id, date: dayOf(createTime), user_id }
    return [
      ...purchaseProducts.by('purchaseid', id).map(({ price, count, beishu, product_id }) => ({
        ...sharedFields,
        base: price * count * rate,
        quantity: toStandardUnits(count, beishu),
        product_id,
      })),
      ...purchaseCosts.by('purchaseid', id).map(({ money }) => ({ ...sharedFields, base: money * rate })),
    ]
  })

/** The lines and freight of a shipment, dated `date`. */
function waybillFacts(waybill: StoredWaybill, date: string): Fact[] {
  const { id, exchangeRate: rate, freight } = waybill
  const sharedFields = { ...none, ...aboutWaybill(waybill, date), id, date }
  return [
    ...waybillProducts.by('waybillid', id).map(({ price, count, beishu, product_id }) => ({
      ...sharedFields,
      base: price * count * rate,
      quantity: toStandardUnits(count, beishu),
      product_id,
    })),
    ...(freight ? [{ ...sharedFields, base: freight * rate }] : []),
  ]
}
export const factsOfShipments = () =>
  waybills.filter(({ sjzyDate }) => !!sjzyDate).flatMap((waybill) => waybillFacts(waybill, waybill.sjzyDate))

/** A document with closed books. Its amounts are in the base currency. */
export interface Account extends Fact {
  receipts: number
  profit: number
}

/** Orders ("offer_id") or shipments ("waybillid") with closed books, dated as finance has chosen. */
export function factsOfAccounts(idField: 'offer_id' | 'waybillid'): Account[] {
  const account = (
    { id, accounted, accountingQueryDate: date }: StoredOffer | StoredWaybill,
    facts: Fact[],
    receipts: number,
  ) => ({
    id,
    date,
    base: facts.reduce((sum, { base }) => sum + base, 0),
    receipts,
    profit: accounted!.profit,
  })
  return idField === 'offer_id'
    ? offers
        .filter(({ check_date }) => !!check_date)
        .map((offer) => ({
          ...none,
          ...aboutOffer(offer, offer.accountingQueryDate),
          ...account(offer, offerFacts(offer, ''), accountedFor(offer)),
        }))
    : waybills
        .filter(({ accountDate }) => !!accountDate)
        .map((waybill) => ({
          ...none,
          ...aboutWaybill(waybill, waybill.accountingQueryDate),
          ...account(waybill, waybillFacts(waybill, ''), accountedFor(waybill)),
        }))
}

/** Dispatched goods at their sales prices, as not everybody may know what they cost. */
export const factsOfDispatches = (): Fact[] =>
  dispatchProducts.rows.map(({ dispatchid, waybillProductid, dispatchProductCount: quantity }) => {
    const { waybillid, product_id, price, beishu } = waybillProducts.get(waybillProductid)!
    const waybill = waybills.get(waybillid)!
    const date = dispatches.get(dispatchid)!.deliveryDate
    return {
      ...aboutWaybill(waybill, date),
      id: dispatchid,
      date,
      base: (price / beishu) * quantity * waybill.exchangeRate,
      quantity,
      product_id,
    }
  })

/**
 * Receipts claimed for orders ("offer_id"), or for shipments ("waybillid"). Both may be the same money: never add them.
 */
export const factsOfReceipts = (idField: 'offer_id' | 'waybillid'): Fact[] =>
  claims.rows.flatMap((claim) => {
    const part = claim[idField] ? 1 : sharedPart(claim)
    if (!part) return []
    const document = claim.offer_id
      ? aboutOffer(orderOf(claim)!, receivedTime(claim))
      : aboutWaybill(waybills.get(claim.waybillid)!, receivedTime(claim))
    const base = part * claim.money * collects.get(claim.collectid)!.exchangeRate
    return { ...none, ...document, id: claim.id, date: dayOf(claim.createTime), base }
  })

/** Payment requests, or only those that are paid. Their totals count, as two items may stand for the same sum. */
export const factsOfPayments = (paid: boolean): Fact[] =>
  payapplies.rows
    .filter(({ approveState, payState }) =>
      paid ? payState === paymentStates.paid : isPendingOrApproved(approveState),
    )
    .map(({ id, createTime, payTime2, money, exchangeRate, user_id }) => ({
      ...none,
      id,
      user_id,
      date: paid ? payTime2.slice(0, 10) : dayOf(createTime),
      base: money * exchangeRate,
    }))

/** The sums of the facts that share a value: by customer, user, country or product. */
export function sumBy(
  facts: Fact[],
  field: 'company_id' | 'user_id' | 'country_id' | 'product_id',
): Map<number, number> {
  const sums = new Map<number, number>()
  for (const fact of facts) sums.set(fact[field], (sums.get(fact[field]) ?? 0) + fact.base)
  for (const [value, sum] of sums) sums.set(value, roundFloat(sum))
  return sums
}
export const countOf = (facts: Fact[]) => new Set(facts.map(({ id }) => id)).size
