import dayjs from 'dayjs'
import { today, thisYear } from '@/foundation/util'

/** The whole year, or one of its months. */
export const months = ['全年', ...Array.from({ length: 12 }, (_, index) => String(index + 1))]

export type Since = '本周' | '本月' | '本年'

/** First and last day of a year or of one of its months, by default of this one; `unpadded` months look like "2024-3-01". */
export function monthRange(year = thisYear(), month = String(Number(today().slice(5, 7))), unpadded = false): string[] {
  if (month === '全年') return [`${year}-01-01`, `${year}-12-31`]
  const name = `${year}-${unpadded ? month : month.padStart(2, '0')}`
  return [`${name}-01`, `${name}-${new Date(year, Number(month), 0).getDate()}`]
}

/** From the first day of this week, month or year to today; weeks begin on Monday. */
export function rangeSince(since: Since, now = today()): string[] {
  const [year, month] = now.split('-')
  if (since === '本年') return [`${year}-01-01`, now]
  if (since === '本月') return [`${year}-${month}-01`, now]
  const day = dayjs(now)
  return [day.subtract((day.day() + 6) % 7, 'day').format('YYYY-MM-DD'), now]
}

/** What a list that a figure opens says of itself: whose it is, what was counted, and of which days. */
export const countedBy = (whose: string, figure: string, start?: string, end?: string) =>
  [whose, figure, start && `${start} ~ ${end}`].filter(Boolean).join(', ')
