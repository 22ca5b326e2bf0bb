import { shallowReactive } from 'vue'
import type { Answer } from '../server/reply'
import { useLatest } from './useLatest'

export interface Load<T = unknown> {
  data: T | undefined
  busy: boolean
  failed: boolean
  /** Reads it again. */
  reload(): Promise<void>
}

/** What a dialog, a tab or a chart reads at once when it is built; `LoadBox` shows how that stands. */
export function useLoad<T>(fetch: () => Promise<Answer<T>>): Load<T> {
  const newest = useLatest()
  const state: Load<T> = shallowReactive({
    data: undefined,
    busy: false,
    failed: false,
    async reload() {
      state.busy = true
      state.failed = false
      try {
        const reply = await newest(fetch())
        if (reply.ok) state.data = reply.data
      } catch {
        state.failed = true
      } finally {
        state.busy = false
      }
    },
  })
  void state.reload()
  return state
}
