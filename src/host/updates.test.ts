import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { checkForUpdate, followUpdater } from './updates'
import * as window from './window'

test('progress reaches the page only as it grows, and a finished download is installed two seconds later, if the user agrees', async () => {
  vi.useFakeTimers()
  const send = vi.spyOn(window, 'sendToPage').mockImplementation(() => {})
  const updater = Object.assign(new EventEmitter(), { checkForUpdates: vi.fn(), quitAndInstall: vi.fn() })
  const check = followUpdater(updater as unknown as Parameters<typeof followUpdater>[0])
  const progress = (...bytes: number[]) =>
    bytes.forEach((transferred) => updater.emit('download-progress', { transferred }))
  const sent = () => send.mock.calls.filter(([channel]) => channel === 'downloadProgress').length

  await check()
  progress(10, 10, 5, 20)
  expect(sent()).toBe(2)
  await check()
  progress(5)
  expect(sent()).toBe(3)

  updater.emit('update-not-available', {})
  expect(send).toHaveBeenLastCalledWith('updateNotify', { message: '暂无可下载的版本', finish: false })

  const mayQuit = vi.spyOn(window, 'mayQuit').mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  for (const installed of [0, 1]) {
    updater.emit('update-downloaded', {})
    await vi.advanceTimersByTimeAsync(1999)
    expect(mayQuit).toHaveBeenCalledTimes(installed)
    await vi.advanceTimersByTimeAsync(1)
    expect(updater.quitAndInstall).toHaveBeenCalledTimes(installed)
  }
  vi.useRealTimers()
})

test('a copy that was not installed says how it is renewed', async () => {
  const send = vi.spyOn(window, 'sendToPage').mockImplementation(() => {})
  await checkForUpdate()
  const message = expect.stringContaining('请用新版本替换')
  expect(send).toHaveBeenLastCalledWith('updateNotify', { message, finish: false })
})
