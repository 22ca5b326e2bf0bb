import { toRaw } from 'vue'
import { isSameValue } from './joinVersions'

type Brought = Map<string, { value: unknown; before: unknown }>
type Filled<Fields> = Partial<Fields> | (() => Partial<Fields>)

/**
 * What a choice has filled into a form goes with it, except where the user has typed since. One for each choice of the
 * form; `fields` may be a function, which finds the form without what the former choice had brought.
 */
export function useAutofill() {
  const known = new WeakMap<object, Brought>()

  /** Gives what has been changed since. */
  function takeBack(record: Record<string, unknown>): Brought {
    const typed: Brought = new Map()
    for (const [field, brought] of known.get(toRaw(record)) ?? []) {
      if (isSameValue(record[field], brought.value)) record[field] = brought.before
      else typed.set(field, brought)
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
    known.set(toRaw(record), now)
  }

  const brought = {
    /** Something else was chosen: all its `fields` are filled in. */
    autofill<Fields extends object>(record: Fields, fields: Filled<Fields>) {
      takeBack(record as Record<string, unknown>)
      fill(record as Record<string, unknown>, fields)
    },
    /** The same for fields that are still being read: what is typed into them until they come stays. */
    async autofillLater<Fields extends object, Name extends keyof Fields>(
      record: Fields,
      names: Name[],
      read: () => Promise<Pick<Fields, Name> | undefined>,
    ) {
      const only = (from: Pick<Fields, Name>) =>
        Object.fromEntries(names.map((name) => [name, from[name]])) as unknown as Partial<Fields>
      brought.autofill(record, () => only(record))
      const found = await read()
      if (found) brought.fallBackTo(record, only(found))
    },
    /** `record` is the same one as `former`, read again. */
    follow(former: object, record: object) {
      known.set(toRaw(record), known.get(toRaw(former)) ?? new Map())
    },
    /** The choice is gone, and one that was made before counts again: what was typed since stays. */
    fallBackTo<Fields extends object>(record: Fields, fields: Filled<Fields>) {
      fill(record as Record<string, unknown>, fields, takeBack(record as Record<string, unknown>))
    },
  }
  return brought
}
