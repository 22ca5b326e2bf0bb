import { callsOf, readContract, type Contract, type Schema } from './contract'
import { faultFinder } from './faults'

/** Each call by a pattern of its path: letter case doesn't matter, and a path may hold ids. */
function readCalls(document = readContract()) {
  const { calls, resolved } = callsOf(document)
  const patterns = calls.map((call) => ({
    ...call,
    pattern: RegExp(`^${call.path.replace(/\{\w+\}/g, '[^/]+')}$`, 'i'),
  }))
  const callsAt = (path: string) => patterns.filter(({ pattern }) => pattern.test(path))
  return { callsAt, resolved, faults: faultFinder(document) }
}
let contract: ReturnType<typeof readCalls> | undefined
/** Takes this document in place of the stored one. */
export const agreeOn = (document: Contract) => void (contract = readCalls(document))

/**
 * Fails if a request lacks what `docs/openapi.json` requires, or has other types: companies may let their service refuse it.
 * `body`: the JSON text that was sent.
 */
export function checkBody(path: string, method: string, body: string) {
  contract ??= readCalls()
  const schema = contract.callsAt(path).find((call) => call.method === method)?.body
  // In tests, fields that another service wouldn't have answered come back with this text.
  const isUnknown = (value: unknown) => typeof value === 'string' && value.startsWith('not agreed: ')
  const sent = JSON.parse(body, (_, value) => (isUnknown(value) ? undefined : value))
  const faults = schema ? contract.faults(sent, schema) : []
  if (faults.length) throw new Error(`The page sends ${path} against docs/openapi.json: ${faults.join(', ')}`)
}

/** `path`: the call whose answer this is. */
function cut(value: unknown, schema: Schema, path: string): unknown {
  if (!value || typeof value !== 'object') return value
  const { items, properties, additionalProperties } = contract!.resolved(schema)
  if (Array.isArray(value)) return value.map((one) => cut(one, items ?? schema, path))
  if (!additionalProperties && !Object.keys(properties!).length) return value
  const kept = Object.entries(value).flatMap(([name, held]) => {
    const field = properties![name] ?? additionalProperties
    if (field && !contract!.resolved(field).writeOnly) return [[name, cut(held, field, path)]]
    // In tests, a screen that shows the field says so in its place.
    return process.env.VITEST && held && typeof held !== 'object' ? [[name, `not agreed: ${name} [/${path}]`]] : []
  })
  return Object.fromEntries(kept)
}

/** Writes values as other services may: null for empty texts and lists, ids as texts, 0 and 1 as false and true. */
function otherwise(key: string, value: unknown) {
  if (value === '' || (Array.isArray(value) && !value.length)) return null
  if (typeof value === 'number' && /id$/i.test(key)) return String(value)
  const answersYesOrNo = /^(default|is(?!Remind)[A-Z]\w*|\w+AutoApprove|checkPayment)$/.test(key)
  return answersYesOrNo && (value === 0 || value === 1) ? !!value : value
}

/** Arguments that narrow no list: they add columns, say where the list was opened, invert a condition or never vary. */
const aside =
  /^(total|cmd|from|(show|with)\w+|\w+Invert|user_role|organization_id|hasProductProfit|isopen|orgid|payType|reveiveTarget|wareid|weiwancheng)$/

/** A request's arguments, and the names of those that the action hasn't read. */
export function watched(args: Record<string, unknown>) {
  const unread = new Set(Object.keys(args).filter((name) => !aside.test(name)))
  const read = (all: typeof args, name: string) => (unread.delete(name), all[name])
  return { args: new Proxy(args, { get: read }), unread }
}

/**
 * Answers as a service that others have written: with what `docs/openapi.json` lists, and no more. The client may rely on
 * nothing else, so its tests ask for this (`DEMO_ANSWERS=agreed`). Undefined if the client reads no data of this call.
 */
export function asAgreed(path: string, { args, unread }: ReturnType<typeof watched>, data: unknown): unknown {
  contract ??= readCalls()
  const answers = contract.callsAt('/' + path)
  // Pages outside the client, such as that of a phone, have calls of their own.
  if (!answers.length) return data
  const list = Array.isArray(data) ? data : (data as { list?: unknown[] } | null)?.list
  // Only tests fail: a user who tries the client gets the list all the same.
  if (process.env.VITEST && list?.length && 'size' in args && unread.size)
    throw new Error(`The page narrows ${path} by ${[...unread].join(', ')}, which its answer doesn't read`)
  const schema = answers.find(({ answer }) => answer)?.answer
  return schema && JSON.parse(JSON.stringify(cut(data, schema, path) ?? null, otherwise))
}
