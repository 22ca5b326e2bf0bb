/*
 * Adds purchase orders with what belongs to them: approvals, extra costs, arrival notices, stock,
 * an invoice and a note on a sales order. Orders for stock are placed through buy, and the helpers
 * attach the rest to the purchase or line they get back. The last three helpers search the stored
 * records for a fitting order instead, so sales orders and purchases must be seeded before.
 */
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { Purchase } from '../../src/purchasing/purchasing.types'
import { storeFile } from '../files'
import { listGoodsToBuy } from '../flow/lists/purchases'
import {
  bomLines,
  dispatchProducts,
  offerNotes,
  offerProducts,
  products,
  purchaseCosts,
  purchaseProducts,
  purchases,
  qualityChecks,
} from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { dateAgo, daysAgo } from '../time'
import { addApproval, addArrival, addInvoice, addPurchase, addStock, boughtOf } from './documents'
import { supplierOf } from './suppliers'

const [admin, buyer, purchasingManager] = [1, 6, 9]

/** Adds an order for stock to the supplier of the goods. It is `age` days old. */
function buy(
  key: string,
  age: number,
  fields: Partial<Purchase>,
  goods: [product: number, count: number, price?: number][],
) {
  // The price is left out when none is given, but a price of 0 is kept, which the free samples
  // need.
  const lines = goods.map(([product_id, count, price]) => ({
    product_id,
    count,
    ...(price !== undefined && { price }),
  }))
  // All lines go to the supplier of the first product. The fields come last and may replace the
  // supplier or the date.
  return addPurchase(key, { supplierid: supplierOf(goods[0][0]), created: daysAgo(age, '14:25'), ...fields }, lines)
}

/** Purchase orders in states that `seedFlow` doesn't give. */
function addStates() {
  buy('draft', 1, { approveState: approvalStates.draft, remark: '等工厂确认交期后提交' }, [[1, 600], [5, 400]]) // prettier-ignore
  const refused = buy('refused', 4, { approveState: approvalStates.refused }, [[1, 500, 42]])
  addApproval('purchase', refused.id, [buyer, purchasingManager], daysAgo(4, '14:30'), 'refused')
  const raised = buy('handed up', 2, { approveState: approvalStates.handedUp, label: '大额采购' }, [[2, 900]])
  addApproval('purchase', raised.id, [buyer, purchasingManager], daysAgo(2, '14:30'), 'handedUp')
  addApproval('purchase', raised.id, [purchasingManager, admin], daysAgo(1, '09:10'), 'waits')

  buy('samples', 6, { label: '样品单', payday: 0, remark: '免费样品，运费到付' }, [[8, 3, 0]])
  const inDollars = { currency: 'USD', exchangeRate: 7.1, mark: 'VOLANDA\nC/NO. 1-UP', payFinish: true }
  const abroad = buy('abroad', 40, { ...inDollars, actQualitytestDate: dateAgo(12) }, [[4, 200, 14.5]])
  // A discount is a cost with a negative amount, so the two costs add 300 together.
  purchaseCosts.add({ purchaseid: abroad.id, cname: '模具费', ename: 'Tooling', money: 350, remark: '分摊一次' })
  purchaseCosts.add({ purchaseid: abroad.id, cname: '折扣', ename: 'Discount', money: -50, remark: '' })
}

/** Three arrival notices: without an inspection, waiting for one, and with a failed one. */
function addArrivals() {
  const due = { preQualitytestDate: dateAgo(-2), preQualitytestDateRemind: 3 }
  // Each product gets a purchase of its own, 18 days old, with a single line.
  const bought = (product: number, count: number) =>
    boughtOf(buy(`inspections/${product}`, 18, due, [[product, count]]))[0]
  const [lamps, baskets, flasks] = [bought(1, 240), bought(6, 120), bought(3, 300)]
  addArrival('unchecked', [lamps], daysAgo(1, '10:20'), { required: 0 })
  addArrival('waits', [baskets], daysAgo(1, '15:40'))
  addArrival('broken', [flasks], daysAgo(3, '09:30'), { result: 0 })
  const name = '保温瓶验货报告.txt'
  const text = '抽检20箱，其中3箱外箱破损，瓶身有划痕。'
  // Chinese characters take three bytes each in UTF-8, so the size can't be the length of the
  // string.
  const file = { id: 1, name, url: storeFile(name, text), size: Buffer.byteLength(text) }
  // The failed inspection was added last, so the last row is the one that gets the report. An
  // arrival added in between would take it.
  qualityChecks.save({ id: qualityChecks.rows.at(-1)!.id, filelist: [file] })
  addStock(lamps, daysAgo(0, '08:30'), 100)
}

/** Buys half of what a kit needs of one of its parts. */
function addParts() {
  // Nothing is bought when no line of the goods to buy is for a product with parts.
  const kit = listGoodsToBuy({}).find(({ product_id }) => bomLines.by('product_id', product_id).length)
  if (!kit) return
  const [part] = bomLines.by('product_id', kit.product_id)
  // Pieces of the part in a kit, times the kits not bought yet, times xiaoshoubeishu. With 2 in a
  // kit, 50 sold, 10 bought and a factor of 1 that is 80, and 40 are ordered.
  const needed = part.quantity * (kit.amount - kit.purchaseCount) * kit.xiaoshoubeishu
  const { unitCname: xiaoshouunit } = products.get(part.child_product_id)!
  // The full need is kept on the line beside the smaller count, and offerProductid ties it to the
  // sales line of the kit.
  const lineFields = { offerProductid: kit.offerProductid, is_bom: 1, waitPurchaseCount: needed, xiaoshouunit } as const
  addPurchase('parts', { supplierid: supplierOf(part.child_product_id), created: daysAgo(1, '16:10') }, [
    { product_id: part.child_product_id, count: Math.ceil(needed / 2), ...lineFields },
  ])
}

/** An invoice for one of two deliveries of an order. */
function addPartInvoice() {
  for (const purchase of purchases.rows) {
    const lines = purchaseProducts.by('purchaseid', purchase.id)
    const delivered = lines.flatMap(({ id }) => dispatchProducts.by('purchaseproductid', id))
    // Skips purchases with fewer than two deliveries or with an invoice state already. The first
    // one that fits ends the search; if none does, no invoice is added.
    if (delivered.length < 2 || purchaseFigures(purchase).invoiceState) continue
    return addInvoice('part', purchase.supplierid, daysAgo(1), delivered.slice(0, 1))
  }
}

/** A note on a sales order that buyers may read. */
function addOrderNote() {
  // Finds the last purchase line tied to a sales line; there must be one. When addParts has
  // ordered, it is that line, so the note lands on the sales order of the kit.
  const { offer_id } = offerProducts.get(purchaseProducts.rows.findLast((line) => line.offerProductid)!.offerProductid)!
  const content = '客户要求外箱加贴条码，文件见附件'
  const name = '条码清单.txt'
  const file = { name, url: storeFile(name, content), size: Buffer.byteLength(content) }
  offerNotes.add({ offer_id, content, allow2p: 1, file, gmt_create: daysAgo(1, '11:15') })
}

export function seedPurchasing() {
  addStates()
  addArrivals()
  addParts()
  addPartInvoice()
  addOrderNote()
}
