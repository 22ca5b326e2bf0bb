// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import './keyboard'

// `dispatchEvent` returns false once a listener has called `preventDefault`, so false here means
// that the key was swallowed.
test('an Enter that is held down, or struck twice, presses no second button', () => {
  document.body.innerHTML = '<button></button><button></button><input /><textarea></textarea>'
  const [first, second, field, text] = document.body.children
  // The events must be cancelable, or the result would be true whatever a listener does, and must
  // bubble to reach listeners on `document`.
  const press = (target: Element, more: KeyboardEventInit = {}) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...more }))
  expect(press(first)).toBe(true)
  expect(press(second)).toBe(false)
  expect(press(second, { repeat: true })).toBe(false)
  expect(press(second)).toBe(true)
  expect(press(text)).toBe(true)
  expect(press(field, { key: 'Tab' })).toBe(true)
  expect(press(field)).toBe(true)
})
