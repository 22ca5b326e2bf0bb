/*
 * Builds the lists of receipts, claims, payment requests and invoices, and works out which
 * expected receipts of an order count as paid. Each list takes the stored rows, drops those that
 * fail the query, merges in figures from the cash and goods helpers, and sorts the result.
 * Receipts, claims and payments are also narrowed to what the user may see. expectedReceiptsOf
 * differs: it spends one running balance over the planned receipts in date order, so its steps
 * can't be reordered. The code reads the shared tables and writes nothing back to them.
 */
import type { ClaimRow, Invoice, InvoiceRow, PaymentRequestRow, ReceiptRow } from '../../../src/finance/finance.types'
import type { InvoiceQuery } from '../../../src/finance/invoices/invoices.api'
import type { PaymentQuery } from '../../../src/finance/payments/payments.api'
import type { ClaimQuery, ReceiptQuery } from '../../../src/finance/receipts/receipts.api'
import { covered } from '../../../src/foundation/util/decimals'
import { approvalStates, paymentStates, progressStates } from '../../../src/foundation/util/stateCodes'
import type { OfferRow } from '../../../src/sales/sales.types'
import { may, staffOf } from '../../people'
import { keepsBooks, listsPayment, seesReceipt } from '../access'
import { roundFloat, sumOf } from '../amounts'
import { claimRow, paidMoney, paymentRow, receiptFigures, receiptState, targetCode, waitsForClaim } from '../cash'
import { receiptsOf, owedFor } from '../receipts'
import { invoiceFigures } from '../goods'
import { claims, collects, invoices, payapplies, payapplyTargets, preReceives } from '../records'
import { among, inRange, holds, ofId, sorted, within } from '../../lists'
import { supplierNames, type Asker } from './conditions'

/** Newest first. Users who don't keep the books see only receipts that wait to be claimed. */
export function listReceipts(query: Partial<ReceiptQuery>, { user }: Asker): ReceiptRow[] {
  // The role "sale" gives even a bookkeeper the claimable view, provided he may sell. A user who
  // neither keeps the books nor may sell gets an empty list.
  const isListed =
    query.role !== 'sale' && keepsBooks(user) ? () => true : may(user, 'sell') ? waitsForClaim : () => false
  // Visibility is tested last, on the row with its figures merged in. A query with a numeric id
  // other than zero asks seesReceipt instead of the list's own rule, so opening one receipt and
  // listing many can give different answers.
  return collects.rows
    .filter((receipt) => {
      // A function, so that claims are looked up only when the query has an order or shipment
      // code. The two codes are tested separately and may be met by different claims of the same
      // receipt.
      const documents = () => claims.by('collectid', receipt.id).map(claimRow)
      return (
        ofId(query.id, receipt.id) &&
        holds(
          query.keyword,
          receipt.collectCode,
          receipt.collectCode2,
          receipt.currencyEname,
          receipt.payName,
          receipt.remark,
        ) &&
        (!query.offerCode || documents().some((claim) => holds(query.offerCode, claim.offer_number))) &&
        (!query.waybillCode || documents().some((claim) => holds(query.waybillCode, claim.waybillCode))) &&
        inRange(query.minMoney, query.maxMoney, receipt.money) &&
        within(query.daterange?.[0], query.daterange?.[1], receipt.registrationDate)
      )
    })
    .map((receipt) => ({ ...receipt, ...receiptFigures(receipt) }))
    .filter((row) => (Number(query.id) ? seesReceipt(user, row) : isListed(row)))
    .sort((one, other) => other.registrationDate.localeCompare(one.registrationDate) || other.id - one.id)
}

/**
 * Gives one id per claim, so a receipt that was claimed twice for the order appears twice.
 */
export const receiptIdsOf = (offer_id: number) => claims.by('offer_id', offer_id).map(({ collectid }) => collectid)

/**
 * The expected receipts of an order, the next first. The money that has come pays for one after the other. Money that
 * had come before an expected receipt was planned pays for the unplanned part of the total first.
 */
export function expectedReceiptsOf(order: OfferRow) {
  const { id, total_money, currencyEname, exchange_rate: rate } = order
  const ownClaims = claims.by('offer_id', id)
  const planned = preReceives.by('offer_id', id)
  // Once nothing is owed, every expected receipt counts as paid, whatever the running balance
  // below says.
  const isSettled = owedFor(order) <= 0
  // The part of the total that no expected receipt covers: a total of 1000 with 300 planned leaves
  // 700. Plans that exceed the total leave 0, not a negative amount.
  let unplanned = Math.max(0, total_money - sumOf(planned, ({ receiving_money }) => receiving_money))
  let unusedMoney = receiptsOf(order).paid
  // If only the balance was planned, a claim that pays for the rest is the deposit: it pays for no expected receipt.
  const earlierClaims = ownClaims.filter(({ collectid }) => planned.every(({ known }) => known.includes(collectid)))
  // What is left of the unplanned part after the claims that every planned receipt already knew.
  const open = roundFloat(unplanned - paidMoney(earlierClaims, [currencyEname, rate]))
  // Example: of a total of 1000 only a balance of 300 is planned, so 700 is open. A claim of 700
  // is larger than the planned 300 and no larger than what is open, so it is taken as the deposit
  // if receiptState finds the open part fully paid. Only the first such claim counts.
  const deposit = ownClaims.find((claim) => {
    const paid = paidMoney([claim], [currencyEname, rate])
    const isLarger = planned.every(({ receiving_money }) => receiving_money < paid)
    return isLarger && paid <= open && receiptState(paid, open, rate) === progressStates.all
  })
  // The callback changes unplanned and unusedMoney as it goes, so sorting has to come before it:
  // each expected receipt sees only what the earlier ones have left. toSorted works on a copy and
  // leaves the looked-up rows in their order.
  return planned
    .toSorted((one, other) => one.oper_date.localeCompare(other.oper_date))
    .map(({ known, ...expected }) => {
      // Claims that came after this receipt was planned. They are held back from the unplanned
      // part, so that they pay for expected receipts. The deposit is left out here, which keeps
      // its money available for the unplanned part.
      const laterClaims = ownClaims.filter((claim) => claim !== deposit && !known.includes(claim.collectid))
      const forUnplanned = covered(unplanned, unusedMoney - paidMoney(laterClaims, [currencyEname, rate]))
      unplanned -= forUnplanned
      unusedMoney = roundFloat(unusedMoney - forUnplanned)
      const isPaid = isSettled || receiptState(unusedMoney, expected.receiving_money, rate) === progressStates.all
      // The full planned amount is taken off even if less is there. With 500 unused and two
      // receipts of 300, the first is tested against 500 and the second against 200, after which
      // the balance is -100.
      unusedMoney -= expected.receiving_money
      return { ...expected, isPaid }
    })
}

/** Claims for orders or for shipments, newest first. */
export function listClaims(idField: 'offer_id' | 'waybillid', query: Partial<ClaimQuery>, { user }: Asker): ClaimRow[] {
  const staff = staffOf(user)
  const receipt = collects.get(query.collectid)
  // Whoever may see the receipt in the query sees all claims on it, also those of other people.
  // Without a known receipt only bookkeepers see everything, and others see the claims of their
  // staff.
  const seesAll = receipt ? seesReceipt(user, receipt) : keepsBooks(user)
  return claims.rows
    .filter(
      (claim) =>
        claim[idField] > 0 &&
        ofId(query.collectid, claim.collectid) &&
        (seesAll || staff.has(claim.user_id)) &&
        within(query.daterange?.[0], query.daterange?.[1], claim.createTime),
    )
    .map(claimRow)
    .filter((row) =>
      holds(query.keyword, row.collectCode, row.offer_number, row.waybillCode, row.payName, row.currencyEname),
    )
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
}

/** Newest first, unless the query names a column. */
export function listPayments(query: Partial<PaymentQuery>, { user }: Asker): PaymentRequestRow[] {
  const isListed = listsPayment(user)
  // Only approved requests can be paid, unless the query asks for another state.
  const isPayable = Number(query.payState) === paymentStates.open && !query.state
  const rows = payapplies.rows
    .filter((request) => {
      // An empty code lets every request pass. Otherwise one target of a permitted type must have
      // the code, and the code from targetCode goes before the one stored with the target.
      const paysFor = (code: unknown, ...types: string[]) =>
        !code ||
        payapplyTargets
          .by('payapplyid', request.id)
          .some((target) => types.includes(target.targetType) && holds(code, targetCode(target) ?? target.targetCode))
      return (
        isListed(request) &&
        holds(query.keyword, request.payCode, ...supplierNames(request.supplierid, request.supplierCompanyName)) &&
        among(query.type, request.payType) &&
        among(query.state, request.approveState) &&
        among(query.payState, request.payState) &&
        (!isPayable || request.approveState === approvalStates.passed) &&
        paysFor(query.offerCode, '订单') &&
        paysFor(query.waybillCode, '出运单') &&
        paysFor(query.purchaseCode, '采购单', '采购其他费用') &&
        ofId(query.uidlist, request.user_id) &&
        within(query.daterange?.[0], query.daterange?.[1], request.createTime)
      )
    })
    .map(paymentRow)
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
  return sorted(rows, query.sortby, query.orderby)
}

/** Newest first, unless the query names a column. Invoices without a date are the newest. */
export function listInvoices(query: Partial<InvoiceQuery>): InvoiceRow[] {
  // Dates are compared as text, and "9" sorts after a year such as "2024", so the descending sort
  // puts undated invoices first.
  const dated = ({ invoiceDate }: Invoice) => invoiceDate || '9'
  const rows = invoices.rows
    .map((invoice) => ({ ...invoice, ...invoiceFigures(invoice) }))
    .filter(
      (row) =>
        ofId(query.supplierid, row.supplierid) &&
        holds(query.keyword, row.invoiceno, row.userName, ...supplierNames(row.supplierid, row.supplierName)) &&
        among(query.moneyStatus, row.moneyStatus) &&
        among(query.type, row.type),
    )
    .sort((one, other) => dated(other).localeCompare(dated(one)) || other.id - one.id)
  // Here orderby holds the column and sortby the direction, the reverse of listPayments. The
  // column "id" is treated as if none was named.
  return sorted(rows, query.orderby === 'id' ? '' : query.orderby, query.sortby)
}
