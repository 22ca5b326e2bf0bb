/*
 * Drives the demo service through seeded series of random acts and tests the stored data after
 * each act against a table of rules. A rule returns the records that break it, so an empty list
 * means that it holds, and a failure prints the offending records. The rules read the collections
 * directly and work out stock, totals and profits a second way, to compare them with what the
 * flow's own functions or stored fields say. Most start from `added`, then follow references to
 * whatever else they need. One rule also keeps state between its runs, in `closedPrices`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import { toStandardUnits } from '../../src/foundation/util/decimals'
import { isApproved, offerStates } from '../../src/foundation/util/stateCodes'
import { act, added, begin, inspectors } from '../compare/acts'
import { companies } from '../customers/records'
import { messages } from '../messages'
import { salaries } from '../finance/wages'
import { groupsOf } from '../lists'
import type { Collection, Row } from '../records'
import { useDemoService } from '../useDemoService'
import { cents, piecesOf, roundFloat, sumOf } from './amounts'
import { approvals, deciderOn, type ApprovalKind } from './approvals'
import { deliveredOf, isBoughtLine, sentOf, waybillLineFigures } from './boughtAndSent'
import { canClaim, chargedInBase, chargesOn, receiptFigures } from './cash'
import { chargeDueCosts } from './costShares'
import { accountedFor } from './receipts'
import { inStock, usableStock } from './goods'
import { returnable } from './moves'
import * as flow from './records'
import { costsOfShipmentLine, waybillFigures } from './shipments'
import { leftToBuy } from './goodsToBuy'
import { invoicedCount, noticedCount, offerFigures, profitOf, purchaseLineFigures } from './sums'

/**
 * Eleven users do random acts. After each one, all records that they have written must keep the rules below. A failure names
 * its seed and the last acts. `SEEDS=1,2,3` tries other acts, and each of the settings for receipts.
 */
const { send } = useDemoService()

/** Records that refer to a deleted one. */
const orphans = <T extends Row>(kind: Collection<T>, parents: { [Field in keyof T]?: { get(id: unknown): unknown } }) =>
  added(kind).filter((row) =>
    Object.entries(parents).some(([field, parent]) => row[field as keyof T] && !parent.get(row[field as keyof T])),
  )
/** Messages about tasks that wait for their reader. */
const messageOf = {
  offer: messageCodes.offerWaits,
  purchase: messageCodes.purchaseWaits,
  payapply: messageCodes.paymentWaits,
  inquiry: messageCodes.inquiryWaits,
  arrival: messageCodes.inspection,
}
/**
 * Takes the kind first and returns a predicate, so that it can be handed straight to `filter`.
 */
const nobodyDecides = (kind: ApprovalKind) => (row: Row) => !deciderOn(kind, row.id)

/** Whether two sums differ by more than the rounding of their lines. */
const differ = (one: number, other: number) => Math.abs(one - other) > 0.001

/** For each order in closed books: the prices of its purchases when these were closed. */
const closedPrices = new Map<number, string>()

/** Each rule finds the records that break it. */
const rules: Record<string, () => object[]> = {
  'the stock of a batch is what came in less what went out': () =>
    added(flow.warebatches).filter(({ id }) => {
      // Moves of these two types are left out because the dispatch lines are subtracted below;
      // counting both would take the same goods twice. With 10 in, 2 out by another move and 3
      // dispatched, 5 must be left, not 2.
      const others = flow.stockMoves
        .by('warebatchid', id)
        .filter(({ type }) => !['发货出库', '退货入库'].includes(type))
      // Counts keep their sign: a line with a negative count puts goods back into the batch.
      const sent = sumOf(flow.dispatchProducts.by('warebatchid', id), (line) => line.dispatchProductCount)
      return differ(inStock(id), sumOf(others, ({ num }) => num) - sent)
    }),
  'all goods come in whole and half pieces, as they were bought and sold, whatever their units': () =>
    [
      ...added(flow.stockMoves).map(({ num }) => num),
      ...added(flow.dispatchProducts).map(({ dispatchProductCount }) => dispatchProductCount),
      ...added(flow.stockLocks).map(({ count }) => count),
      ...added(flow.purchaseProducts).map((line) =>
        toStandardUnits(purchaseLineFigures(line).shengyushuliang, line.beishu),
      ),
      ...added(flow.waybillProducts).map((line) =>
        toStandardUnits(line.count - waybillLineFigures(line).dispatchCount, line.beishu),
      ),
    ]
      .filter((count) => !Number.isInteger(2 * count))
      .map((count) => ({ count })),
  'no more stock is locked or taken than there is': () =>
    added(flow.warebatches).filter(({ id }) => usableStock(id) < 0),
  'no more goods come than were bought': () =>
    added(flow.purchaseProducts).filter((line) => purchaseLineFigures(line).shengyushuliang < 0),
  'no more goods come back than were dispatched': () =>
    added(flow.dispatchProducts).filter((line) => !line.returnOf && returnable(line) < 0),
  'invoices and notices name no more than was dispatched': () =>
    added(flow.dispatchProducts).filter(({ id, dispatchProductCount: sent }) =>
      [invoicedCount(id), noticedCount(id)].some((count) => count * sent < 0 || Math.abs(count) > Math.abs(sent)),
    ),
  'no more is claimed than was received': () =>
    added(flow.collects).filter((receipt) => {
      const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(receipt)
      // A ratio works for negative receipts too: −120 claimed of −100 gives 1.2 and breaks the
      // rule, though −120 is not greater than −100. Orders and shipments are measured separately,
      // so each side may claim the full amount.
      return Math.max(offerReceiveMoney / receipt.money, waybillReceiveMoney / receipt.money) > 1
    }),
  'money that the service claims for an order and its shipment is claimed by both, or by neither': () =>
    added(flow.claims).filter(({ isCounterpart, collectid, money }) => {
      const others = flow.claims.by('collectid', collectid).filter((other) => other.byNumber && !other.isCounterpart)
      // Applies only while both kinds can be claimed. The quotient demands the same sign and at
      // least the same size: a counterpart of 60 needs a claim of 60 or more on the same receipt,
      // one of −60 needs −60 or less.
      return isCounterpart && canClaim('o') && canClaim('w') && !others.some((other) => other.money / money >= 1)
    }),
  'a total is the sum of its lines and costs': () => [
    ...added(flow.offers).filter((offer) => {
      // Price and amount are both in the line's own unit, so no conversion is needed: 5 at 20 with
      // costs of 30 must give 130.
      const goods = sumOf(flow.offerProducts.by('offer_id', offer.id), (line) => line.price * line.amount)
      const costs = sumOf(flow.offerCosts.by('offer_id', offer.id), ({ salemoney }) => salemoney)
      return differ(offerFigures(offer).total_money, goods + costs)
    }),
    ...added(flow.waybills).filter((waybill) => {
      // Shipments carry their freight in a field of their own instead of in cost lines.
      const goods = sumOf(flow.waybillProducts.by('waybillid', waybill.id), (line) => line.price * line.count)
      return differ(waybillFigures(waybill).totalPrice, goods + waybill.freight)
    }),
  ],
  'the profits in closed books are right': () => [
    ...added(flow.waybills).filter((waybill) => {
      // Works the profit out again from the present lines, charges and receipts. It is compared
      // only if the shipment has stored figures, so open shipments pass whatever the result.
      const sold = flow.waybillProducts.by('waybillid', waybill.id).map((line) => costsOfShipmentLine(line, waybill))
      const charges = chargedInBase(chargesOn(waybill.id, '出运单'))
      const { profit } = profitOf(accountedFor(waybill), charges, sold)
      return waybill.accounted && Math.abs(profit - waybill.accounted.profit) > 0.01
    }),
    ...added(flow.offers).filter((order) => {
      const { id, accounted } = order
      // Only lines with stored figures count. `finishedCost` is per standard unit, so the amount
      // is converted with `beishu`: 0.5 for 3 units of 12 makes 18. Rebates lower the costs.
      const costs = sumOf(flow.offerProducts.by('offer_id', id), ({ accounted: sold, finishedCost, amount, beishu }) =>
        sold ? sold.purchase! + sold.duty - sold.rebate + cents(finishedCost * amount * beishu) : 0,
      )
      // Doesn't go through `profitOf`, so the stored profit is checked by separate arithmetic:
      // 1000 net of charges less costs of 700 must have been stored as 300.
      const net = accountedFor(order) - chargedInBase(chargesOn(id, '订单'))
      return accounted && Math.abs(net - costs - accounted.profit) > 0.01
    }),
  ],
  'what goods in closed books have cost doesn’t change': () =>
    added(flow.offers).filter(({ id, check_date }) => {
      // Reopened books forget their prices. These may then change, and the next closing records
      // them afresh; without this, a legitimate change after reopening would count as a breach.
      if (!check_date) {
        closedPrices.delete(id)
        return false
      }
      const lines = flow.offerProducts
        .by('offer_id', id)
        .flatMap((line) => flow.purchaseProducts.by('offerProductid', line.id))
      const bought = lines.filter(isBoughtLine)
      // Prices are compared per standard unit, so 24 for a unit of 12 equals 2 for a single one.
      // Sorting makes the text independent of the order of the lines, while the ids make a
      // purchase that is added or removed after closing show up as well.
      const prices = bought.map((line) => `${line.id}: ${roundFloat(line.price / line.beishu)}`).sort()
      // The first run that finds the books closed takes the snapshot and so passes. This is why
      // the rule has to run after each act: a later first look would accept prices that had
      // already changed.
      if (!closedPrices.has(id)) closedPrices.set(id, prices.join())
      return closedPrices.get(id) !== prices.join()
    }),
  'shipments have the prices of their orders': () =>
    added(flow.waybillProducts).filter(({ waybillid, offer_id, offerProductid, price, beishu }) => {
      const ordered = flow.offerProducts.get(offerProductid)!
      // Prices needn't agree while the order isn't approved, nor once the shipment's books are
      // closed.
      const isOpen = isApproved(flow.offers.get(offer_id)!) && !flow.waybills.get(waybillid)!.accountDate
      return isOpen && differ(price / beishu, ordered.price / ordered.beishu)
    }),
  'shipments have charged all costs and discounts that don’t wait for the next one': () =>
    added(flow.offers).filter((order) => isApproved(order) && chargeDueCosts(order.id).length),
  'goods that orders need are in stock, on their way or in the buyers’ list, also if others have left with them': () =>
    [...groupsOf(added(flow.offerProducts), ({ product_id }) => product_id).keys()].flatMap((id) => {
      // Looks at all order lines of the product together, not just the added ones, because goods
      // bought for one order can leave with another.
      const lines = flow.offerProducts.by('product_id', id)
      const bought = flow.purchaseProducts.by('product_id', id).filter((one) => one.offerProductid && isBoughtLine(one))
      const sent = lines.flatMap((line) => flow.waybillProducts.by('offerProductid', line.id))
      // What needn't be bought any more, less what has left and what is still to come, has to lie
      // in stock. If 100 are ordered with 20 left to buy, 30 have left, and 40 of 60 bought are
      // stocked, then 80 − 30 − 20 = 30 must be there.
      const missing =
        sumOf(lines, (line) => toStandardUnits(line.amount - leftToBuy(line), line.beishu)) -
        sumOf(sent, sentOf) -
        sumOf(bought, (line) => piecesOf(line) - deliveredOf(line).dispatched - deliveredOf(line).stocked)
      // Goods that were bought for no order don't replace those that others have left with, as long as they are in stock.
      const batches = flow.warebatches
        .by('productid', id)
        .map((batch) => flow.stockMoves.by('warebatchid', batch.id))
        .filter((moves) => moves.some((move) => bought.some((one) => one.id === move.purchaseproductid)))
      // Moves of this type count as zero, so goods taken out by them don't make the orders look
      // short.
      const stock = sumOf(batches.flat(), ({ num, type }) => (type === '出库' ? 0 : num))
      // The figures go into the result so that a failure shows by how much the goods fall short.
      return missing > stock + 0.001 ? { id, missing, stock } : []
    }),
  'a shipment says that all goods have left only if they have': () =>
    added(flow.waybills).filter((waybill) => {
      const lines = flow.waybillProducts.by('waybillid', waybill.id).map(waybillLineFigures)
      // Checks one direction only: complete lines in a shipment that doesn't yet say so are no
      // breach.
      return waybillFigures(waybill).dispatchState > 1 && lines.some(({ dispatchState }) => dispatchState < 2)
    }),
  'the costs on an invoice are no more than its amount': () =>
    added(flow.invoices).filter(
      ({ id, taxmoney }) => sumOf(flow.invoiceWaybills.by('invoiceid', id), ({ money }) => money) > taxmoney,
    ),
  'wages count no more of a claim than its money, whatever their commission types': () => {
    // The details are stored as JSON text. Entries whose claim no longer exists are dropped, which
    // also lets the lookup below rely on finding one.
    const counted = added(salaries).flatMap(({ type, allMoneyDetail }) =>
      (JSON.parse(String(allMoneyDetail)) as (Row & { money: number })[])
        // Undone claims are in another wage, too, which deducts them. Wages by profits are corrected in the same way.
        .filter(({ id }) => [2, 5].includes(type) && flow.claims.get(id)),
    )
    // Adds up the entries of a claim across wages, with their signs, so a deduction offsets an
    // earlier entry. For a claim of 100, 60 and 40 pass, 60 and 50 don't. Absolute values cover
    // negative claims.
    return [...groupsOf(counted, ({ id }) => id).values()].filter(
      (entries) =>
        Math.abs(sumOf(entries, ({ money }) => money)) > Math.abs(flow.claims.get(entries[0].id)!.money) + 0.01,
    )
  },
  'a shipment is for one customer, in one currency': () =>
    added(flow.waybillProducts).filter(({ waybillid, offer_id }) => {
      const [waybill, order] = [flow.waybills.get(waybillid)!, flow.offers.get(offer_id)!]
      return waybill.companyid !== order.company_id || waybill.currencyEname !== order.currencyEname
    }),
  'whatever waits for approval has an approver': () => [
    ...added(flow.offers)
      .filter(({ approve_state }) => approve_state === offerStates.waits)
      .filter(nobodyDecides('offer')),
    ...added(flow.purchases)
      .filter(({ approveState }) => [1, 4].includes(approveState))
      .filter(nobodyDecides('purchase')),
    ...added(flow.payapplies)
      .filter(({ approveState }) => [1, 4].includes(approveState))
      .filter(nobodyDecides('payapply')),
  ],
  'unread messages and open tasks match': () => {
    // Has the signature of `added` but returns the whole collection, so the two functions below
    // can run on either.
    const all: typeof added = ({ rows }) => rows
    const isInspected = ({ id, qualityRequired }: Row & { qualityRequired: number }) =>
      !qualityRequired || flow.qualityCheckProducts.by('deliverynoticeproductid', id).length > 0
    // Each task becomes a text of message code, record and reader, since arrays would be compared
    // by identity. A line without an inspector waits for all inspectors and gives one text for
    // each.
    const waiting = (rows: typeof added) =>
      [
        ...rows(approvals)
          .filter(({ state }) => state === 'waits')
          .map(({ kind, targetid, approveUserid }) => [messageOf[kind], targetid, approveUserid]),
        ...rows(flow.inquiryProducts)
          .filter(({ anTime }) => !anTime)
          .map(({ inquiryid }) => [messageOf.inquiry, inquiryid, flow.inquiries.get(inquiryid)!.anUserid]),
        ...rows(flow.deliveryNoticeProducts)
          .filter((line) => !isInspected(line))
          .flatMap(({ deliverynoticeid, inspectorid }) =>
            (inspectorid ? [inspectorid] : inspectors).map((id) => [messageOf.arrival, deliverynoticeid, id]),
          ),
      ].map(String)
    // Must build its texts in the same order of fields as `waiting`, or nothing would match.
    const messagesIn = (rows: typeof added) =>
      rows(messages)
        .filter(({ isSeen, sourceType }) => !isSeen && Object.values(messageOf).includes(sourceType))
        .map(({ sourceType, sourceid, userId }) => String([sourceType, sourceid, userId]))
    const missing = (texts: string[], others: string[]) => texts.filter((text) => !others.includes(text))
    // New entries are compared with all entries of the other side, because a new message can
    // belong to an older task and the reverse. Empty lists are dropped: two of them would not
    // equal the expected `[]`.
    return [missing(messagesIn(added), waiting(all)), missing(waiting(added), messagesIn(all))].filter(
      ({ length }) => length,
    )
  },
  'no record refers to a deleted one': () => [
    ...added(flow.waybills).filter(({ currencyEname }) => !currencyEname),
    ...orphans(flow.offers, { company_id: companies }),
    ...orphans(flow.waybills, { companyid: companies }),
    ...orphans(flow.purchases, { supplierid: flow.suppliers }),
    ...orphans(flow.payapplies, { supplierid: flow.suppliers }),
    ...orphans(flow.offerProducts, { offer_id: flow.offers }),
    ...orphans(flow.purchaseCosts, { purchaseid: flow.purchases }),
    ...added(flow.purchaseProducts).filter(
      (line) => isBoughtLine(line) && !flow.offerProducts.get(line.offerProductid),
    ),
    ...orphans(flow.waybillFees, { waybillid: flow.waybills, offer_id: flow.offers }),
    ...orphans(flow.waybillProducts, { waybillid: flow.waybills, offerProductid: flow.offerProducts }),
    ...orphans(flow.dispatchProducts, { waybillProductid: flow.waybillProducts, dispatchid: flow.dispatches }),
    ...orphans(flow.dispatchProducts, { purchaseproductid: flow.purchaseProducts }),
    ...orphans(flow.stockLocks, { waybillProductid: flow.waybillProducts }),
    ...orphans(flow.claims, { collectid: flow.collects, waybillid: flow.waybills }),
    ...added(flow.claims).filter((claim) => claim.offer_id && !flow.orderOf(claim)),
    ...orphans(flow.invoiceProducts, { dispatchProductid: flow.dispatchProducts }),
    ...orphans(flow.payapplyTargets, { payapplyid: flow.payapplies }),
  ],
}

// Also runs after a failed case, so the next one calls `begin` with the real clock again.
afterEach(() => void vi.useRealTimers())

/**
 * Seeds stay texts. Three of them make nine cases, as each is run with three groups of people.
 */
const seeds = (process.env.SEEDS ?? '1').split(',')

test.each(
  seeds.flatMap(
    (seed) =>
      [
        [seed, 'everybody', 500],
        [seed, 'goods', 300],
        [seed, 'discounts', 200],
      ] as const,
  ),
)('all rules hold after random acts: seed %s, %s', async (seed, people, count) => {
  // Only `Date` is replaced below; timers stay real, so awaited acts can still finish.
  begin(seed, send)
  // After the dates of the receipts and wages: they may not lie ahead.
  vi.useFakeTimers({ now: new Date('2030-02-20T09:00'), toFake: ['Date'] })
  const done: string[] = []
  while (done.length < count) {
    // Acts run strictly one after another, so the rules see the data only once an act has
    // finished.
    done.push(await act(people))
    // Running the whole table after each act ties a breach to the act that caused it, the last one
    // named in the message.
    for (const [rule, brokenRecords] of Object.entries(rules))
      expect(brokenRecords(), `${rule},  after ${done.length} acts: … ${done.slice(-5).join(', ')}`).toEqual([])
  }
})
