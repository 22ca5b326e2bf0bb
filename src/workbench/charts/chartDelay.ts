import { computed, inject, onScopeDispose, provide, ref, watch, type InjectionKey, type Ref } from 'vue'
import type { Load } from '@/foundation/kit'

/** The number of loads that the charts still wait for. */
const pendingKey: InjectionKey<Ref<number>> = Symbol('loads before charts')

/** Makes the charts of this screen wait for the loads that are given to `delayChartsUntil`. */
export const provideChartDelay = () => provide(pendingKey, ref(0))

/** Charts are drawn after this load has ended, or after a second at the latest. */
export function delayChartsUntil(load: Load) {
  const pending = inject(pendingKey, ref(0))
  pending.value++
  const inTime = ref(true)
  const timer = setTimeout(() => (inTime.value = false), 1000)
  onScopeDispose(() => clearTimeout(timer))
  watch(
    () => load.busy && inTime.value,
    () => pending.value--,
    { once: true },
  )
}

export function useChartsMayStart() {
  const pending = inject(pendingKey, ref(0))
  return computed(() => pending.value === 0)
}
