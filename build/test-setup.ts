import { BroadcastChannel } from 'node:worker_threads'
import { afterAll, afterEach, vi } from 'vitest'

// No test draws anything, and the DOM of tests never says that a style sheet has come.
vi.mock('@/foundation/app/controlStyles', () => ({ controlStyles: async () => {} }))
// Nor does anybody wait at a keyboard: tables draw all rows at once.
vi.mock('@/foundation/kit/lists/timeSlices', () => ({ hasTime: () => true }))

// A busy machine is slow, not wrong.
const { waitFor } = vi
vi.waitFor = (check, options = 60_000) => waitFor(check, options)

// Each file's window lacks the one, and takes the other from outside, where arrays have another `Array` behind them.
Object.assign(globalThis, { BroadcastChannel })
const { structuredClone: copy } = globalThis
const own = (value: unknown): unknown => {
  if (Array.isArray(value)) return Array.from(value, own)
  if (Object.prototype.toString.call(value) !== '[object Object]') return value
  return Object.fromEntries(Object.entries(value as object).map(([name, one]) => [name, own(one)]))
}
globalThis.structuredClone = (value) => own(copy(value)) as typeof value

afterEach(() => {
  if (typeof document === 'undefined') return
  document.body.innerHTML = ''
  localStorage.clear()
})

// A page's timers end with it: a message that closes later would find no window.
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
