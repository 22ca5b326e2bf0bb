import { Subject } from './observers'

const forwardedKeys = ['Enter', 'ArrowDown', 'ArrowUp', ',', ';', 'Backspace']

/** Notifies its observers of these keys, wherever on the page they are pressed. */
export const KeyboardSubject = new Subject<string>()

/** Enter that is held down counts once: observers submit something with it. */
const isHeldEnter = ({ key, repeat }: KeyboardEvent) => repeat && key === 'Enter'

/** Whether the key belongs to an input method. Some browsers end `isComposing` before the last key, which has the code 229. */
const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229

globalThis.document?.addEventListener('keydown', (event) => {
  if (forwardedKeys.includes(event.key) && !isComposing(event) && !isHeldEnter(event))
    KeyboardSubject.notifyObserver(event.key)
})
