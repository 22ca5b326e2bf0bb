import { roundPrice } from '../../src/foundation/util/decimals'
import type { LastDeal } from '../../src/sales/sales.types'
import { actions, data, refuse, type Call } from '../actions'
import { worksInSales } from '../customers/access'
import { worksOnOffer } from '../flow/access'
import { isDeal } from '../flow/books'
import { seesFigure } from '../flow/goods'
import { offerProducts, offers, productDiscounts, products, type StoredProduct } from '../flow/records'
import { rateOf } from '../flow/terms'
import { orgset } from '../seed/organisation'
import { companyOfSeller } from './editor'

/** The purchase price of a standard unit in the base currency. */
export function purchaseInBase({ purchase, purchaseCurrency }: Pick<StoredProduct, 'purchase' | 'purchaseCurrency'>) {
  const { basicCurrency } = orgset()
  const isConverted = !!purchaseCurrency && purchaseCurrency !== basicCurrency
  return purchase !== null && isConverted ? roundPrice(purchase * rateOf(purchaseCurrency)) : purchase
}

/** A document's currency and exchange rate. */
interface DocumentCurrency {
  currency: unknown
  rate: unknown
}

/**
 * A product's price in a document's currency, before any discount. It is 0 if the product has neither a selling price nor
 * a profit rate: salespeople agree on such a price with the customer.
 */
function guidePrice(product: StoredProduct, target: DocumentCurrency): number {
  const convert = (amount: number | null, currency: string) => {
    const source = currency || orgset().basicCurrency
    return source === target.currency ? (amount ?? 0) : ((amount ?? 0) * rateOf(source)) / Number(target.rate)
  }
  const { price_type, price, currency, purchase, purchaseCurrency, basic_profit, production_cost } = product
  if (price_type === 1) return convert(price, currency)
  if (basic_profit === null) return 0
  const bought = convert(purchase, purchaseCurrency)
  return bought && bought * (1 + basic_profit / 100) + convert(production_cost, '')
}

interface Sale {
  product_id: unknown
  amount: unknown
  beishu: unknown
}

/**
 * The recommended price range for a unit of a line, in the document's currency. `price_low` includes the discount that
 * salespeople (`discount_low`) or holders of the first approval right (`discount_medium`) may grant. Larger quantities
 * are cheaper.
 */
export function recommendedPrice(
  { product_id, amount, beishu }: Sale,
  target: DocumentCurrency,
  discount: 'discount_low' | 'discount_medium',
) {
  const product = products.get(product_id) ?? refuse('产品不存在或已被删除')
  const unit = Number(beishu) || 1
  const steps = productDiscounts.by('productid', product.id).filter((step) => step.amount <= Number(amount) * unit)
  const high = guidePrice(product, target) * unit * (1 - Math.max(0, ...steps.map((step) => step.discount)) / 100)
  const rounded = (price: number) => roundPrice(price, Number(orgset().commendPricePlace) || 0)
  return { price_low: rounded(high * (1 - product[discount] / 100)), price_high: rounded(high) }
}

/** The customer's last order of a product, without free samples. `except` leaves out the order that is being edited. */
export function lastDeal(companyId: unknown, productId: unknown, except?: number): LastDeal | undefined {
  const deals = offerProducts.by('product_id', Number(productId)).flatMap((line) => {
    const offer = offers.get(line.offer_id)!
    const bought = line.price > 0 && isDeal(offer)
    return bought && offer.company_id === Number(companyId) && offer.id !== except ? [{ line, offer }] : []
  })
  if (!deals.length) return
  const { line, offer } = deals.reduce((last, deal) => (deal.offer.gmt_create >= last.offer.gmt_create ? deal : last))
  return {
    lastDealPrice: line.price,
    lastDealBeishu: line.beishu,
    lastDealCurrency: offer.currencyEname,
    lastDealExchange: offer.exchange_rate,
    lastDealTime: offer.gmt_create,
  }
}

const currencyOf = ({ offerCurrencyEname: currency, offerExchangeRate: rate }: Call['args']): DocumentCurrency =>
  Number(rate) > 0 ? { currency, rate } : refuse('请先选择币种')

/** Only salespeople, and users who see sales prices in the product list anyway, get recommended prices. */
function needPrices({ user }: Call) {
  if (!worksInSales(user) && !seesFigure(user, '销售单价')) refuse('您没有权限执行此操作')
}

actions({
  'offer/getRecommendPrice'(call) {
    needPrices(call)
    const { args } = call
    const { productid: product_id, amount, beishu } = args
    return data(recommendedPrice({ product_id, amount, beishu }, currencyOf(args), 'discount_low'))
  },
  'offer/getAllRecommendPrice2'(call) {
    needPrices(call)
    const { args } = call
    const target = currencyOf(args)
    const lines: (Sale & { index: number })[] = args.productlist ?? []
    return data(lines.map((line) => ({ index: line.index, ...recommendedPrice(line, target, 'discount_low') })))
  },
  'offer/getLastDealInfo'(call) {
    const deal = lastDeal(companyOfSeller(call, call.args.company_id).id, call.args.product_id)
    return data(
      deal && {
        price: deal.lastDealPrice,
        gmt_create: deal.lastDealTime,
        currencyEname: deal.lastDealCurrency,
        exchange_rate: deal.lastDealExchange,
        beishu: deal.lastDealBeishu,
      },
    )
  },
  'offer/getProductHistroyPirce'({ args, user }) {
    const mayRead = worksOnOffer(user)
    const history = offerProducts.by('product_id', Number(args.product_id)).flatMap((line) => {
      const offer = offers.get(line.offer_id)!
      if (!offer.approve_state || !mayRead(offer)) return []
      const { offer_number, type, companyName, gmt_create, currencyEname } = offer
      const { amount, unitCname, unitEname, price, rebaterate, vatrate } = line
      const deal = { offer_number, type, companyName, gmt_create, currency: currencyEname }
      return [{ ...deal, amount, unitCname, unitEname, price, rebaterate, vatrate }]
    })
    return data(history.sort((one, other) => other.gmt_create.localeCompare(one.gmt_create)))
  },
})
