// Weekdays and durations are untranslated: they are Chinese in every language.
import dayjs from 'dayjs'

/** Reads a text as the page's date parser does; a blank before the time of day is fine everywhere. */
export function parseDate(text = ''): Date {
  const date = new Date(text)
  return isNaN(date.getTime()) ? new Date(text.replace(' ', 'T')) : date
}

/**
 * A day as people type it, with or without a time: "2026/12/24", "20261224", "12-24" and "12月24日". Without its year it is
 * the one nearest to `now` that `fits`. For whoever looks something up it is one of this year, or of last year if it lies
 * five months ahead: "12-24", typed in January. Nothing if there is no such day, or if it isn't clear which one is meant.
 */
export function typedDate(text: string, fits?: (day: Date) => boolean, now = new Date()): Date | undefined {
  const parts = text
    .normalize('NFKC')
    .trim()
    .replace(/^(\d{4})(\d\d)(\d\d)$/, '$1-$2-$3')
    .match(/^(?:(\d{4})[-/.。、年])?(\d{1,2})[-/.。、月](\d{1,2})日?(?:\s+(\d{1,2}):(\d{2})(?::(\d{2}))?)?$/)
  if (!parts) return
  const [year, ...rest] = parts.slice(1).map((part) => Number(part ?? 0))
  const [month, day, ...time] = rest
  const thisYear = now.getFullYear()
  const soughtYear = month - now.getMonth() > 5 ? thisYear - 1 : thisYear
  const years = year ? [year] : fits ? Array.from({ length: 41 }, (_, at) => thisYear - 20 + at) : [soughtYear]
  const distance = (date: Date) => Math.abs(date.getTime() - now.getTime())
  const [nearest] = years
    .map((one) => new Date(one, month - 1, day, ...(time as [number])))
    .filter((date) => year || !fits || fits(date))
    .sort((a, b) => distance(a) - distance(b))
  // A day too many would be one of the next month.
  return nearest && dayjs(nearest).format('M-D-H-m-s') === rest.join('-') ? nearest : undefined
}

export function MyDate(source: string | number): Date {
  if (typeof source === 'string') return parseDate(source)
  if (typeof source === 'number') return new Date(source)
  throw new Error('不支持的格式化参数')
}

/** Fills the first run of each letter: yyyy MM dd HH (24 hours) hh mm ss q (quarter) S (milliseconds) w (weekday). */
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
      (text, [token, value]) => text.replace(token, (run) => String(value).padStart(run.length > 1 ? 2 : 1, '0')),
      pattern.replace(/y+/, (run) => String(date.getFullYear()).padStart(4, '0').slice(-run.length)),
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

/** Moves the given date itself, as `getTimeEndByType` and `timeAddDay` do. */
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
