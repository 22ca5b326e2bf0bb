/** An entry of the browser about what has moved in sight; not every browser makes them. */
interface Shift extends PerformanceEntry {
  sources: { node: Node | null }[]
}

/** What stands in rows, one record below the other. */
const listOf = (node: unknown) =>
  node instanceof Element ? node.closest('tbody, ul, [role=list], [role=grid], [role=tree]') : null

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
      if (answers) {
        if (timeStamp - typed < 1000) event.preventDefault()
        return
      }
      // Whoever types into the question itself has seen it.
      if (key === 'Enter' || (target as Element).matches?.('.el-message-box :is(input, textarea)')) typed = -Infinity
      else if (key.length === 1 || key === 'Process') typed = timeStamp
    },
    true,
  )

  // What was typed into a choice counts for whoever presses a button next, as it does by Tab. That button may store it,
  // so the choice tells such a press by its code, and takes no guess. A number may not even lose the keyboard by it.
  window.addEventListener(
    'pointerdown',
    (event) => {
      const target = event.target as Element
      const field = document.activeElement
      const choice = field?.closest('.el-select, .el-cascader, .number-field')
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

  // Rows that an answer moves take no click for a moment: it is meant for the record that stood there. What the user
  // moves himself he expects: within a list, and at once, as when he turns a calendar's page.
  let stirred: { list: Element | null; at: number } | undefined
  for (const type of ['pointerdown', 'pointerup', 'keydown', 'wheel'])
    window.addEventListener(type, ({ target, timeStamp }) => (stirred = { list: listOf(target), at: timeStamp }), {
      capture: true,
      passive: true,
    })
  new PerformanceObserver((shifts) => {
    for (const { sources, startTime } of shifts.getEntries() as Shift[])
      for (const list of new Set(sources.map(({ node }) => listOf(node))))
        if (list && !(stirred && startTime - stirred.at < (list === stirred.list ? 500 : 100)))
          list.animate({ pointerEvents: ['none', 'none'] }, 350)
  }).observe({ type: 'layout-shift' })
}
