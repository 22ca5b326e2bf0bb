import { goesDown } from './focus'

// One stroke means what lay under the keyboard or the pointer when it began. That changes: after a deletion it is the next
// row's button, after a click the dialog that it has opened.

/** What comes and goes as a whole: dialogs and questions, details beside their lists, screens. Menus don't count. */
const layerOf = (element: Element) => element.closest?.('.el-overlay, .side-panel, .tab-screen')
const isNew = (element: Element, former?: Element | null) => !!layerOf(element) && layerOf(element) !== former

/** Down a table's fields each Enter leads one line further, however quick; from the last one it would submit. */
const leadsOn = (from: Element, field: Element) =>
  field.matches?.('input') && goesDown(field) && !!field.closest('tbody')?.contains(from)

/**
 * Neither an Enter that is held down nor the second one of a double stroke presses another button, and for a moment longer
 * none in what has only just come.
 */
export function heedEnter() {
  let former: KeyboardEvent | undefined
  let layer: Element | null | undefined
  window.addEventListener(
    'keydown',
    (event) => {
      // To an input method they end what is being composed, and no form or dialog hears of them.
      if (event.isComposing && ['Enter', 'Escape'].includes(event.key)) return event.stopImmediatePropagation()
      const field = event.target as HTMLElement
      const pace = isNew(field, layer) ? 500 : 300
      const isQuick = former?.key === 'Enter' && event.timeStamp - former.timeStamp < pace
      const moved = isQuick && field !== former!.target && !leadsOn(former!.target as Element, field)
      former = event
      layer = layerOf(field)
      if (event.key !== 'Enter' || !(event.repeat || moved) || field.matches?.('textarea, [contenteditable]')) return
      event.preventDefault()
      // Fields have uses of their own for it, as long as they submit nothing.
      if (!field.matches('input:not(.el-message-box *)')) event.stopImmediatePropagation()
    },
    true,
  )
}

/** A question that comes late takes the keyboard from whoever is typing: the spaces of his text don't answer it. */
export function heedTyping() {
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
}

/**
 * What was typed into a choice or a number counts for whoever presses a button next, as it does by Tab: the field hears
 * `take-typed`. The button may store it, so that no field takes a guess; a number may not even lose the keyboard by it.
 */
export function takeTyped() {
  window.addEventListener(
    'pointerdown',
    (event) => {
      const target = event.target as Element
      const field = document.activeElement
      const choice = field?.closest('.el-select, .el-cascader, .el-autocomplete, .number-field')
      if (!choice || choice.contains(target) || target.closest('.el-popper')) return
      field!.dispatchEvent(new CustomEvent('take-typed', { bubbles: true }))
    },
    true,
  )
}

/** Red is what takes something away. */
const deleting = 'button:is(.danger, .el-button--danger, .remove), .el-tag__close'
/** What stores, opens or folds: pressed again at once, it would store twice or put away what it has shown. */
const pressedOnce = '.link, .el-button--primary:not(.adds-line), [type=submit], [aria-haspopup], [aria-expanded]'

/**
 * A double click counts once where the second one would undo the first, and the rest of it presses nothing that has come
 * under the pointer since.
 */
export function heedClicks() {
  let clicked: EventTarget | null
  let layer: Element | null | undefined
  let last = 0
  window.addEventListener(
    'click',
    (event) => {
      // By the keyboard, or by the page itself.
      if (!event.detail) return
      const target = event.target as Element
      const at = target.closest?.('button, a, label, .el-tag__close') ?? target
      // What goes leaves the next one's bin under the pointer, sometimes by the same element.
      const deletes = at.matches(deleting)
      const comesLate = deletes || isNew(at, layer) || (at === clicked && at.matches(pressedOnce))
      // Whoever clicks on at a slower pace means what he sees. Systems take up to 500 ms for a double click.
      const pace = comesLate && event.detail === 2 ? 500 : 250
      const isStroke = event.detail > 1 && event.timeStamp - last < pace
      last = event.timeStamp
      if (isStroke && (comesLate || at !== clicked)) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else {
        clicked = at
        layer = layerOf(at)
      }
    },
    true,
  )
}

/**
 * Short values are replaced more often than corrected, and so is what stands there as a proposal (`marked`). In names,
 * addresses and notes, who mends one letter keeps the rest.
 */
const short = `.marked :is(input, textarea), input:is(.number-field *, .el-input-number *, .el-date-editor *,
  .stored-field *, .list-pager *, .el-message-box *, [type=password], [type=search],
  .el-input:has(.el-input__clear, .el-input__password, .clear) *)`

/** The first press into a short value marks it, as Tab does; the next one, or one amid typing, sets the caret. */
export function markPressed() {
  /** Pressed or typed into since it got the keyboard. */
  let known: EventTarget | null = null
  let pressed: HTMLInputElement | undefined
  const heard = { capture: true }
  // Whoever comes back from another window, where he has looked something up, goes on typing.
  const leave = ({ target }: Event) => target === known && target !== document.activeElement && (known = null)
  window.addEventListener('focusout', leave, heard)
  window.addEventListener('input', ({ target }) => target === document.activeElement && (known = target), heard)
  // The browser marks only what has one line.
  const enter = ({ target }: Event) =>
    target !== known && (target as Element).matches?.('.marked textarea') && (target as HTMLTextAreaElement).select()
  window.addEventListener('focusin', enter, heard)
  // What Enter has searched for or stored is done; the next one replaces it.
  window.addEventListener('keydown', ({ key }) => key === 'Enter' && (known = null), heard)
  window.addEventListener(
    'mousedown',
    (event) => {
      const field = event.target as HTMLInputElement
      pressed = undefined
      if (event.button || event.detail > 2 || !field.matches?.(short)) return
      if (field === known && event.detail === 1) return
      // Of what is marked already, the browser would mark no part.
      field.focus({ preventScroll: true })
      getSelection()!.removeAllRanges()
      known = pressed = field
    },
    heard,
  )
  window.addEventListener(
    'click',
    ({ target }) => {
      // Whoever has dragged has marked a part.
      if (target === pressed && pressed?.selectionStart === pressed?.selectionEnd) pressed?.select()
    },
    heard,
  )
}

/** An entry of the browser about what has moved in sight; not every browser makes them. */
interface Shift extends PerformanceEntry {
  sources: { node: Node | null }[]
}

/** What stands in rows, one record below the other. */
const listOf = (node: unknown) =>
  node instanceof Element ? node.closest('tbody, ul, [role=list], [role=grid], [role=tree]') : null

/**
 * Rows that an answer moves away from under the pointer take no click for a moment: it is meant for the record that stood
 * there. What the user moves himself he expects: within a list, and at once, as when he turns a calendar's page.
 */
export function heedRows() {
  let pointed: Element | null = null
  let stirred: { list: Element | null; at: number } | undefined
  const heard = { capture: true, passive: true }
  window.addEventListener('pointermove', ({ target }) => (pointed = listOf(target)), heard)
  for (const type of ['pointerdown', 'pointerup', 'keydown', 'wheel'])
    window.addEventListener(type, ({ target, timeStamp }) => (stirred = { list: listOf(target), at: timeStamp }), heard)
  new PerformanceObserver((shifts) => {
    for (const { sources, startTime } of shifts.getEntries() as Shift[]) {
      const isMeant = stirred && startTime - stirred.at < (stirred.list === pointed ? 500 : 100)
      if (pointed && !isMeant && sources.some(({ node }) => listOf(node) === pointed))
        pointed.animate({ pointerEvents: ['none', 'none'] }, 350)
    }
  }).observe({ type: 'layout-shift' })
}
