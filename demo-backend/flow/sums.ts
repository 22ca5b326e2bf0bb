import { formatTotal, fromStandardUnits, percent } from '../../src/foundation/util/decimals'
import { isOrder, offerStates, paymentStates, progressStates } from '../../src/foundation/util/stateCodes'
import type { OfferFigures, OfferLine, OfferLineFigures } from '../../src/sales/sales.types'
import type { PurchaseFigures, PurchaseLineFigures } from '../../src/purchasing/purchasing.types'
import { countryName } from '../countries'
import { userName } from '../people'
import { orgset } from '../seed/organisation'
import { today } from '../time'
import { addDays, cents, combineProgress, doneOf, money, piecesOf, progress, roundFloat, sumOf } from './amounts'
import { isInForce } from './books'
import { amountOnShipments, boughtAmount, deliveredOf, isBoughtLine, partsListOf, sentOf } from './boughtAndSent'
import {
  canClaim,
  chargedInBase,
  chargedMoney,
  chargesOn,
  manualState,
  paymentDigests,
  receiptState,
  type Language,
} from './cash'
import { leftToBuy } from './goodsToBuy'
import { receiptsOf } from './receipts'
import {
  deliveryNoticeProducts,
  deliveryNotices,
  dispatchProducts,
  invoiceNoticeProducts,
  invoiceProducts,
  offerCosts,
  offerProducts,
  offers,
  products,
  purchaseCosts,
  purchaseProducts,
  purchases,
  qualityCheckProducts,
  stockMoves,
  warebatches,
  waybillFees,
  waybillProducts,
  type StoredDispatchLine,
  type StoredOffer,
  type StoredOfferLine,
  type StoredPurchase,
  type StoredPurchaseLine,
  type StoredWaybillLine,
} from './records'
import { heads } from './terms'

// ---- Purchases

export const newest = <T extends { id: number }>(rows: readonly T[]) =>
  rows.reduce<T | undefined>((last, row) => (last && last.id > row.id ? last : row), undefined)

/** Whether the goods of a purchase line may be dispatched or taken into stock: its newest notice and result decide. */
function arrival(line: StoredPurchaseLine) {
  const notice = newest(deliveryNoticeProducts.by('purchaseproductid', line.id))
  const head = notice && deliveryNotices.get(notice.deliverynoticeid)
  const result = notice && newest(qualityCheckProducts.by('deliverynoticeproductid', notice.id))
  return {
    deliverynoticeCreateTime: head?.createTime ?? '',
    deliverynoticeDate: head?.deliveryDate ?? '',
    qualityRequired: notice?.qualityRequired ?? null,
    qualityCheckState: result?.state ?? null,
    allowDelivery: !notice?.qualityRequired || result?.state === 1,
  }
}

function deliveryCounts(line: StoredPurchaseLine) {
  const { id, count, beishu } = line
  const { dispatched, stocked } = deliveredOf(line)
  const units = dispatchProducts
    .by('purchaseproductid', id)
    .map(({ waybillProductid }) => waybillProducts.get(waybillProductid)?.beishu ?? 1)
  const delivered = doneOf(count, beishu, dispatched + stocked, ...units)
  // Screens calculate the rest from these figures: all three have to agree.
  const batchCount = dispatched ? fromStandardUnits(stocked, beishu) : delivered
  return {
    dispatchCount: roundFloat(delivered - batchCount),
    batchCount,
    shengyushuliang: roundFloat(count - delivered),
  }
}

export function purchaseLineFigures(line: StoredPurchaseLine): PurchaseLineFigures {
  const order = offerProducts.get(line.offerProductid)
  const offer = order && offers.get(order.offer_id)
  const delivered = deliveryCounts(line)
  return {
    ...delivered,
    ...arrival(line),
    fenxiangzongjia: roundFloat(line.count * line.price),
    dispatchState: progress(line.count - delivered.shengyushuliang, line.count),
    offer_id: offer?.id ?? 0,
    offer_number: offer?.offer_number ?? '',
    offerUsername: userName(offer?.user_id),
    supplierDigest: products.get(line.product_id)?.supplierDigest ?? '',
  }
}

/** Dispatched lines with goods of a purchase line, also from a batch of stock that this line was the first to fill. */
function dispatchedFrom({ id }: StoredPurchaseLine): StoredDispatchLine[] {
  const filled = stockMoves
    .by('purchaseproductid', id)
    .map(({ warebatchid }) => warebatchid)
    .filter(
      (batch, index, all) =>
        all.indexOf(batch) === index && stockMoves.by('warebatchid', batch)[0].purchaseproductid === id,
    )
  return [
    ...dispatchProducts.by('purchaseproductid', id),
    ...filled.flatMap((batch) => dispatchProducts.by('warebatchid', batch)),
  ]
}

export const invoicedCount = (dispatchProductid: number) =>
  sumOf(invoiceProducts.by('dispatchProductid', dispatchProductid), ({ invoiceCount }) => invoiceCount)

export const noticedCount = (dispatchProductid: number) =>
  sumOf(invoiceNoticeProducts.by('dispatchProductid', dispatchProductid), ({ count }) => count)

/** The day until which a purchase order has to be paid, counted from its last delivery. */
export function payDateOf({ id, payday }: StoredPurchase) {
  const [last] = purchaseProducts.by('purchaseid', id).map(({ deliveryDate }) => deliveryDate).sort().reverse() // prettier-ignore
  return last ? addDays(last, payday) : ''
}

export function purchaseFigures(purchase: StoredPurchase, language: Language = 'zh'): PurchaseFigures {
  const { id, currency, exchangeRate, payFinish } = purchase
  const lines = purchaseProducts.by('purchaseid', id)
  const delivered = lines.map((line) => ({ line, ...deliveryCounts(line) }))
  const freight = sumOf(purchaseCosts.by('purchaseid', id), ({ money }) => money)
  const totalPrice = roundFloat(freight + sumOf(lines, ({ count, price }) => count * price))
  const charges = chargesOn(id, '采购单')
  const payed = paidForGoods(purchase)
  const dispatched = lines.flatMap(dispatchedFrom)
  return {
    createUsername: userName(purchase.user_id),
    freight,
    totalPrice,
    payMoney: chargedMoney(charges, [currency, exchangeRate]),
    paydigests: paymentDigests(chargesOn(id, '采购单', '采购其他费用'), language),
    payState:
      manualState(payFinish, totalPrice - payed) ?? (totalPrice <= 0 ? 2 : progress(cents(payed), cents(totalPrice))),
    payDate: payDateOf(purchase),
    comeMoney: cents(
      sumOf(delivered, ({ line, shengyushuliang }) => {
        if (!shengyushuliang) return line.count * line.price
        const { dispatched, stocked } = deliveredOf(line)
        return ((dispatched + stocked) * line.price) / (line.beishu || 1)
      }),
    ),
    fahuoState: combineProgress(
      delivered.map(({ line, shengyushuliang }) => progress(line.count - shengyushuliang, line.count)),
    ),
    invoiceState: progress(
      sumOf(dispatched, ({ id }) => invoicedCount(id)),
      sumOf(dispatched, ({ dispatchProductCount }) => dispatchProductCount),
    ),
  }
}

/** The amount paid for a purchase order's goods. Lists show the amount requested. */
export const paidForGoods = ({ id, currency, exchangeRate }: StoredPurchase) =>
  chargedMoney(
    chargesOn(id, '采购单').filter(({ request }) => request.payState === paymentStates.paid),
    [currency, exchangeRate],
  )

// ---- What goods cost

/** The cost of a standard unit, in the base currency. */
const purchasedUnitCost = ({ price, beishu, purchaseid }: StoredPurchaseLine) =>
  (price * purchases.get(purchaseid)!.exchangeRate) / (beishu || 1)
export function unitCostOf({ purchaseproductid, warebatchid }: StoredDispatchLine) {
  const line = purchaseProducts.get(purchaseproductid)
  return line ? roundFloat(purchasedUnitCost(line)) : (warebatches.get(warebatchid)?.price ?? 0)
}

function average(parts: { count: number; price: number }[]): number | undefined {
  const count = sumOf(parts, (part) => part.count)
  return count > 0 ? roundFloat(sumOf(parts, (part) => part.count * part.price) / count) : undefined
}

/** The average price of the dispatched goods, else of the bought goods, else the purchase price in the order line. */
function purchasePrice(line: StoredOfferLine, shipped: readonly StoredWaybillLine[]): number {
  const dispatched = shipped.flatMap(({ id }) => dispatchProducts.by('waybillProductid', id))
  const bought = purchaseProducts
    .by('offerProductid', line.id)
    .filter((purchased) => !purchased.is_bom && isBoughtLine(purchased))
  return (
    average(dispatched.map((sent) => ({ count: sent.dispatchProductCount, price: unitCostOf(sent) }))) ??
    average(bought.map((line) => ({ count: piecesOf(line), price: purchasedUnitCost(line) }))) ??
    line.purchase ??
    0
  )
}

export interface LineCosts {
  /** The purchase price of a standard unit. The other costs are those of the whole line. */
  price: number
  purchase: number
  rebate: number
  duty: number
  processing: number
}

/** The refund of the VAT in a purchase price. */
export const rebateOf = (purchase: number, { vatrate, rebaterate }: Pick<OfferLine, 'vatrate' | 'rebaterate'>) =>
  ((purchase / (1 + vatrate / 100)) * rebaterate) / 100

/** The costs of an order line, or of the part of it that is on a shipment, in the base currency. */
export function costsOfLine(
  line: StoredOfferLine,
  declared: boolean,
  rate: number,
  shipped?: StoredWaybillLine,
): LineCosts {
  const { finishedCost, exportrate } = line
  const sold = shipped ?? { ...line, count: line.amount }
  const { count, price } = sold
  const pieces = piecesOf(sold)
  const cost = purchasePrice(line, shipped ? [shipped] : waybillProducts.by('offerProductid', line.id))
  const purchase = cents(cost * pieces)
  return {
    price: cost,
    purchase,
    rebate: declared ? cents(rebateOf(purchase, sold)) : 0,
    duty: declared ? cents((price * count * rate * exportrate) / 100) : 0,
    processing: cents(finishedCost * pieces),
  }
}

/** `profit` is in the base currency, `margin` in percent of the receipts. */
export function profitOf(receipts: number, costs: number, lines: LineCosts[]) {
  const goods = sumOf(lines, ({ purchase, rebate, duty, processing }) => purchase + duty + processing - rebate)
  const profit = cents(receipts - costs - goods)
  return { profit, margin: receipts ? cents((100 * profit) / receipts) : null }
}

export const profitText = ({ profit, margin }: { profit: number; margin: number | null }) =>
  money(orgset().basicCurrency, profit) + (margin === null ? '' : ` · ${percent(margin)}`)

// ---- Orders

export function offerLineFigures(line: StoredOfferLine): OfferLineFigures {
  const purchaseCount = boughtAmount(line)
  const begun = purchaseProducts.by('offerProductid', line.id).some(isBoughtLine) ? 1 : 0
  return {
    fenxiangzongjia: lineTotal(line),
    unit: line.unitCname,
    purchaseCount,
    waybillCount: amountOnShipments(line),
    purchaseState: line.noPurchase ? 3 : purchaseCount >= line.amount ? 2 : begun,
    is_bom: partsListOf(line).length ? 1 : 0,
    priceTerms: line.price_term,
  }
}
/**
 * The state to show for an order line: goods that have left from free stock needn't be bought. `state` is that of
 * `offerLineFigures`, which editors get. They send it back, and what is added to a line stored as `needless` is never bought.
 */
export function shownPurchaseState(line: StoredOfferLine, state: OfferLineFigures['purchaseState']) {
  const isSent = waybillProducts.by('offerProductid', line.id).some(sentOf)
  if (state >= progressStates.all || !isSent || leftToBuy(line) > 0) return state
  return state === progressStates.none ? progressStates.needless : progressStates.all
}
const lineTotal = ({ price, amount }: Pick<OfferLine, 'price' | 'amount'>) => roundFloat(price * amount)

/** The day until which an order has to be paid. */
export const offerDueDate = ({ gmt_create, delivery, payday }: StoredOffer) => addDays(gmt_create, delivery + payday)
/**
 * Nothing is overdue if the organisation has set no number of days, or claims no receipts for this kind of document.
 */
export function overdue(date: string, documents: 'o' | 'w') {
  const most = Number(orgset().orderReveiveOverdue)
  return canClaim(documents) && most > 0 && !!date && addDays(date, most) < today()
}

/** A label that orders with overdue payments get automatically. Users can type others. */
const overdueLabel = '收款异常'
export const typedLabels = (labels: string, automaticLabels = [overdueLabel]) =>
  labels
    .split(',')
    .filter((label) => label && !automaticLabels.includes(label))
    .join(',')
const withOverdueLabel = (labels: string, isLate: boolean) => [labels, isLate && overdueLabel].filter(Boolean).join(',')

export function offerFigures(offer: StoredOffer, language: Language = 'zh'): OfferFigures {
  const { id, currencyEname, exchange_rate: rate } = offer
  const ownCurrency: [string, number] = [currencyEname, rate]
  const lines = offerProducts.by('offer_id', id)
  const costs = offerCosts.by('offer_id', id)
  const figures = lines.map(offerLineFigures)
  const saleTotalCost = sumOf(costs, ({ salemoney }) => salemoney)
  const total_money = roundFloat(saleTotalCost + sumOf(lines, lineTotal))
  const { receiveMoney, paid } = receiptsOf(offer)
  const charges = chargesOn(id, '订单')
  // Until bills exceed them, the costs that the merchandiser expects count.
  const expected = sumOf(costs, ({ mermoney }) => Math.max(0, mermoney ?? 0))
  const result =
    offer.accounted ??
    profitOf(
      total_money * rate,
      Math.max(chargedInBase(charges), expected * rate),
      lines.map((line) => costsOfLine(line, offer.market !== '内销', rate)),
    )
  return {
    userName: userName(offer.user_id),
    headName: heads.get(offer.headid)?.name ?? '',
    countryCname: countryName(offer.destination_country_id),
    total_money,
    saleTotalCost,
    merTotalCost: sumOf(costs, ({ mermoney }) => mermoney ?? 0),
    useTotalCost: sumOf(waybillFees.by('offer_id', id), ({ fright }) => fright),
    receiveMoney,
    receiving_state: receiptState(paid, total_money, rate, offer.receiveFinish),
    receiveDigest: `${money(currencyEname, receiveMoney)} / ${formatTotal(total_money)}`,
    /** Looks through the whole stock: only for callers who need the state. */
    get purchaseState() {
      const needed = lines
        .map((line, index) => shownPurchaseState(line, figures[index].purchaseState))
        .filter((state) => state !== progressStates.needless)
      return lines.length && !needed.length ? progressStates.needless : combineProgress(needed)
    },
    waybillState: combineProgress(
      figures.map(({ waybillCount }, index) => progress(waybillCount, lines[index].amount)),
    ),
    payMoney: chargedMoney(charges, ownCurrency),
    paydigests: paymentDigests(charges, language),
    productDigests: lines
      .map(
        ({ productCname, productType, amount, unitEname }) => `${productCname} ${productType} × ${amount} ${unitEname}`,
      )
      .join('; '),
    lirunDigests: lines.length ? profitText(result) : '',
    total_profit_order: result.profit,
    profit_margin_order: result.margin,
  }
}

/** An order as screens show it: with its figures, and the label and state that follow from them. */
export function offerRow(offer: StoredOffer, language?: Language) {
  const figures = offerFigures(offer, language)
  const isLate =
    isOrder(offer) &&
    isInForce(offer) &&
    figures.receiving_state < progressStates.all &&
    overdue(offerDueDate(offer), 'o')
  return {
    ...offer,
    ...figures,
    label: withOverdueLabel(offer.label, isLate),
    approve_state: offer.check_date ? offerStates.accounted : offer.approve_state,
  }
}
