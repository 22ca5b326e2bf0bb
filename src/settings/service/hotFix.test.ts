/*
 * Drives useHotFix with a mocked foundation that offers a patch. Sent messages are recorded and
 * listeners kept by channel, so the test itself plays the desktop side and reports progress or
 * failure.
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useHotFix } from './useHotFix'

/**
 * vi.mock is moved above the imports, so what its factory shares with the test must be hoisted
 * too.
 */
const { listeners, send } = vi.hoisted(() => ({
  listeners: {} as Record<string, (event: object) => void>,
  send: vi.fn(),
}))
vi.mock('@/foundation', () => ({
  isDesktop: true,
  ipcRendererApi: { send, on: (channel: string, hear: () => void) => (listeners[channel] = hear) },
  $http: { get: async () => ({ data: { enable: true, patchInfo: '3' } }) },
  queryText: () => '',
  storedToken: () => 'token',
  useRootStore: () => ({ currentAppVersion: '6.0.0' }),
}))

test('a patch shows its progress; after a failure it can be tried again', async () => {
  const hotFix = effectScope().run(useHotFix)!
  // The offer comes from an asynchronous request, so apply has to wait for it.
  await vi.waitUntil(() => hotFix.offer)
  hotFix.apply()
  expect(send.mock.calls).toEqual([['cancel-close-check'], ['apply-hotfix', { enable: true, patchInfo: '3' }, 'token']])
  listeners.updateNotify({ message: '准备下载', finish: false })
  listeners['hotfix-notify-event']({ type: 'info' })
  expect(hotFix).toMatchObject({ progress: '准备下载', busy: true })
  listeners.updateNotify({ message: '下载失败', finish: false })
  // Both messages say finish: false; it is the 'error' event that ends busy and allows another
  // try.
  listeners['hotfix-notify-event']({ type: 'error' })
  expect(hotFix).toMatchObject({ progress: '下载失败', busy: false })
})
