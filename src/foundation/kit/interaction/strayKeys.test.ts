// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ignoreStrayKeys } from './strayKeys'

ignoreStrayKeys()

/**
 * Runs on through all tests and is never set back: the listener keeps the time of the last key
 * from one test to the next, and an earlier time would make the next key look quick.
 */
let now = 0
/** Presses a key where the focus is led to, so many milliseconds after the last one; false if the key does nothing there. */
function press(target: HTMLElement, after: number, key = 'Enter', repeat = false) {
  target.focus()
  const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true })
  // An ignored key moves the clock on as well, but the listener measures from the last key it let
  // through.
  Object.defineProperty(event, 'timeStamp', { value: (now += after) })
  return target.dispatchEvent(event)
}
function draw(html: string) {
  document.body.innerHTML = html
  return [...document.querySelectorAll<HTMLElement>('button, input, textarea, [tabindex]')]
}

test('an Enter that is held down, or quickly pressed twice, counts once', () => {
  const [first, second, next, text] = draw(
    '<button></button><button></button><button class="repeats"></button><textarea></textarea>',
  )
  // The browser's autofill sends keys without a name.
  first.dispatchEvent(new Event('keydown'))
  // The third Enter comes 350 ms after the first, the last one that counted, so it is no longer
  // quick.
  expect([press(first, 1000), press(second, 150), press(second, 200)]).toEqual([true, false, true])
  expect([press(first, 1000), press(first, 150), press(first, 50, 'Enter', true)]).toEqual([true, false, false])
  expect([press(next, 1000), press(next, 150), press(next, 50, 'Enter', true)]).toEqual([true, true, false])
  // A button of `repeats` takes a quick Enter only if the former key was pressed on itself.
  expect([press(first, 1000), press(next, 150)]).toEqual([true, false])
  expect([press(first, 1000), press(text, 150)]).toEqual([true, true])
  expect([press(first, 1000), press(first, 50, 'Tab'), press(second, 100)]).toEqual([true, true, true])
})

test('each Enter leads down a table, but a quick one doesn’t submit it', () => {
  const cells = '<td><input /><input /><input /></td>'
  const fields = draw(`<form><table><tbody><tr>${cells}</tr></tbody></table></form>`)
  // The third field is the last of a table within a form, so `isInColumn` is false for it and an
  // Enter after 150 ms is too quick.
  expect(fields.map((field, index) => press(field, index ? 150 : 1000))).toEqual([true, true, false])
})

test('two spaces open a menu, and take nothing from it; they write two blanks, and page down twice', () => {
  const [button, entry, field, chat] = draw(
    '<button></button><li role="menuitem" tabindex="0"></li><input /><div role="log" tabindex="0"></div>',
  )
  // A space presses only the button and the menu entry; in the field and the log it ranks as a
  // letter, which isn't held back for being quick.
  const spaces = [button, entry, field, field, chat, chat].map((target) => press(target, 150, ' '))
  expect(spaces).toEqual([true, false, true, true, true, true])
})

type Place = 'page' | 'lines' | 'answer' | 'its field'
// Only the result of the last key is compared; each number is the time since the key before. In
// the case of Enter after a pause, the first Enter is ignored 600 ms after the letter; the second
// comes 1100 ms after it, when the typing counts as over.
test.each<[string, [at: Place, key: string, after: number][], boolean]>([
  ['Enter from question to question', [['page', 'Enter', 900], ['answer', 'Enter', 350]], true], // prettier-ignore
  ['a second Enter in a form', [['page', 'Enter', 900], ['its field', 'Enter', 400]], false], // prettier-ignore
  ['a third Enter', [['page', 'Enter', 900], ['its field', 'Enter', 350], ['its field', 'Enter', 350]], true], // prettier-ignore
  ['the spaces of a text', [['page', 'o', 900], ['answer', 'T', 600], ['answer', ' ', 600]], false], // prettier-ignore
  ['a text that goes on in its field', [['page', 'o', 900], ['its field', 'n', 150], ['its field', 'Enter', 150]], false], // prettier-ignore
  ['a space after a new line', [['lines', 'Enter', 900], ['answer', ' ', 150]], false], // prettier-ignore
  ['a text that goes on after a pause', [['page', 'o', 900], ['answer', 'n', 1500], ['answer', ' ', 150]], false], // prettier-ignore
  ['Enter after a pause', [['page', 'o', 900], ['answer', 'Enter', 600], ['answer', 'Enter', 500]], true], // prettier-ignore
  ['Enter on the way by Tab to a select', [['page', 'Tab', 900], ['answer', 'Enter', 180]], false], // prettier-ignore
  ['Enter after Tab', [['page', 'o', 900], ['its field', 'Tab', 100], ['answer', 'Enter', 100]], true], // prettier-ignore
  ['Enter after a text of its own', [['page', 'Enter', 900], ['its field', 'o', 100], ['its field', 'Enter', 100]], true], // prettier-ignore
])('a question that has just come up: %s', (_keys, keys, counts) => {
  const [page, lines, field, answer] = draw(
    '<input /><textarea></textarea><div class="el-overlay"><input /><button></button></div>',
  )
  const places = { page, lines, answer, 'its field': field }
  // Tab ends the typing left over from the former case and makes the page, outside the dialog, the
  // last place.
  press(page, 1000, 'Tab')
  expect(keys.map(([at, key, after]) => press(places[at], after, key)).at(-1)).toBe(counts)
})

test('after Escape, Enter counts at once in the dialog behind', () => {
  const [behind, front] = draw('<div class="el-overlay"><button></button></div><div class="el-overlay"><input /></div>')
  // Without the Escape, Enter would come 200 ms after a letter typed in another dialog, and be
  // ignored.
  expect([press(front, 1000, 'o'), press(front, 100, 'Escape'), press(behind, 100)]).toEqual([true, true, true])
})

test('whoever has clicked may press Enter at once', () => {
  const [field, answer] = draw('<input /><div class="el-overlay"><button></button></div>')
  press(field, 1000, 'o')
  field.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  expect(press(answer, 200)).toBe(true)
})

test('the Enter and the Escape of an input method reach no form', () => {
  document.body.innerHTML = '<input />'
  const field = document.body.firstElementChild!
  const heard: string[] = []
  // These keys are stopped at the window but not prevented, so `dispatchEvent` would return true
  // all the same; a listener on the field shows which ones arrive.
  field.addEventListener('keydown', (event) => heard.push((event as KeyboardEvent).key))
  for (const key of ['a', 'Enter', 'Escape'])
    field.dispatchEvent(new KeyboardEvent('keydown', { key, isComposing: true, bubbles: true }))
  expect(heard).toEqual(['a'])
})
