/*
 * Works out what an order earned and lets finance replace the planned costs of its lines with
 * entered ones. Costs of a line are computed from the plan, overlaid with its `accounted` figures,
 * and go with receipts and other charges into `profitOf`. Entering the accounting saves the lines
 * first and then the resulting profit on the order; from then on the query shows that saved profit
 * until the accounting is cleared. Figures that reveal profits are nulled or redacted for callers
 * without the right to see them.
 */
import { isApproved, isOrder } from '../../src/foundation/util/stateCodes'
import type { AccountedLine, OrderAccounts } from '../../src/sales/detail/accounting/accounting.api'
import { roundPrice, toStandardUnits } from '../../src/foundation/util/decimals'
import { actions, data, done, refuse, type Call } from '../actions'
import { chargeRows, claimRows, editableOffer, visibleOffer } from '../flow/access'
import { cents, roundFloat, sumOf } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { chargedInBase, chargesOn } from '../flow/cash'
import { accountedFor, claimsFor } from '../flow/receipts'
import { parseForm } from '../flow/forms'
import { redactCosts, redactFigures } from '../flow/goods'
import { markCostsComplete } from '../flow/moves'
import {
  offerCosts,
  offerProducts,
  offers,
  waybillProducts,
  type StoredOffer,
  type StoredOfferLine,
} from '../flow/records'
import { deliverySources } from '../flow/sources'
import { costsOfLine, offerRow, profitOf, type LineCosts } from '../flow/sums'
import { accountingConfigs } from '../flow/terms'
import { may } from '../people'
import { now, today } from '../time'

/** The costs of an order line: those that finance has entered, else those of its purchases, taxes and duties. */
function costsOfOrderLine(line: StoredOfferLine, { market, exchange_rate }: StoredOffer): LineCosts {
  // The second argument is true for orders of every market but '内销'.
  const expected = costsOfLine(line, market !== '内销', exchange_rate)
  // The spread replaces only the keys that `accounted` holds: `unitPrice`, `purchase`, `rebate`
  // and `duty`. The planned `price` stays, and a line without `accounted` keeps its whole plan.
  return { ...expected, ...line.accounted }
}

function accountedLine(line: StoredOfferLine, offer: StoredOffer, { user }: Call): AccountedLine {
  const { id, productCname, materialCode, productType, specification, amount, beishu, unitCname, unitEname } = line
  const costs = costsOfOrderLine(line, offer)
  // In the base currency: a price of 10, an amount of 200 and a rate of 7 make 14000. The margin
  // below sets only this line's costs against it, with 0 for other charges, as those belong to the
  // whole order.
  const earned = line.price * amount * offer.exchange_rate
  const seesProfits = may(user, 'seeProfits')
  return {
    id,
    productCname,
    materialCode,
    productType,
    specification,
    amount,
    beishu,
    unitCname,
    unitEname,
    price: line.price,
    actual_price: roundPrice(line.price * offer.exchange_rate),
    actual_purchase: seesProfits ? (line.accounted?.unitPrice ?? roundFloat(costs.price * beishu)) : null,
    finishedCost: seesProfits ? line.finishedCost : null,
    rebateMoney: seesProfits ? costs.rebate : null,
    actual_export_tax_rate: costs.duty,
    basicProfit: seesProfits ? line.basicProfit : null,
    actual_profit: seesProfits ? profitOf(earned, 0, [costs]).margin : null,
    fahuomiaoshu: redactCosts(user, deliverySources(waybillProducts.by('offerProductid', id))),
  }
}

/** An order's profit: its receipts less the costs of its lines and its other charges. */
export const resultOf = (
  offer: StoredOffer,
  lines: readonly StoredOfferLine[] = offerProducts.by('offer_id', offer.id),
) =>
  profitOf(
    accountedFor(offer),
    chargedInBase(chargesOn(offer.id, '订单')),
    lines.map((line) => costsOfOrderLine(line, offer)),
  )

/** By how many percent a cost is above its estimate, if that is more than the company allows. */
function above(actual: number, estimated: number, allowed: number) {
  // A cost of 1100 against an estimate of 1000 gives 10. With 5 allowed, 10 is returned; with 10
  // allowed, null, as the limit itself is still within bounds. An estimate of 0 makes the division
  // yield Infinity or NaN, which the test for `estimated > 0` then discards.
  const percent = cents(100 * (actual / estimated - 1))
  return estimated > 0 && percent > allowed ? percent : null
}

/**
 * Compares only lines with an estimated purchase price. Costs confirmed by the merchandiser replace the planned ones.
 */
function costsAbove(offer: StoredOffer, lines: readonly StoredOfferLine[]) {
  // The first row holds the settings for all orders, so the table must not be empty.
  const { purchase_allow, freight_allow } = accountingConfigs.rows[0]
  // A price of 0 counts as no estimate, like null, so `purchase!` below is a number. Both sums
  // must run over this same list, or the percentage would compare different goods.
  const estimated = lines.filter(({ purchase }) => purchase)
  // For freight, `mermoney` wins over `salemoney` even when it is 0. Negative costs count as 0 and
  // so don't lower the estimate: costs of 100 and -30 at a rate of 7 give 700, not 490.
  return {
    purchaseAbove: above(
      sumOf(estimated, (line) => costsOfOrderLine(line, offer).purchase),
      sumOf(estimated, ({ purchase, amount, beishu }) => purchase! * toStandardUnits(amount, beishu)),
      purchase_allow,
    ),
    freightAbove: above(
      chargedInBase(chargesOn(offer.id, '订单')),
      sumOf(offerCosts.by('offer_id', offer.id), (cost) => Math.max(0, cost.mermoney ?? cost.salemoney)) *
        offer.exchange_rate,
      freight_allow,
    ),
  }
}

function accountsOf(offer: StoredOffer, call: Call): OrderAccounts {
  const charges = chargesOn(offer.id, '订单')
  const lines = offerProducts.by('offer_id', offer.id)
  const receiveMoneyRmb = cents(accountedFor(offer))
  // Once the order is accounted, its saved profit is shown, so later receipts or charges don't
  // change it. The received money and the net receipts beside it are computed afresh at each call.
  const { profit, margin } = offer.accounted ?? resultOf(offer, lines)
  const { purchaseAbove, freightAbove } = costsAbove(offer, lines)
  const order = {
    ...offerRow(offer, call.language),
    commission_RMB: cents((offer.commission ?? 0) * offer.exchange_rate),
    receiveMoneyRmb,
    receiveNet: cents(receiveMoneyRmb - chargedInBase(charges)),
    total_profit_order: profit,
    profit_margin_order: margin,
    purchaseAbove: may(call.user, 'seeProfits') ? purchaseAbove : null,
    freightAbove,
  }
  return {
    offer: redactFigures(call.user, order),
    productlist: lines.map((line) => accountedLine(line, offer, call)),
    payapplylist: chargeRows(call, charges),
    receivelist: claimRows(call, claimsFor(offer)),
  }
}

/** The order, if the caller may enter or clear its accounting. */
function accountableOrder(call: Call) {
  call.need('account')
  // Without this right, `accountedLine` returns null for the purchase price and the rebate, which
  // are among the figures that 'offer/account' reads back.
  call.need('seeProfits')
  return editableOffer(call, call.id)
}

actions({
  'offer/getCheckInfo': (call) => data(accountsOf(visibleOffer(call, call.args.offer_id), call)),
  'offer/setCostFinish'(call) {
    call.need('followOrders')
    // Only '1' marks the costs as complete; any other value, or none, takes the mark away.
    markCostsComplete('订单', editableOffer(call, call.id).id, String(call.args.type) === '1')
    return done()
  },
  'offer/updateAccountingQueryDate'(call) {
    call.need('account')
    // A missing date is stored as an empty string, which 'offer/account' later replaces with the
    // current day.
    offers.save({
      id: editableOffer(call, call.id).id,
      accountingQueryDate: String(call.args.accountingQueryDate ?? ''),
    })
    return done()
  },

  'offer/account'(call) {
    const offer = accountableOrder(call)
    // This check and the next one come before the first save, so a refusal leaves lines and order
    // as they were.
    checkBooksOpen({ offer_id: offer.id })
    if (!isOrder(offer) || !isApproved(offer)) refuse('审核通过的订单才能核算')
    const sentLines = call.args.productlist as AccountedLine[]
    // The copy fixes the lines and their order before the saves start. Sent lines without an id
    // are matched by their place in it.
    const storedLines = offerProducts.by('offer_id', offer.id).slice()
    const lines = storedLines.map((line, place) => {
      // Lines may come without their ids, in the order in which they were listed.
      const sent = sentLines.find(({ id }, at) => (id ? Number(id) === line.id : at === place))
      // A stored line that wasn't sent is not skipped: it is saved too, from an empty form.
      const entered = parseForm({ actual_purchase: 0, rebateMoney: 0, actual_export_tax_rate: 0 }, sent ?? {})
      const unitPrice = entered.actual_purchase
      // The entered price is for the unit of the line, not the standard unit, so `beishu` isn't
      // applied here: 12.5 for each of 40 units makes 500. `accountedLine` offers the planned
      // price in the same unit by multiplying it by `beishu`.
      const purchase = cents(unitPrice * line.amount)
      const accounted = { unitPrice, purchase, rebate: entered.rebateMoney, duty: entered.actual_export_tax_rate }
      return offerProducts.save({ id: line.id, accounted })
    })
    // Takes the rows returned by the saves above, so that the profit rests on the costs just
    // entered.
    const { profit, margin } = resultOf(offer, lines)
    // An accounting date set earlier is kept, and only an empty one becomes today. A margin of
    // null is stored as 0.
    offers.save({
      id: offer.id,
      check_date: now(),
      accountingQueryDate: offer.accountingQueryDate || today(),
      accounted: { profit, margin: margin ?? 0 },
    })
    return done()
  },
  'offer/clearCheckInfo'(call) {
    const { id } = accountableOrder(call)
    // Without `accounted`, `costsOfOrderLine` falls back to the planned costs. The order's own
    // `accounted` has to go as well, or `accountsOf` would go on showing the saved profit.
    for (const line of offerProducts.by('offer_id', id).slice())
      offerProducts.save({ id: line.id, accounted: undefined })
    // Keep `accountingQueryDate`: accounted again, the order counts in the same month as before.
    offers.save({ id, check_date: '', accounted: undefined })
    return done()
  },
})
