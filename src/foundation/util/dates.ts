// The date functions of `Util` and `utils`: one complete set, also those that no screen uses yet. Weekdays and durations are
// untranslated: they are Chinese in every language.
import dayjs from 'dayjs'

/** Like `new Date(text)`. Some browsers don't read a time after a space: they get a "T" instead. */
export function parseDate(text = ''): Date {
  const date = new Date(text)
  return isNaN(date.getTime()) ? new Date(text.replace(' ', 'T')) : date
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
