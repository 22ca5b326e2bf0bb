/*
 * Calculates what screens show of a shipment: price, receipts, progress, charges, tax rebate,
 * profit and labels. `waybillFigures` combines the shipment's lines with its receipts and charges,
 * and `waybillRow` lays these figures over the stored record and derives the automatic labels from
 * them. Nothing is saved here, so the figures follow the records at each call, except where
 * amounts in closed books replace them. Steps and automatic labels depend on the order of their
 * lists.
 */
import { formatTotal } from '../../src/foundation/util/decimals'
import { progressStates, rebateStates } from '../../src/foundation/util/stateCodes'
import type { WaybillFigures, WaybillTrace } from '../../src/shipping/shipping.types'
import { countryName } from '../countries'
import { userName } from '../people'
import { addDays, cents, combineProgress, money, roundFloat, sumOf } from './amounts'
import { waybillLineFigures } from './boughtAndSent'
import { chargedInBase, chargedMoney, chargesOn, paymentDigests, receiptState, type Language } from './cash'
import { receiptsOf } from './receipts'
import {
  dispatchProducts,
  invoiceWaybills,
  offerProducts,
  rebates,
  rebateWaybills,
  waybillProducts,
  type StoredWaybill,
  type StoredWaybillLine,
} from './records'
import { costsOfLine, invoicedCount, newest, overdue, profitOf, profitText, typedLabels, type LineCosts } from './sums'

/** The costs of a shipment line: those in closed books, else what its goods, taxes and duties cost now. */
export function costsOfShipmentLine(
  line: StoredWaybillLine,
  { needDeclaration, exchangeRate }: StoredWaybill,
): LineCosts {
  const ordered = offerProducts.get(line.offerProductid)!
  // `accounted` is spread last so that closed amounts win over current ones. Without it, the
  // calculated costs stay as they are.
  return { ...costsOfLine(ordered, needDeclaration === '是', exchangeRate, line), ...line.accounted }
}

/** A shipment has reached a step once it has the step's date. */
const stepDates: (keyof WaybillTrace)[] = [
  'dingcangDate',
  'fahuoDate',
  'fangxingDate',
  'sjzyDate',
  'receivetidanDate',
  'jiaodanDate',
  'daogangDate',
  'wanchengDate',
]

/** Whether the ship has left: the day of loading or that of a later step is known. */
export const isLoaded = (waybill: StoredWaybill) =>
  stepDates.slice(stepDates.indexOf('sjzyDate')).some((date) => waybill[date])

export function waybillFigures(waybill: StoredWaybill, language: Language = 'zh'): WaybillFigures {
  const { id, currencyEname, exchangeRate: rate, freight, payday, deliveryDate } = waybill
  const ownCurrency: [string, number] = [currencyEname, rate]
  const lines = waybillProducts.by('waybillid', id)
  const figures = lines.map(waybillLineFigures)
  // In the shipment's own currency; the profit below needs it times the rate, for example 2000 × 7
  // = 14000.
  const totalPrice = roundFloat(freight + sumOf(figures, ({ fenxiangzongjia }) => fenxiangzongjia))
  // `receiveMoney` is what came in and is displayed. `paid` also includes amounts that the
  // customer needn't pay any more, so it decides the state.
  const { receiveMoney, paid } = receiptsOf(waybill)
  const charges = chargesOn(id, '出运单')
  const sold = lines.map((line) => costsOfShipmentLine(line, waybill))
  // A result in closed books replaces the calculation as a whole.
  const result = waybill.accounted ?? profitOf(totalPrice * rate, chargedInBase(charges), sold)
  const rebate = newest(rebateWaybills.by('waybillid', id))
  const dispatched = combineProgress(figures.map(({ dispatchState }) => dispatchState))
  // `figures` has the same order as `lines`, so the index finds the ordered count. A single line
  // with too much leads to state 3, but only once all goods are dispatched.
  const tooMuch = figures.some(({ dispatchCount }, index) => dispatchCount > lines[index].count)
  // `step` is the position of the last known date, even if earlier ones are missing: 0 without
  // dates, 4 if only `sjzyDate` is set, 8 at the end. A `payday` of 0 still gives a due date; only
  // null means none. Until a rebate is recorded, `preRebateMoney` is the sum that the lines lead
  // to expect.
  return {
    userName: userName(waybill.user_id),
    offerUserName: userName(waybill.offerUserid),
    countryName: countryName(waybill.countryid),
    currency: currencyEname,
    totalPrice,
    step: stepDates.findLastIndex((date) => waybill[date]) + 1,
    receiveMoney,
    receiveState: receiptState(paid, totalPrice, rate, waybill.receiveFinish),
    receiveDigest: `${money(currencyEname, receiveMoney)} / ${formatTotal(totalPrice)}`,
    needReceiveDate: payday === null || !deliveryDate ? '' : addDays(deliveryDate, payday),
    dispatchState: dispatched === progressStates.all && tooMuch ? 3 : dispatched,
    rebateStatus: rebate ? (rebates.get(rebate.rebateid)?.status ?? rebateStates.waits) : rebateStates.none,
    preRebateMoney: rebate?.money ?? sumOf(sold, (line) => line.rebate),
    payMoney: chargedMoney(charges, ownCurrency),
    paydigests: paymentDigests(charges, language),
    lirunDigests: lines.length ? profitText(result) : '',
    profit: result.profit,
    profitRate: result.margin,
  }
}

/** Labels that follow from a shipment's figures. Users can type others. */
const automaticLabels = ['收款异常', '全部发货', '采购发票收齐', '费用发票收齐', '出口退税']
export const typedShipmentLabels = (labels: string) => typedLabels(labels, automaticLabels)

export function waybillRow(waybill: StoredWaybill, language?: Language) {
  const figures = waybillFigures(waybill, language)
  const dispatched = waybillProducts
    .by('waybillid', waybill.id)
    .flatMap(({ id }) => dispatchProducts.by('waybillProductid', id))
  const costs = chargedInBase(chargesOn(waybill.id, '出运单'))
  const invoicedCosts = sumOf(invoiceWaybills.by('waybillid', waybill.id), ({ money }) => money)
  // One condition for each entry of `automaticLabels`, in the same order. `every` is true for an
  // empty list, so the third needs the check that something was dispatched. Likewise, a shipment
  // without charges doesn't count as fully invoiced.
  const states = [
    figures.receiveState < progressStates.all && overdue(figures.needReceiveDate, 'w'),
    figures.dispatchState >= progressStates.all,
    figures.dispatchState > progressStates.none &&
      dispatched.every((line) => invoicedCount(line.id) === line.dispatchProductCount),
    costs > 0 && cents(invoicedCosts) >= cents(costs),
    figures.rebateStatus === rebateStates.paid,
  ]
  // Typed labels come first, then the automatic ones that hold now.
  const labels = [typedShipmentLabels(waybill.sysLabel), ...automaticLabels.filter((_, index) => states[index])]
  // `sysLabel` has to come last, or the stored text would replace the new one.
  return { ...waybill, ...figures, sysLabel: labels.filter(Boolean).join(',') }
}
