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
  /** Of leads: only people of one company are compared, and its sites mustn't differ. */
  company?: string
  site?: string
}

/** Compares two people by the first of these fields that both have. */
function isSamePerson(one: Person, other: Person) {
  const haveBoth = (field: keyof Person) => !!one[field] && !!other[field]
  const differ = (field: keyof Person) => haveBoth(field) && !isSame(field, one[field], other[field])
  const field = (['email', 'name', 'phone', 'whatsapp'] as const).find(haveBoth)
  if (!field || differ(field)) return false
  // People with the same name and different phone numbers aren't the same, nor those of two companies with one name.
  return field !== 'name' || !(differ('phone') || differ('site'))
}

/** The stored people among whom those of a sheet are searched. Each has a key, by which `get` gives the present record. */
export function peopleIndex<T extends Person>(get: (key: number) => T | undefined) {
  const byText = new Map<string, number[]>()
  const textsOf = ({ company, name, email, phone, whatsapp }: Person) =>
    [name, email, phone, whatsapp].flatMap((text) => (text ? [company, normalized(text)].join() : []))
  return {
    add(key: number) {
      for (const text of textsOf(get(key)!)) {
        if (!byText.has(text)) byText.set(text, [])
        byText.get(text)!.push(key)
      }
    },
    /** First the person who has all that the sheet says, then the one with the address. */
    find(person: Person): number | undefined {
      const keys = new Set(textsOf(person).flatMap((text) => byText.get(text) ?? []))
      const alike = [...keys].map((key) => ({ key, one: get(key)! })).filter(({ one }) => one)
      const hasAll = (one: Person) =>
        Object.entries(person).every(([field, text]) => !text || isSame(field, one[field as keyof Person], text))
      const hasAddress = ({ email }: Person) => !!email && isSame('email', email, person.email)
      const search = (test: (one: Person) => boolean) => alike.find(({ one }) => test(one))
      return (search(hasAll) ?? search(hasAddress) ?? search((one) => isSamePerson(one, person)))?.key
    },
  }
}

/**
 * For a row of a sheet whose record is stored already, as in a mended sheet that is imported again: the record gets what it
 * lacks, and what is stored stays. `summary` tells which columns were taken, and which weren't.
 */
export function completion({ language }: Pick<Call, 'language'>) {
  const [added, kept] = [new Set<string>(), new Set<string>()]

  /** The fields that the stored record lacks. */
  function missingFields<T>(stored: T, sent: T, columns: FieldColumn<T>[]): Partial<T> {
    const given = columns.filter(({ field }) => sent[field])
    const lacking = given.filter(({ field }) => !stored[field])
    for (const { title } of lacking) added.add(textIn(language, title))
    for (const { title, field } of given)
      if (stored[field] && !isSame(String(field), stored[field], sent[field])) kept.add(textIn(language, title))
    return Object.fromEntries(lacking.map(({ field }) => [field, sent[field]])) as Partial<T>
  }

  return {
    missingFields,
    /** The stored people of a company, completed, and behind them the new ones. */
    mergePeople<T extends Person>(stored: T[], sent: T[], columns: FieldColumn<T>[]): T[] {
      const all = [...stored]
      const index = peopleIndex((at) => all[at])
      for (const at of stored.keys()) index.add(at)
      for (const person of sent) {
        const at = index.find(person)
        if (at === undefined) {
          all.push(person)
          continue
        }
        all[at] = { ...all[at], ...missingFields(all[at], person, columns) }
        index.add(at)
      }
      return all
    },
    summary: () =>
      (added.size ? textIn(language, '，补充：{}', [...added].join(', ')) : '') +
      (kept.size ? textIn(language, '，已有其他内容，未改：{}', [...kept].join(', ')) : ''),
  }
}
