import { delays } from './delays'
import { messageBox } from './elementPlusSelectors'
import { isInColumn } from './enterKey'

/** The last key that was pressed; none once the user has clicked. */
let lastKey: KeyboardEvent | undefined

/** Enter may be pressed again in the same field, and in a column of a table, where it leads from field to field. */
const goesOn = (from: EventTarget | null, field: Element) =>
  field.matches?.('input') &&
  (field === from || (isInColumn(field) && !!field.closest('tbody')?.contains(from as Node)))

/**
 * An Enter that is held down, or quickly pressed twice, presses only one button: the next one has got the focus meanwhile, as
 * when a line was deleted or a menu has opened. On buttons and in menus, the same goes for the space bar.
 */
export function ignoreStrayKeys() {
  /** Whether the focus has moved since the last key. */
  let hasMoved = false
  window.addEventListener('focusin', () => (hasMoved = true), true)
  window.addEventListener('pointerdown', () => (lastKey = undefined), true)
  window.addEventListener(
    'keydown',
    (event) => {
      // Enter and Escape end what an input method is composing: forms and dialogs don't hear of them.
      if (event.isComposing && ['Enter', 'Escape'].includes(event.key)) return event.stopImmediatePropagation()
      const field = event.target as HTMLElement
      const presses = event.key === 'Enter' || (event.key === ' ' && field.matches?.('button, [role=menuitem]'))
      const isSecond = presses && lastKey?.key === event.key && event.timeStamp - lastKey.timeStamp < delays.glance
      const isStray = event.repeat || (isSecond && hasMoved && !goesOn(lastKey!.target, field))
      lastKey = event
      hasMoved = false
      if (!presses || !isStray || field.matches?.('textarea, [contenteditable]')) return
      event.preventDefault()
      // Fields may still use the key, as long as they submit nothing.
      if (!field.matches(`input:not(${messageBox} *)`)) event.stopImmediatePropagation()
    },
    true,
  )
}

/**
 * For a dialog that opens while somebody is typing: his spaces and a second quick Enter don't answer it, until he has paused
 * for half a second or gone on in the dialog. After a click, Enter counts at once.
 */
export function ignoreEarlyKeys() {
  let last = lastKey?.timeStamp ?? -Infinity
  const heed = (event: KeyboardEvent) => {
    // Editors and the browser's autofill send keys without a name.
    const { key = '', timeStamp } = event
    const isInField = (event.target as Element).matches?.('input, textarea, [contenteditable]')
    const answers = key === 'Enter' || (key === ' ' && !isInField)
    const isTyping = answers ? timeStamp - last < delays.click : key.length === 1 && !isInField
    if (!isTyping) return window.removeEventListener('keydown', heed, true)
    last = timeStamp
    if (!answers) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener('keydown', heed, true)
}
