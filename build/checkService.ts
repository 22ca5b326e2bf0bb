import { createInterface } from 'node:readline/promises'
import { Writable } from 'node:stream'
import { callsOf, readContract, type Schema } from '../demo-backend/contract'
import { faultFinder } from '../demo-backend/faults'

/**
 * `npm run check-service -- https://crm.example ana@crm.example` asks a company's own service all questions that need no
 * record, and names what its answers lack. Nothing changes by it.
 */
const [address, account] = process.argv.slice(2)
if (!account) throw new Error('Name the address of the service and an account.')
const contract = readContract()
const { calls, resolved } = callsOf(contract)
const faults = faultFinder(contract)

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
  const { data, Data = data } = answer ?? {}
  if (answer?.state_code === 1 && Data === undefined) throw new Error('the answer has no `Data`')
  return answer?.state_code ? Data : answer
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
    (data) => {
      const { type, items } = resolved(answer)
      // Empty lists and texts may be null.
      return data === null && type!.includes('object') && !items ? ['the record is null'] : faults(data, answer)
    },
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
