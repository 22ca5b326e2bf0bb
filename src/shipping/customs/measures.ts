import { toStandardUnits, utils, type Numeric } from '@/foundation/util'
import type { CustomsFields } from './customs.api'

const { numAddArr, numDiv, numMul } = utils

/** Totals of a shipment: the product field that each one sums up, and its unit. */
export const totals: Record<string, { of: string; unit: string }> = {
  产品总体积: { of: '分项体积', unit: '立方米' },
  产品总净重: { of: '分项净重', unit: 'KG' },
  产品总毛重: { of: '分项毛重', unit: 'KG' },
  产品包装总数量: { of: '包装数量', unit: '' },
}

export const totalsOf = (products: CustomsFields[]): CustomsFields =>
  Object.fromEntries(Object.entries(totals).map(([total, { of }]) => [total, numAddArr(products, (one) => one[of])]))

/** Whether two weights are equal, apart from rounding to two decimals. */
const alike = (one: Numeric, other: Numeric) => Math.abs(numAddArr([one, -Number(other ?? 0)])) < 0.006

/**
 * Recalculates weights, volume and number of cartons after the user has corrected a product's packing. Keeps a figure that
 * didn't match the former packing: the user has typed it, or it is the sum of different cartons. `weighed`: the user has
 * entered the weights of a carton himself.
 */
export function followMeasures(product: CustomsFields, before: CustomsFields, weighed = false) {
  // With more pieces in a carton, the carton weighs more; the goods as a whole weigh the same.
  const growth = Number(before.包装内数量) ? numDiv(product.包装内数量, before.包装内数量) : 0
  if (growth && growth !== 1 && !weighed) {
    const more = numMul([before.净重, growth - 1], 6)
    const weights = ['净重', '毛重'].filter((weight) => Number(before[weight]))
    for (const weight of weights) product[weight] = numAddArr([before[weight], more])
  }
  const pieces = toStandardUnits(product.报关数量, product.报关单位换算关系 || 1)
  const wereFull = alike(numMul([before.净重, before.包装数量]), before.分项净重)
  const filled = !wereFull && Number(before.净重) ? numDiv(before.分项净重 || 0, before.净重) : 0
  // The last carton may be half full: it counts as a whole carton, but only with the weight of its pieces.
  const full = ({ 包装内数量, 包装数量 }: CustomsFields) =>
    pieces && Number(包装内数量) ? numDiv(pieces, 包装内数量) : filled || 包装数量
  const net = (one: CustomsFields) => numMul([one.净重, full(one)], 2)
  const tare = ({ 包装数量, 净重, 毛重 }: CustomsFields) => numMul([包装数量, numAddArr([毛重, -Number(净重)])])
  const follow = (name: string, work: (one: CustomsFields) => number) => {
    const [former, now] = [work(before), work(product)]
    if (former !== now && product[name] === before[name] && alike(former, before[name])) product[name] = now
  }
  follow('包装数量', (one) => Math.ceil(Number(full(one))))
  follow('体积', ({ 长, 宽, 高 }) => numDiv(numMul([长, 宽, 高]), 1_000_000))
  follow('分项体积', ({ 体积, 包装数量 }) => numMul([体积, 包装数量]))
  const gross = (one: CustomsFields) => numAddArr([net(one), tare(one)])
  follow('分项毛重', gross)
  // Full cartons with less in them may weigh the same.
  if (net(before) !== net(product) && alike(gross(before), before.分项毛重)) product.分项净重 = net(product)
}
