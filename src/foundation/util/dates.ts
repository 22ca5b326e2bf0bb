// Weekdays and durations are untranslated: they are Chinese in every language.
import dayjs from 'dayjs'

/** Like `new Date(text)`. Some browsers don't read a time after a space: they get a "T" instead. */
export function parseDate(text = ''): Date {
  const date = new Date(text)
  return isNaN(date.getTime()) ? new Date(text.replace(' ', 'T')) : date
}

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

export function MyDate(source: string | number): Date {
  if (typeof source === 'string') return parseDate(source)
  if (typeof source === 'number') return new Date(source)
  throw new Error('不支持的格式化参数')
}

/**
 * Replaces yyyy MM dd HH (24 hours) hh mm ss q (quarter) S (milliseconds) w (weekday) in the pattern, each only where it first
 * occurs.
 */
export function dateFormat(date: Date, pattern = 'yyyy-MM-dd HH:mm:ss'): string {
  if (isNaN(date.getTime())) return ''
  const hours = date.getHours()
  const fields: [token: RegExp, value: number][] = [
    [/M+/, date.getMonth() + 1],
    [/d+/, date.getDate()],
    [/H+/, hours],
    [/h+/, hours > 12 ? hours - 12 : hours],
    [/m+/, date.getMinutes()],
    [/s+/, date.getSeconds()],
    [/q+/, Math.floor(date.getMonth() / 3) + 1],
  ]
  return fields
    .reduce(
      (text, [token, value]) =>
        text.replace(token, (letters) => String(value).padStart(letters.length > 1 ? 2 : 1, '0')),
      pattern.replace(/y+/, (letters) => String(date.getFullYear()).padStart(4, '0').slice(-letters.length)),
    )
    .replace('S', String(date.getMilliseconds()))
    .replace('w', '周' + '日一二三四五六'[date.getDay()])
}

/** The same time of day on the Monday of the week. */
export function dateGetWeekStart(date: Date): Date {
  const monday = new Date(date)
  monday.setDate(date.getDate() - ((date.getDay() + 6) % 7))
  return monday
}

export function dateGetWeekIndexinYear(date: Date): number {
  const newYear = new Date(date.getFullYear(), 0, 1)
  const days = Math.ceil((date.getTime() - newYear.getTime()) / 86_400_000)
  return Math.ceil((days + newYear.getDay() - 1) / 7) + 0
}

const adder = (seconds: number) => (date: Date, count: number) => new Date(date.getTime() + count * seconds * 1000)

export const dateAddSecond = adder(1)
export const dateAddMintue = adder(60)
export const dateAddHour = adder(3600)
export const dateAddDay = adder(86_400)

/** Changes the given date itself; `getTimeEndByType` and `timeAddDay` do so, too. */
export function getTimeStartByType(type: string, date = new Date()): Date {
  date.setHours(0, 0, 0, 0)
  requireMonth(type)
  date.setDate(1)
  return date
}

export function getTimeEndByType(type: string, date = new Date()): Date {
  date.setHours(0, 0, 0, 0)
  requireMonth(type)
  date.setMonth(date.getMonth() + 1, 0)
  date.setHours(23, 59, 59)
  return date
}

function requireMonth(type: string) {
  if (type !== 'Month') throw new Error('timeType为必选参数')
}

export function timeAddDay(date: Date): number {
  return date.setDate(date.getDate() + 1)
}

/** 31 January plus one month is the last day of February. */
export function timeAddMonth(date: Date, months: number): Date {
  return dayjs(date).add(months, 'month').toDate()
}

/** The two largest units of a duration, such as 1小时零1分钟. */
export function seconds2Size(seconds: number | string | null | undefined): string {
  let count = Math.ceil(Number(seconds))
  if (!count) return ''
  let [text, unit] = [`${count}秒`, '秒']
  const larger: [name: string, size: number][] = [
    ['分钟', 60],
    ['小时', 60],
    ['天', 24],
    ['月', 30],
    ['年', 12],
  ]
  for (const [name, size] of larger) {
    if (count < size) break
    const rest = count % size
    count = Math.floor(count / size)
    text = `${count}${name}零${rest}${unit}`
    unit = name
  }
  return text
}
