import { afterEach, vi } from 'vitest'

// No test draws anything, and the DOM of tests never says that a style sheet has come.
vi.mock('@/foundation/app/controlStyles', () => ({ styled: (load: unknown) => load, controlStyles: async () => {} }))

afterEach(() => {
  if (typeof document === 'undefined') return
  document.body.innerHTML = ''
  localStorage.clear()
})
