import { callRow } from '../lists/rowsInSight'

const fields = 'input:not([type=hidden], [type=file]), textarea, select, .editor iframe'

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
  if (field.matches('input')) (field as HTMLInputElement).select()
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
/** What a dialog is made for, whatever stands before it. Whoever has ticked his rows is done with them. */
const essential = `tbody :is(input:not(.tick *), textarea), ${emptyPlace}`
/** Or on its way. It stands in a frame of its own. */
const isEmptyLetter = (field: HTMLElement) =>
  field.matches('.editor *') && !(field as HTMLIFrameElement).contentDocument?.body.textContent.trim()

/**
 * In a dialog Enter leads to the letter that is still empty, and otherwise on as Tab does, as long as a table or an empty place
 * for files follows; false if none does.
 */
export function goOn(from: HTMLElement, within: HTMLElement) {
  const all = [...within.querySelectorAll<HTMLElement>(`${fields}, ${editable}, ${emptyPlace}`)]
  const rest = all.slice(all.indexOf(from) + 1).filter(usable)
  const next = rest.find(isEmptyLetter) ?? (rest.some((field) => field.matches(essential)) && rest[0])
  if (next) enter(next)
  return !!next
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

/** What comes and goes as a whole. */
const layers = '.el-overlay, .el-popper, .side-panel, .tab-screen'
const rows = 'tr, li, .file-card'
const stops = (within: Element) => [...within.querySelectorAll<HTMLElement>('a, button, input, textarea')]

/** Where the keyboard is, and what lies around: by the time it is lost, that may be gone, too. */
function placeOf(at: HTMLElement) {
  const around: HTMLElement[] = []
  let box = at.parentElement
  for (; box && box !== document.body; box = box.matches(layers) ? null : box.parentElement) around.push(box)

  const row = at.closest(rows)
  const all = [...(row?.parentElement!.children ?? [])]
  const here = all.indexOf(row!)
  const column = [...(row?.children ?? [])].indexOf(at.closest('td')!)
  const stopsIn = (row: Element) => stops(row.children[column] ?? row)
  const index = row ? stopsIn(row).indexOf(at) : -1
  return {
    at,
    around,
    layer: at.closest(layers),
    /** Its row, those below, and those above. */
    rows: row ? [...all.slice(here), ...all.slice(0, here).reverse()] : [],
    /** What stands at the same place of another row. */
    spotIn: (row: Element) => stopsIn(row)[index],
    hasMoved: () => !!row && row.parentElement?.children[here] !== row,
  }
}
type Place = ReturnType<typeof placeOf>

function takes(element?: HTMLElement | null) {
  if (element) focusField(element)
  return !!element && document.activeElement === element
}

/** To what had it, to the same place of the next row, or to the first field of what stands around now, else to its panel. */
function goOnAt({ at, around, rows, spotIn }: Place) {
  if (takes(at)) return true
  const left = rows.filter((row) => row.isConnected)
  const next = [...left.map(spotIn), ...left.slice(0, 1).flatMap(stops)].find(takes)
  next?.scrollIntoView({ block: 'nearest' })
  if (next) return true
  const box = around.find((one) => shown(one) && !one.matches('tbody, table, [inert] *'))
  return !!box && ((!box.matches('.data-table') && focusFirst(box)) || takes(box.closest<HTMLElement>('[tabindex]')))
}

/** Where the keyboard was last in each layer, the latest one at the end. */
const places = new Map<Element | null, Place>()
const isOpen = (layer: Element | null) => !layer || (shown(layer) && !layer.matches(':has(> [inert]), [data-behind]'))
const isOff = (element: Element) => element.matches(':disabled, [inert] *')
/** It was removed, moved, hidden or switched off: whoever leaves a field himself has meant it. */
let lost = false

/** One goes on where one was, in what lies in front by now. What is switched off may only wait for an answer. */
function findKeyboard(waits = true) {
  if (!lost || document.activeElement !== document.body) return
  for (const [layer, place] of [...places].reverse()) {
    if (isOpen(layer) && ((waits && isOff(place.at) && shown(place.at)) || goOnAt(place))) return
    // The next tab takes it by itself.
    if (layer?.matches('.tab-screen')) return
  }
}

/** For the end of an action: what is still switched off, stays so. It lets go of the keyboard with the next frame. */
export const returnKeyboard = () => requestAnimationFrame(() => setTimeout(findKeyboard, 0, false))

export function keepKeyboard() {
  document.addEventListener('focusout', ({ target }) => {
    if (target === document.body) return
    const place = placeOf(target as HTMLElement)
    const isQuestion = place.at.matches('.el-message-box *')
    // An answer may come so quickly that it is on again below.
    const wasOff = isOff(place.at)
    places.delete(place.layer)
    if (!isQuestion) places.set(place.layer, place)
    for (const layer of places.keys()) if (layer?.isConnected === false) places.delete(layer)
    // What is being removed is still there, and screens may say themselves where one goes on.
    setTimeout(() => {
      const isGone = wasOff || !shown(place.at) || isOff(place.at) || place.hasMoved()
      // What was lost before a question still is after it.
      lost = isGone || (isQuestion && lost)
      findKeyboard()
    })
  })
  const changes = new MutationObserver(() => findKeyboard())
  changes.observe(document, { subtree: true, attributeFilter: ['disabled', 'inert'] })
}

/** The dialog in front, if one is open; one that fades is closed. */
export function dialogInFront() {
  const layer = (element: HTMLElement) => Number(getComputedStyle(element).zIndex) || 0
  const dialogs = [...document.querySelectorAll<HTMLElement>('.el-overlay:not(:has(> [inert]))')].filter(shown)
  return dialogs.sort((a, b) => layer(a) - layer(b)).at(-1)
}
