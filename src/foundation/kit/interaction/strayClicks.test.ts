// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ignoreStrayClicks } from './strayClicks'

// One listener serves all cases below, so what it remembers of the last click carries over. That
// changes nothing, as each case opens with a count of 1 or 0, which passes whatever came before.
ignoreStrayClicks()

test.each<[string, [at: 'bin' | 'next' | 'field', count: number, after?: number][], boolean[]]>([
  ['a double click, however slow', [['bin', 1], ['bin', 2, 450]], [true, false]], // prettier-ignore
  ['quick clicks of an impatient user', [['bin', 1], ['bin', 2], ['bin', 3]], [true, false, false]], // prettier-ignore
  ['slower clicks on one bin after the other', [['bin', 1], ['bin', 2, 400], ['bin', 3, 400]], [true, false, true]], // prettier-ignore
  ['two places', [['bin', 1], ['next', 1]], [true, true]], // prettier-ignore
  ['a button that people press several times', [['next', 1], ['next', 2], ['next', 3]], [true, true, true]], // prettier-ignore
  ['such a button that has come under the pointer', [['bin', 1], ['next', 2]], [true, false]], // prettier-ignore
  ['a word in a text', [['field', 1], ['field', 2]], [true, true]], // prettier-ignore
  ['the page itself', [['bin', 0], ['bin', 0]], [true, true]], // prettier-ignore
])('%s', (_what, clicks, count) => {
  document.body.innerHTML =
    '<button id="bin"><b></b></button><button id="next" class="repeats"></button><input id="field" />'
  let timeStamp = 0
  const click = ([at, detail, after = 150]: (typeof clicks)[number]) => {
    const event = new MouseEvent('click', { detail, bubbles: true, cancelable: true })
    // An event's `timeStamp` can only be read, so the case's own clock is laid over it. With the
    // slower clicks it reads 150, 550 and 950: the third counts because it comes 400 ms after the
    // second, although that one was ignored.
    Object.defineProperty(event, 'timeStamp', { value: (timeStamp += after) })
    return document.getElementById(at)!.dispatchEvent(event)
  }
  expect(clicks.map(click)).toEqual(count)
})
