import { overlay, popper } from './elementPlusSelectors'

/** What comes and goes as a whole: dialogs and questions, menus, details beside their lists, screens. */
const layers = `${overlay}, ${popper}, .side-panel, .tab-screen`

/** The innermost one around what was pressed or has the keyboard; the frame of the window is none. */
export const layerOf = (element: Element) => element.closest?.(layers) ?? null

export const isVisible = (element: Element) => element.checkVisibility({ visibilityProperty: true })

/** A dialog that fades is closed. */
export const isOpen = (layer: Element) => isVisible(layer) && !layer.matches(':has(> [inert]), [data-behind]')

/** The dialog in front, if one is open. */
export function dialogInFront() {
  const height = (dialog: Element) => Number(getComputedStyle(dialog).zIndex) || 0
  const dialogs = [...document.querySelectorAll(overlay)].filter(isOpen)
  return dialogs.sort((a, b) => height(a) - height(b)).at(-1)
}
