import { delays } from './delays'
import { popper, tagCloseButton } from './elementPlusSelectors'
import { layerOf } from './layers'

/** Buttons that open or unfold something, and close it by the next click. */
const opener = 'button:is([aria-expanded], [aria-haspopup])'

/** Tabs are closed one after the other, at any pace: from the third quick click on, each is meant. */
const tabCloser = '.tab-strip .close'

/** Whether a dialog, a panel or a screen has opened or closed in between. Menus take the next click at once. */
const isInOtherLayer = (button: Element, clicked: Element) =>
  ![null, layerOf(clicked)].includes(layerOf(button)) && !button.closest(popper)

/**
 * The first half of a double click may delete a line or open a dialog: the second half then falls on another button, which the
 * user hasn't seen yet, and does nothing there. Nor does it close what the first half has opened.
 */
export function ignoreStrayClicks() {
  let clicked: Element = document.body
  let last = 0
  window.addEventListener(
    'click',
    (event) => {
      // Clicks by the keyboard, or by the page itself, have no count.
      if (!event.detail) return
      const target = event.target as Element
      const button = target.closest?.(`button, a, label, ${tagCloseButton}`) ?? target
      const isSecond = event.detail === 2
      const isMeant = event.detail > 2 && button.matches(tabCloser)
      const isQuick = event.detail > 1 && event.timeStamp - last < delays.glance && !isMeant
      last = event.timeStamp
      const isStray =
        button === clicked
          ? isSecond && button.matches(opener)
          : isQuick || (isSecond && isInOtherLayer(button, clicked))
      if (!isStray) return void (clicked = button)
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
}
