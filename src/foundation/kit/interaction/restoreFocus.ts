import { messageBox } from './elementPlusSelectors'
import { focusField, focusFirst } from './focus'
import { isOpen, isVisible, layerOf } from './layers'

/**
 * When the element with the focus is removed, moved or disabled, by the user's action or by an answer, the browser drops the
 * focus. Here it goes to a place nearby, so that people can go on without the mouse.
 */

const rows = 'tr, li, .file-card'
const stops = (within: Element) => [...within.querySelectorAll<HTMLElement>('a, button, input, textarea')]

/** Remembers an element and what stands around it, as the row may be gone, too, when the focus is lost. */
function placeOf(at: HTMLElement) {
  const around: HTMLElement[] = []
  let box = at.parentElement
  for (; box && box !== document.body; box = layerOf(box) === box ? null : box.parentElement) around.push(box)

  const row = at.closest(rows)
  const all = [...(row?.parentElement!.children ?? [])]
  const here = all.indexOf(row!)
  const column = [...(row?.children ?? [])].indexOf(at.closest('td')!)
  const stopsIn = (row: Element) => stops(row.children[column] ?? row)
  const index = row ? stopsIn(row).indexOf(at) : -1
  return {
    at,
    around,
    layer: layerOf(at),
    isQuestion: at.matches(`${messageBox} *`),
    /** The element's row, then the rows below, then those above. */
    rows: row ? [...all.slice(here), ...all.slice(0, here).reverse()] : [],
    /** The element at the same place of another row. */
    spotIn: (row: Element) => stopsIn(row)[index],
    hasMoved: () => !!row && row.parentElement?.children[here] !== row,
  }
}
type Place = ReturnType<typeof placeOf>

function takes(element?: HTMLElement | null) {
  if (element) focusField(element)
  return !!element && document.activeElement === element
}

/** Focuses the element itself, the same place of the next row, the first field nearby or the panel around; false if none can be focused. */
function returnTo({ at, around, rows, spotIn }: Place) {
  if (takes(at)) return true
  const left = rows.filter((row) => row.isConnected)
  const next = [...left.map(spotIn), ...left.slice(0, 1).flatMap(stops)].find(takes)
  next?.scrollIntoView({ block: 'nearest' })
  if (next) return true
  const box = around.find((one) => isVisible(one) && !one.matches('tbody, table, [inert] *'))
  return !!box && ((!box.matches('.data-table') && focusFirst(box)) || takes(box.closest<HTMLElement>('[tabindex]')))
}

/** The last focused place of each layer (dialog, panel, screen), the latest one at the end. */
const places = new Map<Element | null, Place>()
const isOff = (element: Element) => element.matches(':disabled, [inert] *')
/** True if the focus was lost because its element vanished or was disabled, not because the user left it. */
let isLost = false

/** Restores a lost focus in the layer that is in front by now. `waits`: a disabled element may be enabled again by an answer, so wait for it. */
function find(waits = true) {
  if (!isLost || document.activeElement !== document.body) return
  for (const [layer, place] of [...places].reverse()) {
    const isLayerOpen = !layer || isOpen(layer)
    if (isLayerOpen && ((waits && isOff(place.at) && isVisible(place.at)) || returnTo(place))) return
    // A tab that comes forward takes the focus by itself (`TabScreen`).
    if (layer?.matches('.tab-screen')) return
  }
}

/**
 * To be called when an action has ended: elements that are still disabled stay so. They lose the focus with the next frame, and the timer
 * of `leave` follows: after a quick answer, both are still to come.
 */
export const restoreFocus = () => requestAnimationFrame(() => setTimeout(() => setTimeout(find, 0, false)))

/** Safari focuses a clicked button, link or tick box only if it has a `tabindex`. If that stayed, Tab would stop there from then on. */
function makeFocusable({ target }: Event) {
  const pressed = (target as Element).closest?.<HTMLElement>('a[href], button, input, label')
  const control = pressed instanceof HTMLLabelElement ? pressed.control : pressed
  if (!control || control.hasAttribute('tabindex')) return
  control.tabIndex = 0
  setTimeout(() => control.removeAttribute('tabindex'))
}

export function watchFocus() {
  // A label focuses its tick box only with the click.
  for (const type of ['mousedown', 'click']) document.addEventListener(type, makeFocusable, true)

  /** The focused place, until the focus leaves it. */
  let focused: Place | undefined
  // Firefox and Safari send no `focusout` when the focused element is removed or moved: the elements around it tell.
  const removals = new MutationObserver(() => {
    if (focused && document.activeElement === focused.at) focused = placeOf(focused.at)
    else if (focused) leave(focused)
  })
  document.addEventListener('focusin', ({ target }) => {
    // The letter's editor sends this event itself, and no `focusout` follows.
    if ((target as Element).matches('iframe')) return
    if (focused) leave(focused)
    focused = placeOf(target as HTMLElement)
    for (let box = focused.at.parentElement; box; box = box.parentElement) removals.observe(box, { childList: true })
  })
  document.addEventListener('focusout', ({ target }) => {
    if (target !== document.body) leave(placeOf(target as HTMLElement))
  })

  function leave(place: Place) {
    focused = undefined
    removals.disconnect()
    // Note now whether the field is disabled: when the timer below runs, a quick answer may have enabled it.
    const wasOff = isOff(place.at)
    for (const layer of places.keys()) if (layer?.isConnected === false) places.delete(layer)
    places.delete(place.layer)
    if (!place.isQuestion) places.set(place.layer, place)
    // Wait until a removed element is gone, and until screens have moved the focus themselves.
    setTimeout(() => {
      const isGone = wasOff || !isVisible(place.at) || isOff(place.at) || place.hasMoved()
      // If the focus was lost before a question opened, it still is when the question has closed.
      isLost = isGone || (place.isQuestion && isLost)
      find()
    })
  }

  // A reload also disables fields and enables them again, without an action that ends.
  const changes = new MutationObserver(() => find())
  changes.observe(document, { subtree: true, attributeFilter: ['disabled', 'inert'] })
}
