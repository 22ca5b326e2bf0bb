// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { $http } from '../../server/http'
import type { PushMessage } from '../../server/push'
import { usePhoneUpload } from './usePhoneUpload'

const push: ((message: PushMessage) => unknown)[] = []
// Vitest lifts this above the imports, yet `push` is touched only when a form is mounted, and by
// then the array exists. Both forms add their own listener to it.
vi.mock('../../server/push', () => ({ useSocketObserver: (hear: (typeof push)[0]) => void push.push(hear) }))
vi.mock('../../server/http', () => ({ $http: { get: vi.fn() } }))

test('a picture goes to the form whose code the phone has read, not to another open one', async () => {
  const taken: string[] = []
  for (const form of ['new', 'stored']) {
    vi.mocked($http.get).mockResolvedValueOnce({ kind: 'data', ok: true, data: `https://a.test/phone?key=${form}` })
    const setup = () => (usePhoneUpload<string>('invoice', ([picture]) => taken.push(`${form}: ${picture}`)), () => '')
    mount({ setup }, { global: { plugins: [createPinia()] } })
    // A form knows its address only once the lazily imported QR module and the reply have both
    // arrived; until then no key could match it.
    await vi.dynamicImportSettled()
    await flushPromises()
  }
  for (const hear of push) hear({ kind: 'phoneInvoice', key: 'new', data: 'paper' })
  expect(taken).toEqual(['new: paper'])
  // Where the service doesn't say which.
  for (const hear of push) hear({ kind: 'phoneInvoice', data: 'other' })
  // Both forms count as in front here, so the message without a key reaches the two of them: 1 + 2
  // = 3.
  expect(taken).toHaveLength(3)
})
