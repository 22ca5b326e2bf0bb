/*
 * Lists purchase orders, their lines, suppliers, their quotations and the order lines that still
 * have to be bought. Stored records are filtered first, then joined with related records and
 * computed figures, and conditions on those figures follow. Purchase orders and their lines share
 * matchesCommon, so that the same query fields mean the same in both lists. The row builders
 * expect the records they refer to to exist. Visibility by user applies to purchases and their
 * lines, not to suppliers or to goods that wait for buyers.
 */
import { approvalStates, progressStates } from '../../../src/foundation/util/stateCodes'
import type { WaitingQuery } from '../../../src/purchasing/editor/editor.api'
import type {
  CommonQuery,
  PurchaseLineQuery,
  PurchaseLineRow,
  PurchaseQuery,
  PurchaseRow,
  Supplier,
  SupplierQuery,
  SupplierQuotation,
  SupplierQuotationRow,
  SupplierRow,
  WaitingLine,
} from '../../../src/purchasing/purchasing.types'
import { may, userName } from '../../people'
import {
  offers,
  offerProducts,
  products,
  purchaseNotes,
  purchaseProducts,
  purchases,
  supplierContacts,
  supplierProducts,
  suppliers,
  waybillProducts,
  waybills,
  type Stored,
  type StoredOfferLine,
  type StoredPurchase,
  type StoredPurchaseLine,
} from '../records'
import { seesPurchase, seesPurchases, waitsForBuyers } from '../access'
import { roundFloat } from '../amounts'
import { receiptsOf } from '../receipts'
import { productStock, redactCosts, unitsOf } from '../goods'
import { waybillLineFigures } from '../boughtAndSent'
import { leftToBuy } from '../goodsToBuy'
import { offerFigures, offerLineFigures, purchaseFigures, purchaseLineFigures } from '../sums'
import { among, dayOf, flagged, holds, ofId, sorted, within } from '../../lists'
import { customerNames, supplierNames, type Asker } from './conditions'

/**
 * The order for which a line was bought, or undefined if the line belongs to no order line.
 * Callers therefore read its fields with "?.".
 */
const orderOf = (line: StoredPurchaseLine) => offers.get(offerProducts.get(line.offerProductid)?.offer_id)

/**
 * Conditions on lines are each met by any line, so in listPurchases one line can have the order
 * code and another the tax. listPurchaseLines passes a single line, which must then meet them all.
 * A purchase without lines fails as soon as one of these conditions is set.
 */
const matchesCommon = (query: CommonQuery, purchase: StoredPurchase, lines: readonly StoredPurchaseLine[]) =>
  ofId(query.supplierid, purchase.supplierid) &&
  (!query.offerCode || lines.some((line) => holds(query.offerCode, orderOf(line)?.offer_number))) &&
  (!query.purpose || lines.some((line) => !!line.offerProductid === (query.purpose === 'gonghuo'))) &&
  (!query.hastax || lines.some((line) => flagged(query.hastax, line.vatrate > 0))) &&
  within(query.startDate, query.endDate, purchase.createTime)

const matchesProduct = (keyword: unknown, line: StoredPurchaseLine) =>
  holds(keyword, line.productCname, line.productType, line.specification, line.materialCode, line.remark)

/** Newest first, unless the query names a column. */
export function listPurchases(query: PurchaseQuery, { user, language }: Asker): PurchaseRow[] {
  const sees = seesPurchase(user)
  // The second filter runs on merged rows, as it tests the computed figures. payStates and
  // payState both apply to the same field, so a row must satisfy both. A purchase with a total of
  // zero is tested as invoice state 3, but the row returned keeps the state it has.
  const rows = purchases.rows
    .filter((purchase) => {
      const lines = purchaseProducts.by('purchaseid', purchase.id)
      // The productKeyword is checked for emptiness first, because some() is false for a purchase
      // without lines and would hide it even when nothing is searched for.
      return (
        sees(purchase) &&
        ofId(query.ids, purchase.id) &&
        matchesCommon(query, purchase, lines) &&
        holds(
          query.keyword,
          purchase.purchaseCode,
          userName(purchase.user_id),
          ...supplierNames(purchase.supplierid, purchase.supplierCompanyName),
        ) &&
        (!query.productKeyword || lines.some((line) => matchesProduct(query.productKeyword, line))) &&
        among(query.approveState, purchase.approveState) &&
        flagged(query.inspection, !!purchase.actQualitytestDate) &&
        (!query.hasFile || purchaseNotes.by('purchaseid', purchase.id).some(({ file }) => file))
      )
    })
    .map((purchase) => ({ ...purchase, ...purchaseFigures(purchase, language) }))
    .filter(
      (row) =>
        among(query.payStates, row.payState) &&
        among(query.payState, row.payState) &&
        among(query.fahuoState, row.fahuoState) &&
        among(query.invoiceState, row.totalPrice ? row.invoiceState : 3),
    )
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
  // The rows come in newest first, with the higher id first among equal times, so this order holds
  // when the query names no column.
  return sorted(rows, query.orderBy, query.sortBy)
}

/**
 * Merges a line with its computed figures and with fields of its purchase. The purchase's fields
 * come last and win over the same names in the line: createTime, by which listPurchaseLines sorts,
 * is therefore the time of the purchase. The purchase must exist, or this throws.
 */
export function purchaseLineRow(line: StoredPurchaseLine): PurchaseLineRow {
  const purchase = purchases.get(line.purchaseid)!
  const { purchaseCode, supplierid, supplierCompanyName, currency, exchangeRate, approveState } = purchase
  const { actQualitytestDate, createTime, user_id } = purchase
  return {
    ...line,
    ...purchaseLineFigures(line),
    purchaseCode,
    supplierid,
    supplierCompanyName,
    currency,
    exchangeRate,
    approveState,
    actQualitytestDate,
    createTime,
    createUsername: userName(user_id),
  }
}

/** Lines of bought goods, without their prices if the caller may not see them. */
export const redactLines = <Line extends object>({ user }: Asker, lines: Line[]) =>
  seesPurchases(user) ? lines : redactCosts(user, lines)

/** Users who dispatch goods or take them into stock see the lines of all buyers. */
export function listPurchaseLines(query: PurchaseLineQuery, { user }: Asker): PurchaseLineRow[] {
  // Everybody else gets only the lines of purchases that he made himself.
  const seesAll = seesPurchases(user) || may(user, 'followOrders', 'manageProducts', 'addDispatches')
  // Conditions on stored fields come before purchaseLineRow, so figures are computed only for the
  // lines that remain. Dispatch state, batch count, delivery notice and quality check are tested
  // afterwards on the finished row.
  const rows = purchaseProducts.rows
    .filter((line) => {
      const purchase = purchases.get(line.purchaseid)!
      return (
        (seesAll || purchase.user_id === user.id) &&
        ofId(query.product_id, line.product_id) &&
        among(query.approveState, purchase.approveState) &&
        matchesCommon(query, purchase, [line]) &&
        holds(query.purchaseCode, purchase.purchaseCode) &&
        holds(query.supplierCompanyName, ...supplierNames(purchase.supplierid, purchase.supplierCompanyName)) &&
        matchesProduct(query.keyword, line)
      )
    })
    .map(purchaseLineRow)
    .filter(
      (row) =>
        among(query.fahuoState, row.dispatchState) &&
        (!Number(query.hasbatchCount) || row.batchCount > 0) &&
        (query.hasDeliveryNotice !== '1' || !!row.deliverynoticeCreateTime) &&
        (query.hasQualityCheck !== '1' || row.allowDelivery),
    )
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
  return sorted(rows, query.orderBy, query.sortBy)
}

export function supplierRow(supplier: Stored<Supplier>): SupplierRow {
  // The contact with the lowest place represents the supplier. The copy made by toSorted leaves
  // the stored contacts in their order, and a supplier without contacts gets empty texts below.
  const [first] = supplierContacts.by('supplierid', supplier.id).toSorted((one, other) => one.place - other.place)
  return {
    ...supplier,
    contactName: first?.name ?? '',
    contactPhone: first?.phone ?? '',
    updateUser: userName(supplier.updateUserid),
  }
}

/** Every user sees all suppliers. */
export const listSuppliers = (query: SupplierQuery): SupplierRow[] =>
  suppliers.rows
    .filter(
      (supplier) =>
        among(query.type, supplier.type) &&
        (!query.notype || supplier.type !== query.notype) &&
        (!query.productidList ||
          supplierProducts
            .by('supplierid', supplier.id)
            .some(({ productid }) => ofId(query.productidList, productid))) &&
        (!query.keyword ||
          holds(query.keyword, supplier.companyName, supplier.name, supplier.supplierCode, supplier.companyPhone) ||
          supplierContacts
            .by('supplierid', supplier.id)
            .some(({ name, phone, email }) => holds(query.keyword, name, phone, email))),
    )
    // The record of a supplier who has moved abroad still has the province and city in China.
    .map((supplier) => ({
      ...supplierRow(supplier),
      ...(supplier.country_code !== 'CN' && { firstArea: '', secondArea: '' }),
    }))
    .reverse()
    .sort((one, other) => other.updateTime.localeCompare(one.updateTime))

/**
 * Adds the product's description and the supplier's name and type to a quotation. Both records
 * must exist, or reading their fields throws.
 */
export function quotationRow(quotation: Stored<SupplierQuotation>): SupplierQuotationRow {
  const { cname, productCode, model_number, standard, purchaseCurrency, unitCname } = products.get(quotation.productid)!
  const { companyName, type } = suppliers.get(quotation.supplierid)!
  return { ...quotation, cname, productCode, model_number, standard, purchaseCurrency, unitCname, companyName, type }
}
export const listQuotations = (query: { supplierid?: unknown; productid?: unknown }) =>
  supplierProducts.rows
    .filter((quotation) => ofId(query.supplierid, quotation.supplierid) && ofId(query.productid, quotation.productid))
    .map(quotationRow)

/** The last purchase of a product, per unit of that purchase. */
export function lastPurchase(productId: number) {
  // Purchases that aren't approved are ignored, so a draft price never shows as the last one.
  const lines = purchaseProducts
    .by('product_id', productId)
    .filter((line) => purchases.get(line.purchaseid)!.approveState === approvalStates.passed)
  // Finds the line whose purchase is newest, as the lines themselves aren't compared by their own
  // order. With times 5, 9 and 9 the second line is kept, because an equal time doesn't replace
  // the one found before. Without lines the result is undefined.
  const last = lines.reduce<StoredPurchaseLine | undefined>((newest, line) => {
    const time = (purchased: StoredPurchaseLine) => purchases.get(purchased.purchaseid)!.createTime
    return newest && time(newest) >= time(line) ? newest : line
  }, undefined)
  const purchase = last && purchases.get(last.purchaseid)!
  // A product that was never bought has the price null, which keeps it apart from a purchase at 0.
  // The other fields fall back to 0 or an empty text.
  return {
    lastPurchasePrice: last?.price ?? null,
    lastPurchaseCurrency: purchase?.currency ?? '',
    lastPurchaseExchangeRate: purchase?.exchangeRate ?? 0,
    lastPurchaseDate: purchase ? dayOf(purchase.createTime) : '',
    lastPurchasebeishu: last?.beishu ?? 0,
  }
}

/** Newest order first. */
export const listGoodsToBuy = (query: WaitingQuery): WaitingLine[] =>
  offerProducts.rows
    .filter((line) => {
      // The order must exist, since its fields are read without a check. The supplier's own record
      // isn't needed here.
      const offer = offers.get(line.offer_id)!
      const makers = supplierProducts.by('productid', line.product_id)
      // waitsForBuyers stands last, so it is asked only about lines that fit the query. The
      // supplier condition accepts any supplier that has a quotation for the product, not just the
      // one named in the product's record.
      return (
        ofId(query.offerProductids, line.id) &&
        holds(query.offer_number, offer.offer_number) &&
        holds(query.companyName, ...customerNames(offer.company_id, offer.companyName)) &&
        holds(query.offerUsername, userName(offer.user_id)) &&
        holds(query.productKeyword, line.productCname, line.productType, line.specification) &&
        (!Number(query.supplierid) || makers.some(({ supplierid }) => supplierid === Number(query.supplierid))) &&
        waitsForBuyers(line)
      )
    })
    .map(waitingLine)
    .sort((one, other) => other.gmt_create.localeCompare(one.gmt_create))

/**
 * Builds the row for an order line that waits to be bought, from its order, product, quotations,
 * shipments and last purchase. The order and the product must exist, as must every supplier with a
 * quotation and every shipment that is named in the digest.
 */
function waitingLine(line: StoredOfferLine): WaitingLine {
  const { id, offer_id, amount, unitCname, beishu, product_id } = line
  const offer = offers.get(offer_id)!
  const product = products.get(product_id)!
  const { total_money } = offerFigures(offer)
  const { paid } = receiptsOf(offer)
  const makers = supplierProducts.by('productid', product_id)
  // Each shipment line is kept beside its figures, because the digest below needs the planned
  // count from one and the dispatched count from the other.
  const shipmentLines = waybillProducts
    .by('offerProductid', id)
    .map((shipped) => ({ shipped, ...waybillLineFigures(shipped) }))
  // Paying 333 of 1000 gives 33 percent, and a total of 0 gives 0 instead of a division by zero.
  // Overpayment isn't capped: 1100 of 1000 gives 110. With an amount of 100 and 30 left to buy,
  // purchaseCount is 70. The product's purchase price replaces the line's own under "purchase", so
  // the latter is kept as offerPurchasePrice. The digest leaves out shipment lines that are fully
  // dispatched and shows the others as dispatched and planned counts, such as "40 / 100".
  return {
    ...line,
    offer_number: offer.offer_number,
    gmt_create: offer.gmt_create,
    offerProductid: id,
    receivePercent: total_money ? Math.round((100 * paid) / total_money) : 0,
    supplierDigest: product.supplierDigest,
    supplierNames: makers.map(({ supplierid }) => suppliers.get(supplierid)!.companyName).join(', '),
    supplierName: product.supplierName,
    amount,
    unit: unitCname,
    xiaoshoubeishu: beishu,
    unitlist: unitsOf(product),
    purchaseCount: roundFloat(amount - leftToBuy(line)),
    is_bom: offerLineFigures(line).is_bom,
    allBatchNum: productStock(product_id),
    waybillDigest: shipmentLines
      .filter(({ dispatchState }) => dispatchState < progressStates.all)
      .map(
        ({ shipped, dispatchCount }) =>
          `${waybills.get(shipped.waybillid)!.waybillCode}: ${dispatchCount} / ${shipped.count}`,
      ),
    delivery: offer.delivery,
    mark: offer.mark,
    offerUsername: userName(offer.user_id),
    offerPurchasePrice: line.purchase,
    purchase: product.purchase,
    purchaseCurrency: product.purchaseCurrency,
    ...lastPurchase(product_id),
  }
}
