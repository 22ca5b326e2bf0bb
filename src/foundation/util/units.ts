import { isZh, t } from '../i18n'
import { fromStandardUnits, numMul, round, roundPrice, type Numeric } from './decimals'

/** The unit of a line. It holds `beishu` standard units. */
export interface Unit {
  unitCname?: string | null
  unitEname?: string | null
  beishu?: Numeric
}

/** The name of a unit, a cost or a way to pay in the user's language. */
export const nameOf = ({ cname, ename }: { cname?: string | null; ename?: string | null }) =>
  (isZh ? cname : ename) || t(cname ?? '')
export const unitName = ({ unitCname, unitEname }: Unit) => nameOf({ cname: unitCname, ename: unitEname })
/** "个/PCS"; for English users only the English name. */
export const bothUnitNames = (unit: Unit) =>
  isZh ? [unit.unitCname, unit.unitEname].filter(Boolean).join('/') : unitName(unit)

/** The size of a unit: 12, or "1/12" if it has endless decimals. Ten pounds stay 4.5359237 kg. */
export function unitSize(beishu: Numeric) {
  const parts = round(1 / Number(beishu), 4)
  const isPart = /\.\d{7}/.test(String(beishu)) && Math.abs(1 / parts - Number(beishu)) < 1e-7
  return isPart ? `1/${parts}` : beishu
}

/** "12倍于标准单位"; empty for a standard unit. */
export const unitMultiple = ({ beishu }: Unit) =>
  beishu && Number(beishu) !== 1 ? t('{}倍于标准单位', unitSize(beishu)) : ''

/** The price of a whole unit, from that of a standard unit. */
export const pricePerUnit = (price: Numeric, { beishu }: Unit) => price && roundPrice(numMul([price, beishu || 1]))

/** A stock of standard units, in this unit. Three decimals fit into narrow columns, and are the kilograms of a ton. */
export const inUnit = (standard: Numeric, { beishu }: Unit) =>
  round(fromStandardUnits(Number(standard) || 0, beishu), 3)
