import { onScopeDispose, readonly, ref, watch, type Ref } from 'vue'
import { launcher, type Place } from './place'

const controls = 'a[href], button, input, textarea, select, [role=button]'

/** Whether something to press or to write in lies below the launcher. */
function covers({ left, top }: Place) {
  const steps = [0.1, 0.3, 0.5, 0.7, 0.9]
  const points = steps.flatMap((x) => steps.map((y) => [left + x * launcher.width, top + y * launcher.height]))
  return points.some(([x, y]) =>
    document.elementsFromPoint(x, y).some((one) => one.matches(controls) && !one.closest('.help-assistant')),
  )
}

/** True as long as the launcher would stand in the way of what the screens have at its place. */
export function useSideStep(place: Ref<Place>) {
  const aside = ref(false)
  let soon: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    soon ??= setTimeout(() => {
      soon = undefined
      aside.value = covers(place.value)
    }, 200)
  }
  const changes = new MutationObserver(look)
  changes.observe(document.body, { childList: true, subtree: true })
  document.addEventListener('scroll', look, { capture: true, passive: true })
  watch(place, look, { immediate: true })
  onScopeDispose(() => {
    clearTimeout(soon)
    changes.disconnect()
    document.removeEventListener('scroll', look, { capture: true })
  })
  return readonly(aside)
}
