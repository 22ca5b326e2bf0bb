import { utils } from '@/foundation/util'
import type { CustomsFields } from './customs.api'

const summed = ['数量', '分项总价', '报关数量', '包装数量', '分项体积', '分项净重', '分项毛重', '分项含费用总价']
const perUnit = (total: number, count: number) => (count ? utils.numDiv(total, count, 4) : '')

/** Pieces and kilograms make no sum. */
const units = ['报关单位', '中文单位']

/** One product for all that share a name. */
export function mergeProducts(products: CustomsFields[], name: '报关品名' | '中文名'): CustomsFields[] {
  const groups = new Map<string, CustomsFields[]>()
  for (const product of products) {
    const key = JSON.stringify([name, ...units].map((field) => product[field] ?? ''))
    groups.set(key, [...(groups.get(key) ?? []), product])
  }
  return [...groups.values()].map((group) => {
    const sums = Object.fromEntries(summed.map((field) => [field, utils.numAddArr(group, (one) => one[field])]))
    return {
      ...group[0],
      ...sums,
      单价: perUnit(sums.分项总价, sums.数量),
      报关单价: perUnit(sums.分项总价, sums.报关数量),
      // Nothing shows it: untranslated.
      含费用报关单价: perUnit(sums.分项含费用总价, sums.报关数量),
    }
  })
}
