import { inputClearButton, inputFrame, messageBox, passwordEye, popper, tagCloseButton } from './elementPlusSelectors'
import { layerOf } from './layers'
import { delays } from './delays'

/**
 * For people who are quicker than the screen. A stroke means what lay under the keyboard or the pointer when it began; by the
 * time it ends that may be the next row's button, or a dialog that has just opened. `start` sets all of these up.
 */

const hear = <Name extends keyof WindowEventMap>(name: Name, take: (event: WindowEventMap[Name]) => void) =>
  window.addEventListener(name, take, true)

/** What a click opens or unfolds; the next one closes it. */
const opener = '[aria-expanded], [aria-haspopup]'

/** Whether the button stands in a dialog, a panel or a screen that wasn't there before. Menus are expected, and open at once. */
const isInNewLayer = (button: Element, clicked: Element) =>
  ![null, layerOf(clicked)].includes(layerOf(button)) && !button.closest(popper)

/**
 * The first half of a double click may delete a line or open a dialog: the second half then falls on another button, which the
 * user hasn't seen yet, and does nothing there. Nor does it close what the first half has opened.
 */
export function ignoreStrayClicks() {
  let clicked: Element = document.body
  let last = 0
  hear('click', (event) => {
    // Clicks by the keyboard, or by the page itself, have no count.
    if (!event.detail) return
    const target = event.target as Element
    const button = target.closest?.(`button, a, label, ${tagCloseButton}`) ?? target
    const isSecond = event.detail === 2
    const isQuick = event.detail > 1 && event.timeStamp - last < delays.glance
    last = event.timeStamp
    const isStray =
      button === clicked ? isSecond && button.matches(opener) : isQuick || (isSecond && isInNewLayer(button, clicked))
    if (!isStray) return void (clicked = button)
    event.preventDefault()
    event.stopImmediatePropagation()
  })
}

/** An entry of the browser about what has moved in sight; not every browser makes them. */
interface Shift extends PerformanceEntry {
  sources: { node: Node | null }[]
}

/**
 * Rows that an answer moves away from under the pointer take no click for a moment: it is meant for the record that stood
 * there. What the user moves himself he expects: within a list, and at once, as when he turns a calendar's page.
 */
export function heedRows() {
  /** What stands in rows, one record below the other. */
  const listOf = (node: unknown) =>
    node instanceof Element ? node.closest('tbody, ul, [role=list], [role=grid], [role=tree]') : null

  let pointed: Element | null = null
  let stirred: { list: Element | null; at: number } | undefined
  hear('pointermove', ({ target }) => (pointed = listOf(target)))
  for (const type of ['pointerdown', 'pointerup', 'keydown', 'wheel'] as const)
    hear(type, ({ target, timeStamp }) => (stirred = { list: listOf(target), at: timeStamp }))
  new PerformanceObserver((shifts) => {
    for (const { sources, startTime } of shifts.getEntries() as Shift[]) {
      const pace = stirred?.list === pointed ? delays.click : delays.glance
      const isMeant = stirred && startTime - stirred.at < pace
      if (pointed && !isMeant && sources.some(({ node }) => listOf(node) === pointed))
        pointed.animate({ pointerEvents: ['none', 'none'] }, delays.glance)
    }
  }).observe({ type: 'layout-shift' })
}

const dated = '.with-calendar *, .calendar *'
/**
 * Short values are replaced more often than corrected, and so is what stands there as a proposal (`marked`). In names,
 * addresses and notes, who mends one letter keeps the rest.
 */
const short = `.marked :is(input, textarea), input:is(.number-field *, .step-field *, ${dated},
  .stored-field *, .list-pager *, ${messageBox} *, [type=password], [type=search],
  ${inputFrame}:has(${inputClearButton}, ${passwordEye}, .clear) *)`

/** The first press into a short value marks it, as Tab does; the next one, or one amid typing, sets the caret. */
export function markPressed() {
  /** Pressed or typed into since it got the keyboard. */
  let known: EventTarget | null = null
  let pressed: HTMLInputElement | undefined
  // Whoever comes back from another window, where he has looked something up, goes on typing.
  hear('focusout', ({ target }) => target === known && target !== document.activeElement && (known = null))
  // The page itself writes out a short date, and what is typed next is another one.
  hear('input', ({ target, isTrusted }) => isTrusted && (known = target))
  // The browser marks only what has one line.
  hear('focusin', ({ target }) => {
    if (target !== known && (target as Element).matches?.('.marked textarea')) (target as HTMLTextAreaElement).select()
  })
  // What Enter has searched for or stored is done; the next one replaces it.
  hear('keydown', ({ key }) => key === 'Enter' && (known = null))
  hear('mousedown', ({ target, button, detail }) => {
    const field = target as HTMLInputElement
    pressed = undefined
    if (button || detail > 2 || !field.matches?.(short) || (field === known && detail === 1)) return
    // Of what is marked already, the browser would mark no part.
    field.focus({ preventScroll: true })
    getSelection()!.removeAllRanges()
    known = pressed = field
  })
  hear('click', ({ target, detail }) => {
    if (!pressed || target !== pressed) return
    // Whoever has dragged has marked a part. Two clicks mark a word, which of a date would be its month or its day.
    const isPart = pressed.selectionStart !== pressed.selectionEnd
    if (!isPart || (detail === 2 && pressed.matches(dated))) pressed.select()
  })
}
