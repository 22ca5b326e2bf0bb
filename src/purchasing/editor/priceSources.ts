import { utils, type Numeric } from '@/foundation/util'
import type { DraftLine } from './draftLine'

const { numDiv, numMul } = utils

/** In what a purchase order counts. */
export interface OrderCurrency {
  currency?: string
  /** Units of the base currency for one of it. */
  exchangeRate?: Numeric
  base: string
  /** The same for the other currencies. */
  rates: Record<string, number>
}

type Offer = [currency: string | undefined, price: Numeric]
interface Source {
  name: string
  /** What a line is offered, as it was said; nothing without a price. */
  offer(line: DraftLine, order: OrderCurrency): Offer
  /** The same for the unit of the line, in the order's currency. */
  price(line: DraftLine, order: OrderCurrency): number
}

const rateOf = ({ exchangeRate }: OrderCurrency) => Number(exchangeRate) || 1

/** A price per standard unit, in the currency of the product's standard price. */
function perUnit(price: Numeric, { purchaseCurrency = '', beishu }: DraftLine, order: OrderCurrency) {
  if (purchaseCurrency === order.currency) return numMul([price, beishu])
  return numMul([numDiv(numMul([price, order.rates[purchaseCurrency] ?? 1]), rateOf(order), 4), beishu])
}

/** Each rounds at a step of its own. */
export const priceSources = {
  shangci: {
    name: '上次',
    // Without its unit the price says nothing.
    offer: ({ lastPurchaseCurrency, lastPurchasePrice, lastPurchasebeishu }) => [
      lastPurchaseCurrency,
      Number(lastPurchasebeishu) ? lastPurchasePrice : null,
    ],
    price({ lastPurchasePrice, lastPurchaseCurrency, lastPurchaseExchangeRate, lastPurchasebeishu, beishu }, order) {
      const price =
        lastPurchaseCurrency === order.currency
          ? lastPurchasePrice
          : numDiv(numMul([lastPurchasePrice, lastPurchaseExchangeRate]), rateOf(order))
      return numDiv(numMul([price, beishu]), lastPurchasebeishu, 4)
    },
  },
  biaozhun: {
    name: '标准',
    offer: ({ purchaseCurrency, purchase }) => [purchaseCurrency, purchase],
    price: (line, order) => perUnit(line.purchase, line, order),
  },
  gongyingshang: {
    name: '供应商报价',
    offer: ({ purchaseCurrency, supplierPurchasePrice }) => [purchaseCurrency, supplierPurchasePrice],
    price: (line, order) => perUnit(line.supplierPurchasePrice, line, order),
  },
  dingdan: {
    name: '订单采购价',
    offer: ({ offerPurchasePrice }, { base }) => [base, offerPurchasePrice],
    price({ offerPurchasePrice, beishu }, order) {
      const price = order.base === order.currency ? offerPurchasePrice : numDiv(offerPurchasePrice, rateOf(order), 4)
      return numMul([price, beishu])
    },
  },
} satisfies Record<string, Source>

export type PriceSource = keyof typeof priceSources

/** The price that a source has for a line, if it has one. */
export function priceFrom(source: PriceSource, line: DraftLine, order: OrderCurrency): number | undefined {
  const { offer, price }: Source = priceSources[source]
  return Number(offer(line, order)[1]) ? price(line, order) : undefined
}
