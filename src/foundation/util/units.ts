import { isZh, t } from '../i18n'
import type { Numeric } from './decimals'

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

/** "12倍于标准单位"; empty for a standard unit. */
export const unitMultiple = ({ beishu }: Unit) => (beishu && Number(beishu) !== 1 ? t('{}倍于标准单位', beishu) : '')
