// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ignoreStrayClicks } from './strayClicks'

ignoreStrayClicks()

test('the second half of a double click presses nothing that has come under the pointer since', () => {
  document.body.innerHTML = `<button><b></b></button><button></button><button aria-expanded="false"></button>
    <div class="el-overlay"><button></button></div><div class="tab-strip">${'<button class="close"></button>'.repeat(3)}</div>`
  const [first, second, fold, answer, ...closers] = document.querySelectorAll('button')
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
  // Quick clicks go on closing tabs.
  expect(closers.map((closer, at) => click(closer, at + 1, 2000 + at * 150))).toEqual([true, false, true])
})
