import { nextTick } from 'vue'
import { callRow } from '../lists/rowsInSight'
import { inputFrame } from './elementPlusSelectors'
import { editable, enterField, fields, focusField, isUsable } from './focus'
import { isVisible } from './layers'

/**
 * What Enter does in a field, for whoever fills in a form without the mouse: down a table it leads to the field below, in a
 * dialog to what is still to be filled in. Where nothing follows, it submits the form or ends what was typed.
 */

const dates = '.with-calendar input'
const typed = `input:not([type=checkbox], [type=radio], [type=file], [role=combobox]), ${dates}`

/** In a table Enter leads down; only from its last field, when nothing is left to fill in, does it submit the form around. */
export function isInColumn(field: Element) {
  const table = field.closest('tbody')
  const all = `:is(input, textarea):not(:disabled), ${editable}`
  const isLast = table && [...table.querySelectorAll(all)].at(-1) === field
  return !!table && !(isLast && field.closest('form, .form-dialog'))
}

/** The next field below; where a cell has several, the next one of the same name. */
async function fieldBelow(field: HTMLInputElement) {
  const placeOf = (element: Element) => [...element.parentElement!.children].indexOf(element)
  const fieldsOf = (cell: Element) =>
    [...cell.querySelectorAll<HTMLInputElement>(`${typed}, ${editable}`)].filter(
      (one) => !one.disabled && isVisible(one),
    )
  const cell = field.closest('td')!
  const row = cell.parentElement!
  const own = fieldsOf(cell)
  const nameOf = (one: Element) => one.getAttribute('aria-label')
  const isAlike = (other: Element) => own.length === 1 || nameOf(other) === nameOf(field)
  let next = own.slice(own.indexOf(field) + 1).find(isAlike)
  const rows = row.parentElement!.children
  for (let at = placeOf(row) + 1; !next && at < rows.length; at++) {
    if (rows[at].matches('.not-drawn')) {
      callRow(rows[at])
      await nextTick()
    }
    next = fieldsOf(rows[at].children[placeOf(cell)]).find(isAlike)
  }
  return next
}

/** What is typed into a date counts before Enter goes on from it; false if it is no day there. */
function takesDate(event: KeyboardEvent) {
  event.stopPropagation()
  event.preventDefault()
  return event.target!.dispatchEvent(new Event('change', { cancelable: true }))
}

/** A column can be typed down; its last line ends it. Dates keep Enter to themselves: it is heard on its way to them. */
async function enterBelow(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isDate = field.matches(dates)
  const isOnItsWay = event.eventPhase === Event.CAPTURING_PHASE
  if (event.key !== 'Enter' || isDate !== isOnItsWay || !field.matches(typed) || !isInColumn(field)) return
  // Fields with suggestions always prevent it.
  if (event.defaultPrevented && !field.matches('[aria-autocomplete]')) return
  event.preventDefault()
  if (isDate) {
    if (!takesDate(event)) return
    // Closes its calendar.
    focusField(field)
  }
  const next = await fieldBelow(field)
  if (!next) return restBeside(field)
  next.focus()
  if (!next.matches(editable)) next.select()
}

/** What a table hears: `<table v-bind="typedDown">`. */
export const typedDown = { onKeydown: enterBelow, onKeydownCapture: enterBelow }

const emptyPlace = '.file-drop:not(:has(.files)) > .zone'
/** What a dialog is made for, whatever stands before it. Whoever has ticked his rows is done with them. */
const essential = `tbody :is(input:not(.tick *), textarea), ${emptyPlace}`
/** Or on its way. It stands in a frame of its own. */
function isEmptyLetter(field: HTMLElement) {
  const text = (field as HTMLIFrameElement).contentDocument?.body
  return field.matches('.editor *') && !text?.textContent.trim() && !text?.querySelector('img')
}

/**
 * In a dialog Enter leads to the letter that is still empty, and otherwise on as Tab does, as long as a table or an empty place
 * for files follows; false if none does.
 */
export function enterNext(from: HTMLElement, within: HTMLElement) {
  const all = [...within.querySelectorAll<HTMLElement>(`${fields}, ${editable}, ${emptyPlace}`)]
  const rest = all.slice(all.indexOf(from) + 1).filter(isUsable)
  const next = rest.find(isEmptyLetter) ?? (rest.some((field) => field.matches(essential)) && rest[0])
  if (next) enterField(next)
  return !!next
}

/** In a date that is filled in, Enter goes to the form: by itself it would only open the calendar again. */
export function submitsFromDate(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isClosed = field.matches('.with-calendar [aria-expanded=false]')
  if (event.defaultPrevented || !field.value || !isClosed || isInColumn(field)) return false
  return takesDate(event)
}

/**
 * Enter has ended what was typed. What is typed on, such as one figure too many, isn't joined to it: the keyboard stays
 * with what lies around the field, and Tab goes on from there.
 */
export function restBeside(field: HTMLElement) {
  const place = (field.closest('.editable') ?? field.closest(inputFrame))!.parentElement!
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
