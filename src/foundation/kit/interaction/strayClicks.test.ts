// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { heedEnter, heedTyping, ignoreStrayClicks } from './strayClicks'

for (const heed of [heedEnter, heedTyping, ignoreStrayClicks]) heed()

test('an Enter that is held down, or struck twice, presses no second button', () => {
  document.body.innerHTML = '<button></button><button></button><input /><textarea></textarea>'
  const [first, second, field, text] = document.body.children
  const press = (target: Element, { at = 0, ...more }: KeyboardEventInit & { at?: number } = {}) => {
    const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...more })
    if (at) Object.defineProperty(event, 'timeStamp', { value: at })
    return target.dispatchEvent(event)
  }
  first.dispatchEvent(new Event('keydown'))
  expect(press(first)).toBe(true)
  expect(press(second)).toBe(false)
  expect(press(second, { repeat: true })).toBe(false)
  expect(press(second)).toBe(true)
  expect(press(text)).toBe(true)
  expect(press(field, { key: 'Tab' })).toBe(true)
  expect(press(field)).toBe(true)
  // Down a table it goes on, but doesn't submit it.
  document.body.innerHTML = '<form><table><tbody><tr><td><input /><input /><input /></td></tr></tbody></table></form>'
  expect([...document.querySelectorAll('input')].map((one) => press(one))).toEqual([false, true, false])
  // The same button may be meant again, unless it stores.
  document.body.innerHTML = '<button></button><button type="submit"></button>'
  const buttons = [...document.querySelectorAll('button')]
  expect(buttons.map((one) => press(one, { at: 1e8 }) && press(one, { at: 1e8 }))).toEqual([true, false])
  // A question that has just come isn't answered by it, be it a slow one.
  document.body.innerHTML = '<button></button><button></button><div class="el-overlay"><button></button></div>'
  const [one, other, answer] = document.body.querySelectorAll('button')
  expect([press(one, { at: 1e9 }), press(other, { at: 1e9 + 400 })]).toEqual([true, true])
  expect([press(answer, { at: 1e9 + 800 }), press(answer, { at: 1e9 + 1200 })]).toEqual([false, true])
  // Two spaces open a menu, and take nothing from it; in a text they are two.
  document.body.innerHTML = '<button></button><li role="menuitem"></li><input />'
  const space = (target: Element) => press(target, { key: ' ', at: 2e9 })
  expect([...document.body.children, document.body.lastElementChild!].map(space)).toEqual([true, false, true, true])
})

test('whoever types on answers no question that has just come up', () => {
  document.body.innerHTML = '<input /><div class="el-message-box"><button></button></div>'
  const [field, question] = document.body.querySelectorAll('input, button')
  const press = (target: Element, key: string) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  press(field, 'o')
  field.dispatchEvent(new Event('keydown', { bubbles: true }))
  expect([' ', 't', ' ', 'Enter'].map((key) => press(question, key))).toEqual([false, true, false, false])
  press(field, 'o')
  press(field, 'Enter')
  expect(press(question, ' ')).toBe(true)
})

test('what was typed into a question itself can be confirmed at once', () => {
  document.body.innerHTML = '<div class="el-message-box"><input /><button></button></div>'
  const [field, button] = document.body.querySelectorAll('input, button')
  const press = (target: Element, key: string) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  for (const key of ['o', 'Tab']) press(field, key)
  expect(press(button, 'Enter')).toBe(true)
})

test('the second half of a double click presses nothing that has come under the pointer since', () => {
  document.body.innerHTML = `<button><b></b></button><button></button><button aria-expanded="false"></button>
    <div class="el-overlay"><button></button></div>`
  const [first, second, fold, answer] = document.querySelectorAll('button')
  const click = (target: Element, detail: number, timeStamp = 0) => {
    const event = new MouseEvent('click', { detail, bubbles: true, cancelable: true })
    Object.defineProperty(event, 'timeStamp', { value: timeStamp })
    return target.dispatchEvent(event)
  }
  expect([click(first, 1), click(first.firstElementChild!, 2)]).toEqual([true, true])
  expect([click(first, 1), click(second, 2, 100), click(second, 3, 200)]).toEqual([true, false, false])
  // Slower clicks are meant for what has come, as when tabs are closed one after the other; but not in a dialog.
  expect([click(first, 1), click(second, 2, 350)]).toEqual([true, true])
  expect([click(first, 1), click(answer, 2, 450), click(answer, 1, 1000)]).toEqual([true, false, true])
  expect([click(fold, 1), click(fold, 2, 400), click(fold, 1, 1000)]).toEqual([true, false, true])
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
