import { isZh, t } from '../i18n'
import type { Numeric } from './decimals'

/** The unit of a line: its name, and how many standard units it holds. */
export interface Unit {
  unitCname?: string | null
  unitEname?: string | null
  beishu?: Numeric
}

export const unitName = ({ unitCname, unitEname }: Unit) => (isZh ? unitCname : unitEname) || t(unitCname ?? '')

/** "12倍于标准单位"; nothing for a standard unit. */
export const unitMultiple = ({ beishu }: Unit) => (beishu && Number(beishu) !== 1 ? t('{}倍于标准单位', beishu) : '')
