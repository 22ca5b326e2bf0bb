/*
 * Answers questions about what was bought before and at which price, so that a buyer can compare.
 * The rows come from the stored purchases and from the shared list functions for purchases and
 * quotations. Apart from the list of orders, each request first checks the right to buy.
 */
import { approvalStates } from '../../src/foundation/util/stateCodes'
import { actions, data } from '../actions'
import { lastPurchase, listPurchases, listQuotations } from '../flow/lists/purchases'
import { products, purchaseProducts, purchases } from '../flow/records'
import { idList } from '../records'

actions({
  /** The newest purchase orders, without pages. */
  'purchase/getList': (call) => data(listPurchases(call.args, call).slice(0, Number(call.args.size) || undefined)),

  'purchase/getLastPurchaseInfo'({ args, need }) {
    need('buy')
    // Each requested id gets its entry, whose productId shows which product the purchase belongs
    // to.
    return data(idList(args.productIds).map((productId) => ({ productId, ...lastPurchase(productId) })))
  },

  /** Earlier purchases of a product, newest first. */
  'purchase/getHistroyPurchasePrice'({ args, need }) {
    need('buy')
    const product = products.get(args.productid)
    // The lines are found by product, but the code, supplier, date and state are on their order.
    // Lines of orders that aren't approved give an empty array, which flatMap drops.
    const bought = purchaseProducts.by('product_id', Number(args.productid)).flatMap((line) => {
      const { purchaseCode, supplierCompanyName, currency, createTime, approveState } = purchases.get(line.purchaseid)!
      const { count, beishu, unitCname, unitEname, price, vatrate } = line
      const { purchase, purchaseCurrency } = product!
      const order = { purchaseCode, supplierCompanyName, currency, createTime }
      if (approveState !== approvalStates.passed) return []
      return [{ ...order, count, beishu, unitCname, unitEname, price, vatrate, purchase, purchaseCurrency }]
    })
    return data(bought.sort((one, other) => other.createTime - one.createTime))
  },

  'product/:id/latest-quotation'({ id, args, need }) {
    need('buy')
    // The first quotation that fits, or undefined if there is none.
    return data(listQuotations({ productid: id, supplierid: args.supplierId })[0])
  },
})
