import dayjs from 'dayjs'
import { today, thisYear } from '@/foundation/util'

/** The choices of a month field: the whole year, and the months 1 to 12. */
export const months = ['全年', ...Array.from({ length: 12 }, (_, index) => String(index + 1))]

export type Since = '本周' | '本月' | '本年'

/**
 * The first and last day of a month or a whole year, by default of this month. With `unpadded`, days look like
 * "2024-3-01".
 */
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

/**
 * The label of a list that was opened by a click on a figure: the person or department, the figure's name and the
 * period.
 */
export const countedBy = (name: string, figure: string, start?: string, end?: string) =>
  [name, figure, start && `${start} ~ ${end}`].filter(Boolean).join(', ')
