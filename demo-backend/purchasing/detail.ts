/*
 * Builds the full view of one purchase order: the order with its calculated sums, its lines, its
 * other costs and the user who decides on it. purchaseDetail settles once whether profit may be
 * included, and lineDetail applies that answer to each line while joining in the product and the
 * order line it was bought for.
 */
import type { PurchaseDetail, PurchaseLineDetail } from '../../src/purchasing/purchasing.types'
import { actions, data, type Call } from '../actions'
import { decidesOn, visiblePurchase } from '../flow/access'
import { deciderOn } from '../flow/approvals'
import { filesOf, seesFigure, unitsOf } from '../flow/goods'
import {
  offerNotes,
  offerProducts,
  products,
  purchaseCosts,
  purchaseProducts,
  type StoredPurchaseLine,
} from '../flow/records'
import { paidForGoods, purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { lineProfit, purchaseProfit } from './profit'

function lineDetail(line: StoredPurchaseLine, { args }: Call, withProfit: boolean): PurchaseLineDetail {
  const product = products.get(line.product_id)!
  // May be missing: the amount is then 0 and offerPurchasePrice null.
  const order = offerProducts.get(line.offerProductid)
  const figures = purchaseLineFigures(line)
  // The order of the spreads matters: calculated figures replace stored fields of the same name,
  // and profit comes after both.
  return {
    ...line,
    ...figures,
    firstimg: filesOf(product.id, '图片')[0]?.url ?? '',
    amount: order?.amount ?? 0,
    offerPurchasePrice: line.is_bom ? null : (order?.purchase ?? null),
    purchase: product.purchase,
    purchaseCurrency: product.purchaseCurrency,
    existOfferCommont: offerNotes.by('offer_id', figures.offer_id).some(({ allow2p }) => allow2p),
    ...(withProfit && lineProfit(line)),
    ...(Number(args.withunit) === 1 && { unitlist: line.is_bom ? unitsOf(product).slice(0, 1) : unitsOf(product) }),
  }
}

function purchaseDetail(call: Call): PurchaseDetail {
  const purchase = visiblePurchase(call, call.args.id)
  // The order's approver may always see its profit.
  const withProfit =
    call.args.hasProductProfit === 'yes' &&
    (seesFigure(call.user, 'lirun') || decidesOn(call.user, 'purchase', purchase.id))
  // Without the right to profit, its fields are left out altogether, since spreading false adds
  // nothing.
  return {
    purchase: {
      ...purchase,
      ...purchaseFigures(purchase, call.language),
      payMoney: paidForGoods(purchase),
      ...(withProfit && purchaseProfit(purchase.id)),
    },
    productlist: purchaseProducts.by('purchaseid', purchase.id).map((line) => lineDetail(line, call, withProfit)),
    costlist: [...purchaseCosts.by('purchaseid', purchase.id)],
    approveUserid: deciderOn('purchase', purchase.id),
  }
}

actions({
  'purchase/getPurchaseDetail': (call) => data(purchaseDetail(call)),
})
