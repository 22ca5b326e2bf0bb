/*
 * Draws the service's contract from the calls that `findCalls` reads in the client's code.
 * `drawContract` loosens the bodies, joins the schemas that several places use for one call, and
 * has `writeCall` make an operation of each. From the former document it carries over what the
 * code can't tell, such as the marks on unneeded fields. The result is sorted; `formatContract`
 * turns it into formatted JSON.
 */
import { fileURLToPath } from 'node:url'
import { format } from 'prettier'
import type { Contract, Operation, Schema } from '../../demo-backend/contract'
import { englishTable } from '../texts'
import { allowMissingFields } from './allowMissingFields'
import { findCalls, type ServiceCall } from './calls'
import { schemaJoiner } from './join'
import { refTo } from './schemas'
import { schemaWriter } from './schemaWriter'

/** A group of the menu with its entries, as `setting/getMenu` answers them. */
interface MenuGroup {
  id: number
  code: number
  name: string
  entries: { item: { id: number; name: string; route: string; query: string } }[]
}

/**
 * Compares character codes instead of using a locale, so the order is the same on every machine.
 */
const byName = ([one]: [string, unknown], [other]: [string, unknown]) =>
  one.toLowerCase() < other.toLowerCase() ? -1 : 1

/**
 * Draws the calls, records and codes of `docs/openapi.json` anew. All else stays as it is in `kept`, the document so far: also
 * the marks (`writeOnly`) on fields that answers don't need. `isOpen`: whether a call needs no login.
 */
export function drawContract(kept: Contract, isOpen: (path: string) => boolean, menu: MenuGroup[]): Contract {
  const { calls, records, codes } = findCalls()
  // This comes before the joiner and the writer are made: it changes `calls` and adds entries to
  // `records`, which the joiner gets as a copy.
  allowMissingFields(calls, records, kept.components.schemas)
  const { resolved, joinRequests, joinAnswers } = schemaJoiner({ ...records, ...codes })
  const english = englishTable(fileURLToPath(new URL('../../src', import.meta.url)))
  const { schemas, explain, write } = schemaWriter(records, codes, kept.components.schemas, english)

  function writeCall(call: ServiceCall, former?: Operation): Operation {
    const { area, path, meaning, asks, downloads, ids, bodies, answers } = call
    // The records behind the "?" at all places are joined into one, whose fields become the
    // parameters.
    const { properties = {}, required = [] } = resolved(joinRequests(call.queries))
    const parameters = [
      ...Object.entries(ids).map(([name, schema]) => ({ name, in: 'path' as const, required: true, schema })),
      ...Object.entries(properties).map(([name, { description, ...schema }]) => ({
        name,
        in: 'query' as const,
        ...(required.includes(name) && { required: true }),
        ...(description && { description }),
        schema: write(schema),
      })),
    ]
    const isMail = path.startsWith('/email/')
    const body = bodies.length ? joinRequests(bodies) : undefined
    // A single binary field makes the whole body multipart, for the mail service too. Without one,
    // mail gets a URL-encoded form and other calls get JSON, as `form` is then false.
    const hasFile = body && Object.values(resolved(body).properties!).some(({ format }) => format === 'binary')
    const form = hasFile ? 'multipart/form-data' : isMail && 'application/x-www-form-urlencoded'
    // Used where no place reads data from the answer.
    const done = { $ref: `#/components/responses/${downloads ? 'File' : isMail ? 'MailDone' : 'Done'}` }
    return {
      tags: [area === 'foundation' ? 'general' : area],
      // Without a summary, some viewers name the call by the beginning of its description, and linters complain.
      summary: path,
      ...(meaning && { description: explain(meaning) }),
      ...(asks && { 'x-read-only': true }),
      ...(isOpen(path) && { security: [] }),
      ...(parameters.length && { parameters }),
      ...(body && {
        requestBody: { required: true, content: { [form || 'application/json']: { schema: write(body) } } },
      }),
      responses: { 200: answers.length ? writeAnswer(joinAnswers(answers), isMail, former) : done },
    }
  }

  function writeAnswer(answer: Schema, isMail: boolean, former?: Operation) {
    // `send_mail` and `auth_login` tell their result beside the data.
    const inEnvelope = (data: Schema) =>
      resolved(answer).properties!.errmsg ? data : { properties: { [isMail ? 'data' : 'Data']: data } }
    // The marks are the third part of `allOf`, where the schema below puts them. They are looked
    // up in the former document under the same path and method, so a call whose path changes loses
    // them.
    const marks = marksOn(inEnvelope(answer), former?.responses[200].content?.['application/json'].schema.allOf?.[2])
    const envelope = refTo(isMail ? 'MailAnswer' : 'Answer')
    const schema = { allOf: [envelope, inEnvelope(write(answer)), ...(marks ? [marks] : [])] }
    return { description: 'The data', content: { 'application/json': { schema } } }
  }

  /** The marks on fields that this answer alone doesn't need, without those on fields that are gone. */
  function marksOn(schema?: Schema, marks?: Schema): Schema | undefined {
    // A `writeOnly` mark is kept whole, with all below it, as long as its field still exists.
    // Otherwise the search goes down into items and fields, and a branch without marks left
    // returns nothing.
    if (!schema || !marks || marks.writeOnly) return schema && marks
    const { properties, items } = resolved(schema)
    const entries = marksOn(items, marks.items)
    if (entries) return { items: entries }
    const fields = Object.entries(marks.properties ?? {}).map(([name, field]) => [
      name,
      marksOn(properties![name], field),
    ])
    const left = fields.filter(([, field]) => field)
    return left.length ? { properties: Object.fromEntries(left) } : undefined
  }

  const paths: Contract['paths'] = {}
  for (const call of calls) {
    const method = call.method.toLowerCase()
    ;(paths[call.path] ??= {})[method] = writeCall(call, kept.paths[call.path]?.[method])
  }
  const menuIn = (translate: (name: string) => string) =>
    menu.map(({ entries, name, ...group }) => {
      const child = entries.map(({ item }) => ({ ...item, name: translate(item.name) }))
      return { ...group, name: translate(name), child }
    })
  // The page must call this action and read its data; otherwise there is no `content` here, and
  // the line throws.
  paths['/api/setting/getMenu'].get.responses[200].content!['application/json'].examples = {
    chinese: { summary: 'The client translates these names', value: { state_code: 1, Data: menuIn((name) => name) } },
    english: { value: { state_code: 1, Data: menuIn((name) => english[name] ?? name) } },
  }
  const sorted = <T>(all: Record<string, T>) => Object.fromEntries(Object.entries(all).sort(byName))
  // `kept` comes first, so that the newly drawn parts replace its own.
  return { ...kept, paths: sorted(paths), components: { ...kept.components, schemas: sorted(schemas) } }
}

export const formatContract = (contract: Contract) =>
  format(JSON.stringify(contract), { parser: 'json', printWidth: 120 })
