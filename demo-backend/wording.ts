import { changeRows, type Row } from './records'
import { english as words } from './seed/english'
import { users } from './seed/organisation'
import { places } from './seed/places'

type Worded = Row & { inChinese?: Record<string, unknown> }

const english = { ...words, ...places }
const longestFirst = Object.keys(english).sort((one, other) => other.length - one.length)
const knownTexts = new RegExp(longestFirst.map((text) => text.replace(/[()+.?|]/g, '\\$&')).join('|'), 'g')

/** Translates texts only if no Chinese would be left in them: the client recognises some texts by their exact wording. */
function inEnglish(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(inEnglish)
  if (value && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, inEnglish(part)]))
  }
  if (typeof value !== 'string' || !/\p{Script=Han}/u.test(value)) return value
  const translated = value.replace(knownTexts, (text) => english[text])
  return /\p{Script=Han}/u.test(translated) ? value : translated
}

/** A fixed table in the language of the request. */
export const wordedIn = <T>(language: 'zh' | 'en', table: T) => (language === 'en' ? (inEnglish(table) as T) : table)

/** A record's name in both languages, for finding it in texts. */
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

/** Restores the Chinese texts, except where a text was changed since the translation. */
function toChinese(worded: Worded): Worded {
  if (!worded.inChinese) return worded
  const { inChinese, ...row } = worded
  const untouched = Object.entries(inChinese).filter(([name, value]) =>
    isSame(row[name as keyof typeof row], inEnglish(value)),
  )
  return { ...row, ...Object.fromEntries(untouched) }
}

/** Translates names, notices and remarks of the examples to the language of the latest request. */
export function wordRecords(language: 'zh' | 'en') {
  const isEnglish = users.rows.some((user: Worded) => user.inChinese)
  if (isEnglish !== (language === 'en')) changeRows(isEnglish ? toChinese : toEnglish)
}
