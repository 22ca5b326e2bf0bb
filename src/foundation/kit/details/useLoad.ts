import { shallowReactive, watch, type WatchSource } from 'vue'
import { t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { logUnlessLost } from '../../server/send'
import { endingTogether, useReading } from '../interaction/useTakeLatest'

export interface Load<T = unknown> {
  data: T | undefined
  busy: boolean
  failed: boolean
  /** Why the service refused. */
  refusal: string
  /** Reads the data again. */
  reload(): Promise<void>
  /** Reads the record that was just stored. If that fails, the data is emptied: new lines without ids would be stored twice. */
  readStored(): Promise<void>
}

interface LoadOptions<T> {
  /** When this changes, such as the id of the record that is shown, the data is emptied and read anew. */
  dependsOn?: WatchSource
  /** Fills a form with the data: called for the newest answer alone, before `LoadBox` shows its content. */
  take?: (data: T) => void
  /** "empty": the old data goes when a request fails, as it would pass for the answer. */
  onFailure?: 'empty'
}

/**
 * Reads the data of a dialog, a tab or a chart as soon as it is built. `LoadBox` shows the progress, an error or the content.
 */
export function useLoad<T>(
  fetch: () => Promise<Answer<T>>,
  { dependsOn, take, onFailure }: LoadOptions<T> = {},
): Load<T> {
  const read = useReading()
  const fail = () => {
    if (onFailure === 'empty') state.data = undefined
  }
  const state: Load<T> = shallowReactive({
    data: undefined,
    busy: false,
    failed: false,
    refusal: '',
    reload: endingTogether(async () => {
      state.busy = true
      state.failed = false
      state.refusal = ''
      try {
        const reply = await read(fetch)
        if (reply.ok) {
          if (reply.data !== undefined) take?.(reply.data)
          // Only answers of the service have a `kind`; one that was made here without data is just empty.
          else if ('kind' in reply) state.refusal = t('暂无数据')
          state.data = reply.data
        } else {
          state.refusal = reply.text || t('暂无数据')
          fail()
        }
      } catch (failure) {
        logUnlessLost(failure)
        state.failed = true
        fail()
      } finally {
        state.busy = false
      }
    }),
    async readStored() {
      await state.reload()
      if (state.failed || state.refusal) state.data = undefined
    },
  })
  void state.reload()
  if (dependsOn)
    watch(dependsOn, () => {
      state.data = undefined
      void state.reload()
    })
  return state
}
