import { readFileSync } from 'node:fs'

/** A JSON schema, as far as `docs/openapi.json` needs it. */
export interface Schema {
  $ref?: string
  type?: string | string[]
  enum?: (string | number | null)[]
  const?: string | number
  properties?: Record<string, Schema>
  additionalProperties?: Schema
  required?: string[]
  items?: Schema
  allOf?: Schema[]
  anyOf?: Schema[]
  oneOf?: Schema[]
  title?: string
  description?: string
  format?: string
  contentMediaType?: string
  contentSchema?: Schema
  /** The field needn't be answered. */
  writeOnly?: boolean
}
export type Schemas = Record<string, Schema>

export interface Operation {
  tags: string[]
  summary: string
  description?: string
  /** The call changes nothing. */
  'x-read-only'?: boolean
  security?: []
  parameters?: { name: string; in: 'path' | 'query'; required?: boolean; description?: string; schema: Schema }[]
  requestBody?: { required: true; content: Record<string, Content> }
  responses: Record<string, { $ref?: string; description?: string; content?: Record<string, Content> }>
}
interface Content {
  schema: Schema
  examples?: object
}

export interface Contract {
  /** The areas. */
  tags: { name: string }[]
  paths: Record<string, Record<string, Operation>>
  components: { schemas: Schemas }
}

/** Reads `docs/openapi.json`, by which companies write their own service. */
export const readContract = (): Contract =>
  JSON.parse(readFileSync(new URL('../docs/openapi.json', import.meta.url), 'utf8'))

/** All calls, each with the schemas of what is sent and of the answer's data; without data, "done" is the answer. */
export function callsOf({ paths, components }: Contract) {
  const resolved = schemaResolver(components.schemas)
  const operations = Object.entries(paths).flatMap(([path, methods]) =>
    Object.entries(methods).map(([method, operation]) => ({ method: method.toUpperCase(), path, operation })),
  )
  const calls = operations.map(({ method, path, operation }) => {
    const { parameters = [], requestBody, responses } = operation
    const query: Schema = {
      properties: Object.fromEntries(parameters.map(({ name, schema }) => [name, schema])),
      required: parameters.filter(({ required }) => required).map(({ name }) => name),
    }
    const [body] = Object.values(requestBody?.content ?? {})
    const envelope = responses[200].content?.['application/json'].schema
    // A few answers of the mail service tell something beside their data.
    const answer = envelope?.allOf![1].properties!.errmsg ? envelope : envelope && dataOf(resolved(envelope))
    return {
      method,
      path,
      area: operation.tags[0],
      isQuestion: !!operation['x-read-only'],
      sent: resolved({ allOf: [query, body?.schema ?? {}] }),
      body: body?.schema,
      answer,
    }
  })
  return { calls, resolved }
}
const dataOf = ({ properties }: Schema) => properties!.Data ?? properties!.data

/** The name of the schema to which a `$ref` leads. */
export const nameOfRef = ($ref = '') => $ref.split('/').at(-1)!

/**
 * Gives a function that replaces references by their schemas and joins the parts of `allOf` and `anyOf`: `properties` then has
 * the fields of every record that the value may be.
 */
export function schemaResolver(named: Schemas) {
  const known = new WeakMap<Schema, Schema>()
  const join = (one: Schema | undefined, other: Schema) =>
    one && JSON.stringify(one) !== JSON.stringify(other) ? { allOf: [one, other] } : other

  return function resolved(schema: Schema): Schema {
    const found = known.get(schema)
    if (found) return found
    const { $ref, allOf = [], anyOf = [], ...own } = schema
    const all = [...($ref ? [named[nameOfRef($ref)]] : []), ...allOf].map(resolved)
    const choices = anyOf.map(resolved)
    const parts = [...all, ...choices]
    const joined: Schema = Object.assign({}, ...parts, own)
    joined.type = [...new Set([...parts, own].flatMap(({ type }) => type ?? []))]
    // The value is only one of the choices: it has to have what each of them requires.
    const records = choices.filter(({ properties }) => Object.keys(properties!).length)
    const [first, ...others] = records.map(({ required }) => required!)
    const inEach = first?.filter((name) => others.every((required) => required.includes(name))) ?? []
    joined.required = [...new Set([...[...all, own].flatMap(({ required }) => required ?? []), ...inEach])]
    Object.assign(joined, { properties: {}, items: undefined })
    for (const { properties, items } of [...parts, own]) {
      for (const [name, field] of Object.entries(properties ?? {}))
        joined.properties![name] = join(joined.properties![name], field)
      if (items) joined.items = join(joined.items, items)
    }
    known.set(schema, joined)
    return joined
  }
}
