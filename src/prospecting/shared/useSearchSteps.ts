import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { pushReady, useSocketObserver } from '@/foundation'

/** By these codes the service tells how far a search of companies (11), of contacts (12) or of goods (14) is. */
type StepCode = 11 | 12 | 14

/**
 * The step that a running search has reached, for `SearchSteps`; 0 while none runs, or without the push channel. `finish`
 * lets the last step be seen for a moment.
 */
export function useSearchSteps(code: StepCode, busy: Ref<boolean>) {
  const step = ref(0)
  let timer: ReturnType<typeof setTimeout>

  function show(now: number) {
    clearTimeout(timer)
    step.value = now
  }

  watch(busy, (runs) => show(runs && pushReady.value ? 1 : 0), { flush: 'sync' })
  // The messages name no search: those of another screen's one must not bring the steps back.
  useSocketObserver((message) => {
    if (message.code === code && busy.value && step.value) step.value = Number(message.data)
  })
  onScopeDispose(() => clearTimeout(timer))

  return {
    step,
    finish() {
      if (!pushReady.value) return
      show(4)
      timer = setTimeout(() => (step.value = 0), 500)
    },
  }
}
