import { may, hiddenPrice, t } from '@/foundation'
import {
  dispatchSourceFormatter,
  formatDate,
  formatMoney,
  formatNumber,
  type Numeric,
  type Unit,
  unitMultiple,
  unitName,
  utils,
} from '@/foundation/util'
import { openPurchase } from '@/purchasing'
import { openWaybill } from '@/shipping'
import type { LineProgress } from './progress'
import type { BoughtLine, PlannedLine, SentLine } from './progress.api'

type Fact = [label: string, value: Numeric, hint?: string]

const quantity = (amount: Numeric, of: Unit) => {
  const multiple = unitMultiple(of)
  return `${formatNumber(amount)} ${unitName(of)}${multiple && ` (${multiple})`}`
}
const price = ({ currency, price }: { currency: string; price: number | null }) =>
  may('seeCosts') ? `${currency} ${formatMoney(price)}` : hiddenPrice

export const soldFacts = (line: LineProgress): Fact[] => [
  ['销售单价', `${line.currency} ${formatMoney(line.price)}`],
  ['数量', quantity(line.amount, line)],
  ['总金额', formatMoney(utils.numMul([line.price, line.amount]))],
]
export const boughtFacts = (line: BoughtLine): Fact[] => [
  ['采购', line.purchaseCode],
  ['数量', quantity(line.count, line)],
  ['采购价', price(line)],
  ['货好日期', formatDate(line.huohaoDate)],
  ['到货日期', formatDate(line.deliverynoticeDate)],
  ['交货期', formatDate(line.deliveryDate)],
  ['入库', formatNumber(line.batchCount)],
  ['发货', formatNumber(line.dispatchCount)],
]
export const plannedFacts = (line: PlannedLine): Fact[] => [
  ['出运', line.waybillCode],
  ['数量', quantity(line.count, line)],
  ['锁定库存##state', formatNumber(line.lockCount)],
  ['发货', formatNumber(line.dispatchCount)],
]
export const sentFacts = (line: SentLine): Fact[] => [
  ['数量', formatNumber(line.dispatchProductCount)],
  ['采购价', price(line)],
  ['单号', line.relatedCode, t('来源为采购时是采购单号，来源为库存时为出库单号')],
]
/** The dispatched goods in the chart, which doesn't show their shipment: with the number of their dispatch note. */
export const noteFacts = (line: SentLine): Fact[] => [
  ['单号', line.dispatchCode],
  ['数量', formatNumber(line.dispatchProductCount)],
  ['来源', dispatchSourceFormatter(line)],
]

const shortNames: Record<string, string> = {
  销售单价: '单价',
  采购: '单号',
  出运: '单号',
  '锁定库存##state': '已锁定',
}
/** Shortens labels for the chart: the bar already tells the kind of record. */
export const withShortLabels = (facts: Fact[]): Fact[] =>
  facts.map(([label, ...rest]) => [shortNames[label] ?? label, ...rest])

/** Only buyers and finance may open purchase orders. */
export const purchaseOpener = ({ purchaseid }: BoughtLine) =>
  may('openPurchases') ? () => openPurchase(purchaseid) : undefined
/** The service leaves out the id of a shipment that the user may not open. */
export const waybillOpener = ({ waybillInfoid: id }: PlannedLine) => (id ? () => openWaybill(id) : undefined)
