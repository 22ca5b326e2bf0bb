import { callRow } from '../lists/rowsInSight'

const fields = 'input:not([type=hidden], [type=file]), textarea, select, [contenteditable=true]'

export const shown = (element: Element) => element.checkVisibility({ visibilityProperty: true })

/** Puts the keyboard into a field without its calendar popping open, which Escape puts away before it is drawn. */
export function focusField(field: HTMLElement) {
  field.focus({ preventScroll: true })
  if (field.matches('.el-date-editor *')) field.dispatchEvent(new KeyboardEvent('keydown', { code: 'Escape' }))
}

const usable = (field: HTMLElement) => shown(field) && !field.matches(':disabled, .list-pager *')

/** What is typed next replaces what stands there, as in any field that Tab enters. */
export function enter(field: HTMLElement) {
  focusField(field)
  if (field.matches('input, .marked textarea')) (field as HTMLInputElement).select()
}

/**
 * Puts the keyboard into the first field that can be filled in; false if there is none, or if it is on its way. Never onto a
 * switch, which the next Enter would turn.
 */
export function focusFirst(within: HTMLElement) {
  const all = within.querySelectorAll<HTMLElement>(`:is(${fields}):not([role=switch]), .arriving`)
  const field = [...all].find(usable)
  if (!field || field.matches('.arriving')) return false
  enter(field)
  return true
}

/** An `EditableText` becomes a field when the keyboard comes. */
export const editable = '.editable .text'

/** In a table Enter goes down; only from its last field, when nothing is left to fill in, does it submit the form around. */
export function goesDown(field: Element) {
  const table = field.closest('tbody')
  const all = `:is(input, textarea):not(:disabled), ${editable}`
  const isLast = table && [...table.querySelectorAll(all)].at(-1) === field
  return !!table && !(isLast && field.closest('form, .form-dialog'))
}

const emptyPlace = '.file-drop:not(:has(.files)) > .zone'
/** What a dialog is made for, whatever stands before it. */
const essential = `tbody :is(input, textarea), [contenteditable=true], ${emptyPlace}`

/**
 * In a dialog Enter leads on as Tab does, as long as a table, a letter or an empty place for files follows; false if none
 * does.
 */
export function goOn(from: HTMLElement, within: HTMLElement) {
  const all = [...within.querySelectorAll<HTMLElement>(`${fields}, ${editable}, ${emptyPlace}`)]
  const rest = all.slice(all.indexOf(from) + 1).filter(usable)
  if (!rest.some((field) => field.matches(essential))) return false
  enter(rest[0])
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

/**
 * A button is disabled while it waits for its answer, and loses the keyboard by that: it gets it back when it is ready
 * again, unless the user has gone elsewhere.
 */
export function returnKeyboard() {
  let waiting: Node | undefined
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      const button = target as HTMLButtonElement
      if (button.disabled && button === document.activeElement) waiting = button
      if (button.disabled || button !== waiting) continue
      waiting = undefined
      if (document.activeElement === document.body) button.focus({ preventScroll: true })
    }
  }).observe(document, { subtree: true, attributeFilter: ['disabled'] })
}

const rows = 'tr, li, .file-card'
const stops = (row?: Element) => [...(row?.querySelectorAll<HTMLElement>('a, button, input, textarea') ?? [])]

/**
 * A row that is deleted or moved drops the keyboard. It goes on at the same place: of the row that has moved, or of the
 * one that follows now; in the list when that is empty.
 */
export function followRows() {
  let focused: HTMLElement
  let row: Element | null
  const changes = new MutationObserver((records) => {
    const record = records.find(({ removedNodes }) => [...removedNodes].includes(row!))
    if (!record || document.activeElement !== document.body) return
    const next = [record.nextSibling, record.previousSibling].find(
      (node): node is Element => node instanceof Element && node.isConnected && node.matches(rows),
    )
    const around = record.target as HTMLElement
    const list = around.closest<HTMLElement>('.data-table, ul, ol') ?? around
    list.tabIndex = -1
    const places = [focused, stops(next)[stops(row!).indexOf(focused)], ...stops(next), list]
    places.some((place) => {
      place?.focus({ preventScroll: true })
      return document.activeElement === place
    })
  })
  document.addEventListener('focusin', ({ target }) => {
    focused = target as HTMLElement
    row = focused.closest(rows)
    changes.disconnect()
    if (row) changes.observe(row.parentElement!, { childList: true })
  })
}

/** The dialog in front, if one is open; one that fades is closed. */
export function dialogInFront() {
  const layer = (element: HTMLElement) => Number(getComputedStyle(element).zIndex) || 0
  const dialogs = [...document.querySelectorAll<HTMLElement>('.el-overlay:not(:has(> [inert]))')].filter(shown)
  return dialogs.sort((a, b) => layer(a) - layer(b)).at(-1)
}
