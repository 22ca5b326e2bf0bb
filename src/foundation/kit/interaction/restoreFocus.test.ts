// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { restoreFocus, watchFocus } from './restoreFocus'

test('a button that stays disabled after a quick answer passes the focus on', async () => {
  watchFocus()
  document.body.innerHTML = '<form><input /><button></button></form>'
  const button = document.querySelector('button')!
  button.focus()
  button.disabled = true
  restoreFocus()
  // Browsers take the focus from a disabled button with the next frame; this one only from others.
  requestAnimationFrame(() => {
    button.disabled = false
    button.blur()
    button.disabled = true
  })
  await vi.waitFor(() => expect(document.activeElement).toBe(document.querySelector('input')))
})
