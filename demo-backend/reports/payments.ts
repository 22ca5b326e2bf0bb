/*
 * Answers two requests about money: payment requests of a year by month, and a forecast for three
 * months. Both take rows from the lists of facts, keep those that fit and sum them by month with
 * `totalAmount`. The forecast puts what was really paid and received beside dues worked out from
 * the documents; both sorts of rows share `date` and `base`, so one loop adds them up. What a
 * payment request was made for is decided by its targets.
 */
import dayjs from 'dayjs'
import type { PaymentTargetType } from '../../src/finance/finance.types'
import { monthNames } from '../../src/foundation/util/monthNames'
import { offerTypes, paymentStates, progressStates } from '../../src/foundation/util/stateCodes'
import { actions, data } from '../actions'
import { isPurchaseInForce } from '../flow/approvals'
import { isInForce } from '../flow/books'
import { canClaim } from '../flow/cash'
import { owedFor } from '../flow/receipts'
import { factsOfPayments, factsOfReceipts, type Fact } from '../flow/facts'
import { peopleInReports } from '../flow/lists/conditions'
import { offers, payapplies, payapplyTargets, purchases, waybills } from '../flow/records'
import { waybillFigures } from '../flow/shipments'
import { offerDueDate, offerFigures, paidForGoods, purchaseFigures } from '../flow/sums'
import { among } from '../lists'
import { idList } from '../records'
import { inYear, monthsOf, totalAmount } from './months'

/**
 * True as soon as one target of the request has one of the types; a request without targets has
 * none of them.
 */
const charges = (id: number, ...types: PaymentTargetType[]) =>
  payapplyTargets.by('payapplyid', id).some(({ targetType }) => types.includes(targetType))

/**
 * Whether a payment request is for an order, a shipment, a purchase or nothing of these. Freight names an order and a
 * shipment, and counts for both.
 */
const kinds: Record<string, (id: number) => boolean> = {
  订单: (id) => charges(id, '订单'),
  出运: (id) => charges(id, '出运单'),
  采购: (id) => charges(id, '采购单', '采购其他费用'),
  其他: (id) => !payapplyTargets.by('payapplyid', id).length,
}

// ---- What is due, in the base currency
type Due = Pick<Fact, 'date' | 'base'>
/**
 * An overpaid document counts as 0, so it can't lower what others owe: at rate 7 a rest of -50
 * gives 0, a rest of 100 gives 700.
 */
const due = (date: string, rest: number, rate: number): Due => ({ date, base: Math.max(0, rest) * rate })

const dueForShipments = () =>
  waybills.rows.map((waybill) => {
    const row = { ...waybill, ...waybillFigures(waybill) }
    return due(row.needReceiveDate, owedFor(row), row.exchangeRate)
  })
const dueForOrders = () =>
  offers.by('type', offerTypes.order).flatMap((order) => {
    if (!isInForce(order)) return []
    return due(offerDueDate(order), owedFor({ ...order, ...offerFigures(order) }), order.exchange_rate)
  })
const dueGoods = () =>
  purchases.filter(isPurchaseInForce).flatMap((purchase) => {
    const { payDate, totalPrice, payState } = purchaseFigures(purchase)
    // A purchase marked as fully paid drops out, whatever difference is left between its total and
    // the payments.
    return payState === progressStates.all
      ? []
      : [due(payDate, totalPrice - paidForGoods(purchase), purchase.exchangeRate)]
  })

actions({
  /** Payment requests by the month in which they were made, even if they were paid later. */
  'report/getPayapplyData'({ args, user }) {
    const visible = new Set(peopleInReports(user).map(({ id }) => id))
    // Ids outside the caller's reports are dropped silently, so asking for them gives zeros.
    const people = idList(args.userids).filter((id) => visible.has(id))
    // A `source` that `kinds` doesn't know matches no request.
    const requests = factsOfPayments(false).filter(
      ({ id, user_id }) =>
        people.includes(user_id) && kinds[args.source]?.(id) && among(args.payState, payapplies.get(id)!.payState),
    )
    return data(
      monthsOf(inYear(requests, args.year)).map((month, index) => ({
        month: monthNames[index],
        money: totalAmount(month),
      })),
    )
  },

  /** Last, this and next month. */
  'payapply/getPayandReceiveForecast'({ need }) {
    need('account')
    const buysGoods = ({ id }: Fact) => charges(id, '采购单')
    const paid = factsOfPayments(true)
    // Open requests for goods are left out: `dueGoods` already has the debt of those purchases,
    // which would otherwise count twice.
    const unpaid = factsOfPayments(false).filter(
      ({ id }) => payapplies.get(id)!.payState === paymentStates.open && !charges(id, '采购单'),
    )
    const sources: Record<string, Due[]> = {
      ...(canClaim('w')
        ? { yishou: factsOfReceipts('waybillid'), qianshou: dueForShipments() }
        : { yishou: factsOfReceipts('offer_id'), qianshou: dueForOrders() }),
      yifu: paid.filter(buysGoods),
      qianfu: dueGoods(),
      yifufeiyong: paid.filter((payment) => !buysGoods(payment)),
      yingfufeiyong: unpaid.map(({ id, base }) => ({ base, date: payapplies.get(id)!.payTime })),
    }
    return data(
      [-1, 0, 1].map((later) => {
        // In January, -1 gives December of the year before. Dues older than last month fall into
        // none of the three.
        const month = dayjs().startOf('month').add(later, 'month').format('YYYY-MM')
        const sums = Object.entries(sources).map(([name, rows]) => [
          name,
          totalAmount(rows.filter(({ date }) => date.startsWith(month))),
        ])
        return Object.fromEntries(sums)
      }),
    )
  },
})
