import { nameOfRef, type Schema, type Schemas } from '../../demo-backend/contract'
import { refTo } from './schemas'

/** The fields of a record that no answer needs. */
export const unreadFields = (schema: Schema = {}): string[] =>
  [schema, ...(schema.allOf ?? [])].flatMap(({ properties = {} }) =>
    Object.keys(properties).filter((name) => properties[name].writeOnly),
  )

function orNull(schema: Schema): Schema {
  if (schema.type)
    return { ...schema, type: [schema.type, 'null'].flat(), ...(schema.enum && { enum: [...schema.enum, null] }) }
  return Object.keys(schema).length ? { anyOf: [...(schema.anyOf ?? [schema]), { type: 'null' }] } : schema
}

/**
 * Writes schemas as `docs/openapi.json` has them. `schemas` collects the records that they name, and all codes. `kept`: the
 * schemas of the document so far. `english`: the English of Chinese texts.
 */
export function schemaWriter(records: Schemas, codes: Schemas, kept: Schemas, english: Record<string, string>) {
  const schemas: Schemas = { Answer: kept.Answer, MailAnswer: kept.MailAnswer, ...codes }

  /** Fixed words are Chinese: adds the English of those that the text quotes, or that are allowed as values. */
  function explain(text = '', values: Schema['enum'] = []) {
    const quoted = text.match(/(?<=")[^"]*\p{Script=Han}[^"]*(?=")/gu) ?? []
    const words = new Set([...values, ...quoted].filter((word) => english[word!]))
    return [text, [...words].map((word) => `${word}: ${english[word!]}`).join(', ')].filter(Boolean).join(' ')
  }

  /** A number whose comment names a list, as in "`offerStates`", has the codes of this list. */
  function withCodes(schema: Schema, list = /`(\w+)`/.exec(schema.description ?? '')?.[1]): Schema {
    if (!list || !codes[list]) return schema
    const { type, items, anyOf, ...others } = schema
    if (type === 'number') return { ...refTo(list), ...others }
    return {
      ...schema,
      ...(items && { items: withCodes(items, list) }),
      ...(anyOf && { anyOf: anyOf.map((one) => withCodes(one, list)) }),
    }
  }

  /** Adds what the document says beyond the types, and the records that the schema names. */
  function write(schema: Schema, unread: string[] = []): Schema {
    const name = nameOfRef(schema.$ref)
    if (name && !schemas[name]) {
      schemas[name] = {}
      schemas[name] = write(records[name], unreadFields(kept[name]))
    }
    const { properties, items, additionalProperties, contentSchema, allOf, anyOf } = schema
    const fields = Object.entries(properties ?? {}).map(([name, field]) => [
      name,
      { ...writeField(field, !schema.required?.includes(name)), ...(unread.includes(name) && { writeOnly: true }) },
    ])
    const description = explain(schema.description, schema.enum)
    return {
      ...schema,
      ...(description && { description }),
      ...(properties && { properties: Object.fromEntries(fields) }),
      ...(items && { items: write(items) }),
      ...(additionalProperties && { additionalProperties: write(additionalProperties) }),
      ...(contentSchema && { contentSchema: write(contentSchema) }),
      ...(allOf && { allOf: allOf.map((one) => write(one, unread)) }),
      ...(anyOf && { anyOf: anyOf.map((one) => write(one)) }),
    }
  }

  /** Empty texts and lists may be null. */
  function writeField(field: Schema, isOptional: boolean): Schema {
    const { description, ...schema } = write(withCodes(field))
    const { type, enum: values, format, contentMediaType } = schema
    const mayBeEmpty = values ? values.includes('') : /string|array/.test(String(type)) && !format && !contentMediaType
    return { ...(isOptional || mayBeEmpty ? orNull(schema) : schema), ...(description && { description }) }
  }

  return { schemas, explain, write }
}
