import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'
import { launcher, type Place } from './place'

const used = 'a[href], button, input, textarea, select, [role=button], svg, canvas, img'

/** Whether something to press, to write in or to read lies below the launcher, unless the user has put it there. */
function covers({ left, top }: Place) {
  if (innerWidth - left > 2 * launcher.width) return false
  const isBelow = (box: DOMRect) =>
    box.right > left && box.left < left + launcher.width && box.bottom > top && box.top < top + launcher.height
  const text = document.createRange()
  const isRead = (node: Node) => {
    if (!(node instanceof Text) || !node.data.trim()) return false
    text.selectNode(node)
    return [...text.getClientRects()].some(isBelow)
  }
  const points = [0.1, 0.5, 0.9].flatMap((x) =>
    [0.1, 0.3, 0.5, 0.7, 0.9].map((y) => [left + x * launcher.width, top + y * launcher.height]),
  )
  return points.some(([x, y]) => {
    const seen = document.elementsFromPoint(x, y).find((one) => !one.closest('.help-assistant'))
    return !!seen && (!!seen.closest(used) || [...seen.childNodes].some(isRead))
  })
}

/** True as long as the launcher would stand in the way of what the screens have at its place. */
export function useSideStep(place: Ref<Place>) {
  const aside = ref(false)
  let soon: ReturnType<typeof setTimeout> | undefined
  /** Looking takes longer than a key may: it waits until nobody types. */
  const look = () => {
    soon ??= setTimeout(() => {
      requestIdleCallback(
        () => {
          soon = undefined
          aside.value = covers(place.value)
        },
        { timeout: 1000 },
      )
    }, 200)
  }
  const isElement = (node: Node) => node instanceof Element
  const changes = new MutationObserver((records) => {
    if (records.some((record) => [...record.addedNodes, ...record.removedNodes].some(isElement))) look()
  })
  changes.observe(document.body, { childList: true, subtree: true })
  // What a click brings forward was there before, and so was what lay under a dialog that has faded.
  const signs = ['scroll', 'click', 'animationend', 'animationcancel'] as const
  for (const sign of signs) document.addEventListener(sign, look, { capture: true, passive: true })
  watch(place, look, { immediate: true })
  onScopeDispose(() => {
    clearTimeout(soon)
    changes.disconnect()
    for (const sign of signs) document.removeEventListener(sign, look, { capture: true })
  })
  return readonly(aside)
}
