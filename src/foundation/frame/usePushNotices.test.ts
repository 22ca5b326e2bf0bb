// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { usePushNotices } from './usePushNotices'

let push: (message: object) => void
vi.mock('../server/push', () => ({
  openPush: () => {},
  closePush: () => {},
  useSocketObserver: (handler: typeof push) => (push = handler),
}))

test('a notice is closed when the service sends its id without a title', async () => {
  const work = effectScope()
  work.run(usePushNotices)
  for (const id of [1, 2]) push({ kind: 'notice', msg: 'p2', data: { id, title: `notice ${id}`, sourceType: 24 } })
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.el-notification')]
      .filter(({ style }) => style.display !== 'none')
      .map((box) => box.textContent)
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  push({ kind: 'notice', data: { id: 1 } })
  await vi.waitFor(() => expect(shown()).toEqual([expect.stringContaining('notice 2')]))
  work.stop()
})

test('Safari asks for the permission to show notifications at the next click', async () => {
  const requestPermission = vi.fn().mockResolvedValueOnce('default').mockResolvedValue('denied')
  vi.stubGlobal('Notification', { requestPermission })
  const work = effectScope()
  work.run(usePushNotices)
  push({ kind: 'notice', msg: 'p3', data: { id: 3, title: 'notice 3' } })
  for (const asked of [1, 2, 2]) {
    await new Promise((resolve) => setTimeout(resolve))
    expect(requestPermission).toHaveBeenCalledTimes(asked)
    document.body.click()
  }
  work.stop()
})
