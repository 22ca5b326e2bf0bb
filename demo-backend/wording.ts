import { changeRows, type Row } from './records'
import { english as words } from './seed/english'
import { users } from './seed/organisation'
import { places } from './seed/places'

type Worded = Row & { inChinese?: Record<string, unknown> }

const english = { ...words, ...places }
const longestFirst = Object.keys(english).sort((one, other) => other.length - one.length)
const known = new RegExp(longestFirst.map((text) => text.replace(/[()+.?|]/g, '\\$&')).join('|'), 'g')

/** A text keeps its Chinese if a part of it would remain: what the client knows by its letters is never half translated. */
function inEnglish(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(inEnglish)
  if (value && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, inEnglish(part)]))
  }
  if (typeof value !== 'string' || !/\p{Script=Han}/u.test(value)) return value
  const told = value.replace(known, (text) => english[text])
  return /\p{Script=Han}/u.test(told) ? value : told
}

/** A table that is no record, as whoever asks for it reads it. */
export const wordedIn = <T>(language: 'zh' | 'en', table: T) => (language === 'en' ? (inEnglish(table) as T) : table)

/** A name as texts have it that were written in either language. */
export const namesOf = (row: Worded & { name: string }): string[] => [
  ...new Set([row.name, inEnglish(row.name), row.inChinese?.name ?? row.name] as string[]),
]

const isSame = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

function toEnglish(row: Worded): Worded {
  const changed = Object.entries(row).filter(([, value]) => !isSame(value, inEnglish(value)))
  if (!changed.length) return row
  const inChinese = Object.fromEntries(changed)
  return { ...row, ...(inEnglish(inChinese) as object), inChinese }
}

/** What was written anew meanwhile stays. */
function toChinese(worded: Worded): Worded {
  if (!worded.inChinese) return worded
  const { inChinese, ...row } = worded
  const untouched = Object.entries(inChinese).filter(([name, value]) =>
    isSame(row[name as keyof typeof row], inEnglish(value)),
  )
  return { ...row, ...Object.fromEntries(untouched) }
}

/** The people of the company write in the language of whoever came last: names, notices, remarks. */
export function wordRecords(language: 'zh' | 'en') {
  const isEnglish = users.rows.some((user: Worded) => user.inChinese)
  if (isEnglish !== (language === 'en')) changeRows(isEnglish ? toChinese : toEnglish)
}
