import type { Call } from './actions'
import { samePhone } from './customers/companyMatch'
import type { ImportColumn, SheetRow } from './imports'
import { normalized } from './lists'
import { textIn } from './texts'

export interface FieldColumn<T> extends ImportColumn {
  field: keyof T
}

/** A record with the texts of a row. What the row lacks comes from the further rows of the same record. */
export const toRecord = <T>(columns: FieldColumn<T>[], ...rows: SheetRow[]) =>
  Object.fromEntries(
    columns.map(({ title, field }) => [field, rows.map(({ cells }) => cells[title]).find(Boolean) ?? '']),
  ) as T

const isSame = (field: string, one: unknown, other: unknown) =>
  normalized(one) === normalized(other) || (/phone/i.test(field) && samePhone(one, other))

interface Person {
  name?: string
  email?: string
  phone?: string
  whatsapp?: string
  /** Leads have their company: only people of the same one are compared. */
  company?: string
  /** The company's website. Two companies may have the same name. */
  site?: string
}

const agree = (field: keyof Person, one: Person, other: Person) =>
  !!one[field] && isSame(field, one[field], other[field])
/** Whether two people both have something in one of these fields, but not the same. */
export const differ = (fields: (keyof Person)[], one: Person, other: Person) =>
  fields.some((field) => one[field] && other[field] && !agree(field, one, other))

/** Ways in which a person of a sheet is recognised among the stored ones, the surest first. */
const personTests: ((stored: Person, sent: Person) => boolean)[] = [
  (stored, sent) =>
    Object.entries(sent).every(([field, text]) => !text || isSame(field, stored[field as keyof Person], text)),
  (stored, sent) => agree('email', stored, sent),
  // A name alone isn't enough: namesakes have other addresses or phone numbers, or work for another company.
  (stored, sent) => agree('name', stored, sent) && !differ(['email', 'phone', 'site'], stored, sent),
  // Colleagues share the phone of their company.
  (stored, sent) =>
    [stored, sent].some(({ name, email }) => !name && !email) &&
    (['phone', 'whatsapp'] as const).some((field) => agree(field, stored, sent)) &&
    !differ(['phone', 'whatsapp'], stored, sent),
]

/**
 * Finds people of a sheet among the stored ones, also among thousands. `add` and `find` take and return keys, such as ids;
 * `get` gives the present record of a key.
 */
export function peopleIndex<T extends Person>(get: (key: number) => T | undefined) {
  const keysByText = new Map<string, number[]>()
  const textsOf = ({ company, name, email, phone, whatsapp }: Person) =>
    [name, email, phone, whatsapp].flatMap((text) => (text ? [company, normalized(text)].join() : []))
  return {
    add(key: number) {
      for (const text of textsOf(get(key)!)) {
        if (!keysByText.has(text)) keysByText.set(text, [])
        keysByText.get(text)!.push(key)
      }
    },
    find(sent: Person): number | undefined {
      const keys = new Set(textsOf(sent).flatMap((text) => keysByText.get(text) ?? []))
      const alike = [...keys].map((key) => ({ key, person: get(key)! })).filter(({ person }) => person)
      for (const isMatch of personTests) {
        const found = alike.find(({ person }) => isMatch(person, sent))
        if (found) return found.key
      }
    },
  }
}

/**
 * For a row of a sheet whose record is stored already, as in a mended sheet that is imported again: the record gets what it
 * lacks, and what is stored stays. `summary` names the columns from which something was added, and those that differ.
 */
export function completion({ language }: Pick<Call, 'language'>) {
  /** Titles of columns. */
  const [added, kept] = [new Set<string>(), new Set<string>()]

  /** The fields that the stored record lacks. */
  function missingFields<T>(stored: T, sent: T, columns: FieldColumn<T>[]): Partial<T> {
    const given = columns.filter(({ field }) => sent[field])
    const missing = given.filter(({ field }) => !stored[field])
    const differing = given.filter(({ field }) => stored[field] && !isSame(String(field), stored[field], sent[field]))
    for (const { title } of missing) added.add(textIn(language, title))
    for (const { title } of differing) kept.add(textIn(language, title))
    return Object.fromEntries(missing.map(({ field }) => [field, sent[field]])) as Partial<T>
  }

  return {
    missingFields,
    /** The stored people of a company, completed, and behind them the new ones. */
    mergePeople<T extends Person>(stored: T[], sent: T[], columns: FieldColumn<T>[]): T[] {
      const completed = [...stored]
      const newPeople: T[] = []
      const index = peopleIndex((at) => completed[at])
      for (const at of stored.keys()) index.add(at)
      for (const person of sent) {
        const at = index.find(person)
        if (at === undefined) newPeople.push(person)
        else {
          completed[at] = { ...completed[at], ...missingFields(completed[at], person, columns) }
          index.add(at)
        }
      }
      return [...completed, ...newPeople]
    },
    summary: () =>
      (added.size ? textIn(language, '，补充：{}', [...added].join(', ')) : '') +
      (kept.size ? textIn(language, '，已有其他内容，未改：{}', [...kept].join(', ')) : ''),
  }
}
