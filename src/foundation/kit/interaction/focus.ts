import { callRow } from '../lists/rowsInSight'
import { isVisible } from './layers'

/**
 * Puts the keyboard where somebody goes on typing: into the first field of what has opened, or into the one that is named.
 * What stands there is marked, so that typing replaces it.
 */

export const fields = 'input:not([type=hidden], [type=file]), textarea, select, .editor iframe'
/** An `EditableText` becomes a field when the keyboard comes. */
export const editable = '.editable .text'
export const isUsable = (field: HTMLElement) => isVisible(field) && !field.matches(':disabled, .list-pager *')

/** Puts the keyboard into a field without its calendar popping open, which Escape puts away before it is drawn. */
export function focusField(field: HTMLElement) {
  field.focus({ preventScroll: true })
  if (field.matches('.with-calendar *')) field.dispatchEvent(new KeyboardEvent('keydown', { code: 'Escape' }))
}

/** What is typed next replaces what stands there, as in any field that Tab enters. */
export function enterField(field: HTMLElement) {
  focusField(field)
  if (field.matches('input')) (field as HTMLInputElement).select()
}

/**
 * Enters the first field that can be filled in; false if there is none, or if it is on its way. Never a switch, which the
 * next Enter would turn.
 */
export function focusFirst(within: HTMLElement) {
  const all = within.querySelectorAll<HTMLElement>(`:is(${fields}):not([role=switch]), .lazy-placeholder`)
  const field = [...all].find(isUsable)
  if (!field || field.matches('.lazy-placeholder')) return false
  enterField(field)
  return true
}

/** Puts the keyboard into a field of a table's row, by the field's name, as soon as the editor is no longer busy. */
export function focusCell(table: HTMLElement, row: number, label: string) {
  const line = () => table.querySelectorAll('tbody tr')[row]
  callRow(line())
  setTimeout(() => {
    const field = line()?.querySelector<HTMLElement>(`[aria-label="${label}"]`)
    if (!field) return
    field.focus()
    // The rows around are drawn in the next frames, higher than their places, and push this one out of sight.
    const grown = new ResizeObserver(
      () => line()?.contains(document.activeElement) && line().scrollIntoView({ block: 'nearest' }),
    )
    grown.observe(table.querySelector('tbody')!)
    setTimeout(() => grown.disconnect(), 1000)
  })
}
