import dayjs from 'dayjs'
import type { StoredItem } from './schedule.api'

/** The whole weeks, from Monday on, that hold the month of a day; all days are "yyyy-MM-dd". */
export function weeksOf(day: string): string[][] {
  const month = dayjs(day).startOf('month')
  const before = (month.day() + 6) % 7
  const count = Math.ceil((before + month.daysInMonth()) / 7)
  const at = (place: number) => month.add(place - before, 'day').format('YYYY-MM-DD')
  return Array.from({ length: count }, (_, week) => Array.from({ length: 7 }, (_, place) => at(week * 7 + place)))
}

/** The entries of a week with the columns that they cover, the earliest first. */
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
