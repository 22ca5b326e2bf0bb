/*
 * Answers the requests for lists of purchases, purchase lines, notes, suppliers and quotations,
 * and changes the quotations that link a supplier to a product. The list functions filter the
 * rows, and the handlers here check rights and wrap the result, either in pages or whole. A change
 * to a quotation goes to the stored records and comes back as a finished row. If it alters the
 * price, the buyers concerned get a message before the new values are saved.
 */
import type { SupplierQuotation } from '../../src/purchasing/purchasing.types'
import { actions, data, done, refuse } from '../actions'
import { visiblePurchase } from '../flow/access'
import { paged } from '../lists'
import { chargesOn } from '../flow/cash'
import {
  listGoodsToBuy,
  listPurchaseLines,
  listPurchases,
  listQuotations,
  listSuppliers,
  quotationRow,
  redactLines,
} from '../flow/lists/purchases'
import {
  deliveryNoticeProducts,
  dispatchProducts,
  products,
  purchaseNotes,
  purchaseProducts,
  purchases,
  stockMoves,
  supplierAccounts,
  supplierProducts,
  suppliers,
  type StoredPurchase,
} from '../flow/records'
import { notify } from '../messages'
import { now } from '../time'
import { linkSupplier } from './suppliers'

/** Tells buyers who have ordered the product from this supplier that he has a new price. */
function notifyBuyers({ supplierid, productid }: SupplierQuotation, author: number) {
  // The supplier must exist, as nothing here handles a missing one.
  const { companyName: keyword } = suppliers.get(supplierid)!
  // Goes from the supplier to his orders and from each order to its lines, because the supplier is
  // known only to the order. The Set then leaves one message per buyer, however many orders he has
  // placed, and the author of the change gets none.
  const orders = purchases.by('supplierid', supplierid)
  const buyers = orders.filter(({ id }) => purchaseProducts.by('purchaseid', id).some((line) => line.product_id === productid)) // prettier-ignore
  for (const buyer of new Set(buyers.map(({ user_id }) => user_id)))
    if (buyer !== author)
      notify('supplierPrice', buyer, { text: '供应商{}更新了报价', values: [keyword], keyword, sourceid: supplierid })
}

/**
 * Whether a purchase order has payments, or its goods are announced, dispatched or in stock: then it can't be deleted.
 */
export const isUsed = ({ id }: StoredPurchase) =>
  chargesOn(id, '采购单', '采购其他费用').length > 0 ||
  purchaseProducts
    .by('purchaseid', id)
    .some((line) =>
      [deliveryNoticeProducts, dispatchProducts, stockMoves].some((rows) =>
        rows.find(({ purchaseproductid }) => purchaseproductid === line.id),
      ),
    )

/**
 * An empty field means "not known" and must not become 0, which Number('') and Number(null) would
 * give. A typed '0' stays the number 0.
 */
const numberOrNull = (value: unknown) => (value === '' || value === null || value === undefined ? null : Number(value))

actions({
  'purchase/getPageList': (call) => paged(listPurchases(call.args, call), call.args),
  'purchase/getPurchaseProductPageList': (call) =>
    paged(redactLines(call, listPurchaseLines(call.args, call)), call.args),
  'purchase/getWaitPurchaseProduct'({ args, need }) {
    need('buy')
    return data(listGoodsToBuy(args))
  },

  'purchase/getCommentList'(call) {
    const { id } = visiblePurchase(call, call.args.id)
    // Without hasfile all notes pass. The filter also makes a new array, so that reverse doesn't
    // turn round the stored rows.
    const notes = purchaseNotes.by('purchaseid', id).filter(({ file }) => !call.args.hasfile || file)
    return data(notes.reverse())
  },

  'supplier/getSupplierList': ({ args }) => paged(listSuppliers(args), args),
  'supplier/getAccounts': ({ args }) => data(supplierAccounts.by('supplierid', Number(args.supplierid))),

  'SupplierProduct/getProducts'({ args, need }) {
    need('manageProducts', 'buy', 'manageSuppliers')
    return data(listQuotations(args))
  },
  'SupplierProduct/add'({ args, need }) {
    need('manageProducts', 'buy', 'manageSuppliers')
    const [supplierid, productid] = [Number(args.id), Number(args.productid)]
    if (!suppliers.get(supplierid) || !products.get(productid)) refuse('参数错误')
    // A supplier and a product are linked once at most; a second quotation for the pair is refused
    // before anything is stored.
    if (listQuotations({ supplierid, productid }).length) refuse('此产品已关联')
    return data(quotationRow(linkSupplier(supplierid, productid)))
  },
  'SupplierProduct/del'({ id, need }) {
    need('manageProducts', 'buy', 'manageSuppliers')
    supplierProducts.remove(id)
    return done()
  },
  'supplier/updateProductSupplierPrice'({ id, args, need, user }) {
    need('manageProducts', 'buy', 'manageSuppliers')
    const previous = supplierProducts.get(id) ?? refuse('记录不存在或已被删除')
    const { price, deliveryDay, remark } = args
    const changed = { price: numberOrNull(price), deliveryDay: numberOrNull(deliveryDay), remark: String(remark ?? '') }
    // Compared with the stored row before save replaces its price. A new delivery time or remark
    // alone sends no message, but a price that is cleared does, since null differs from a number.
    if (changed.price !== previous.price) notifyBuyers(previous, user.id)
    return data(quotationRow(supplierProducts.save({ id, ...changed, priceUpdateTime: now() })))
  },
})
