import { roundPrice, utils, type Numeric } from '@/foundation/util'
import type { DraftLine } from './draftLine'

const { numDiv, numMul } = utils

/** The currency of a purchase order, and exchange rates. */
export interface OrderCurrency {
  currency?: string
  /** The value of one unit of `currency` in the base currency. */
  exchangeRate?: Numeric
  base: string
  /** The values of other currencies in the base currency. */
  rates: Record<string, number>
}

type SourcePrice = [currency: string | undefined, price: Numeric]
interface Source {
  name: string
  /** The price as the source has it, in the source's currency and unit. */
  original(line: DraftLine, order: OrderCurrency): SourcePrice
  /** The price in the order's currency, for the unit of the line. */
  price(line: DraftLine, order: OrderCurrency): number
}

const rateOf = ({ exchangeRate }: OrderCurrency) => Number(exchangeRate) || 1

/** Converts a price that is per standard unit, and in the currency of the product's standard price. */
function perUnit(price: Numeric, { purchaseCurrency = '', beishu }: DraftLine, order: OrderCurrency) {
  if (purchaseCurrency === order.currency) return numMul([price, beishu])
  return numMul([roundPrice(numDiv(numMul([price, order.rates[purchaseCurrency] ?? 1]), rateOf(order))), beishu])
}

/** The sources differ in the step at which they round. */
export const priceSources = {
  shangci: {
    name: '上次',
    // Without the size of its unit, the price is useless.
    original: ({ lastPurchaseCurrency, lastPurchasePrice, lastPurchasebeishu }) => [
      lastPurchaseCurrency,
      Number(lastPurchasebeishu) ? lastPurchasePrice : null,
    ],
    price({ lastPurchasePrice, lastPurchaseCurrency, lastPurchaseExchangeRate, lastPurchasebeishu, beishu }, order) {
      const isSameCurrency = lastPurchaseCurrency === order.currency
      if (isSameCurrency && Number(lastPurchasebeishu) === Number(beishu)) return Number(lastPurchasePrice)
      const price = isSameCurrency
        ? lastPurchasePrice
        : numDiv(numMul([lastPurchasePrice, lastPurchaseExchangeRate]), rateOf(order))
      return roundPrice(numDiv(numMul([price, beishu]), lastPurchasebeishu))
    },
  },
  biaozhun: {
    name: '标准',
    original: ({ purchaseCurrency, purchase }) => [purchaseCurrency, purchase],
    price: (line, order) => perUnit(line.purchase, line, order),
  },
  gongyingshang: {
    name: '供应商报价',
    original: ({ purchaseCurrency, supplierPurchasePrice }) => [purchaseCurrency, supplierPurchasePrice],
    price: (line, order) => perUnit(line.supplierPurchasePrice, line, order),
  },
  dingdan: {
    name: '订单采购价',
    original: ({ offerPurchasePrice }, { base }) => [base, offerPurchasePrice],
    price({ offerPurchasePrice, beishu }, order) {
      const price =
        order.base === order.currency ? offerPurchasePrice : roundPrice(numDiv(offerPurchasePrice, rateOf(order)))
      return numMul([price, beishu])
    },
  },
} satisfies Record<string, Source>

export type PriceSource = keyof typeof priceSources

/** The price of a source for a line, in the order's currency; undefined if the source has none. */
export function priceFrom(source: PriceSource, line: DraftLine, order: OrderCurrency): number | undefined {
  const { original, price }: Source = priceSources[source]
  return Number(original(line, order)[1]) ? price(line, order) : undefined
}
