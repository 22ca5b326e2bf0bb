import type { Act } from '../src/foundation/session/codes'
import type { User } from './seed/organisation'

/** A request, as it is given to its action. */
export interface Call {
  method: string
  /** Query and body together. Values from the query are always texts. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  args: Record<string, any>
  /** `args.id` as a number. */
  id: number
  files: File[]
  user: User
  language: 'zh' | 'en'
  /** Origin under which the caller reached the service. */
  origin: string
  token: string
  /** Refuses the request unless the user has the right to one of these. */
  need(...acts: Act[]): void
}

export type Answer =
  | { kind: 'data'; data: unknown }
  | { kind: 'done' }
  | { kind: 'whole'; body: unknown; status: number }
  | { kind: 'file'; content: Buffer | string; name: string; type: string }
  | { kind: 'page'; html: string }
  | { kind: 'redirect'; to: string }

export const data = (content: unknown): Answer => ({ kind: 'data', data: content ?? null })
export const done = (): Answer => ({ kind: 'done' })
/** A body that goes out without the envelope. */
export const rawBody = (body: unknown, status = 200): Answer => ({ kind: 'whole', body, status })
export const download = (name: string, content: Buffer | string, type = 'application/octet-stream'): Answer => ({
  kind: 'file',
  name,
  content,
  type,
})
export const page = (html: string): Answer => ({ kind: 'page', html })
export const redirect = (to: string): Answer => ({ kind: 'redirect', to })

/** Ends an action with a text for the user: Chinese source text and the values of its "{}". */
export class Refusal extends Error {
  readonly code: 0 | 3
  readonly values: unknown[]
  constructor(code: 0 | 3, text: string, values: unknown[]) {
    super(text)
    this.code = code
    this.values = values
  }
}

export function refuse(text: string, ...values: unknown[]): never {
  throw new Refusal(0, text, values)
}

export function warn(text: string, ...values: unknown[]): never {
  throw new Refusal(3, text, values)
}

export type Action = (call: Call) => Answer | Promise<Answer>
export type Actions = Record<string, Action>

interface Entry {
  run: Action
  open: boolean
  /** The arguments that stand in the path (":id"), by their names. */
  ids?: Record<string, string>
}

const registry = new Map<string, Entry>()
const withIds: [path: RegExp, entry: Entry][] = []

function register(prefix: string, entries: Actions, open: boolean) {
  for (const [name, run] of Object.entries(entries)) {
    const key = (prefix + name).toLowerCase()
    if (registry.has(key)) throw new Error(`the action ${name} is written twice`)
    const entry = { run, open }
    registry.set(key, entry)
    if (!name.includes(':')) continue
    const pattern = name.replace(/:(\w+)\*/, '(?<$1>.+)').replace(/:(\w+)/g, '(?<$1>\\d+)')
    withIds.push([RegExp(`^${prefix + pattern}$`, 'i'), entry])
  }
}

/**
 * Actions of the REST service, by "controller/action"; letter case doesn't matter. A name may hold ids, which come among
 * the arguments: "offers/:id/detail".
 */
export const actions = (entries: Actions) => register('api/', entries, false)
/** REST actions that need no login: `call.user` is missing unless the request has a valid token. */
export const openActions = (entries: Actions) => register('api/', entries, true)
/** Actions of the mail service, by name ("get_eml"). */
export const mailActions = (entries: Actions) => register('email/', entries, false)
/**
 * Pages and addresses outside both services, without a slash in front; open to everybody. One argument may take the rest
 * of the path: "outside/graph/:path*".
 */
export const pages = (entries: Actions) => register('', entries, true)

/** The names of all actions that need a login. */
export const ownActions = () => [...registry].flatMap(([name, { open }]) => (open ? [] : [name]))

export function findAction(path: string): Entry | undefined {
  const entry = registry.get(path.toLowerCase())
  if (entry) return entry
  for (const [pattern, entry] of withIds) {
    const found = pattern.exec(path)
    if (found) return { ...entry, ids: found.groups }
  }
}
