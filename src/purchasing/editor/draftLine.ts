import { nameOf, packed, utils, type Numeric } from '@/foundation/util'
import type { PickedProduct } from '@/products'
import { goodsOf } from '@/sales'
import type { LastPurchase, PurchaseCost, PurchaseLineDetail, WaitingLine } from '../purchasing.types'

const { numAddArr, numDiv, numMul } = utils

type Typed = 'count' | 'price' | 'vatrate'

/** A line that is being written, with what the price sources say about its product. */
export type DraftLine = Partial<Omit<PurchaseLineDetail, Typed>> &
  Partial<Record<Typed, Numeric>> &
  Partial<LastPurchase> & { supplierPurchasePrice?: number | null }
export type DraftCost = Partial<Omit<PurchaseCost, 'money'>> & { money?: Numeric }

/** In the unit that the order line sells. */
export const waitsFor = ({ amount, purchaseCount }: WaitingLine) => numAddArr([amount, -purchaseCount])

/** The line that buys what an order line still waits for, in the unit that it sells. */
export function lineFor(order: WaitingLine): DraftLine {
  const { unitlist = [], unit: xiaoshouunit, purchaseRemark: remark } = order
  const beishu = Number(order.xiaoshoubeishu) || 1
  const unit = unitlist.find((one) => Number(one.beishu) === beishu)
  const waits = waitsFor(order)
  return {
    ...order,
    id: undefined,
    unitlist,
    beishu,
    xiaoshoubeishu: beishu,
    xiaoshouunit,
    remark,
    is_bom: 0,
    ...(unit && { unitCname: unit.cname, unitEname: unit.ename }),
    count: waits,
    waitPurchaseCount: waits,
    price: null,
    deliveryDate: '',
    huohaoDate: '',
  }
}

/** The line that buys a part of an order line's product; it waits for so many standard units. */
export function partFor(order: WaitingLine, product: PickedProduct, remaining: number): DraftLine {
  const { unitCname: cname, unitEname: ename } = product
  return {
    ...lineFor(order),
    ...goodsOf(product),
    unitlist: [{ cname, ename, beishu: 1 }],
    xiaoshoubeishu: 1,
    xiaoshouunit: cname,
    count: remaining,
    waitPurchaseCount: remaining,
    is_bom: 1,
    offerPurchasePrice: null,
  }
}

/** A line for stock. */
export const lineOf = (product: PickedProduct): DraftLine => ({ ...goodsOf(product), offerProductid: 0, is_bom: 0 })

export const soldUnit = ({ unitlist = [], xiaoshouunit: cname }: DraftLine) =>
  nameOf(unitlist.find((unit) => unit.cname === cname) ?? { cname })

/** In another unit, a line for an order buys again what the order waits for. */
export function changeUnit(line: DraftLine, name: string) {
  const { ename, beishu } = line.unitlist!.find(({ cname }) => cname === name)!
  Object.assign(line, { unitCname: name, unitEname: ename, beishu })
  if (!line.count || !line.offerProductid) return
  line.count = numDiv(numMul([line.waitPurchaseCount, line.xiaoshoubeishu]), beishu, 4)
}

export const lineTotal = ({ price, count }: DraftLine) => numMul([price, count])
export const costTotal = (costs: readonly DraftCost[]) => numAddArr(costs, ({ money }) => money)

/** The lines as the service stores them. */
export const sentLines = (lines: readonly DraftLine[]) =>
  lines.map((line) => ({
    ...line,
    fenxiangzongjia: lineTotal(line) || '',
    fenxiangtiji: packed(line, line.count).volume,
  }))

const missing = (value: Numeric) => value === undefined || value === null || value === '' || isNaN(Number(value))

/** What the first line that can't be saved lacks, and in which field. */
export function lineFault(lines: readonly DraftLine[]) {
  for (const [line, { count, price, deliveryDate }] of lines.entries()) {
    if (missing(count)) return { line, field: '数量', text: '请输入数量' }
    if (Number(count) <= 0) return { line, field: '数量', text: '数量必须大于0' }
    if (missing(price)) return { line, field: '含税采购价', text: '请输入采购价' }
    if (Number(price) < 0) return { line, field: '含税采购价', text: '采购价必须不能为负' }
    if (!deliveryDate) return { line, field: '交货期', text: '请输入交货期' }
  }
}
