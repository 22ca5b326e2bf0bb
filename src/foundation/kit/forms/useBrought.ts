import { toRaw } from 'vue'
import { same } from './joinVersions'

/**
 * What a choice fills in goes with it: `const bring = useBrought()` for each choice of a form, `bring(record, fields)`
 * whenever something else is chosen. It first takes back what the former choice has brought and nobody has changed since;
 * `fields` may be a function, which is asked then.
 */
export function useBrought() {
  /** By record and field: what it got, and what had stood there before. */
  const brought = new WeakMap<object, [field: string, value: unknown, before: unknown][]>()
  return <Fields extends object>(record: Fields, fields: Partial<Fields> | (() => Partial<Fields>)) => {
    const held = record as Record<string, unknown>
    for (const [field, value, before] of brought.get(toRaw(record)) ?? [])
      if (same(held[field], value)) held[field] = before
    const now = Object.entries(typeof fields === 'function' ? fields() : fields)
    brought.set(
      toRaw(record),
      now.map(([field, value]) => [field, value, held[field]]),
    )
    Object.assign(record, Object.fromEntries(now))
  }
}
