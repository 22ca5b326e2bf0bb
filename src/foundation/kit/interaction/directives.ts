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
  // Copied cells of a spreadsheet come as text and as a picture: fields take the text.
  const isText = (event.target as Element).matches?.('input, textarea') && event.clipboardData!.getData('text/plain')
  if (!picture || isText) return
  const dialog = dialogInFront()
  const takes = (element: HTMLElement) =>
    isVisible(element) && !element.closest('[inert]') && (!dialog || dialog.contains(element))
  const taker = [...pasteHandlers].find(([element]) => takes(element))
  if (!taker) return
  // Otherwise the browser would delete the selected text, in place of which it can't paste a picture.
  event.preventDefault()
  taker[1](picture, event)
}

/** Hands a pasted picture to the first element with this directive that is visible and enabled. */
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
