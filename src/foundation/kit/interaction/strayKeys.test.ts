// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ignoreEarlyKeys, ignoreStrayKeys } from './strayKeys'

ignoreStrayKeys()

let now = 0
/** Presses a key where the focus is led to, so many milliseconds after the last one; false if the key does nothing there. */
function press(target: HTMLElement, after: number, key = 'Enter', repeat = false) {
  target.focus()
  const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true })
  Object.defineProperty(event, 'timeStamp', { value: (now += after) })
  return target.dispatchEvent(event)
}
function draw(html: string) {
  document.body.innerHTML = html
  return [...document.querySelectorAll<HTMLElement>('button, input, textarea, [role=menuitem]')]
}

test('an Enter that is held down, or quickly pressed twice, presses no second button', () => {
  const [first, second, field, text] = draw('<button></button><button></button><input /><textarea></textarea>')
  // Editors send keys without a name.
  first.dispatchEvent(new Event('keydown'))
  expect([press(first, 1000), press(second, 150), press(second, 1000)]).toEqual([true, false, true])
  expect(press(second, 50, 'Enter', true)).toBe(false)
  expect([press(first, 1000), press(first, 150)]).toEqual([true, true])
  expect([press(first, 1000), press(text, 150)]).toEqual([true, true])
  expect([press(first, 1000), press(field, 150, 'Tab'), press(second, 150)]).toEqual([true, true, true])
  // A button that was busy in between has got the focus back.
  press(first, 1000)
  first.blur()
  expect(press(first, 150)).toBe(false)
})

test('each Enter leads down a table, but a quick one doesn’t submit it', () => {
  const cells = '<td><input /><input /><input /></td>'
  const fields = draw(`<form><table><tbody><tr>${cells}</tr></tbody></table></form>`)
  expect(fields.map((field, index) => press(field, index ? 150 : 1000))).toEqual([true, true, false])
})

test('two spaces open a menu, and take nothing from it; in a text they are two', () => {
  const [button, entry, field] = draw('<button></button><li role="menuitem" tabindex="0"></li><input />')
  expect([button, entry, field, field].map((target) => press(target, 150, ' '))).toEqual([true, false, true, true])
})

test.each<[string, [at: 'field' | 'answer' | 'own field', key: string, after: number][], boolean]>([
  ['a second Enter', [['answer', 'Enter', 400]], false],
  ['an Enter after a pause', [['answer', 'Enter', 600]], true],
  ['the spaces of a text', [['answer', 'o', 100], ['answer', ' ', 200]], false], // prettier-ignore
  ['a text that goes on after a pause', [['answer', 'o', 1500], ['answer', ' ', 200]], false], // prettier-ignore
  ['Enter after a text of its own', [['own field', 'o', 100], ['own field', 'Enter', 100]], true], // prettier-ignore
  ['Enter after Tab', [['own field', 'Tab', 100], ['answer', 'Enter', 100]], true], // prettier-ignore
])('a question that has just come up: %s', (_keys, keys, counts) => {
  const [field, ownField, answer] = draw('<input /><div><input /><button></button></div>')
  press(field, 1000)
  ignoreEarlyKeys()
  const places = { field, answer, 'own field': ownField }
  expect(keys.map(([at, key, after]) => press(places[at], after, key)).at(-1)).toBe(counts)
  press(field, 1000, 'Tab')
})

test('whoever has clicked may press Enter at once', () => {
  const [field, answer] = draw('<input /><button></button>')
  press(field, 1000, 'o')
  field.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  ignoreEarlyKeys()
  expect(press(answer, 200)).toBe(true)
})

test('the Enter and the Escape of an input method reach no form', () => {
  document.body.innerHTML = '<input />'
  const field = document.body.firstElementChild!
  const heard: string[] = []
  field.addEventListener('keydown', (event) => heard.push((event as KeyboardEvent).key))
  for (const key of ['a', 'Enter', 'Escape'])
    field.dispatchEvent(new KeyboardEvent('keydown', { key, isComposing: true, bubbles: true }))
  expect(heard).toEqual(['a'])
})
