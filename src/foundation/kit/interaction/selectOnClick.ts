import { inputClearButton, inputFrame, messageBox, passwordEye } from './elementPlusSelectors'

const dates = '.with-calendar *, .calendar *'
/**
 * Fields whose value is more often replaced than corrected, and those with a proposal (`marked`). In names, addresses and notes,
 * a click sets the caret: people mend a letter there and keep the rest.
 */
const shortValues = `.marked :is(input, textarea), input:is(.number-field *, .step-field *, ${dates},
  .stored-field *, .list-pager *, ${messageBox} *, [type=password], [type=search],
  ${inputFrame}:has(${inputClearButton}, ${passwordEye}, .clear) *)`

/** The first click into a short value selects it, as Tab does; the next click, or one amid typing, sets the caret. */
export function selectOnClick() {
  /** The field that was clicked or typed into since it got the focus. */
  let visited: EventTarget | null = null
  let pressed: HTMLInputElement | undefined
  const listen = <Name extends keyof WindowEventMap>(name: Name, take: (event: WindowEventMap[Name]) => void) =>
    window.addEventListener(name, take, true)

  // When the user comes back from another window, where he has looked something up, he goes on typing.
  listen('focusout', ({ target }) => target === visited && target !== document.activeElement && (visited = null))
  // The page itself writes out a short date, and what is typed next is another one.
  listen('input', ({ target, isTrusted }) => isTrusted && (visited = target))
  // By Tab, the browser selects only fields with one line.
  listen('focusin', ({ target }) => {
    if (target !== visited && (target as Element).matches?.('.marked textarea'))
      (target as HTMLTextAreaElement).select()
  })
  // Enter has searched for the value or stored it: the next one replaces it.
  listen('keydown', ({ key }) => key === 'Enter' && (visited = null))
  listen('mousedown', ({ target, button, detail }) => {
    const field = target as HTMLInputElement
    pressed = undefined
    if (button || detail > 2 || !field.matches?.(shortValues) || (field === visited && detail === 1)) return
    // In a text that is selected already, dragging would select no part.
    field.focus({ preventScroll: true })
    getSelection()!.removeAllRanges()
    visited = pressed = field
  })
  listen('click', ({ target, detail }) => {
    if (!pressed || target !== pressed) return
    // A selected part was dragged over. Two clicks select a word, which of a date would be its month or its day.
    const hasPart = pressed.selectionStart !== pressed.selectionEnd
    if (!hasPart || (detail === 2 && pressed.matches(dates))) pressed.select()
  })
}
