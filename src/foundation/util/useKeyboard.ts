import { onBeforeUnmount } from 'vue'
import { KeyboardSubject } from './keyboard'
import { Observer } from './observers'

/** Calls the function for each key of `KeyboardSubject` while the calling component exists. Other observers get the key, too. */
export function useKeyboard(keyboardObserveFunc: (key: string) => void) {
  const observer = new Observer<string>()
  observer.update = (key) => void keyboardObserveFunc(key)
  KeyboardSubject.addObserver(observer)
  onBeforeUnmount(() => KeyboardSubject.deleteObserver(observer))
}
