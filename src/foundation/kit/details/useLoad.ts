import { shallowReactive, watch, type WatchSource } from 'vue'
import { t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { endingTogether, useReading } from '../interaction/useTakeLatest'

export interface Load<T = unknown> {
  data: T | undefined
  busy: boolean
  failed: boolean
  /** Why the service gave nothing. */
  refusal: string
  /** Reads it again. */
  reload(): Promise<void>
  /** Reads what was just stored. If it doesn't come, nothing stays: new lines, without their ids, would be stored again. */
  renew(): Promise<void>
}

interface LoadOptions<T> {
  /** The record of a detail that can turn to another one: nothing of the former one stays. */
  subject?: WatchSource
  /** Puts what was read into a form. Called for the newest answer alone, before `LoadBox` shows its content. */
  take?: (data: T) => void
  /** With "empty" nothing stays when the service refuses or can't be reached: it would pass for the answer. */
  onFailure?: 'empty'
}

/**
 * What a dialog, a tab or a chart reads at once when it is built; `LoadBox` shows how that stands. Another `subject`
 * empties it and reads anew. A form is filled in `take`, which gets the newest answer alone.
 */
export function useLoad<T>(
  fetch: () => Promise<Answer<T>>,
  { subject, take, onFailure }: LoadOptions<T> = {},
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
          // Unless nobody was asked.
          else if ('kind' in reply) state.refusal = t('暂无数据')
          state.data = reply.data
        } else {
          state.refusal = reply.text || t('暂无数据')
          fail()
        }
      } catch {
        state.failed = true
        fail()
      } finally {
        state.busy = false
      }
    }),
    async renew() {
      await state.reload()
      if (state.failed || state.refusal) state.data = undefined
    },
  })
  void state.reload()
  if (subject)
    watch(subject, () => {
      state.data = undefined
      void state.reload()
    })
  return state
}
