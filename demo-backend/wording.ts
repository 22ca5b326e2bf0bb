import { AsyncLocalStorage } from 'node:async_hooks'
import { english as words } from './seed/english'
import { places } from './seed/places'

type Language = 'zh' | 'en'

const english = { ...words, ...places }
const longestFirst = Object.keys(english).sort((one, other) => other.length - one.length)
const knownTexts = new RegExp(longestFirst.map((text) => text.replace(/[()+.?|]/g, '\\$&')).join('|'), 'g')

/** Fields that copy names, addresses and choices of other records; English names such as `unitEname` don't count. */
const copied = /(?<!^e|_e|E)[Nn]ame$|([Aa]rea|[Aa]ddress|[Dd]rawer|[Bb]ank|[Uu]ser|Digest)$|^(label|keyword|values)$/
/** English → Chinese: places, and all such texts that users have read in English. */
const chineseNames = new Map(Object.entries(places).map(([chinese, english]) => [english, chinese]))

/** Replaces texts in a record or table, each label of a list by itself. `change` also gets the name of the text's field. */
function mapTexts(value: unknown, change: (text: string, field: string) => string, field = ''): unknown {
  if (typeof value === 'string')
    return field === 'label' ? value.replace(/[^,]+/g, (label) => change(label, field)) : change(value, field)
  if (!value || typeof value !== 'object') return value
  const isList = Array.isArray(value)
  const changed = Object.entries(value).flatMap(([name, part]) => {
    const result = mapTexts(part, change, isList ? field : name)
    return result === part ? [] : [[name, result]]
  })
  return changed.length ? Object.assign(isList ? [...value] : { ...value }, Object.fromEntries(changed)) : value
}

/**
 * Translates a text only if no Chinese would be left in it: the client recognises some texts by their exact wording.
 * Addresses of files stay as they are.
 */
function translated(text: string, field: string) {
  if (!/\p{Script=Han}/u.test(text) || text.startsWith('/')) return text
  const result = text.replace(knownTexts, (known) => english[known])
  if (/\p{Script=Han}/u.test(result)) return text
  if (copied.test(field)) chineseNames.set(result, text)
  return result
}

export const inEnglish = <T>(value: T) => mapTexts(value, translated) as T

/** The language of the user for whom an action runs. Timers have none: they read records as they are stored. */
const reader = new AsyncLocalStorage<Language>()
export const readIn = <T>(language: Language, run: () => T) => reader.run(language, run)
export const readsEnglish = () => reader.getStore() === 'en'

/** The language of each user's last request. */
export const languages = new Map<number, Language>()
/** Runs a function for another user, who is told something in his own language. */
export function readFor<T>(userId: number, run: (language: Language) => T): T {
  const language = languages.get(userId) ?? 'zh'
  return readIn(language, () => run(language))
}

/** A fixed table in the language of the action's user. */
export const worded = <T>(table: T) => (readsEnglish() ? inEnglish(table) : table)

/**
 * What an action stores for a user who reads English: texts that come back as he saw them in the `former` record, and
 * names copied from other examples, are stored in Chinese again.
 */
export function asWritten<T extends object>(fields: T, former: object = {}): T {
  if (!readsEnglish()) return fields
  const shown = new Map<string, string>()
  mapTexts(former, (text, field) => {
    shown.set(`${field} ${translated(text, field)}`, text)
    return text
  })
  const stored = (text: string, field: string) =>
    shown.get(`${field} ${text}`) ?? (copied.test(field) ? chineseNames.get(text) : undefined) ?? text
  return mapTexts(fields, stored) as T
}
