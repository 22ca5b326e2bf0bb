import { ElMessageBox } from 'element-plus'
import { useScreenTab } from '../../app/tab'
import { t } from '../../i18n'
import { sleep } from '../../util/timing'
import { toRawLines } from './toRawLines'
import { confirmed, untilSaved } from './useSubmit'

/**
 * Guards what is typed into a form: nothing throws it away while `content()` differs from what it was at the last call
 * of `saved`. Call that whenever the form has been filled or stored; where typing goes on while it is being stored, with
 * the `state` that was sent.
 */
export function useUnsaved(content: () => unknown) {
  // An emptied field is as good as one that never held anything, and a switch makes its own 0 of nothing.
  const state = (read = (part: unknown) => part) => JSON.stringify(content(), (_key, value) => read(value) || undefined)
  let kept = state(toRawLines)
  const unsaved = () => state() !== kept
  useScreenTab().guard(unsaved)
  const saved = (stored = state(toRawLines)) => void (kept = stored)
  return {
    unsaved,
    state: () => state(),
    saved,
    /** For changes that nobody has typed: an untouched form stays one. */
    quietly(change: () => void) {
      const typed = unsaved()
      change()
      if (!typed) saved()
    },
  }
}

/** Asks before unsaved input is thrown away. */
export const confirmDiscard = () => confirmed(t('有内容尚未保存，将会丢失。确定继续吗？'))

/** Asks only if something would be lost: what is just being saved isn't, and its question goes once it is stored. */
export async function confirmLeave(unsaved: () => boolean): Promise<boolean> {
  if (!unsaved()) return true
  const stored = untilSaved(() => !unsaved()).then(() => !unsaved())
  if (await Promise.race([stored, sleep(3000)])) return true
  const answer = confirmDiscard()
  return Promise.race([answer, stored.then((yes) => (yes ? (ElMessageBox.close(), true) : answer))])
}
