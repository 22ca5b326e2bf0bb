import { computed, onBeforeUnmount, ref } from 'vue'

/** The text of a button that asks for a verification code; after each code it counts down from a minute to `last`. */
export function useCodeButton(request: string, seconds: string, last = 2) {
  const label = ref(request)
  let timer: ReturnType<typeof setInterval> | undefined

  function countdown() {
    let tick = 0
    label.value = 60 + seconds
    clearInterval(timer)
    timer = setInterval(() => {
      label.value = ++tick < 60 ? 59 + last - tick + seconds : request
      if (tick === 60) clearInterval(timer)
    }, 1000)
  }

  onBeforeUnmount(() => clearInterval(timer))
  return { label, waiting: computed(() => label.value !== request), countdown }
}
