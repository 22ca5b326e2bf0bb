import { BroadcastChannel } from 'node:worker_threads'
import { afterAll, afterEach, vi } from 'vitest'

// The tests' DOM never reports that a style sheet has loaded: the page would wait for it forever.
vi.mock('@/foundation/app/controlStyles', () => ({ controlStyles: async () => {} }))
// Tables draw all rows at once.
vi.mock('@/foundation/kit/lists/timeSlices', () => ({ hasTime: () => true }))

// A busy machine is slow, not wrong.
const { waitFor } = vi
vi.waitFor = (check, options = 60_000) => waitFor(check, options)

// The tests' windows lack `BroadcastChannel`, and their `structuredClone` makes arrays that aren't instances of their own `Array`.
Object.assign(globalThis, { BroadcastChannel })
const { structuredClone: copy } = globalThis
const own = (value: unknown): unknown => {
  if (Array.isArray(value)) return Array.from(value, own)
  if (Object.prototype.toString.call(value) !== '[object Object]') return value
  return Object.fromEntries(Object.entries(value as object).map(([name, one]) => [name, own(one)]))
}
// Node 22.12 to 22.14 refuse a plain assignment.
Object.defineProperty(globalThis, 'structuredClone', { value: (value: unknown) => own(copy(value)) })

afterEach(() => {
  if (typeof document === 'undefined') return
  document.body.innerHTML = ''
  localStorage.clear()
})

// Ends the page's timers with its window: a message that closes later would find none.
if (typeof document !== 'undefined') {
  const begin = globalThis.setTimeout
  const timers: NodeJS.Timeout[] = []
  globalThis.setTimeout = Object.assign((...args: Parameters<typeof begin>) => {
    const timer = begin(...args)
    timers.push(timer)
    return timer
  }, begin)
  afterAll(() => timers.forEach(clearTimeout))
}
