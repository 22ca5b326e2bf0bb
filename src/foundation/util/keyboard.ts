import { Subject } from './observers'

const forwardedKeys = ['Enter', 'ArrowDown', 'ArrowUp', ',', ';', 'Backspace']

/** Tells its observers the names of a few keys pressed anywhere on the page. */
export const KeyboardSubject = new Subject<string>()

/** One stroke is one Enter, however long it lasts: whoever hears it submits something. */
const isHeld = ({ key, repeat }: KeyboardEvent) => repeat && key === 'Enter'

/** Some browsers end a composition before its last key, which then has the code 229. */
const composes = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229

globalThis.document?.addEventListener('keydown', (event) => {
  if (forwardedKeys.includes(event.key) && !composes(event) && !isHeld(event)) KeyboardSubject.notifyObserver(event.key)
})
