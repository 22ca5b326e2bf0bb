import { ElMessageBox } from 'element-plus'
import { useScreenTab } from '../../app/tab'
import { t } from '../../i18n'
import { sleep } from '../../util/timing'
import { toRawLines } from './toRawLines'
import { confirmed, untilSaved } from './useSubmit'

/**
 * Asks before typed input is lost: while `content()` differs from what it was at the last call of `saved`. Call `saved()` whenever the
 * form was filled or stored; if the user can type on while it is being stored, pass the `state` that was sent.
 */
export function useUnsaved(content: () => unknown) {
  // An emptied field counts like one that never had a value, and so does the 0 of a switch.
  const state = (read = (part: unknown) => part) => JSON.stringify(content(), (_key, value) => read(value) || undefined)
  let kept = state(toRawLines)
  const unsaved = () => state() !== kept
  useScreenTab().guard(unsaved)
  const saved = (stored = state(toRawLines)) => void (kept = stored)
  return {
    unsaved,
    state: () => state(),
    saved,
    /** Makes changes that count as saved, as the user hasn't typed them. */
    countAsSaved(change: () => void) {
      const typed = unsaved()
      change()
      if (!typed) saved()
    },
  }
}

/** Asks before unsaved input is thrown away. */
export const confirmDiscard = () => confirmed(t('有内容尚未保存，将会丢失。确定继续吗？'))

/** Asks only if input would be lost. If a save is running, it waits for that first; a question that is open closes when the save succeeds. */
export async function confirmLeave(unsaved: () => boolean): Promise<boolean> {
  if (!unsaved()) return true
  const stored = untilSaved(() => !unsaved()).then(() => !unsaved())
  if (await Promise.race([stored, sleep(3000)])) return true
  const answer = confirmDiscard()
  return Promise.race([answer, stored.then((yes) => (yes ? (ElMessageBox.close(), true) : answer))])
}
