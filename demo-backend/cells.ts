import dayjs from 'dayjs'
import { numMul, parseTypedNumber } from '../src/foundation/util/decimals'
import { parseTypedDate } from '../src/foundation/util/parseTypedDate'
import { bareAddress } from '../src/foundation/util/texts'
import { normalized } from './lists'
import type { SheetColumn } from './sheets'
import { textIn } from './texts'

/** A column of a sheet, and what its cells may hold. */
export interface ReadColumn extends SheetColumn {
  /** The allowed values; without them, any text is allowed. */
  values?: () => readonly string[]
  /** Recognises other spellings of an allowed value. */
  find?: (text: string) => string | undefined
  /**
   * Accepts only numbers from 0, percentages (13 % is read as "13") or dates. Of a mail address, a name before it is
   * removed. `text` refuses what spreadsheets make of a text: a date of the size "10-12", a number of the model "2E27".
   */
  holds?: 'number' | 'rate' | 'day' | 'address' | 'text'
  /** Refuses a text such as "12.500", unless other texts of the sheet show that decimals follow a point. */
  mayBeThousands?: boolean
}

/** A word in both languages, as templates show it: "级别 Grade". */
export const inBoth = (text: string) => [...new Set([textIn('zh', text), textIn('en', text)])].join(' ')

/** All forms in which a name may be written: Chinese, English, or both. */
export const spellings = (name: string) => [textIn('zh', name), textIn('en', name), inBoth(name)].map(normalized)

/** Whether a text stands for an empty cell, as "N/A" does. */
export const saysNothing = (text: string) => /^([-/]|n[./]?a\.?|暂?无)$/.test(normalized(text))

/** A function that finds the word that a text means; of two words with the same spelling, the first. */
function finder({ values, find }: ReadColumn) {
  const words = values?.() ?? []
  const found = new Map(words.flatMap((word) => spellings(word).map((text) => [text, word] as const)).toReversed())
  return (text: string) => found.get(normalized(text)) ?? (saysNothing(text) ? '' : find?.(text))
}

/** A cell's text as the spreadsheet shows it, without rounding errors of formulas and invisible characters of web pages. */
export function textOf(value: unknown) {
  // Spreadsheets show "####" for a date that can't be.
  if (value instanceof Date && isNaN(value.getTime())) return ''
  if (value instanceof Date) return value.toISOString().slice(0, 16).replace('T', ' ').replace(' 00:00', '')
  const text = String((typeof value === 'number' ? Number(value.toPrecision(15)) : value) ?? '')
  return text.replace(/[\u200b\u2060\ufeff]/g, '').trim()
}

/** A code as earlier versions stored it: they lost the leading zeros of numbers such as 0402. */
export const withoutZeros = (text: string) => text.replace(/^0+(?=\d)/, '')

export function numberOf(text: string) {
  const value = parseTypedNumber(text.replace(/^(US)?\p{Sc}|(\p{Sc}|元)$/gu, '')) ?? NaN
  return value >= 0 ? String(value) : undefined
}
/** The number that a text means where decimals follow a comma, as in "12.500,75". */
const numberWithComma = (text: string) => numberOf(text.replace(/[.,]/g, (mark) => (mark === ',' ? '.' : ',')))
/** How many of these cells are texts whose decimals follow a comma, and how many have a point there. */
function countDecimalMarks(cells: unknown[]) {
  const texts = cells.filter((cell) => typeof cell === 'string').map(textOf)
  const commas = texts.filter((text) => !numberOf(text) && numberWithComma(text))
  const points = texts.filter((text) => numberOf(text) && !numberWithComma(text))
  return { commas: commas.length, points: points.length }
}
/** A text such as "12.500" or "12,500" is refused if it `mayBeThousands` or not, as beside decimal commas. */
function clearNumberOf(text: string, cell: unknown, mayBeThousands: boolean) {
  const value = numberOf(text)
  const isUnclear = mayBeThousands && typeof cell === 'string' && (numberWithComma(text) ?? value) !== value
  return isUnclear ? undefined : value
}
function rateOf(text: string) {
  const rate = numberOf(text.replace(/[%％]$/, ''))
  return rate === text && Number(rate) < 1 ? String(numMul([rate, 100])) : rate
}
function dateOf(text: string) {
  // A date whose cell has lost its format is a number: days since 1900.
  const isCount = /^\d{5}(\.\d+)?$/.test(text)
  const written = isCount ? textOf(new Date(Math.round((Number(text) - 25569) * 86_400_000))) : text
  const day = /\d{4}/.test(written) && parseTypedDate(written)
  return day ? dayjs(day).format('YYYY-MM-DD HH:mm:ss').replace(' 00:00:00', '') : undefined
}

/**
 * Whether the spreadsheet may have taken "05/06/2026" for 6 May: it then makes dates of the first twelve days of a month only, and
 * leaves "13/06/2026" a text.
 */
function mayBeSwapped(cells: unknown[]) {
  const dates = cells.filter((cell) => cell instanceof Date)
  return dates.length > 0 && dates.every((date) => date.getUTCDate() <= 12)
}

/** Whether a cell held a text such as "10-12" or "2E27" before the spreadsheet took it for a date or a number. */
const isConverted = (cell: unknown) =>
  cell instanceof Date || (typeof cell === 'number' && /e|0{10}$/.test(String(cell)))

/** For each kind of column, how its texts are read, and the message for texts that can't be. */
const readers = {
  number: [clearNumberOf, '{}：“{}”不是有效数字，写法如1250.5，不带千位分隔符'],
  rate: [rateOf, '{}：“{}”不是有效数字，写法如1250.5，不带千位分隔符'],
  day: [dateOf, '{}：“{}”不是有效日期，请写成2026-12-31'],
  dayBesideSwapped: [
    (text: string) => (/^\d\d?[-/]/.test(text) ? undefined : dateOf(text)),
    '{}：“{}”请写成2026-12-31，并核对此列其他日期：表格软件可能已将日和月对调',
  ],
  // Mail programs also copy a ";" behind the last address.
  address: [(text: string) => bareAddress(text.replace(/[\s,;，；]+$/, '')), ''],
  text: [
    (text: string, cell: unknown) => (isConverted(cell) ? undefined : text),
    '{}：内容已被表格软件变成“{}”，请先将单元格设为文本格式再重新填写，如10-12',
  ],
} as const

/**
 * Columns of a sheet, which have the places `at` in its rows, with functions that `read` their cells: these return the text that a
 * cell means, and the fault if it can't be read.
 */
export function withReaders<Column extends ReadColumn & { at: number }>(columns: Column[], rows: unknown[][]) {
  const cellsOf = ({ at }: Column) => rows.map((row) => row[at])
  const { commas, points } = countDecimalMarks(columns.filter(({ holds }) => holds === 'number').flatMap(cellsOf))
  return columns.map((column) => {
    const { values, find, holds, isMoney } = column
    const kind = holds === 'day' && mayBeSwapped(cellsOf(column)) ? 'dayBesideSwapped' : holds
    const [meaningOf, fault] = kind ? readers[kind] : [(values || find) && finder(column), '{}：“{}”不存在']
    function read(cell: unknown): [text: string, fault?: string] {
      // A long code in a cell for dates is shown as "####".
      const isLost = holds === 'text' && cell instanceof Date
      const written = textOf(cell) || (isLost ? '####' : '')
      const text = holds && holds !== 'text' && saysNothing(written) ? '' : written
      // Payments have two decimals: "12.500" means thousands, also where all other commas were replaced by points.
      const isUnproven = !!isMoney || (!!column.mayBeThousands && !points)
      // A few commas among more points are slips.
      const mayBeThousands = commas > points || (isUnproven && text.includes('.'))
      const meaning = text && meaningOf ? meaningOf(text, cell, mayBeThousands) : text
      if (meaning !== undefined) return [meaning]
      // Without the minus sign, a bank fee would become a receipt.
      const isPaidOut = isMoney && (parseTypedNumber(text) ?? 0) < 0
      return [text, isPaidOut ? '{}：“{}”是支出，请只保留收入的行再导入' : fault]
    }
    return { ...column, read }
  })
}
