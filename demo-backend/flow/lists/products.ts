/*
 * Lists products, stock batches and stock movements. Each list first filters stored records, then
 * builds rows through the goods helpers, and last applies the conditions that need computed values
 * such as stock counts. Only products are restricted by user, through the departments of their
 * group. Products and batches rely on the stored order for their sequence, while movements are
 * sorted by time.
 */
import type {
  ProductQuery,
  ProductRow,
  StockBatchRow,
  StockMoveQuery,
  StockMoveRow,
} from '../../../src/products/products.types'
import type { BatchQuery } from '../../../src/products/stock/stock.api'
import { companyProducts } from '../../customers/records'
import { readStoredFile } from '../../files'
import { departmentsBelow, isAdmin } from '../../people'
import { orgset, type User } from '../../seed/organisation'
import { batchRow, filesOf, groupsBelow, moveRow, productRow } from '../goods'
import {
  offerProducts,
  productGroups,
  products,
  purchaseProducts,
  purchases,
  stockMoves,
  warebatches,
  type StoredProduct,
} from '../records'
import { among, inRange, holds, ofId, sorted, within } from '../../lists'
import { supplierNames, type Asker } from './conditions'

/** Tests whether the user may see a product group: it can be restricted to some departments and those above them. */
function visibleGroups(user: User): (id: number) => boolean {
  // Without the organisation's setting, or for an administrator, no group is restricted.
  if (!orgset().productGroupDepControl || isAdmin(user)) return () => true
  const departments = departmentsBelow(user.depid)
  return (id) => {
    const group = productGroups.get(id)
    // A product whose group isn't found stays visible. A group with an empty department list
    // matches nobody, so under the setting only administrators see its products.
    return !group || group.depidlist.some((department) => departments.includes(department))
  }
}

/**
 * The id of the last stored order line stands for the time of use, and 0 means that the product
 * was never ordered.
 */
const lastUsed = (id: number) => offerProducts.by('product_id', id).at(-1)?.id ?? 0
/**
 * The keys are the values that the query sends as order_col.
 */
const sortKeys: Record<string, (product: ProductRow) => string | number> = {
  添加日期: ({ gmt_create }) => gmt_create,
  客户关注: ({ id }) => companyProducts.by('productid', id).length,
  最后使用: ({ id }) => lastUsed(id),
  型号: ({ model_number }) => model_number,
}

/** Newest first, unless the query names an order. `picture`: only products that have this very file. */
export function listProducts(query: ProductQuery, { user }: Pick<Asker, 'user'>, picture?: Buffer): ProductRow[] {
  const isVisible = visibleGroups(user)
  const groups = query.product_group_id ? groupsBelow(Number(query.product_group_id)) : undefined
  // Splits at Latin and Chinese commas. Every term must be found, but each may be in another
  // field: "steel,DN50" fits a product with one in its name and the other in its model number.
  const terms = String(query.keyword ?? '').split(/[,，]/)
  const matches = (product: StoredProduct) => {
    const { id, cname, ename, model_number, standard, defined_standard, productCode, supplierName } = product
    const texts = [cname, ename, model_number, standard, defined_standard, productCode, supplierName]
    // A product without a price counts as 0 and would slip under an upper limit, so a high_price
    // excludes it explicitly. The product code must match as a whole, apart from case and outer
    // spaces. Picture files are read only for products that have passed the tests above that one.
    return (
      isVisible(product.product_group_id) &&
      ofId(query.ids, id) &&
      terms.every((term) => holds(term, ...texts)) &&
      (!groups || groups.includes(product.product_group_id)) &&
      (!query.productCode || productCode.toLowerCase() === query.productCode.trim().toLowerCase()) &&
      among(query.price_type, product.price_type) &&
      inRange(query.low_price, query.high_price, product.price ?? 0) &&
      (!Number(query.high_price) || !!product.price) &&
      holds(query.market, product.market) &&
      (!query.hasPic || filesOf(id, '图片').length > 0) &&
      (!query.hasFile || filesOf(id, '附件').length > 0) &&
      (!picture || filesOf(id, '图片').some(({ url }) => readStoredFile(url)?.equals(picture))) &&
      among(query.is_del, product.is_del) &&
      (!query.company_id ||
        companyProducts.by('productid', id).some(({ company_id }) => company_id === Number(query.company_id)))
    )
  }
  // Stock conditions need the count from productRow. "low" means strictly below the alert: with an
  // alert of 10, a stock of 9 is low and 10 isn't. A missing alert counts as 0. The reversal turns
  // the stored order round, which is what puts the newest first.
  const rows = products.rows
    .filter(matches)
    .map((product) => productRow(product, user, query))
    .filter(
      ({ is_combo, stockCount, stockalert }) =>
        (!Number(query.is_combo) || is_combo) &&
        (!query.stock || (query.stock === 'low' ? stockCount < (stockalert ?? 0) : stockCount >= (stockalert ?? 0))),
    )
    .reverse()
  // An unknown or absent order_col finds no function, and the newest-first order stays.
  const keyOf = sortKeys[query.order_col ?? '']
  // sorted works on a named field, so each row is wrapped with its computed key and unwrapped
  // afterwards. This keeps the key out of the result.
  return keyOf
    ? sorted(
        rows.map((row) => ({ row, key: keyOf(row) })),
        'key',
        query.order_type,
      ).map(({ row }) => row)
    : rows
}

/** Oldest first. */
export const listBatches = (query: Partial<BatchQuery>): StockBatchRow[] =>
  warebatches.rows
    .filter((batch) => ofId(query.productid, batch.productid))
    .map(batchRow)
    .filter(
      (row) =>
        holds(query.keyword, row.batch, row.cname, row.model_number, row.standard, row.productCode) &&
        (!Number(query.haveSurplus) || row.allNum > 0) &&
        (!Number(query.haveUsableSurplus) || row.usableNum > 0),
    )

/** The supplier of stock from a purchase order: lists find the stock by his present name, too. */
const supplierOf = ({ purchaseproductid }: { purchaseproductid: number }) =>
  purchases.get(purchaseProducts.get(purchaseproductid)?.purchaseid)?.supplierid ?? 0

/** Newest first. */
export const listMoves = (query: StockMoveQuery): StockMoveRow[] =>
  stockMoves.rows
    .filter(
      (move) =>
        ofId(query.warebatchid, move.warebatchid) &&
        (!query.purchaseid || purchaseProducts.get(move.purchaseproductid)?.purchaseid === Number(query.purchaseid)) &&
        (!query.type || query.type === '全部' || (query.type === '入库') === move.num > 0) &&
        holds(query.code, move.code) &&
        holds(query.supplierCompanyName, ...supplierNames(supplierOf(move), move.supplierCompanyName)) &&
        within(query.datestart, query.dateend, move.createTime),
    )
    .map(moveRow)
    .filter(
      (row) =>
        holds(query.keyword, row.cname, row.productCode, row.model_number, row.standard) &&
        holds(query.code2, row.batch),
    )
    .sort((one, other) => other.createTime - one.createTime || other.id - one.id)
