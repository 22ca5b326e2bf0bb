import { delays } from './delays'
import { overlay } from './elementPlusSelectors'
import { isInColumn } from './enterKey'
import { textFields } from './focus'
import { repeats } from './strayClicks'

/** What the space bar presses. Elsewhere it writes a blank or pages down. */
const pressable = 'button, [role=menuitem], [type=checkbox], [type=radio]'

/**
 * A quick second Enter does nothing, except on `repeats` and down a table's column; nor does one that is held down. If a dialog or
 * question comes up while the user is typing, neither Enter nor the space bar answers it until he has paused, clicked or pressed Tab.
 */
export function ignoreStrayKeys() {
  /** The last key that wasn't ignored, and the dialog in which it was pressed; none once an input or a click has followed. */
  let last: { key: string; target: Element; dialog: Element | null; at: number } | undefined
  /** When the last letter was typed, and the dialog in which the text began; undefined if it began outside the fields. */
  let typed: { dialog?: Element | null; at: number } | undefined

  window.addEventListener('pointerdown', () => (last = typed = undefined), true)
  // The page itself writes out a typed date after its Enter.
  window.addEventListener('input', ({ isTrusted }) => isTrusted && (last = undefined), true)
  window.addEventListener(
    'keydown',
    (event) => {
      // Enter and Escape end what an input method is composing: forms and dialogs don't hear of them.
      if (event.isComposing && ['Enter', 'Escape'].includes(event.key)) return event.stopImmediatePropagation()
      // The browser's autofill sends keys without a name.
      const { target, key = '', timeStamp: at } = event
      if (!(target instanceof Element)) return
      const isText = target.matches(textFields)
      const dialog = target.closest(overlay)
      const pressed = { key, target, dialog, at }
      if (typed && at - typed.at >= delays.typing) typed = undefined
      // In a text of several lines, Enter is a letter as any other.
      const presses = key === 'Enter' ? !isText || target.matches('input') : key === ' ' && target.matches(pressable)
      if (!presses) {
        // After Escape, the dialog behind the closed one isn't new.
        last = key === 'Escape' ? undefined : pressed
        if (['Tab', 'Escape'].includes(key)) typed = undefined
        else if (key.length === 1 || key === 'Enter' || key === 'Process')
          typed = { dialog: typed ? typed.dialog : isText ? dialog : undefined, at }
        return
      }

      const isNew = (former: { dialog?: Element | null }) => !!dialog && dialog !== former.dialog
      // A form that has just come up needs a longer look than a question.
      const pause = isText && last && isNew(last) ? delays.click : delays.glance
      const isQuick = last && at - last.at < pause && (last.key === key || isNew(last))
      // The user goes on to the next tick box, or down a table's column.
      const goesOn = target.matches('input') && (key === ' ' || isInColumn(target))
      const isRepeated = target === last?.target && target.closest(repeats)
      const isStray = event.repeat || (typed && isNew(typed)) || (isQuick && !goesOn && !isRepeated)
      if (isStray) {
        event.preventDefault()
        event.stopImmediatePropagation()
        return
      }
      last = pressed
      typed = undefined
    },
    true,
  )
}
