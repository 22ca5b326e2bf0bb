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
}

/** Compares two people by the first of these fields that both have. */
function isSamePerson(one: Person, other: Person) {
  const field = (['email', 'name', 'phone', 'whatsapp'] as const).find((name) => one[name] && other[name])
  if (!field || !isSame(field, one[field], other[field])) return false
  // Two people with the same name and different phone numbers aren't the same.
  return field !== 'name' || !one.phone || !other.phone || isSame('phone', one.phone, other.phone)
}

/** Finds a person of a sheet among the stored ones: first the one with all that the sheet says, then by the address. */
export const findPerson = <T extends Person>(stored: readonly T[], person: Person): T | undefined =>
  stored.find((one) =>
    Object.entries(person).every(([field, text]) => !text || isSame(field, one[field as keyof Person], text)),
  ) ??
  stored.find(({ email }) => !!email && isSame('email', email, person.email)) ??
  stored.find((one) => isSamePerson(one, person))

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
      for (const person of sent) {
        const at = all.indexOf(findPerson(all.slice(0, stored.length), person)!)
        if (at < 0) all.push(person)
        else all[at] = { ...all[at], ...missingFields(all[at], person, columns) }
      }
      return all
    },
    summary: () =>
      (added.size ? textIn(language, '，补充：{}', [...added].join(', ')) : '') +
      (kept.size ? textIn(language, '，已有其他内容，未改：{}', [...kept].join(', ')) : ''),
  }
}
