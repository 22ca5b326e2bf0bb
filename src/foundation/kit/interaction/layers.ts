import { overlay, popper } from './elementPlusSelectors'

/** Parts of the page that open and close as a whole: dialogs, questions, menus, side panels, screens. */
const layers = `${overlay}, ${popper}, .side-panel, .tab-screen`

/** The innermost layer around an element; null for the menu and the tabs, which are always there. */
export const layerOf = (element: Element) => element.closest?.(layers) ?? null

export const isVisible = (element: Element) => element.checkVisibility({ visibilityProperty: true })

/** Whether a layer is open; a dialog that is fading out isn't. */
export const isOpen = (layer: Element) => isVisible(layer) && !layer.matches(':has(> [inert]), [data-behind]')

/** The dialog in front, if one is open. */
export function dialogInFront() {
  const height = (dialog: Element) => Number(getComputedStyle(dialog).zIndex) || 0
  const dialogs = [...document.querySelectorAll(overlay)].filter(isOpen)
  return dialogs.sort((a, b) => height(a) - height(b)).at(-1)
}
