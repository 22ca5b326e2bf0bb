import { computed, inject, onScopeDispose, provide, ref, watch, type InjectionKey, type Ref } from 'vue'
import type { Load } from '@/foundation/kit'

const running: InjectionKey<Ref<number>> = Symbol('read before charts')

/** On this screen the chart library waits for what `beforeCharts` names. */
export const provideOrder = () => provide(running, ref(0))

/** Charts come after this load, however it ends, and wait no longer than a second. */
export function beforeCharts(load: Load) {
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

export function useTurn() {
  const count = inject(running, ref(0))
  return computed(() => count.value === 0)
}
