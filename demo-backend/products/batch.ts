/*
 * Changes several products in one call: takes them off the shelf or puts them back, deletes them,
 * sets a price or links them to a supplier. The actions on chosen products first load all of them
 * through one helper that also checks the right. Refusals that depend on the products' data come
 * before the first write, so that a bad product in the selection doesn't leave the others half
 * done.
 */
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { Product } from '../../src/products/products.types'
import { actions, data, done, refuse, type Call } from '../actions'
import {
  bomLines,
  customFieldValues,
  inquiryProducts,
  offerProducts,
  productDiscounts,
  productFiles,
  products,
  productUnits,
  purchaseProducts,
  supplierProducts,
  suppliers,
  warebatches,
  waybillProducts,
} from '../flow/records'
import { companyProducts } from '../customers/records'
import { linkSupplier } from '../purchasing/suppliers'
import { idList } from '../records'
import { textIn } from '../texts'
import { changeProduct, checkCurrency } from './save'

/**
 * One unknown id refuses the whole call, before the caller has written anything.
 */
const chosenProducts = ({ args, need }: Call) => {
  need('manageProducts')
  return idList(args.ids).map((id) => products.get(id) ?? refuse('产品不存在或已被删除'))
}

/**
 * Returns a handler, so both directions share one body and differ only in the flag and the
 * message, whose braces stand for the number of products.
 */
const shelve = (is_del: 0 | 1, text: string) => (call: Call) => {
  const rows = chosenProducts(call)
  for (const { id } of rows) products.save({ id, is_del })
  return data({ msg: textIn(call.language, text, rows.length) })
}

actions({
  'product/deleteProduct': shelve(1, '已下架{}个产品'),
  'product/undeleteProduct': shelve(0, '已上架{}个产品'),

  'product/delProduct'(call) {
    const rows = chosenProducts(call)
    const namesOf = (group: typeof rows) => group.map(nameWithCode).join(', ')
    // A product counts as used once an offer, purchase, waybill, inquiry or stock batch refers to
    // it. Deleting it would leave those lines pointing at nothing.
    const used = rows.filter(
      ({ id }) =>
        [offerProducts, purchaseProducts, waybillProducts].some(
          (lines) => (lines as typeof offerProducts).by('product_id', id).length,
        ) ||
        inquiryProducts.by('productid', id).length ||
        warebatches.by('productid', id).length,
    )
    if (used.length) refuse('有库存或单据的产品不能删除：{}', namesOf(used))
    // This also refuses a part that is chosen together with its kit, because the kit's parts list
    // still exists at this point.
    const parts = rows.filter(({ id }) => bomLines.by('child_product_id', id).length)
    if (parts.length) refuse('组装产品的子产品不能删除：{}', namesOf(parts))
    for (const { id } of rows) {
      // Rows that hang on the product go before the product itself, so none are left with the id
      // of a missing one.
      for (const related of [productUnits, productDiscounts, customFieldValues, supplierProducts, companyProducts]) {
        related.remove((related as typeof productUnits).by('productid', id).map((row) => row.id))
      }
      productFiles.remove(productFiles.by('source_id', id).map((row) => row.id))
      bomLines.remove(bomLines.by('product_id', id).map((row) => row.id))
      products.remove(id)
    }
    return done()
  },

  'product/updateProductAttr'(call) {
    const value = Number(call.args.value)
    // Zero is allowed; the negation also catches NaN.
    if (!(value >= 0)) refuse('请输入正确的单价')
    const chosen = chosenProducts(call)
    const changes: Partial<Product> = call.args.type === 'purchase' ? { purchase: value } : { price: value }
    // A sale price of 0 and a purchase price skip this block, so they leave price_type as it is.
    if (changes.price) {
      // All products are checked with the new price already merged in, before the first of them is
      // changed.
      checkCurrency(...chosen.map((product) => ({ ...product, ...changes })))
      // Replaces a price that was calculated from the costs.
      changes.price_type = 1
    }
    for (const product of chosen) changeProduct(product, changes, call)
    return done()
  },

  'SupplierProduct/adds'({ id, args, need }) {
    need('manageProducts', 'buy')
    const supplier = suppliers.get(id) ?? refuse('参数错误')
    const linked = supplierProducts.by('supplierid', supplier.id).map(({ productid }) => productid)
    // Products already linked are skipped and not counted: of 4, 7 and 9, with 7 linked before,
    // two are added and the answer is 2.
    const added = idList(args.productidlist).filter((productid) => !linked.includes(productid))
    for (const productid of added) linkSupplier(supplier.id, productid)
    return data(added.length)
  },
})
