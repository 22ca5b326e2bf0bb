import { computed, shallowReactive, shallowRef } from 'vue'
import { emitBusEvent, pushReady, useSocketObserver } from '@/foundation'

declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A search of the web has ended, its dialog may be closed: it stands in the list of its kind. */
    webSearchEnded: void
  }
}

/** By these codes the service tells how far a search of companies (11), of contacts (12) or of goods (14) is. */
type StepCode = 11 | 12 | 14

interface Search {
  code: StepCode
  step: number
}

/** Searches under way, the oldest first, also those whose dialog was closed: their messages still come. */
const running = new Set<Search>()

/** The messages name no search. Each goes through the steps one by one, so that the one right behind is meant. */
function advance(code: StepCode, step: number) {
  const behind = [...running].filter((search) => search.code === code && search.step < step)
  const [meant] = behind.sort((one, other) => other.step - one.step)
  if (meant) meant.step = step
}

/**
 * The step that a running search has reached, for `SearchSteps`; 0 while none runs, or without the push channel.
 * `follow` takes the search's request, `finish` lets the last step be seen for a moment.
 */
export function useSearchSteps(code: StepCode) {
  const shown = shallowRef<Search>()
  const show = (search: Search) => (shown.value = pushReady.value ? search : undefined)
  const hide = (search: Search) => shown.value === search && (shown.value = undefined)

  useSocketObserver((message) => {
    if (message.code !== code) return
    advance(code, Number(message.data))
    return true
  })

  return {
    step: computed(() => shown.value?.step ?? 0),
    async follow<T>(request: Promise<T>): Promise<T> {
      const search = shallowReactive({ code, step: 1 })
      running.add(search)
      show(search)
      try {
        return await request
      } finally {
        running.delete(search)
        hide(search)
        emitBusEvent('webSearchEnded')
      }
    },
    finish() {
      const done = { code, step: 4 }
      show(done)
      setTimeout(() => hide(done), 500)
    },
  }
}
