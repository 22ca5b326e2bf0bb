import { messageBox } from './elementPlusSelectors'
import { focusField, focusFirst } from './focus'
import { isOpen, isVisible, layerOf } from './layers'

/**
 * For whoever works without the mouse: what has the keyboard may vanish, move or be switched off, by his own action or by an
 * answer. The keyboard then goes on where he was, instead of at the top of the window.
 */

const rows = 'tr, li, .file-card'
const stops = (within: Element) => [...within.querySelectorAll<HTMLElement>('a, button, input, textarea')]

/** Where the keyboard is, and what lies around: by the time it is lost, that may be gone, too. */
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
function returnTo({ at, around, rows, spotIn }: Place) {
  if (takes(at)) return true
  const left = rows.filter((row) => row.isConnected)
  const next = [...left.map(spotIn), ...left.slice(0, 1).flatMap(stops)].find(takes)
  next?.scrollIntoView({ block: 'nearest' })
  if (next) return true
  const box = around.find((one) => isVisible(one) && !one.matches('tbody, table, [inert] *'))
  return !!box && ((!box.matches('.data-table') && focusFirst(box)) || takes(box.closest<HTMLElement>('[tabindex]')))
}

/** Where the keyboard was last in each layer, the latest one at the end. */
const places = new Map<Element | null, Place>()
const isOff = (element: Element) => element.matches(':disabled, [inert] *')
/** Whoever leaves a field himself has meant it. */
let isLost = false

/** One goes on where one was, in what lies in front by now. What is switched off may only wait for an answer. */
function find(waits = true) {
  if (!isLost || document.activeElement !== document.body) return
  for (const [layer, place] of [...places].reverse()) {
    const isLayerOpen = !layer || isOpen(layer)
    if (isLayerOpen && ((waits && isOff(place.at) && isVisible(place.at)) || returnTo(place))) return
    // The next tab takes it by itself.
    if (layer?.matches('.tab-screen')) return
  }
}

/** For the end of an action: what is still switched off, stays so. It lets go of the keyboard with the next frame. */
export const restoreFocus = () => requestAnimationFrame(() => setTimeout(find, 0, false))

export function watchFocus() {
  document.addEventListener('focusout', ({ target }) => {
    if (target === document.body) return
    const place = placeOf(target as HTMLElement)
    const isQuestion = place.at.matches(`${messageBox} *`)
    // An answer may come so quickly that it is on again below.
    const wasOff = isOff(place.at)
    places.delete(place.layer)
    if (!isQuestion) places.set(place.layer, place)
    for (const layer of places.keys()) if (layer?.isConnected === false) places.delete(layer)
    // What is being removed is still there, and screens may say themselves where one goes on.
    setTimeout(() => {
      const isGone = wasOff || !isVisible(place.at) || isOff(place.at) || place.hasMoved()
      // What was lost before a question still is after it.
      isLost = isGone || (isQuestion && isLost)
      find()
    })
  })
  // For what is read again, no action ends.
  const changes = new MutationObserver(() => find())
  changes.observe(document, { subtree: true, attributeFilter: ['disabled', 'inert'] })
}
