import { toRaw } from 'vue'
import { isSameValue } from './joinVersions'

type Brought = Map<string, { value: unknown; before: unknown }>
type Filled<Fields> = Partial<Fields> | (() => Partial<Fields>)

/**
 * Fills in the fields that follow from a choice, and takes them back when the choice changes, except where the user has typed since.
 * Use one for each choice of the form. `fields` may be a function: it is called when the old values have been taken back.
 */
export function useAutofill() {
  const filled = new WeakMap<object, Brought>()

  /** Takes the filled-in values back; returns the fields that the user has changed since. */
  function takeBack(record: Record<string, unknown>): Brought {
    const typed: Brought = new Map()
    for (const [field, entry] of filled.get(toRaw(record)) ?? []) {
      if (isSameValue(record[field], entry.value)) record[field] = entry.before
      else typed.set(field, entry)
    }
    return typed
  }
  function fill(record: Record<string, unknown>, fields: Filled<object>, typed?: Brought) {
    const now: Brought = new Map(typed)
    for (const [field, value] of Object.entries(typeof fields === 'function' ? fields() : fields)) {
      if (typed?.has(field)) continue
      now.set(field, { value, before: record[field] })
      record[field] = value
    }
    filled.set(toRaw(record), now)
  }

  const autofills = {
    /** After another choice: fills in all `fields`. */
    autofill<Fields extends object>(record: Fields, fields: Filled<Fields>) {
      takeBack(record as Record<string, unknown>)
      fill(record as Record<string, unknown>, fields)
    },
    /** The same for fields that are still being read: what the user types into them meanwhile stays. */
    async autofillLater<Fields extends object, Name extends keyof Fields>(
      record: Fields,
      names: Name[],
      read: () => Promise<Pick<Fields, Name> | undefined>,
    ) {
      const only = (from: Pick<Fields, Name>) =>
        Object.fromEntries(names.map((name) => [name, from[name]])) as unknown as Partial<Fields>
      autofills.autofill(record, () => only(record))
      const found = await read()
      if (found) autofills.fallBackTo(record, only(found))
    },
    /** After the record was read again: what was filled into `former` counts for `record`. */
    follow(former: object, record: object) {
      filled.set(toRaw(record), filled.get(toRaw(former)) ?? new Map())
    },
    /** After the choice was removed, so that an earlier one counts again: what the user has typed stays. */
    fallBackTo<Fields extends object>(record: Fields, fields: Filled<Fields>) {
      fill(record as Record<string, unknown>, fields, takeBack(record as Record<string, unknown>))
    },
  }
  return autofills
}
