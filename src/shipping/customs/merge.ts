import { roundPrice, utils } from '@/foundation/util'
import type { CustomsFields } from './customs.api'
import { followMeasures } from './measures'

const summed = ['数量', '分项总价', '报关数量', '包装数量', '分项体积', '分项净重', '分项毛重', '分项含费用总价']
const perUnit = (total: number, count: number) => (count ? roundPrice(utils.numDiv(total, count)) : '')

/** Products with different units aren't merged. */
const units = ['报关单位', '中文单位']

/** Merges products with the same name. */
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
      // untranslated: no screen shows this field.
      含费用报关单价: perUnit(sums.分项含费用总价, sums.报关数量),
    }
  })
}

const ofCarton = ['箱号铅封号', '包装内数量', '长', '宽', '高', '净重', '毛重', '体积']
const ofAll = ['包装数量', '分项体积', '分项净重', '分项毛重']

/**
 * Copies what the user has typed for `products` to their parts by supplier. A part with the whole quantity takes all fields.
 * In `products`, parts from an earlier split come before the products that they belong to.
 */
export function takeOver(parts: CustomsFields[], products: CustomsFields[]): CustomsFields[] {
  return parts.map((part) => {
    const from = products.filter(({ waybillProductid: line }) => line && line === part.waybillProductid)
    const told = from.find(({ id }) => id === part.id) ?? from.at(-1)
    if (!told) return part
    const isWhole = Number(told.数量) === Number(part.数量)
    const fields = isWhole ? [...ofCarton, ...ofAll] : ofCarton
    const own = { ...part, ...Object.fromEntries(fields.map((field) => [field, told[field]])) }
    if (!isWhole) followMeasures(own, part, true)
    return own
  })
}
