// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { addNotice, syncNotices } from './notices'

/**
 * Leaves out boxes that are hidden but not yet removed. One with the `hidden` attribute still
 * counts, so after Escape the test first waits until the former boxes are gone.
 */
const boxes = () =>
  [...document.querySelectorAll<HTMLElement>('.el-notification')].filter(({ style }) => style.display !== 'none')
const shown = () => boxes().map((box) => box.textContent)

test('the newest four notices are shown, also after Escape; when one is closed, here or in another window, an older one returns', async () => {
  const work = effectScope()
  work.run(syncNotices)
  for (const id of [1, 2, 3, 4, 5, 6, 6]) addNotice(() => ({ message: `notice ${id}`, duration: 0 }), id)
  await vi.waitFor(() => expect(shown()).toEqual([3, 4, 5, 6].map((id) => `notice ${id}`)))

  const boxesBefore = boxes()
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }))
  await vi.waitFor(() => expect(boxesBefore.filter((box) => box.isConnected)).toEqual([]))
  expect(shown()).toEqual([3, 4, 5, 6].map((id) => `notice ${id}`))

  // The fourth box is notice 6. Notice 2 returns, but its box is appended last, so the texts are
  // sorted before they are compared.
  boxes()[3].querySelector<HTMLElement>('.el-notification__closeBtn')!.click()
  await vi.waitFor(() => expect(shown().sort()).toEqual([2, 3, 4, 5].map((id) => `notice ${id}`)))

  const other = new BroadcastChannel('closed notices')
  // A channel doesn't receive its own messages, so a second one of the same name plays the other
  // window.
  other.postMessage(4)
  await vi.waitFor(() => expect(shown().sort()).toEqual([1, 2, 3, 5].map((id) => `notice ${id}`)))

  work.stop()
  await vi.waitFor(() => expect(shown()).toEqual([]))
  other.close()
})
