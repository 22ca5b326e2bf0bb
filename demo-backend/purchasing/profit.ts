import { cents, sumOf } from '../flow/amounts'
import { offerProducts, offers, purchaseProducts, purchases, type StoredPurchaseLine } from '../flow/records'
import { rebateOf } from '../flow/sums'

/**
 * The sales value of a line's goods, and the profit at this purchase price with the tax rebate. 0 for stock and parts.
 */
function earningsOf({ offerProductid, is_bom, purchaseid, count, beishu, price }: StoredPurchaseLine) {
  const order = offerProducts.get(offerProductid)
  if (!order || is_bom) return { sold: 0, profit: 0 }
  const { exchange_rate, market } = offers.get(order.offer_id)!
  const sold = (order.price * exchange_rate * count * beishu) / order.beishu
  const cost = count * price * purchases.get(purchaseid)!.exchangeRate
  const rebate = market === '内销' ? 0 : rebateOf(cost, order)
  return { sold, profit: sold - cost + rebate }
}

/** The profit in the base currency, and in percent of the sales value. */
function profitOf(lines: readonly StoredPurchaseLine[]) {
  const earnings = lines.map(earningsOf)
  const [sold, profit] = [sumOf(earnings, (line) => line.sold), sumOf(earnings, (line) => line.profit)]
  return { lirun: cents(profit), lirunlv: sold ? cents((100 * profit) / sold) : null }
}
export function lineProfit(line: StoredPurchaseLine) {
  const { lirun: chanpinlirun, lirunlv } = profitOf([line])
  return { chanpinlirun, lirunlv }
}
export const purchaseProfit = (id: number) => profitOf(purchaseProducts.by('purchaseid', id))
