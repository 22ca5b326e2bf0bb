import { cents, sumOf } from '../flow/amounts'
import { offerProducts, offers, purchaseProducts, purchases, type StoredPurchaseLine } from '../flow/records'
import { rebateOf } from '../flow/sums'

/** What the bought goods are sold for, and what they bring at this price, tax rebate included; nothing for stock and parts. */
function earned({ offerProductid, is_bom, purchaseid, count, beishu, price }: StoredPurchaseLine) {
  const order = offerProducts.get(offerProductid)
  if (!order || is_bom) return { sold: 0, profit: 0 }
  const { exchange_rate, market } = offers.get(order.offer_id)!
  const sold = (order.price * exchange_rate * count * beishu) / order.beishu
  const cost = count * price * purchases.get(purchaseid)!.exchangeRate
  const rebate = market === '内销' ? 0 : rebateOf(cost, order)
  return { sold, profit: sold - cost + rebate }
}

/** In the base currency, and in percent of the sales. */
function profitOf(lines: readonly StoredPurchaseLine[]) {
  const all = lines.map(earned)
  const [sold, profit] = [sumOf(all, (one) => one.sold), sumOf(all, (one) => one.profit)]
  return { lirun: cents(profit), lirunlv: sold ? cents((100 * profit) / sold) : null }
}
export function lineProfit(line: StoredPurchaseLine) {
  const { lirun: chanpinlirun, lirunlv } = profitOf([line])
  return { chanpinlirun, lirunlv }
}
export const purchaseProfit = (id: number) => profitOf(purchaseProducts.by('purchaseid', id))
