import { delays } from './delays'
import { overlay } from './elementPlusSelectors'
import { isInColumn } from './enterKey'
import { textFields } from './focus'
import { repeats } from './strayClicks'

/**
 * A quick second Enter does nothing, except on `repeats` and down a table's column; nor does one that is held down. If a dialog or
 * question comes up while the user is typing, neither Enter nor the space bar answers it until he has paused, clicked or pressed Tab.
 */
export function ignoreStrayKeys() {
  /** The last Enter or space bar that counted; none once another key, an input or a click has followed. */
  let pressed: { key: string; target: Element; at: number } | undefined
  /** When the last letter was typed, and the field in which the text began. */
  let typed: { at: number; field?: Element } | undefined

  window.addEventListener('pointerdown', () => (pressed = typed = undefined), true)
  window.addEventListener('input', () => (pressed = undefined), true)
  window.addEventListener(
    'keydown',
    (event) => {
      // Enter and Escape end what an input method is composing: forms and dialogs don't hear of them.
      if (event.isComposing && ['Enter', 'Escape'].includes(event.key)) return event.stopImmediatePropagation()
      // The browser's autofill sends keys without a name.
      const { target, key = '', timeStamp } = event
      if (!(target instanceof Element)) return
      const isText = target.matches(textFields)
      if (typed && timeStamp - typed.at >= delays.typing) typed = undefined
      // In a text of several lines, Enter is a letter as any other.
      const presses = key === 'Enter' ? !isText || target.matches('input') : key === ' ' && !isText
      if (!presses) {
        pressed = undefined
        if (key === 'Tab') typed = undefined
        else if (key.length === 1 || key === 'Enter' || key === 'Process')
          typed = { at: timeStamp, field: typed?.field ?? (isText ? target : undefined) }
        return
      }

      const dialog = target.closest(overlay)
      const hasOpenedSince = (former?: Element) => !!dialog && former?.closest(overlay) !== dialog
      const isTyping = typed && hasOpenedSince(typed.field)
      // A form that has just come up needs a longer look than a question.
      const pause = isText && hasOpenedSince(pressed?.target) ? delays.click : delays.glance
      const isSecond = pressed?.key === key && timeStamp - pressed.at < pause
      // The user goes on to the next tick box, or down a table's column.
      const goesOn = target.matches('input') && (key === ' ' || isInColumn(target))
      const isRepeated = target === pressed?.target && target.closest(repeats)
      const isStray = event.repeat || isTyping || (isSecond && !goesOn && !isRepeated)
      if (!isStray) {
        pressed = { key, target, at: timeStamp }
        typed = undefined
        return
      }
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
}
