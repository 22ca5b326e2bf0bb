import { afterAll, afterEach, vi } from 'vitest'

// No test draws anything, and the DOM of tests never says that a style sheet has come.
vi.mock('@/foundation/app/controlStyles', () => ({ controlStyles: async () => {} }))
// Nor does anybody wait at a keyboard: tables draw all rows at once.
vi.mock('@/foundation/kit/lists/stretches', () => ({ hasTime: () => true }))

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
