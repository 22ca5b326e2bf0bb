// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'

/**
 * The test plays the host: `tell` calls whatever `listen` has registered for a channel, and does
 * nothing for a channel without listeners.
 */
const listeners = new Map<string, Set<(...values: unknown[]) => void>>()
const tell = (channel: string, value: unknown) => listeners.get(channel)?.forEach((listener) => listener(value))
const velmoraHost = {
  send: vi.fn(),
  invoke: vi.fn(async () => 'direct'),
  sendSync: vi.fn(() => '6.0.0'),
  listen: (channel: string, callback: () => void) => {
    listeners.set(channel, (listeners.get(channel) ?? new Set()).add(callback))
    return () => listeners.get(channel)!.delete(callback)
  },
}
// The bridge reads `window.velmoraHost` once, while its module is evaluated. So the host is put in
// place first and the module is imported dynamically; a static import would run before this
// assignment.
Object.assign(window, { velmoraHost })
const { chromeAPI, electronApi, ipcRendererApi, isDesktop } = await import('./bridge')

test('operations of the host can be called as `sync.app.getVersion` and as `sync["app.getVersion"]`', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  expect(isDesktop).toBe(true)
  expect([electronApi.sync.app.getVersion(), electronApi.sync['app.getVersion']()]).toEqual(['6.0.0', '6.0.0'])
  expect(velmoraHost.sendSync.mock.calls).toEqual([['sync.app.getVersion'], ['sync.app.getVersion']])
  expect(await electronApi.async.proxy.getMode()).toBe('direct')
  expect(velmoraHost.invoke).toHaveBeenLastCalledWith('async.proxy.getMode')
  // The pattern accepts any quoted channel name, so this prefix is cut although the call uses
  // another channel.
  velmoraHost.invoke.mockRejectedValueOnce(new Error("Error invoking remote method 'send-mail': Error: No such user"))
  await expect(ipcRendererApi.invoke('get-puppeteer-path')).rejects.toThrow(/^No such user$/)
})

test('a listener gets values until it, or its whole channel, is removed', () => {
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()]
  for (const listener of [first, second]) ipcRendererApi.on('rendererLog', listener)
  const stop = chromeAPI.on('chrome-download-status', third)
  tell('rendererLog', 1)
  // From here on only `second` listens: it also gets 2, and after `remove` nobody gets 3.
  ipcRendererApi.off('rendererLog', first)
  tell('rendererLog', 2)
  ipcRendererApi.remove('rendererLog')
  ipcRendererApi.remove('never heard of')
  tell('rendererLog', 3)
  expect([first.mock.calls, second.mock.calls]).toEqual([[[1]], [[1], [2]]])

  tell('chrome-download-status', '开始下载')
  stop()
  // Stopping twice must not throw.
  stop()
  tell('chrome-download-status', '下载完成')
  expect(third.mock.calls).toEqual([['开始下载']])
  // The cast gets a channel past the types that isn't one of the three download channels.
  expect(chromeAPI.on('another' as 'chrome-download-status', third)).toBeUndefined()
})
