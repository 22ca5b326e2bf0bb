import dayjs from 'dayjs'

/**
 * Reads a date as people type it, with or without a time: "2026/12/24", "20261224", "24.12.2026", "12-24" and "12月24日". If the
 * year is missing, the date nearest to `now` that `fits` is taken. Without `fits`, as in searches, it is a date of this year, or of
 * last year if it would be five months ahead or more: "12-24", typed in January. Undefined if there is no such day, or if the text
 * could mean several.
 */
export function parseTypedDate(text: string, fits?: (day: Date) => boolean, now = new Date()): Date | undefined {
  const parts = text
    .normalize('NFKC')
    .trim()
    .replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
    .replace(/^(1[3-9]|[23]\d)[-/.](\d{1,2})[-/.](\d{4})(?!\d)/, '$3-$2-$1')
    .match(/^(?:(\d{4})[-/.。、年])?(\d{1,2})[-/.。、月](\d{1,2})日?(?:\s+(\d{1,2}):(\d{2})(?::(\d{2}))?)?$/)
  if (!parts) return
  const [typedYear, ...monthToSecond] = parts.slice(1).map((part) => Number(part ?? 0))
  const [month, day, ...time] = monthToSecond
  const thisYear = now.getFullYear()
  const searchedYear = month - now.getMonth() > 5 ? thisYear - 1 : thisYear
  const years = typedYear
    ? [typedYear]
    : fits
      ? Array.from({ length: 41 }, (_, index) => thisYear - 20 + index)
      : [searchedYear]
  const distance = (date: Date) => Math.abs(date.getTime() - now.getTime())
  const [nearest] = years
    .map((year) => new Date(year, month - 1, day, ...(time as [number])))
    .filter((date) => typedYear || !fits || fits(date))
    .sort((a, b) => distance(a) - distance(b))
  // `Date` turns 30 February into a day of March: refuse it.
  return nearest && dayjs(nearest).format('M-D-H-m-s') === monthToSecond.join('-') ? nearest : undefined
}
