import { computed, shallowReactive, shallowRef } from 'vue'
import { emitBusEvent, pushReady, useSocketObserver, type PushKind } from '@/foundation'

declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A search of the web has ended, its dialog may be closed: it stands in the list of its kind. */
    webSearchEnded: void
  }
}

interface Search {
  /** As the service tells how far it is. */
  kind: PushKind
  step: number
}

/** Searches under way, the oldest first, also those whose dialog was closed: their messages still come. */
const running = new Set<Search>()

/** The messages name no search. Each goes through the steps one by one, so that the one right behind is meant. */
function advance(kind: PushKind, step: number) {
  const behind = [...running].filter((search) => search.kind === kind && search.step < step)
  const [meant] = behind.sort((one, other) => other.step - one.step)
  if (meant) meant.step = step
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
