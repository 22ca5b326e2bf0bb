import { Subject } from './observers'

const forwardedKeys = ['Enter', 'ArrowDown', 'ArrowUp', ',', ';', 'Backspace']

/** Tells its observers the names of a few keys pressed anywhere on the page. */
export const KeyboardSubject = new Subject<string>()

/** Some browsers end a composition before its last key, which then has the code 229. */
const composes = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229

globalThis.document?.addEventListener('keydown', (event) => {
  if (forwardedKeys.includes(event.key) && !composes(event)) KeyboardSubject.notifyObserver(event.key)
})

let former: KeyboardEvent | undefined
/**
 * One Enter presses one button. The keyboard moves by itself: after a deletion to the next row's button, after a form to
 * what has opened it. Neither an Enter that is held down is meant for that, nor the second one of a double stroke.
 */
globalThis.window?.addEventListener(
  'keydown',
  (event) => {
    const field = event.target as HTMLElement
    const moved = former?.key === 'Enter' && field !== former.target && event.timeStamp - former.timeStamp < 300
    former = event
    if (event.key !== 'Enter' || !(event.repeat || moved) || field.matches?.('textarea, [contenteditable]')) return
    event.preventDefault()
    // Fields have uses of their own for it, as long as they submit nothing.
    if (field.tagName !== 'INPUT') event.stopImmediatePropagation()
  },
  true,
)
