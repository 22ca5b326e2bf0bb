import { computed, shallowReactive, shallowRef } from 'vue'
import { emitBusEvent, pushReady, useSocketObserver, type PushKind } from '@/foundation'

declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A web search has ended, perhaps after its dialog was closed: lists of searches read it. */
    webSearchEnded: void
  }
}

interface Search {
  /** The kind of push message that tells the search's steps. */
  kind: PushKind
  step: number
}

/** Searches under way, the oldest first, also those whose dialog was closed: their messages still come. */
const running = new Set<Search>()

/**
 * The messages don't name their search. Each search takes the steps one by one, so a message is for the one that is
 * closest behind.
 */
function advance(kind: PushKind, step: number) {
  const behind = [...running].filter((search) => search.kind === kind && search.step < step)
  const [next] = behind.sort((one, other) => other.step - one.step)
  if (next) next.step = step
}

/**
 * The step that a running search has reached, for `SearchSteps`; 0 while none runs, or without the push channel.
 * `follow` takes the search's request, `finish` lets the last step be seen for a moment.
 */
export function useSearchSteps(kind: PushKind) {
  const shown = shallowRef<Search>()
  const show = (search: Search) => (shown.value = pushReady.value ? search : undefined)
  const hide = (search: Search) => shown.value === search && (shown.value = undefined)

  useSocketObserver((message) => {
    if (message.kind !== kind) return
    advance(kind, Number(message.data))
    return true
  })

  return {
    step: computed(() => shown.value?.step ?? 0),
    async follow<T>(request: Promise<T>): Promise<T> {
      const search = shallowReactive({ kind, step: 1 })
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
      const done = { kind, step: 4 }
      show(done)
      setTimeout(() => hide(done), 500)
    },
  }
}
