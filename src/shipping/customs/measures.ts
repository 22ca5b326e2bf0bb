import { utils, type Numeric } from '@/foundation/util'
import type { CustomsFields } from './customs.api'

const { numAddArr, numDiv, numMul } = utils

/** What papers say of a whole shipment, and what of its products that is the sum of. */
export const totals: Record<string, { of: string; unit: string }> = {
  产品总体积: { of: '分项体积', unit: '立方米' },
  产品总净重: { of: '分项净重', unit: 'KG' },
  产品总毛重: { of: '分项毛重', unit: 'KG' },
  产品包装总数量: { of: '包装数量', unit: '' },
}

export const totalsOf = (products: CustomsFields[]): CustomsFields =>
  Object.fromEntries(Object.entries(totals).map(([total, { of }]) => [total, numAddArr(products, (one) => one[of])]))

/** Weights are rounded to the cent. */
const alike = (one: Numeric, other: Numeric) => Math.abs(numAddArr([one, -Number(other ?? 0)])) < 0.006

/**
 * What is worked out from a product's measures follows those that were corrected. What said something else before stays:
 * it was typed, or adds up cartons of several kinds. `weighed`: so were the weights of a carton.
 */
export function followMeasures(product: CustomsFields, before: CustomsFields, weighed = false) {
  // The goods weigh the same in however many cartons.
  const growth = Number(before.包装内数量) ? numDiv(product.包装内数量, before.包装内数量) : 0
  if (growth && growth !== 1 && !weighed) {
    const more = numMul([before.净重, growth - 1], 6)
    const known = ['净重', '毛重'].filter((weight) => Number(before[weight]))
    for (const weight of known) product[weight] = numAddArr([before[weight], more])
  }
  const pieces = numMul([product.报关数量, product.报关单位换算关系 || 1])
  const cartons =
    Number(before.分项净重) && Number(before.净重) ? numDiv(before.分项净重, before.净重) : product.包装数量
  // A carton that is begun counts whole, its goods by the piece.
  const full = ({ 包装内数量 }: CustomsFields) => (pieces && Number(包装内数量) ? numDiv(pieces, 包装内数量) : cartons)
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
