import { onBeforeUnmount } from 'vue'
import { KeyboardSubject } from './keyboard'
import { Observer } from './observers'

/** Hands the keys of the keyboard subject to a screen while it exists; other observers get them too. */
export function useKeyboard(keyboardObserveFunc: (key: string) => void) {
  const observer = new Observer<string>()
  observer.update = (key) => void keyboardObserveFunc(key)
  KeyboardSubject.addObserver(observer)
  onBeforeUnmount(() => KeyboardSubject.deleteObserver(observer))
}
