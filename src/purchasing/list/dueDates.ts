import dayjs from 'dayjs'
import { PurchasePayState } from '@/foundation/util'
import type { PurchaseRow } from '../purchasing.types'

/** Whether to highlight the date of payment: from a week before until the order is paid. */
export const paymentDue = ({ payDate, payState }: Pick<PurchaseRow, 'payDate' | 'payState'>, now = dayjs()) =>
  !!payDate && payState !== PurchasePayState.getValue('全部') && now.isAfter(dayjs(payDate).subtract(7, 'day'))

/** Whether to highlight the expected inspection: from the reminder to the day itself, unless it has taken place. */
export function inspectionDue(
  {
    preQualitytestDate: expectedDay,
    preQualitytestDateRemind: daysAhead,
    actQualitytestDate: actualDay,
  }: Pick<PurchaseRow, 'preQualitytestDate' | 'preQualitytestDateRemind' | 'actQualitytestDate'>,
  now = dayjs(),
) {
  if (!expectedDay || !daysAhead || actualDay) return false
  const days = dayjs(expectedDay).startOf('day').diff(now.startOf('day'), 'day')
  return days >= 0 && days <= daysAhead
}
