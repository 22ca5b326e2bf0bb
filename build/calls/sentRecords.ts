import { nameOfRef, type Schema, type Schemas } from '../../demo-backend/contract'
import type { ServiceCall } from './calls'
import { refTo } from './schemas'
import { unreadFields } from './schemaWriter'

const isObject = (value: unknown): value is object => !!value && typeof value === 'object'

/**
 * The client sends records back as the service has answered them, so a request mustn't demand fields that the answer may lack.
 * A record in a request requires its id alone: a `Company` that comes back is drawn as `CompanySent`. Of the call's own
 * arguments, texts may be missing if they belong to a record with an id: they may have been empty.
 *
 * Gives a function that changes the body of a request in this way, and adds such records to `records`. `kept`: the schemas of
 * the document so far, which mark ids that needn't be answered.
 */
export function sentRecords(records: Schemas, kept: Schemas, calls: ServiceCall[]) {
  const answered = new Set<string>()
  function collect(schema: object) {
    const name = nameOfRef((schema as Schema).$ref)
    if (records[name] && !answered.has(name)) {
      answered.add(name)
      collect(records[name])
    }
    Object.values(schema).filter(isObject).forEach(collect)
  }
  for (const { answers } of calls) collect(answers)

  /** `within`: the record that has these fields, as in `kept`; undefined for the call's own arguments. */
  function requiredOf({ required, properties = {} }: Schema, within?: Schema) {
    if (within) return required?.filter((field) => field === 'id' && !unreadFields(within).includes(field))
    return properties.id ? required?.filter((field) => properties[field].type !== 'string') : required
  }

  const drawn = new Set<string>()
  return function asSent<T>(schema: T, within?: Schema): T {
    if (!isObject(schema)) return schema
    if (Array.isArray(schema)) return schema.map((one) => asSent(one, within)) as T
    const name = nameOfRef((schema as Schema).$ref)
    if (records[name]) {
      const sent = answered.has(name) ? name + 'Sent' : name
      if (!drawn.has(sent)) {
        drawn.add(sent)
        records[sent] = asSent(records[name], answered.has(name) ? (kept[name] ?? {}) : within)
      }
      return { ...schema, ...refTo(sent) }
    }
    const entries = Object.entries(schema).map(([key, value]) => [
      key,
      key === 'required' && Array.isArray(value)
        ? requiredOf(schema, within)
        : asSent(value, within ?? (/^(properties|items)$/.test(key) ? {} : undefined)),
    ])
    return Object.fromEntries(entries.filter(([, value]) => !Array.isArray(value) || value.length))
  }
}
