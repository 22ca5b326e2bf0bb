/**
 * One stroke presses one button. What lies under the keyboard or the pointer changes: after a deletion it is the next row's
 * button, after a click the dialog that it has opened. Neither an Enter that is held down is meant for that, nor the rest
 * of a double or triple stroke or click.
 */
export function heedStrokes() {
  let former: KeyboardEvent | undefined
  window.addEventListener(
    'keydown',
    (event) => {
      // To an input method they end what is being composed, and no form or dialog hears of them.
      if (event.isComposing && ['Enter', 'Escape'].includes(event.key)) return event.stopImmediatePropagation()
      const field = event.target as HTMLElement
      const moved = former?.key === 'Enter' && field !== former.target && event.timeStamp - former.timeStamp < 300
      former = event
      if (event.key !== 'Enter' || !(event.repeat || moved) || field.matches?.('textarea, [contenteditable]')) return
      event.preventDefault()
      // Fields have uses of their own for it, as long as they submit nothing.
      if (field.tagName !== 'INPUT') event.stopImmediatePropagation()
    },
    true,
  )

  // A question that comes late takes the keyboard from whoever is typing: the spaces of his text don't answer it.
  let typed = -Infinity
  window.addEventListener(
    'keydown',
    (event) => {
      // Editors and the browser's own filling in send strokes without a key.
      const { key = '', target, timeStamp } = event
      const answers = [' ', 'Enter'].includes(key) && (target as Element).matches?.('.el-message-box button')
      if (answers && timeStamp - typed > 1000) return
      if (answers) event.preventDefault()
      if (answers || key.length === 1 || key === 'Process') typed = timeStamp
      else if (key === 'Enter') typed = -Infinity
    },
    true,
  )

  // What was typed into a choice counts for whoever presses a button next, as it does by Tab. That button may store it,
  // so the choice tells such a press by its code, and takes no guess.
  window.addEventListener(
    'pointerdown',
    (event) => {
      const target = event.target as Element
      const field = document.activeElement
      const choice = field?.closest('.el-select, .el-cascader')
      if (!choice || choice.contains(target) || target.closest('.el-popper')) return
      field!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', code: 'Pointer', bubbles: true }))
    },
    true,
  )

  let clicked: EventTarget | null
  let last = 0
  window.addEventListener(
    'click',
    (event) => {
      // By the keyboard, or by the page itself.
      if (!event.detail) return
      const target = event.target as Element
      const at = target.closest?.('button, a, label') ?? target
      // Whoever clicks on at a slower pace means what he sees, as when he deletes one line after the other.
      const isStroke = event.detail === 2 || (event.detail > 2 && event.timeStamp - last < 300)
      last = event.timeStamp
      if (isStroke && at !== clicked) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else clicked = at
    },
    true,
  )
}
