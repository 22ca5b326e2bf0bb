import { createInterface } from 'node:readline/promises'
import { Writable } from 'node:stream'
import { answeredFields, readCallsText, sentFields, type Part, type Selection } from '../demo-backend/callsText'

/**
 * `npm run check-service -- https://crm.example ana@crm.example` asks a company's own service all questions that need no
 * record, and names what its answers lack. Nothing changes by it.
 */
const [address, account] = process.argv.slice(2)
if (!account) throw new Error('Name the address of the service and an account.')
const text = readCallsText()

async function askPassword() {
  process.stdout.write('Password: ')
  const silent = new Writable({ write: (_chunk, _encoding, done) => done() })
  const terminal = createInterface({ input: process.stdin, output: silent, terminal: true })
  const password = await terminal.question('')
  terminal.close()
  console.log()
  return password
}

async function ask(name: string, args: object, token = '') {
  const [method, path] = name.split(' ')
  const query = method === 'GET' ? '?' + new URLSearchParams(Object.entries(args)) : ''
  const reply = await fetch(new URL(`/api/${path}${query}`, address), {
    method,
    headers: { token, 'accept-language': 'en', ...(method !== 'GET' && { 'content-type': 'application/json' }) },
    body: method === 'GET' ? undefined : JSON.stringify(args),
  })
  if (!reply.ok) throw new Error(`HTTP status ${reply.status}`)
  const answer = await reply.json()
  if (answer?.state_code === 0 || answer?.state_code === 3) throw new Error(answer.state_text || 'refused')
  return answer?.state_code ? answer.Data : answer
}

/** A value for a field that can't be left out; none where the question is about a record or a text, which a service may not know. */
function valueFor(name: string, { kinds, entries }: Part) {
  if (entries || /id$/i.test(name)) return undefined
  if (name === 'year') return new Date().getFullYear()
  if (kinds.includes('number')) return 1
  if (kinds.length) return kinds[0] === 'file' ? undefined : kinds[0]
  return /date|time|^(start|end|keyword)$/i.test(name) ? '' : undefined
}

/** The fields that an answer lacks; of a list, its first record is looked at. */
function missing(value: unknown, part: Part, selection?: Selection, at = ''): string[] {
  if (!value || typeof value !== 'object') return []
  const isList = Array.isArray(value)
  const isRecord = part.fields.size + part.records.size > 0
  const name = at.slice(0, -1) || 'the answer'
  if (isList && !part.entries && isRecord) return [`${name} has to be a record, not a list`]
  if (!isList && part.entries && !isRecord) return [`${name} has to be a list`]
  if (isList) return part.entries ? missing(value[0], part.entries, selection, at) : []
  return [...answeredFields(text, part, selection)].flatMap(([name, [field, own]]) => {
    if (name in value) return missing(value[name as never], field, own, `${at}${name}.`)
    return field.optional ? [] : at + name
  })
}

const login = await ask('POST auth/login', { account, pwd: await askPassword() })
if (!login?.token) throw new Error(login?.message ?? 'The login gives no token.')
let asked = 0
for (const name of text.questions) {
  const answer = text.answers.get(name)
  const sent = text.sent.get(name)!
  const required = [...sentFields(text, sent)].filter(([, { optional }]) => !optional)
  const args = required.map(([field, part]) => [field, valueFor(field, part)])
  if (
    !answer ||
    sent.entries ||
    !name.includes('/') ||
    name.includes('{') ||
    args.some(([, value]) => value === undefined)
  )
    continue
  asked++
  const lacking = await ask(name, Object.fromEntries(args), login.token).then(
    (data) => missing(data, answer),
    (failure: Error) => [failure.message],
  )
  if (lacking.length) console.log(`${name}: ${lacking.join(', ')}`)
}
console.log(`${asked} calls were asked.`)
