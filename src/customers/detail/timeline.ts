import { may, t } from '@/foundation'
import { Util, string2Date } from '@/foundation/util'
import type { CompanyDynamic, DynamicSpan } from '../customers.types'

const day = (year: number, dayOfYear: number) => Util.dateFormat(new Date(year, 0, dayOfYear), 'yyyy-MM-dd')

/** The days of a week, Monday to Sunday, within the year. If January 1 is a Sunday, week 1 includes the next week. */
export function weekRange(year: number, week: number): string {
  if (week > 60) return ''
  const sunday = 1 + 7 * week - new Date(year, 0, 1).getDay()
  const [first, last] = [day(year, week === 1 ? 1 : sunday - 6), day(year, sunday)]
  return t('{} 至 {}', first, last.startsWith(String(year)) ? last : `${year}-12-31`)
}

/** The number that today's month, year or week has in the calendar. */
export function currentPeriod(span: DynamicSpan, today = new Date()): number {
  if (span === 'year') return today.getFullYear()
  if (span === 'month') return today.getMonth() + 1
  return Math.max(1, Util.dateGetWeekIndexinYear(today))
}

export function withKeyword(items: CompanyDynamic[], keyword: string): CompanyDynamic[] {
  const text = ({ type, data }: CompanyDynamic) =>
    type === 1 ? data.content : type === 2 ? data.offer_number : data.body
  return keyword ? items.filter((item) => text(item)?.includes(keyword)) : items
}

/** Notes can be changed for a day, and all follow-ups by users with the right for it. */
export function isChangeable(summary: { type: number; gmt_create: string }, now = new Date()): boolean {
  const fresh = string2Date(summary.gmt_create) > Util.dateAddDay(now, -1)
  return (summary.type === 3 && fresh) || may('changeFollowUps')
}
