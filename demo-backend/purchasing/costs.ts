import { numMul, roundPrice } from '../../src/foundation/util/decimals'
import { roundFloat } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { isBoughtLine } from '../flow/boughtAndSent'
import { checkBatchPrice, priceBatch } from '../flow/moves'
import {
  dispatchProducts,
  offerProducts,
  purchaseProducts,
  purchases,
  stockMoves,
  warebatches,
  waybillProducts,
  type StoredPurchase,
  type StoredPurchaseLine,
} from '../flow/records'

/** What bought goods cost, in stock and in the books of orders and shipments. */

type Head = Pick<StoredPurchase, 'exchangeRate'>
type Line = Pick<StoredPurchaseLine, 'price' | 'beishu' | 'offerProductid'> & { id?: number }

/** The price of a line's goods per standard unit, in the base currency. */
export const basePrice = ({ exchangeRate }: Head, { price, beishu }: Pick<Line, 'price' | 'beishu'>) =>
  roundFloat(roundPrice(numMul([price, exchangeRate])) / (beishu || 1))

/** The batches that have the price of a purchase line, but not those that also contain other goods. */
function batchesPricedBy(purchase: Head, line: StoredPurchaseLine): number[] {
  const batches = new Set(stockMoves.by('purchaseproductid', line.id).map(({ warebatchid }) => warebatchid))
  return [...batches].filter((id) => {
    const arrivals = stockMoves.by('warebatchid', id).filter(({ num, type }) => num > 0 && type !== '退货入库')
    const isOnlyThis = arrivals.every(({ purchaseproductid }) => purchaseproductid === line.id)
    return isOnlyThis && Math.abs(warebatches.get(id)!.price - basePrice(purchase, line)) < 0.0001
  })
}

/** Corrects the prices of goods in stock, unless somebody has given them another one by hand. */
export function correctStockPrices(previous: StoredPurchase, storedLines: readonly StoredPurchaseLine[]) {
  for (const line of storedLines) {
    const changed = purchaseProducts.get(line.id)
    const price = changed && basePrice(purchases.get(previous.id)!, changed)
    if (price === undefined || price === basePrice(previous, line)) continue
    for (const id of batchesPricedBy(previous, line)) {
      const { price: former, rebatePrice } = warebatches.get(id)!
      priceBatch(id, { price, rebatePrice: rebatePrice === former ? price : rebatePrice })
    }
  }
}

const checkOrder = ({ offerProductid }: Line) =>
  checkBooksOpen({ offer_id: offerProducts.get(offerProductid)?.offer_id })

/** Refuses another price for bought goods if the books of their order, or of a shipment with them, are closed. */
export function checkCostOpen(line: StoredPurchaseLine) {
  if (!isBoughtLine(line)) return
  checkOrder(line)
  for (const { waybillProductid } of dispatchProducts.by('purchaseproductid', line.id))
    checkBooksOpen(waybillProducts.get(waybillProductid)!)
  // Until goods are dispatched, a shipment has the price of those that were bought for its order.
  for (const shipped of waybillProducts.by('offerProductid', line.offerProductid))
    if (!dispatchProducts.by('waybillProductid', shipped.id).length) checkBooksOpen(shipped)
  batchesPricedBy(purchases.get(line.purchaseid)!, line).forEach(checkBatchPrice)
}

/**
 * Refuses to store an order if it changes what goods in closed books have cost. Quantities may change: the books count what
 * was sold.
 */
export function checkCosts(stored: StoredPurchase | undefined, head: Head, lines: readonly Line[], isDraft: boolean) {
  const storedLines = stored ? purchaseProducts.by('purchaseid', stored.id) : []
  for (const line of storedLines) {
    const next = lines.find(({ id }) => id === line.id)
    if (!next || basePrice(head, next) !== basePrice(stored!, line)) checkCostOpen(line)
  }
  const isBought = ({ id }: Line) => storedLines.some((line) => line.id === id && isBoughtLine(line))
  if (!isDraft) lines.filter((line) => !isBought(line)).forEach(checkOrder)
}
