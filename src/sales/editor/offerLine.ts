import { packed, roundPrice, utils, type Numeric } from '@/foundation/util'
import type { EditorCost, EditorLine } from './newLine'

const { numAddArr, numDiv, numMul } = utils

export const lineTotal = ({ price, amount }: EditorLine) => numMul([price, amount])
export const goodsTotal = (lines: readonly EditorLine[]) => numAddArr(lines, lineTotal)
export const costTotal = (costs: readonly EditorCost[]) => numAddArr(costs, ({ salemoney }) => salemoney)

/** The price of an earlier sale, such as the customer's last order, converted to the line's unit and the offer's currency. */
export function earlierPrice(line: EditorLine, offer: { currencyEname?: string; exchange_rate?: Numeric }) {
  const { lastDealPrice, lastDealCurrency, lastDealExchange = 0, lastDealBeishu, beishu = 1 } = line
  if (!lastDealPrice || !Number(offer.exchange_rate)) return
  const isSameCurrency = lastDealCurrency === offer.currencyEname
  if (isSameCurrency && lastDealBeishu === beishu) return lastDealPrice
  const price = isSameCurrency ? lastDealPrice : numDiv(numMul([lastDealPrice, lastDealExchange]), offer.exchange_rate)
  return roundPrice(numDiv(numMul([price, beishu]), lastDealBeishu || 1))
}

interface Rates {
  base: string
  /** Units of the base currency for one of each currency. */
  rates: Record<string, number>
}

/** The purchase price in the base currency: null if the user may not see it, an empty text if it was emptied. */
function sentPurchase({ purchaseVisible, purchase, purchaseCurrency = '' }: EditorLine, { base, rates }: Rates) {
  if (!purchaseVisible) return { purchase: null }
  if (!Number(purchase) || purchaseCurrency === base || !rates[purchaseCurrency]) return { purchase: purchase ?? '' }
  return { purchase: roundPrice(numMul([rates[purchaseCurrency], purchase])), purchaseCurrency: base }
}

/** The lines as the service stores them. */
export const sentLines = (lines: readonly EditorLine[], rates: Rates) =>
  lines.map((line, sort) => ({
    ...line,
    sort,
    ...sentPurchase(line, rates),
    fenxiangzongjia: lineTotal(line),
    fenxiangtiji: packed(line, line.amount).volume,
  }))

const missing = (value: Numeric) => value === undefined || value === null || value === '' || isNaN(Number(value))

/** Finds the first line that can't be saved, the field that is wrong, and the message about it. */
export function lineFault(lines: readonly EditorLine[]) {
  for (const [line, { amount, price }] of lines.entries()) {
    if (missing(amount)) return { line, field: '数量', text: '请填写产品数量' }
    if (missing(price)) return { line, field: '单价', text: '请填写产品价格' }
    if (Number(amount) <= 0) return { line, field: '数量', text: '数量必须大于0' }
    if (Number(price) < 0) return { line, field: '单价', text: '单价不能为负数' }
  }
}
