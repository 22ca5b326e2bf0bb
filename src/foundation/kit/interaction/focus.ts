import { drawRow } from '../lists/rowsInSight'
import { isVisible } from './layers'

/**
 * Focuses the field in which the user goes on typing: the first one of a dialog or screen that has opened, or a named one. Its text
 * is selected, so that typing replaces it.
 */

export const fields = 'input:not([type=hidden], [type=file]), textarea, select, .editor iframe'
/** Fields that take letters, also the iframe of the letter's editor. */
export const textFields =
  'input:not([type=checkbox], [type=radio], [type=file]), textarea, [contenteditable=true], iframe'
/** An `EditableText` becomes a field when it gets the focus. */
export const editable = '.editable .text'
export const isUsable = (field: HTMLElement) => isVisible(field) && !field.matches(':disabled, .list-pager *')

/** Focuses a field without opening its calendar: Escape closes the calendar before it is drawn. */
export function focusField(field: HTMLElement) {
  field.focus({ preventScroll: true })
  if (field.matches('.with-calendar *')) field.dispatchEvent(new KeyboardEvent('keydown', { code: 'Escape' }))
}

/** Focuses a field and selects its text, as Tab does. */
export function enterField(field: HTMLElement) {
  focusField(field)
  if (field.matches('input')) (field as HTMLInputElement).select()
}

/**
 * Focuses the first field that can be filled in; false if there is none, or if it is still being loaded. Switches are left out: the
 * next Enter would turn them.
 */
export function focusFirst(within: HTMLElement) {
  const all = within.querySelectorAll<HTMLElement>(`:is(${fields}):not([role=switch]), .lazy-placeholder`)
  const field = [...all].find(isUsable)
  if (!field || field.matches('.lazy-placeholder')) return false
  enterField(field)
  return true
}

/** Focuses the field with this label in a row of a table, as soon as the editor is no longer busy. */
export function focusCell(table: HTMLElement, row: number, label: string) {
  const line = () => table.querySelectorAll('tbody tr')[row]
  drawRow(line())
  setTimeout(() => {
    const field = line()?.querySelector<HTMLElement>(`[aria-label="${label}"]`)
    if (!field) return
    field.focus()
    // The rows above are drawn in the next frames, higher than the empty rows before, and push this one out of sight.
    const grown = new ResizeObserver(
      () => line()?.contains(document.activeElement) && line().scrollIntoView({ block: 'nearest' }),
    )
    grown.observe(table.querySelector('tbody')!)
    setTimeout(() => grown.disconnect(), 1000)
  })
}
