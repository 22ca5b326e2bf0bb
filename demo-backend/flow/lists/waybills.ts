/*
 * Reads stored shipments, dispatched lines and returned lines, and turns them into the rows that a
 * query asks for and its user may see. Each list builds an access check for the user, tests the
 * records, and has `waybillRow` or `dispatchRow` work out the fields for display. Conditions on
 * such worked-out fields have to come after that step. Returned lines take most of their fields
 * from the dispatched line they came from, so they share its access check. Nothing is saved here.
 */
import type {
  DispatchLineRow,
  DispatchQuery,
  ReturnQuery,
  ReturnRow,
  WaybillQuery,
  WaybillRow,
} from '../../../src/shipping/shipping.types'
import { dateAgo, now } from '../../time'
import { seesDispatched, worksOnWaybill } from '../access'
import { progress } from '../amounts'
import { delivererOf, dispatchRow } from '../goods'
import {
  dispatchProducts,
  invoices,
  invoiceWaybills,
  returnGoods,
  returnProducts,
  sellerOn,
  waybillNotes,
  waybillProducts,
  waybills,
  type StoredWaybill,
} from '../records'
import { isLoaded, waybillRow } from '../shipments'
import { among, flagged, hasLabel, holds, ofId, sorted, within } from '../../lists'
import { customerNames, matchesFirstOrder, matchesPayer, selectedPeople, supplierNames, type Asker } from './conditions'

/** Whether a shipment has to be loaded within seven days, or has missed its day. */
const isDue = (waybill: StoredWaybill) =>
  within('', dateAgo(-7), waybill.deliveryDate) && !isLoaded(waybill) && !waybill.accountDate

/**
 * Newest first, unless the query names a column; if it asks only for due shipments, the earliest day first. List, pickers,
 * export, statistics and the home screen read it.
 */
export function listWaybills(query: WaybillQuery, { user, language }: Asker): WaybillRow[] {
  const works = worksOnWaybill(user)
  // May be empty: then sellers don't limit the list.
  const people = selectedPeople(query.type, query.typeid, user)
  const hasFirstOrder = matchesFirstOrder(query)
  // Tests what can be read from the stored shipment and its related records, so that rows are
  // built only for shipments that pass.
  const matches = (waybill: StoredWaybill) => {
    const { id, deliveryDate, sjzyDate } = waybill
    // The seller of a shipment can differ by date. A query with `accountState` counts by
    // `accountingQueryDate`, others by `sjzyDate`, and a shipment without that date counts as of
    // now. `sellerOn` and `people` must get the same date.
    const countedOn = (query.accountState ? waybill.accountingQueryDate : sjzyDate) || now()
    // These lookups are functions so that they run only if the query has a filter that needs them.
    const lines = () => waybillProducts.by('waybillid', id)
    const notes = () => waybillNotes.by('waybillInfoid', id)
    // Relies on every link pointing to an existing invoice: the invoice filter would throw on a
    // missing one.
    const bills = () => invoiceWaybills.by('waybillid', id).map(({ invoiceid }) => invoices.get(invoiceid)!)
    // For `accountState`, "not calculate" keeps shipments without an `accountDate`, and any other
    // non-empty value keeps those with one. Without an `accountDate`, the range from `astartDate`
    // to `aendDate` is tested against that empty value, even if `accountingQueryDate` is set.
    return (
      works(waybill) &&
      ofId(query.companyid, waybill.companyid) &&
      (!people || people.has(sellerOn(waybill, countedOn), countedOn)) &&
      hasFirstOrder(waybill.companyid) &&
      (!Number(query.offerid) || lines().some((line) => line.offer_id === Number(query.offerid))) &&
      matchesPayer(query.payName, waybill.companyid) &&
      (!query.productKeyword ||
        lines().some((line) => holds(query.productKeyword, line.productCname, line.productType))) &&
      (!query.accountState || (query.accountState === 'not calculate') === !waybill.accountDate) &&
      flagged(query.needDeclaration, waybill.needDeclaration === '是') &&
      (!query.comment || notes().some(({ content }) => holds(query.comment, content))) &&
      (!query.hasFile || notes().some(({ file }) => file)) &&
      among(query.costfinish, waybill.costFinish) &&
      (!query.invoiceKeyword ||
        bills().some(({ supplierid, supplierName, invoiceno, product }) =>
          holds(query.invoiceKeyword, invoiceno, product, ...supplierNames(supplierid, supplierName)),
        )) &&
      holds(query.baoguandanhao, waybill.bgdCode) &&
      ofId(query.countryid, waybill.countryid) &&
      within(query.tstartDate, query.tendDate, deliveryDate) &&
      within(query.sjzyStartDate, query.sjzyEndDate, sjzyDate) &&
      within(query.astartDate, query.aendDate, waybill.accountDate && waybill.accountingQueryDate) &&
      (!Number(query.needZhangyunin7) || isDue(waybill))
    )
  }
  // States, labels and customer names are tested on the finished row. Shipments created at the
  // same time are ordered by id, the higher one first.
  const rows = waybills.rows
    .filter(matches)
    .map((waybill) => waybillRow(waybill, language))
    .filter(
      (row) =>
        holds(
          query.keyword,
          row.waybillCode,
          row.waybillCode2,
          row.offerCodes,
          ...customerNames(row.companyid, row.companyName),
          row.userName,
          row.remark,
        ) &&
        among(query.receiveStates, row.receiveState) &&
        among(query.receiveState, row.receiveState) &&
        (!Number(query.receiveOverdue) || row.sysLabel.includes('收款异常')) &&
        hasLabel(query.sysLabel, query.excludeLabel, row.sysLabel) &&
        among(query.rebateStatus, row.rebateStatus) &&
        among(query.dispatchState, row.dispatchState) &&
        among(query.step, row.step),
    )
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
  // Totals are in different currencies: sort them by their value in the base currency.
  const worth = ({ totalPrice, exchangeRate }: WaybillRow) => totalPrice * exchangeRate
  // Comes before `orderBy`, which is ignored for due shipments. A missing value and "0" both leave
  // this filter off.
  if (Number(query.needZhangyunin7)) return sorted(rows, 'deliveryDate', 'ascending')
  // For example, a total of 100 at rate 7 counts as 700 and ranks above 500 at rate 1.
  return sorted(rows, query.orderBy, query.sortBy, query.orderBy === 'totalPrice' ? worth : undefined)
}

/** Dispatched lines, newest first. */
export function listDispatched(query: DispatchQuery, { user }: Asker): DispatchLineRow[] {
  const sees = seesDispatched(user)
  // Without `dispatchProductidList` all ids pass, but an empty list matches none.
  // `skepInvoiceFinished` keeps lines whose invoice progress is below 2.
  return dispatchProducts.rows
    .filter(
      (line) =>
        sees(line) &&
        ofId(query.waybillProductid, line.waybillProductid) &&
        (!query.dispatchProductidList || query.dispatchProductidList.map(Number).includes(line.id)),
    )
    .map(dispatchRow)
    .filter(
      (row) =>
        ofId(query.waybillid, row.waybillid) &&
        ofId(query.purchaseid, row.purchaseid) &&
        holds(query.offerCode, row.offer_number) &&
        holds(query.purchaseCode, row.purchaseCode, row.inoutCode) &&
        holds(query.batchCode, row.batch) &&
        holds(query.dispatchCode, row.dispatchCode) &&
        holds(query.waybillCode, row.waybillCode) &&
        holds(query.supplierCompanyName, ...supplierNames(delivererOf(row), row.supplierCompanyName)) &&
        among(query.invoiceState, invoiceBinding(row)) &&
        (!query.skepInvoiceFinished || invoiceBinding(row) < 2) &&
        within(query.daterange?.[0], query.daterange?.[1], row.deliveryDate),
    )
    .sort((one, other) => other.deliveryDate.localeCompare(one.deliveryDate) || other.id - one.id)
}

/** Returned lines, newest first. */
export function listReturned(query: ReturnQuery, { user }: Asker): ReturnRow[] {
  const sees = seesDispatched(user)
  // Gives one row or none per line, as access and supplier are judged by the dispatched line
  // before its fields are merged.
  return returnProducts.rows
    .flatMap((line): ReturnRow[] => {
      // The dispatched line, and the return note below, must still exist: a returned line without
      // them would break the whole list.
      const from = dispatchRow(dispatchProducts.get(line.dispatchProductid)!)
      const { code, createTime, remark: noteRemark } = returnGoods.get(line.returngoodsid)!
      // Joins the note's remark and the line's reason, without blanks or repeats: "damaged" twice
      // gives one "damaged", while two different texts give two lines.
      const remark = [...new Set([noteRemark, line.reason])].filter(Boolean).join('\n')
      const isWanted = holds(query.supplierCompanyName, ...supplierNames(delivererOf(from), from.supplierCompanyName))
      // The order of the spreads matters: where both lines have a field, such as `id`, the
      // returned line's value wins, and `createTime` is that of the return note. The date range
      // and the sorting below use these.
      return isWanted && sees(from) ? [{ ...from, ...line, code, createTime, remark }] : []
    })
    .filter(
      (row) =>
        ofId(query.dispatchProductid, row.dispatchProductid) &&
        ofId(query.waybillid, row.waybillid) &&
        holds(query.code, row.code) &&
        holds(query.dispatchCode, row.dispatchCode) &&
        holds(query.waybillCode, row.waybillCode) &&
        holds(query.offerCode, row.offer_number) &&
        within(query.daterange?.[0], query.daterange?.[1], row.createTime),
    )
    .sort((one, other) => other.createTime.localeCompare(one.createTime) || other.id - one.id)
}

/**
 * Amounts are negative on lines for goods that came back after invoicing. Without their signs, -1
 * bound of -1 is measured as 1 of 1, like an ordinary line.
 */
const invoiceBinding = ({ bindCount, dispatchProductCount }: DispatchLineRow) =>
  progress(Math.abs(bindCount), Math.abs(dispatchProductCount))
