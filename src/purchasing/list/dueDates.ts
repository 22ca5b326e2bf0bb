import dayjs from 'dayjs'
import { PurchasePayState } from '@/foundation/util'
import type { PurchaseRow } from '../purchasing.types'

/** From a week before until it is paid. */
export const paymentDue = ({ payDate, payState }: Pick<PurchaseRow, 'payDate' | 'payState'>, now = dayjs()) =>
  !!payDate && payState !== PurchasePayState.getValue('全部') && now.isAfter(dayjs(payDate).subtract(7, 'day'))

/** On the days on which the buyer wants to be reminded, the expected one included, as long as nobody has inspected. */
export function inspectionDue(
  {
    preQualitytestDate: expected,
    preQualitytestDateRemind: ahead,
    actQualitytestDate: actual,
  }: Pick<PurchaseRow, 'preQualitytestDate' | 'preQualitytestDateRemind' | 'actQualitytestDate'>,
  now = dayjs(),
) {
  if (!expected || !ahead || actual) return false
  const days = dayjs(expected).startOf('day').diff(now.startOf('day'), 'day')
  return days >= 0 && days <= ahead
}
