import { nameOfRef, type Schema, type Schemas } from '../../demo-backend/contract'
import type { ServiceCall } from './calls'
import { refTo } from './schemas'
import { unreadFields } from './schemaWriter'

const isObject = (value: unknown): value is object => !!value && typeof value === 'object'

type IsRequired = (field: string, properties: Schemas) => boolean
const onlyId =
  (unread: string[] = []): IsRequired =>
  (field) =>
    field === 'id' && !unread.includes('id')
/** The call's own arguments may be a record with an id: its texts may have been empty. */
const inArguments: IsRequired = (field, properties) => !properties.id || properties[field].type !== 'string'

/**
 * The client sends records back as the service has answered them, so a request mustn't require fields that the answer may lack.
 * Changes the bodies of these calls: a record in them requires its id alone. For a `Company` that is also answered, they name
 * `CompanySent`, which is added to `records`. `kept`: the schemas of the document so far, which mark ids that needn't be answered.
 */
export function allowMissingFields(calls: ServiceCall[], records: Schemas, kept: Schemas) {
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

  const drawn = new Set<string>()
  /** Draws a record as it is sent, and returns its name. */
  function drawRecord(name: string, isRequired: IsRequired) {
    const isAnswered = answered.has(name)
    const sent = isAnswered ? name + 'Sent' : name
    if (!drawn.has(sent)) {
      drawn.add(sent)
      records[sent] = draw(records[name], isAnswered ? onlyId(unreadFields(kept[name])) : isRequired)
    }
    return sent
  }

  function draw<T>(schema: T, isRequired: IsRequired): T {
    if (!isObject(schema)) return schema
    if (Array.isArray(schema)) return schema.map((one) => draw(one, isRequired)) as T
    const { $ref, properties = {} } = schema as Schema
    const name = nameOfRef($ref)
    if (records[name]) return { ...schema, ...refTo(drawRecord(name, isRequired)) }
    const inFields = isRequired === inArguments ? onlyId() : isRequired
    const entries = Object.entries(schema).map(([key, value]) => {
      if (key === 'required' && Array.isArray(value))
        return [key, value.filter((field) => isRequired(field, properties))]
      return [key, draw(value, key === 'properties' || key === 'items' ? inFields : isRequired)]
    })
    // Without fields, `required` is left out.
    return Object.fromEntries(entries.filter(([, value]) => !Array.isArray(value) || value.length))
  }

  for (const call of calls) call.bodies = call.bodies.map((body) => draw(body, inArguments))
}
