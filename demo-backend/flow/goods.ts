import dayjs from 'dayjs'
import type { Act } from '../../src/foundation/session/codes'
import { isRoundedPart, numMul, round } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { InvoiceFigures } from '../../src/finance/finance.types'
import type { ProductQuery, ProductRow, StockBatchRow, StockMoveRow } from '../../src/products/products.types'
import type { DispatchLineRow } from '../../src/shipping/shipping.types'
import { refuse } from '../actions'
import { spellings } from '../cells'
import { normalized } from '../lists'
import { may, userName } from '../people'
import type { User } from '../seed/organisation'
import { piecesOf, progress, roundFloat, sumOf } from './amounts'
import { lockedCount, sentOf } from './boughtAndSent'
import {
  bomLines,
  dispatches,
  dispatchProducts,
  invoiceProducts,
  invoices,
  invoiceWaybills,
  offers,
  productFiles,
  productGroups,
  products,
  productUnits,
  purchaseProducts,
  purchases,
  returnProducts,
  stockLocks,
  stockMoves,
  warebatches,
  waybillProducts,
  waybills,
  type StoredBatch,
  type StoredDispatchLine,
  type StoredInvoice,
  type StoredMove,
  type StoredProduct,
} from './records'
import { invoicedCount, noticedCount, unitCostOf } from './sums'

/** All quantities here are in standard units. */

export const inStock = (batch: number) => sumOf(stockMoves.by('warebatchid', batch), ({ num }) => num)

/** The stock of a batch without the amounts that are locked for other shipment lines. */
export function usableStock(batch: number, waybillProductid?: number): number {
  const locks = stockLocks.by('warebatchid', batch)
  const others = locks.filter((lock) => lock.waybillProductid !== waybillProductid)
  return roundFloat(inStock(batch) - lockedCount(others))
}

const lastMoveTime = (batch: number) => {
  const last = stockMoves.by('warebatchid', batch).at(-1)
  return last ? dayjs.unix(last.createTime).format('YYYY-MM-DD HH:mm:ss') : ''
}

const productNames = ({ cname, productCode, model_number, standard, unitCname, unitEname }: StoredProduct) => ({
  cname,
  productCode,
  model_number,
  standard,
  unitCname,
  unitEname,
})
/** The group and all below it. */
export const groupsBelow = (id: number): number[] => [
  id,
  ...productGroups.by('parentid', id).flatMap((group) => groupsBelow(group.id)),
]
const groupName = (product: StoredProduct) => productGroups.get(product.product_group_id)?.name ?? ''

export function batchRow(batch: StoredBatch): StockBatchRow {
  const product = products.get(batch.productid)!
  const [allNum, usableNum] = [inStock(batch.id), usableStock(batch.id)]
  return {
    ...batch,
    ...productNames(product),
    groupName: groupName(product),
    allNum,
    usableNum,
    lockCount: roundFloat(allNum - usableNum),
    updateTime: lastMoveTime(batch.id),
  }
}

/** The purchase order of the goods, found by id: its number may have changed since the goods moved. */
const purchaseOf = ({ purchaseproductid }: StoredMove) =>
  purchases.get(purchaseProducts.get(purchaseproductid)?.purchaseid ?? 0)

export function moveRow(move: StoredMove): StockMoveRow {
  const { batch, batchdesc, price, vatrate, productid } = warebatches.get(move.warebatchid)!
  const moves = stockMoves.by('warebatchid', move.warebatchid)
  const afterCount = sumOf(moves.slice(0, moves.indexOf(move) + 1), ({ num }) => num)
  return {
    ...productNames(products.get(productid)!),
    batch,
    batchdesc,
    price,
    vatrate,
    productid,
    ...move,
    purchaseCode: purchaseOf(move)?.purchaseCode ?? move.purchaseCode,
    beforeCount: roundFloat(afterCount - move.num),
    afterCount,
    createName: userName(move.user_id),
  }
}

export const productStock = (productid: number) =>
  sumOf(warebatches.by('productid', productid), ({ id }) => inStock(id))

/** The standard unit comes first. */
export const unitsOf = ({ id, unitCname, unitEname }: StoredProduct) => [
  { id: 0, cname: unitCname, ename: unitEname, beishu: 1 },
  ...productUnits.by('productid', id),
]
/** The unit of a product that a spreadsheet names, in either language or both. */
export const unitNamed = (name: string, product: StoredProduct) =>
  unitsOf(product).find(({ cname, ename }) =>
    [...spellings(cname), normalized(ename), normalized(`${cname} ${ename}`)].includes(normalized(name)),
  ) ??
  refuse(
    '{}的单位是{}，不是“{}”',
    nameWithCode(product),
    unitsOf(product)
      .map(({ cname, ename }) => `${cname} ${ename}`)
      .join(', '),
    name,
  )
/**
 * The size of a unit that people could only type rounded: if a piece weighs 0.35 kg, they type that 2.8571 pieces are a kilogram.
 * This returns 1 / 0.35, and 120 pieces are 42 kg. Nobody is asked, so 0.0455 stays: it may be 45.5 grams, and not a 22nd.
 */
function exactSize(typed: number) {
  const whole = round(1 / typed, 2)
  const plain = whole > 1 && Number.isInteger(whole) ? whole : Number((1 / typed).toPrecision(4))
  return isRoundedPart(typed, plain) ? 1 / plain : typed
}
/** The unit in which customs and suppliers' invoices count a product: its own, unless it has another one for customs. */
export const declaredUnitOf = ({ clearanceUnit, cuConversion, unitCname }: StoredProduct) =>
  clearanceUnit ? { cname: clearanceUnit, beishu: exactSize(cuConversion || 1) } : { cname: unitCname, beishu: 1 }
export const filesOf = (productid: number, type: '图片' | '附件') =>
  productFiles.by('source_id', productid).filter((file) => file.type === type)

const profit: Act[] = ['seeProfits']
const rates: Act[] = ['manageProducts', 'seeProfits']
const commission: Act[] = ['sell', 'account']
/** Confidential figures, by their names in records, logs and spreadsheets, with the rights to see them. */
const guarded: Record<string, Act[]> = {
  lirunDigests: profit,
  accounted: profit,
  total_profit_order: profit,
  profit_margin_order: profit,
  profit,
  profitRate: profit,
  offerProfit: profit,
  lirun: profit,
  lirun2: profit,
  rlirun: profit,
  basic_profit: rates,
  basicProfit: rates,
  production_cost: rates,
  finishedCost: rates,
  preProfit: profit,
  preProfitRate: profit,
  lirunlv: profit,
  purchase: ['manageProducts', 'seePurchaseGuide'],
  采购价: ['seePurchasePrices'],
  // The tax refund reveals what the goods have cost.
  preRebateMoney: ['seePurchasePrices'],
  销售单价: ['manageProducts', 'seeSalesGuide'],
  commission,
  commission_RMB: commission,
  佣金额: commission,
}
export const seesFigure = (user: User, name: string) => !guarded[name] || may(user, ...guarded[name])

/**
 * Removes the figures that the user may not see from rows, sums or whole answers. Only for answers, just before they
 * are sent: calculations need these figures.
 */
export function redactFigures<Sent>(user: User, sent: Sent): Sent {
  const hidden = new Set(Object.keys(guarded).filter((name) => !seesFigure(user, name)))
  if (!hidden.size) return sent
  const masked = (value: unknown) => (typeof value === 'string' ? value && '***' : null)
  return JSON.parse(JSON.stringify(sent, (name, value) => (hidden.has(name) ? masked(value) : value)))
}

const costs = ['price', 'rebatePrice', 'fenxiangzongjia', 'invoicePrice']
/** The same for lines of bought goods: their `price` is the purchase price, in other lines it is the sales price. */
export function redactCosts<Row extends object>(user: User, rows: Row[]): Row[] {
  if (seesFigure(user, '采购价')) return rows
  const hidden = (row: Row) => Object.fromEntries(costs.filter((name) => name in row).map((name) => [name, null]))
  return rows.map((row) => ({ ...row, ...hidden(row) }))
}

/** Whether a user may see purchase prices, profit rates and processing costs. */
export const visibleFigures = (user: User) => ({
  purchaseVisible: seesFigure(user, 'purchase'),
  basicProfitVisible: seesFigure(user, 'basicProfit'),
  finishedCostVisible: seesFigure(user, 'finishedCost'),
})

/** A product for the user, without the figures that he may not see. */
export function productRow(product: StoredProduct, user: User, query: ProductQuery = {}): ProductRow {
  const pictures = filesOf(product.id, '图片')
  return {
    ...redactFigures(user, product),
    ...(!seesFigure(user, '销售单价') && { price: null }),
    ...visibleFigures(user),
    groupName: groupName(product),
    lastEditPurchaseUserName: userName(product.lastEditPurchaseUserid),
    stockCount: productStock(product.id),
    firstimg: pictures[0]?.url ?? '',
    is_combo: bomLines.by('product_id', product.id).length ? 1 : 0,
    ...(Number(query.withunit) === 1 && { unitlist: unitsOf(product) }),
    ...(Number(query.withimglist) === 1 && { imglist: pictures }),
  }
}

const stockedFrom = (warebatchid: number) =>
  stockMoves.by('warebatchid', warebatchid).find((move) => move.supplierCompanyName)
/** The id of the supplier of dispatched goods, also if they came from the stock. */
export function delivererOf({ supplierid, warebatchid }: DispatchLineRow): number {
  const bought = purchaseProducts.get(stockedFrom(warebatchid)?.purchaseproductid)
  return supplierid || (purchases.get(bought?.purchaseid)?.supplierid ?? 0)
}

export function dispatchRow(line: StoredDispatchLine): DispatchLineRow {
  const { id, dispatchProductCount } = line
  const note = dispatches.get(line.dispatchid)!
  const shipped = waybillProducts.get(line.waybillProductid)!
  const waybill = waybills.get(shipped.waybillid)!
  const product = products.get(shipped.product_id)!
  const bought = purchaseProducts.get(line.purchaseproductid)
  const purchase = purchases.get(bought?.purchaseid)
  const batch = warebatches.get(line.warebatchid)
  const stocked = stockedFrom(line.warebatchid)
  const price = unitCostOf(line)
  const noticeCount = noticedCount(id)
  return {
    ...line,
    dispatchProductid: id,
    dispatchCode: note.dispatchCode,
    deliveryDate: note.deliveryDate,
    dispatchDeliveryAddress: note.deliveryAddress,
    dispatchRemark: note.remark,
    userid: note.userid,
    userName: userName(note.userid),
    product_id: shipped.product_id,
    productCname: shipped.productCname,
    materialCode: shipped.materialCode,
    productType: shipped.productType,
    specification: shipped.specification,
    productUnitCname: product.unitCname,
    productUnitEname: product.unitEname,
    unitCname: product.unitCname,
    unitEname: product.unitEname,
    returnCount: sumOf(returnProducts.by('dispatchProductid', id), ({ count }) => count),
    type: bought ? '采购' : '库存',
    batch: batch?.batch ?? '',
    batchdesc: batch?.batchdesc ?? '',
    purchaseid: purchase?.id ?? 0,
    purchaseCode: purchase?.purchaseCode ?? '',
    supplierid: purchase?.supplierid ?? 0,
    supplierCompanyName: (purchase ?? stocked)?.supplierCompanyName ?? '',
    price,
    rebatePrice: price,
    saleprice: roundFloat(shipped.price / shipped.beishu),
    currencyEname: waybill.currencyEname,
    waybillid: waybill.id,
    waybillCode: waybill.waybillCode,
    waybillCount: piecesOf(shipped),
    waybillDispatchCount: sentOf(shipped),
    offerProductid: shipped.offerProductid,
    offer_id: shipped.offer_id,
    offer_number: offers.get(shipped.offer_id)?.offer_number ?? '',
    companyName: waybill.companyName,
    bindCount: invoicedCount(id),
    invoicelist: invoiceProducts.by('dispatchProductid', id).map(({ id, invoiceid, invoiceCount: count }) => ({
      id,
      invoiceid,
      invoiceno: invoices.get(invoiceid)?.invoiceno ?? '',
      count,
    })),
    noticeCount,
    noticeState: line.noticeIgnored ? 3 : progress(Math.abs(noticeCount), Math.abs(dispatchProductCount)),
  }
}

export function invoiceFigures({ id, taxmoney, user_id }: StoredInvoice): InvoiceFigures {
  const goods = invoiceProducts.by('invoiceid', id)
  const bindMoney = roundFloat(
    sumOf(goods, (line) => numMul([line.invoiceCount, unitCostOf(dispatchProducts.get(line.dispatchProductid)!)], 2)) +
      sumOf(invoiceWaybills.by('invoiceid', id), ({ money }) => money),
  )
  return { userName: userName(user_id), bindMoney, moneyStatus: progress(Math.abs(bindMoney), Math.abs(taxmoney)) }
}
