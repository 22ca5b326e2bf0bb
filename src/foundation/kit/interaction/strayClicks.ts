import { delays } from './delays'
import { textFields } from './focus'

/** Buttons that people press several times in a row. The arrows of a calendar are drawn by the control library. */
export const repeats = '.repeats, .calendar button'

/**
 * The second half of a double click does nothing, except on `repeats`: the first half has already stored, opened or deleted
 * something, and another button may have come under the pointer.
 */
export function ignoreStrayClicks() {
  let last = { at: 0, repeats: false }
  window.addEventListener(
    'click',
    (event) => {
      const { detail, timeStamp } = event
      // Clicks by the keyboard, or by the page itself, have no count.
      if (!detail) return
      const target = event.target as Element
      const former = last
      last = { at: timeStamp, repeats: !!target.closest(repeats) }
      // From the third click on, slower ones are meant, as when lines are deleted one after the other.
      const isMeant = detail === 1 || (detail > 2 && timeStamp - former.at >= delays.glance)
      if (isMeant || (former.repeats && last.repeats) || target.closest(textFields)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
}
