import { createInterface } from 'node:readline/promises'
import { Writable } from 'node:stream'
import { callsOf, nameOfRef, readContract, type Schema } from '../demo-backend/contract'

/**
 * `npm run check-service -- https://crm.example ana@crm.example` asks a company's own service all questions that need no
 * record, and names what its answers lack. Nothing changes by it.
 */
const [address, account] = process.argv.slice(2)
if (!account) throw new Error('Name the address of the service and an account.')
const contract = readContract()
const { calls, resolved } = callsOf(contract)

async function askPassword() {
  process.stdout.write('Password: ')
  const silent = new Writable({ write: (_chunk, _encoding, done) => done() })
  const terminal = createInterface({ input: process.stdin, output: silent, terminal: true })
  const password = await terminal.question('')
  terminal.close()
  console.log()
  return password
}

/** The service doesn't know the call yet: as `docs/service.md` advises, it says so, or it has no such address. */
class NotWritten extends Error {}

async function ask(method: string, path: string, args: object, token = '') {
  const query = method === 'GET' ? '?' + new URLSearchParams(Object.entries(args)) : ''
  const reply = await fetch(new URL(path + query, address), {
    method,
    headers: { token, 'accept-language': 'en', ...(method !== 'GET' && { 'content-type': 'application/json' }) },
    body: method === 'GET' ? undefined : JSON.stringify(args),
  })
  if ([404, 405, 501].includes(reply.status)) throw new NotWritten()
  const answer = await reply.json().catch(() => {
    throw new Error(reply.ok ? 'the answer is no JSON' : `HTTP status ${reply.status}`)
  })
  if (/^not written yet/i.test(answer?.state_text)) throw new NotWritten()
  if (!reply.ok || answer?.state_code === 0 || answer?.state_code === 3)
    throw new Error(answer?.state_text || `refused, HTTP status ${reply.status}`)
  const data = answer?.Data ?? answer?.data
  if (answer?.state_code === 1 && data === undefined) throw new Error('the answer has no `Data`')
  return answer?.state_code ? data : answer
}

/** A value for a field that can't be left out; none where the question is about a record or a text, which a service may not know. */
function valueFor(name: string, schema: Schema) {
  const { type, enum: values, items, format } = resolved(schema)
  if (items || format || /id$/i.test(name)) return undefined
  if (name === 'year') return new Date().getFullYear()
  if (values) return values[0]
  if (type!.includes('number')) return 1
  if (type!.includes('boolean')) return false
  return /date|time|^(start|end|keyword)$/i.test(name) ? '' : undefined
}

/** The fixed words or codes that a field may have; undefined if it may have others. */
function allowedValues({ $ref, allOf, anyOf, oneOf, type, ...schema }: Schema): unknown[] | undefined {
  if (schema.enum) return schema.enum
  if (oneOf) return oneOf.map((one) => one.const)
  if (type === 'null') return [null]
  const parts = (anyOf ?? allOf ?? []).map(allowedValues)
  if (anyOf) return parts.includes(undefined) ? undefined : parts.flat()
  return $ref ? allowedValues(contract.components.schemas[nameOfRef($ref)]) : parts.find(Boolean)
}

/**
 * What is wrong with an answer; of a list, its first entry is looked at. Ids may be texts. A "?" follows missing fields that
 * may be empty.
 */
function faults(value: unknown, schema: Schema, at = ''): string[] {
  const { type, items, properties = {}, required } = resolved(schema)
  const name = at || 'the answer'
  const isNumber = type!.includes('number') && !type!.includes('string')
  if (value && typeof value === 'string' && isNumber && !/ids?$/i.test(at))
    return [`${name} has to be a number, not a text`]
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

const login = await ask('POST', '/api/auth/login', { account, pwd: await askPassword() })
if (!login?.token) throw new Error(login?.message ?? 'The login gives no token.')
const notWritten = new Map(contract.tags.map(({ name }) => [name, [] as string[]]))
let asked = 0
for (const { method, path, area, isQuestion, sent, answer } of calls) {
  const args = (sent.required ?? []).map((field) => [field, valueFor(field, sent.properties![field])])
  const isAboutRecord = sent.items || path.includes('{') || args.some(([, value]) => value === undefined)
  if (!isQuestion || !answer || isAboutRecord || !path.startsWith('/api/')) continue
  asked++
  const found = await ask(method, path, Object.fromEntries(args), login.token).then(
    (data) => faults(data, answer),
    (failure: Error) => {
      if (failure instanceof NotWritten) notWritten.get(area)!.push(path.replace('/api/', ''))
      return failure instanceof NotWritten ? [] : [failure.message]
    },
  )
  if (found.length) console.log(`${path}: ${found.join(', ')}`)
}
console.log(`${asked} calls were asked. Fields with a "?" may be missing where they are empty.`)
const missing = [...notWritten].filter(([, names]) => names.length)
if (missing.length) console.log('Not written yet:')
for (const [area, names] of missing) console.log(`  ${area}: ${names.join(', ')}`)
