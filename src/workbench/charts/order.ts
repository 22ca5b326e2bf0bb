import { computed, inject, provide, ref, watch, type InjectionKey, type Ref } from 'vue'
import type { Load } from '@/foundation/kit'

const running: InjectionKey<Ref<number>> = Symbol('read before charts')

/** On this screen the chart library waits for what `beforeCharts` names. */
export const provideOrder = () => provide(running, ref(0))

/** Charts come after this load, however it ends. */
export function beforeCharts(load: Load) {
  const count = inject(running, ref(0))
  count.value++
  watch(
    () => load.busy,
    () => count.value--,
    { once: true },
  )
}

export function useTurn() {
  const count = inject(running, ref(0))
  return computed(() => count.value === 0)
}
