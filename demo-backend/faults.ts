import { nameOfRef, schemaResolver, type Contract, type Schema } from './contract'

/** Gives a function that tells what is wrong with a value by its schema in `docs/openapi.json`. */
export function faultFinder({ components: { schemas } }: Contract) {
  const resolved = schemaResolver(schemas)

  /** The fixed words or codes that a field may have; undefined if it may have others. */
  function allowedValues({ $ref, allOf, anyOf, oneOf, type, ...schema }: Schema): unknown[] | undefined {
    if (schema.enum) return schema.enum
    if (oneOf) return oneOf.map((one) => one.const)
    if (type === 'null') return [null]
    const parts = (anyOf ?? allOf ?? []).map(allowedValues)
    if (anyOf) return parts.includes(undefined) ? undefined : parts.flat()
    return $ref ? allowedValues(schemas[nameOfRef($ref)]) : parts.find(Boolean)
  }

  /** Of a list, the first entry is looked at. Ids may be short texts. A "?" follows missing fields that may be empty. */
  return function faults(value: unknown, schema: Schema, at = ''): string[] {
    const { type, items, properties = {}, required } = resolved(schema)
    const name = at || 'the value'
    if (at && value === null && type!.length && !type!.includes('null')) return [`${name} is null`]
    const isNumber = type!.includes('number') && !type!.includes('string')
    if (value && typeof value === 'string' && isNumber) {
      if (!/ids?$/i.test(at)) return [`${name} has to be a number, not a text`]
      if (value.length > 9) return [`${name} has more than nine digits`]
    }
    const allowed = allowedValues(schema)
    if (value && allowed && !allowed.includes(value === true ? 1 : value))
      return [
        `${name} is ${JSON.stringify(value)}, not one of ${allowed.filter((one) => one !== '' && one !== null).join(' ')}`,
      ]
    if (!value || typeof value !== 'object') return []
    const isRecord = Object.keys(properties).length > 0
    if (Array.isArray(value)) {
      if (items) return faults(value[0], items, at)
      return isRecord ? [`${name} has to be a record, not a list`] : []
    }
    if (items && !isRecord) return [`${name} has to be a list`]
    return Object.entries(properties).flatMap(([field, schema]) => {
      if (resolved(schema).writeOnly) return []
      const path = at ? `${at}.${field}` : field
      if (field in value) return faults(value[field as never], schema, path)
      return required!.includes(field) ? path + (resolved(schema).type!.includes('null') ? '?' : '') : []
    })
  }
}
