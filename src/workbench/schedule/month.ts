import dayjs from 'dayjs'
import type { StoredItem } from './schedule.api'

/** The weeks, from Monday to Sunday, of the month that contains `day`. All days are "yyyy-MM-dd". */
export function weeksOf(day: string): string[][] {
  const month = dayjs(day).startOf('month')
  const daysBefore = (month.day() + 6) % 7
  const count = Math.ceil((daysBefore + month.daysInMonth()) / 7)
  const dayAt = (index: number) => month.add(index - daysBefore, 'day').format('YYYY-MM-DD')
  return Array.from({ length: count }, (_, week) => Array.from({ length: 7 }, (_, index) => dayAt(week * 7 + index)))
}

/** The entries of a week, the earliest first, with the grid lines between which each one lies. */
export function entriesIn(week: string[], items: readonly StoredItem[]) {
  const [first, last] = [week[0], week[6]]
  return items
    .filter(({ startDate, endDate }) => startDate <= last && endDate >= first)
    .sort((a, b) => a.startDate.localeCompare(b.startDate) || b.endDate.localeCompare(a.endDate) || a.id - b.id)
    .map((item) => ({
      item,
      from: item.startDate < first ? 1 : week.indexOf(item.startDate) + 1,
      to: item.endDate > last ? 8 : week.indexOf(item.endDate) + 2,
    }))
}
