import { nextTick } from 'vue'
import { drawRow } from '../lists/rowsInSight'
import { inputFrame } from './elementPlusSelectors'
import { editable, enterField, fields, focusField, isUsable } from './focus'
import { isVisible } from './layers'

/**
 * The Enter key fills in forms without the mouse: in a table it leads to the field below, in a dialog to the next field. If no
 * field follows, it submits the form, or ends the typing.
 */

const dates = '.with-calendar input'
const typed = `input:not([type=checkbox], [type=radio], [type=file], [role=combobox]), ${dates}`

/** Whether Enter leads to the field below: in all fields of a table but the last one, where it submits the form around the table. */
export function isInColumn(field: Element) {
  const table = field.closest('tbody')
  const all = `:is(input, textarea):not(:disabled), ${editable}`
  const isLast = table && [...table.querySelectorAll(all)].at(-1) === field
  return !!table && !(isLast && field.closest('form, .form-dialog'))
}

/** The field below; if cells have several fields, the next one with the same label. */
async function fieldBelow(field: HTMLInputElement) {
  const placeOf = (element: Element) => [...element.parentElement!.children].indexOf(element)
  const fieldsOf = (cell: Element) =>
    [...cell.querySelectorAll<HTMLInputElement>(`${typed}, ${editable}`)].filter(
      (one) => !one.disabled && isVisible(one),
    )
  const cell = field.closest('td')!
  const row = cell.parentElement!
  const cellFields = fieldsOf(cell)
  const nameOf = (one: Element) => one.getAttribute('aria-label')
  const isAlike = (other: Element) => cellFields.length === 1 || nameOf(other) === nameOf(field)
  let next = cellFields.slice(cellFields.indexOf(field) + 1).find(isAlike)
  const rows = row.parentElement!.children
  for (let at = placeOf(row) + 1; !next && at < rows.length; at++) {
    if (rows[at].matches('.not-drawn')) {
      drawRow(rows[at])
      await nextTick()
    }
    next = fieldsOf(rows[at].children[placeOf(cell)]).find(isAlike)
  }
  return next
}

/** Makes the date picker read what was typed; false if that is no date, or none that can be chosen. */
function takesDate(event: KeyboardEvent) {
  event.stopPropagation()
  event.preventDefault()
  return event.target!.dispatchEvent(new Event('change', { cancelable: true }))
}

/** Leads to the field below, in the last row out of the fields. Date pickers stop Enter, so it is heard before it reaches them. */
async function enterBelow(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isDate = field.matches(dates)
  const isCapturing = event.eventPhase === Event.CAPTURING_PHASE
  if (event.key !== 'Enter' || isDate !== isCapturing || !field.matches(typed) || !isInColumn(field)) return
  // Fields with suggestions prevent every Enter, also one that chooses nothing.
  if (event.defaultPrevented && !field.matches('[aria-autocomplete]')) return
  event.preventDefault()
  if (isDate) {
    if (!takesDate(event)) return
    // This closes the calendar.
    focusField(field)
  }
  const next = await fieldBelow(field)
  if (!next) return restBeside(field)
  next.focus()
  if (!next.matches(editable)) next.select()
}

/** The listeners of a table whose columns can be typed down: `<table v-bind="typedDown">`. */
export const typedDown = { onKeydown: enterBelow, onKeydownCapture: enterBelow }

const emptyPlace = '.file-drop:not(:has(.files)) > .zone'
/** Fields that most dialogs with them are made for: Enter doesn't submit before the user has come to them. Tick boxes don't count. */
const essential = `tbody :is(input:not(.tick *), textarea), ${emptyPlace}`
/** Whether the letter's editor, an iframe, is still empty or still loading. */
function isEmptyLetter(field: HTMLElement) {
  const text = (field as HTMLIFrameElement).contentDocument?.body
  return field.matches('.editor *') && !text?.textContent.trim() && !text?.querySelector('img')
}

/**
 * Enter in a dialog leads to the letter if that is still empty, else to the next field if a table or an empty place for files
 * follows somewhere below. False if it should submit.
 */
export function enterNext(from: HTMLElement, within: HTMLElement) {
  const all = [...within.querySelectorAll<HTMLElement>(`${fields}, ${editable}, ${emptyPlace}`)]
  const rest = all.slice(all.indexOf(from) + 1).filter(isUsable)
  const next = rest.find(isEmptyLetter) ?? (rest.some((field) => field.matches(essential)) && rest[0])
  if (next) enterField(next)
  return !!next
}

/** Whether Enter in a filled date field submits the form; the date picker alone would open its calendar again. */
export function submitsFromDate(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isClosed = field.matches('.with-calendar [aria-expanded=false]')
  if (event.defaultPrevented || !field.value || !isClosed || isInColumn(field)) return false
  return takesDate(event)
}

/**
 * Moves the focus from the field to the element around it after Enter has ended the typing: further keys, such as one digit too
 * many, don't change the value. Tab goes on from there.
 */
export function restBeside(field: HTMLElement) {
  const place = (field.closest('.editable') ?? field.closest(inputFrame))!.parentElement!
  place.tabIndex = -1
  place.focus({ preventScroll: true })
  let passed: HTMLElement | undefined
  place.onkeydown = ({ key, shiftKey, target }) => {
    if (key !== 'Tab' || shiftKey || target !== place) return
    // An `EditableText` shows its text in place of the field again.
    passed = field.isConnected ? field : place.querySelector<HTMLElement>(editable)!
    passed.tabIndex = -1
  }
  // Not earlier: Firefox looks for the next field some time after the key.
  const leave = () => {
    place.removeAttribute('tabindex')
    if (passed) passed.tabIndex = 0
  }
  place.addEventListener('blur', leave, { once: true })
}
