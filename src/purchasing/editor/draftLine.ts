import { nameOf, packed, toStandardUnits, utils, type Numeric } from '@/foundation/util'
import type { PickedProduct } from '@/products'
import { goodsOf } from '@/sales'
import type { LastPurchase, PurchaseCost, PurchaseLineDetail, WaitingLine } from '../purchasing.types'

const { numAddArr, numDiv, numMul } = utils

type Typed = 'count' | 'price' | 'vatrate'

/** A line in the editor, with known prices of its product. */
export type DraftLine = Partial<Omit<PurchaseLineDetail, Typed>> &
  Partial<Record<Typed, Numeric>> &
  Partial<LastPurchase> & { supplierPurchasePrice?: number | null }
export type DraftCost = Partial<Omit<PurchaseCost, 'money'>> & { money?: Numeric }

/** The quantity that still has to be bought for a sales order's line, in its unit. */
const neededBy = ({ amount, purchaseCount }: WaitingLine) => numAddArr([amount, -purchaseCount])

/** A purchase line for the quantity that a sales order's line still needs. */
export function lineForOrder(order: WaitingLine): DraftLine {
  const { unitlist = [], unit: xiaoshouunit, purchaseRemark: remark } = order
  const beishu = Number(order.xiaoshoubeishu) || 1
  const unit = unitlist.find((unit) => Number(unit.beishu) === beishu)
  const needed = neededBy(order)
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
    count: needed,
    waitPurchaseCount: needed,
    price: null,
    deliveryDate: '',
    huohaoDate: '',
  }
}

/** A purchase line for a part of a kit that a sales order sells. `needed`: the quantity, in standard units. */
export function lineForPart(order: WaitingLine, product: PickedProduct, needed: number): DraftLine {
  const { unitCname: cname, unitEname: ename } = product
  return {
    ...lineForOrder(order),
    ...goodsOf(product),
    unitlist: [{ cname, ename, beishu: 1 }],
    xiaoshoubeishu: 1,
    xiaoshouunit: cname,
    count: needed,
    waitPurchaseCount: needed,
    is_bom: 1,
    offerPurchasePrice: null,
  }
}

export const lineForStock = (product: PickedProduct): DraftLine => ({
  ...goodsOf(product),
  offerProductid: 0,
  is_bom: 0,
})

export const soldUnit = ({ unitlist = [], xiaoshouunit: cname }: DraftLine) =>
  nameOf(unitlist.find((unit) => unit.cname === cname) ?? { cname })

/** Changes the unit of a line. If it is for a sales order, its quantity becomes again what the order needs. */
export function setUnit(line: DraftLine, name: string) {
  const { ename, beishu } = line.unitlist!.find(({ cname }) => cname === name)!
  Object.assign(line, { unitCname: name, unitEname: ename, beishu })
  if (line.count && line.offerProductid)
    line.count = numDiv(toStandardUnits(line.waitPurchaseCount, line.xiaoshoubeishu), beishu, 4)
}

export const lineTotal = ({ price, count }: DraftLine) => numMul([price, count])
export const costTotal = (costs: readonly DraftCost[]) => numAddArr(costs, ({ money }) => money)

/** The lines as the service stores them. */
export const sentLines = (lines: readonly DraftLine[]) =>
  lines.map((line) => ({
    ...line,
    fenxiangzongjia: lineTotal(line) || '',
    /** The volume of the line's cartons, in m³. */
    fenxiangtiji: packed(line, line.count).volume,
  }))

const missing = (value: Numeric) => value === undefined || value === null || value === '' || isNaN(Number(value))

/** The first line that can't be saved, with the field that is wrong and a message. */
export function lineFault(lines: readonly DraftLine[]) {
  for (const [line, { count, price, deliveryDate }] of lines.entries()) {
    if (missing(count)) return { line, field: '数量', text: '请输入数量' }
    if (Number(count) <= 0) return { line, field: '数量', text: '数量必须大于0' }
    if (missing(price)) return { line, field: '含税采购价', text: '请输入采购价' }
    if (Number(price) < 0) return { line, field: '含税采购价', text: '采购价必须不能为负' }
    if (!deliveryDate) return { line, field: '交货期', text: '请输入交货期' }
  }
}
