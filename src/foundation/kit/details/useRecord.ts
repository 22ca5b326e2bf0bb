import type { ComputedRef } from 'vue'
import { useRecordId, useScreenTab } from '../../app/tab'
import type { Answer } from '../../server/reply'
import { keepFresh } from './keepFresh'
import { useLoad, type Load } from './useLoad'

/**
 * The record of a detail, in a tab of its own or beside its list, under the name that `nameOf` gives its tab; read again
 * whenever it may have changed elsewhere. The list beside it hears `close`, `changed` and `removed`.
 */
export function useRecord<T>(
  props: { id?: number },
  fetch: (id: number) => Promise<Answer<T>>,
  nameOf: (record: T) => string | undefined,
  take?: (record: T) => void,
): { id: ComputedRef<number>; read: Load<T> } {
  const id = useRecordId(props)
  const read = useLoad(() => fetch(id.value), { subject: id, take })
  useScreenTab().about(() => read.data && nameOf(read.data))
  keepFresh(id, read)
  return { id, read }
}
