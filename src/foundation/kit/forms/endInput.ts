import { editable } from '../mechanics/focus'

/**
 * Enter has ended what was typed. What is typed on, such as one figure too many, isn't joined to it: the keyboard stays
 * with what lies around the field, and Tab goes on from there.
 */
export function endInput(field: HTMLElement) {
  const place = (field.closest('.editable') ?? field.closest('.el-input'))!.parentElement!
  place.tabIndex = -1
  place.focus({ preventScroll: true })
  place.onkeydown = ({ key, shiftKey, target }) => {
    if (key !== 'Tab' || shiftKey || target !== place) return
    // An `EditableText` shows its text again.
    const passed = field.isConnected ? field : place.querySelector<HTMLElement>(editable)!
    passed.tabIndex = -1
    setTimeout(() => (passed.tabIndex = 0))
  }
  place.addEventListener('blur', () => place.removeAttribute('tabindex'), { once: true })
}
