// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { usePushNotices } from './usePushNotices'

/**
 * The mocked `useSocketObserver` keeps the handler that `usePushNotices` registers, so calling
 * `push` stands for a message from the service.
 */
let push: (message: object) => void
vi.mock('../server/push', () => ({
  openPush: () => {},
  closePush: () => {},
  useSocketObserver: (handler: typeof push) => (push = handler),
}))

test('a notice is closed when the service sends its id without a title', async () => {
  // The scope takes the place of a component: `work.stop()` runs what was given to
  // `onScopeDispose`.
  const work = effectScope()
  work.run(usePushNotices)
  for (const id of [1, 2]) push({ kind: 'notice', msg: 'p2', data: { id, title: `notice ${id}`, sourceType: 24 } })
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.el-notification')]
      .filter(({ style }) => style.display !== 'none')
      .map((box) => box.textContent)
  // The text component of a notice is imported dynamically, so the boxes appear only some time
  // after `push`.
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  push({ kind: 'notice', data: { id: 1 } })
  await vi.waitFor(() => expect(shown()).toEqual([expect.stringContaining('notice 2')]))
  work.stop()
})

test('Safari asks for the permission to show notifications at the next click, until the user logs out', async () => {
  // Without a click, Safari answers so without having asked.
  const requestPermission = vi.fn().mockResolvedValue('denied')
  // The permission stays "default" and the answer comes at once, far below the 1000 ms that count
  // as the user's own, so each request leaves a listener for the next click.
  vi.stubGlobal('Notification', { permission: 'default', requestPermission })
  const work = effectScope()
  work.run(usePushNotices)
  const notify = async (id: number) => {
    push({ kind: 'notice', msg: 'p3', data: { id, title: `notice ${id}` } })
    await new Promise((resolve) => setTimeout(resolve))
  }
  await notify(3)
  expect(requestPermission).toHaveBeenCalledTimes(1)
  for (let clicks = 0; clicks < 2; clicks++) document.body.click()
  // One request from the notice and one from the first click; the listener is gone by the second.
  expect(requestPermission).toHaveBeenCalledTimes(2)
  await notify(4)
  work.stop()
  document.body.click()
  // The third request is from notice 4. Stopping the scope removed its listener, so the last click
  // adds none.
  expect(requestPermission).toHaveBeenCalledTimes(3)
})
