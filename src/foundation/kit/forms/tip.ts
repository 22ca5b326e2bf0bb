import type { ObjectDirective } from 'vue'

const texts = new WeakMap<HTMLElement, string | undefined>()
let bubble: HTMLElement | undefined
let timer: ReturnType<typeof setTimeout>

function hide() {
  clearTimeout(timer)
  bubble?.remove()
}

/** Shows the tip below the element or, near the window's foot, above it; with `right` beside it if there is room. */
function show(element: HTMLElement, right?: boolean) {
  hide()
  const text = texts.get(element)
  if (!text) return
  bubble ??= Object.assign(document.createElement('div'), { className: 'tip', role: 'tooltip', popover: 'manual' })
  bubble.textContent = text
  document.body.append(bubble)
  // The browser's top layer lies over every dialog.
  bubble.showPopover()
  const at = element.getBoundingClientRect()
  const { offsetWidth: width, offsetHeight: height } = bubble
  const beside = right && at.right + 8 + width < innerWidth
  const left = beside ? at.right + 8 : (at.left + at.right - width) / 2
  const below = at.bottom + 8 + height < innerHeight ? at.bottom + 8 : at.top - 8 - height
  const top = beside ? (at.top + at.bottom - height) / 2 : below
  bubble.style.left = `${Math.max(4, Math.min(left, innerWidth - width - 4))}px`
  bubble.style.top = `${Math.max(4, Math.min(top, innerHeight - height - 4))}px`
}

/**
 * `v-tip="text"` shows a text while the element is pointed at or has the focus; with `.cut` only if the element's own text is cut.
 * The whole page shares one bubble, so every row of a table may have a tip.
 */
export const vTip: ObjectDirective<HTMLElement, string | undefined, 'right' | 'cut'> = {
  mounted(element, { value, modifiers }) {
    texts.set(element, value)
    element.addEventListener('pointerenter', () => {
      if (modifiers.cut && element.scrollHeight <= element.clientHeight + 1) return
      clearTimeout(timer)
      timer = setTimeout(show, 300, element, modifiers.right)
    })
    element.addEventListener('focusin', () => element.matches(':focus-visible') && show(element, modifiers.right))
    for (const end of ['pointerleave', 'pointerdown', 'focusout', 'keydown']) element.addEventListener(end, hide)
  },
  updated: (element, { value }) => void texts.set(element, value),
  unmounted: hide,
}
