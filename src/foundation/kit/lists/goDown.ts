import { nextTick } from 'vue'
import { endInput } from '../forms/endInput'
import { takesDate } from '../forms/typedDates'
import { editable, focusField, goesDown, shown } from '../mechanics/focus'
import { callRow } from './rowsInSight'

const dates = '.el-date-editor input'
const typed = `input:not([type=checkbox], [type=radio], [type=file], [role=combobox]), ${dates}`

const fieldsOf = (cell: Element) =>
  [...cell.querySelectorAll<HTMLInputElement>(`${typed}, ${editable}`)].filter(
    (field) => !field.disabled && shown(field),
  )

const placeOf = (element: Element) => [...element.parentElement!.children].indexOf(element)

/** The next field below; where a cell has several, the next one of the same name. */
async function fieldBelow(field: HTMLInputElement) {
  const cell = field.closest('td')!
  const row = cell.parentElement!
  const own = fieldsOf(cell)
  const nameOf = (one: Element) => one.getAttribute('aria-label')
  const isAlike = (other: Element) => own.length === 1 || nameOf(other) === nameOf(field)
  let next = own.slice(own.indexOf(field) + 1).find(isAlike)
  const rows = row.parentElement!.children
  for (let at = placeOf(row) + 1; !next && at < rows.length; at++) {
    if (rows[at].matches('.away')) {
      callRow(rows[at])
      await nextTick()
    }
    next = fieldsOf(rows[at].children[placeOf(cell)]).find(isAlike)
  }
  return next
}

/**
 * A column can be typed down; its last line ends it. Dates keep Enter to themselves: it is heard on its way to them.
 */
async function goDown(event: KeyboardEvent) {
  const field = event.target as HTMLInputElement
  const isDate = field.matches(dates)
  const isOnItsWay = event.eventPhase === Event.CAPTURING_PHASE
  if (event.key !== 'Enter' || isDate !== isOnItsWay || !field.matches(typed) || !goesDown(field)) return
  // Fields with suggestions always prevent it.
  if (event.defaultPrevented && !field.matches('.el-autocomplete input')) return
  event.preventDefault()
  if (isDate) {
    if (!takesDate(event)) return
    // Closes its calendar.
    focusField(field)
  }
  const next = await fieldBelow(field)
  if (!next) return endInput(field)
  next.focus()
  if (!next.matches(editable)) next.select()
}

/** What a table hears: `<table v-bind="typedDown">`. */
export const typedDown = { onKeydown: goDown, onKeydownCapture: goDown }
