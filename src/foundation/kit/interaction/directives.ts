import type { ObjectDirective } from 'vue'
import { focusFirst } from './focus'
import { dialogInFront, isVisible } from './layers'

/** Puts the caret into the field within the element, or into the element itself, once opening animations are over. */
export const vFocus: ObjectDirective<HTMLElement> = {
  mounted: (element) => void setTimeout(() => focusFirst(element) || element.focus(), 200),
}

const watching = new WeakMap<Element, IntersectionObserver>()

/** Calls `callback` once, when any part of the element first comes into view. */
export const vDatalazyload: ObjectDirective<HTMLElement, { callback?: () => unknown }> = {
  mounted(element, { value }) {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some((entry) => entry.isIntersecting)) return
      observer.disconnect()
      value?.callback?.()
    })
    observer.observe(element)
    watching.set(element, observer)
  },
  unmounted: (element) => watching.get(element)?.disconnect(),
}

export type PasteHandler = (picture: File, event: ClipboardEvent) => unknown

const pasteHandlers = new Map<HTMLElement, PasteHandler>()

function takePaste(event: ClipboardEvent) {
  const picture = Array.from(event.clipboardData?.items ?? [])
    .find((item) => item.kind === 'file' && item.type.startsWith('image/'))
    ?.getAsFile()
  // Cells of a spreadsheet come with a picture of themselves: in a field, their text is meant.
  const isText = (event.target as Element).matches?.('input, textarea') && event.clipboardData!.getData('text/plain')
  if (!picture || isText) return
  const dialog = dialogInFront()
  const takes = (element: HTMLElement) =>
    isVisible(element) && !element.closest('[inert]') && (!dialog || dialog.contains(element))
  const taker = [...pasteHandlers].find(([element]) => takes(element))
  if (!taker) return
  // The browser would paste nothing in place of the marked text.
  event.preventDefault()
  taker[1](picture, event)
}

/** Hands a pasted picture to the first such element that the user sees and can use. */
export const vPasteImage: ObjectDirective<HTMLElement, { handler: PasteHandler }> = {
  mounted(element, { value }) {
    if (!pasteHandlers.size) document.addEventListener('paste', takePaste)
    pasteHandlers.set(element, value.handler)
  },
  updated: (element, { value }) => void pasteHandlers.set(element, value.handler),
  unmounted(element) {
    pasteHandlers.delete(element)
    if (!pasteHandlers.size) document.removeEventListener('paste', takePaste)
  },
}
