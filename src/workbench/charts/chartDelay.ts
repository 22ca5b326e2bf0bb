import { computed, inject, onScopeDispose, provide, ref, watch, type InjectionKey, type Ref } from 'vue'
import type { Load } from '@/foundation/kit'

const running: InjectionKey<Ref<number>> = Symbol('read before charts')

/** Makes the charts of this screen wait for the loads that are given to `delayChartsUntil`. */
export const provideChartDelay = () => provide(running, ref(0))

/** Charts are drawn after this load has ended, or after a second at the latest. */
export function delayChartsUntil(load: Load) {
  const count = inject(running, ref(0))
  count.value++
  const inTime = ref(true)
  const timer = setTimeout(() => (inTime.value = false), 1000)
  onScopeDispose(() => clearTimeout(timer))
  watch(
    () => load.busy && inTime.value,
    () => count.value--,
    { once: true },
  )
}

export function useChartsMayStart() {
  const count = inject(running, ref(0))
  return computed(() => count.value === 0)
}
