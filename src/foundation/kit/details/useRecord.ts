import type { ComputedRef } from 'vue'
import { useRecordId, useScreenTab } from '../../app/tab'
import type { Answer } from '../../server/reply'
import { keepFresh } from './keepFresh'
import { useLoad, type Load } from './useLoad'

/**
 * Reads the record of a detail, which stands in a tab of its own (`nameOf` names the tab) or beside its list, and reloads it when
 * it may have changed elsewhere. To the list beside it, the detail emits `close`, `changed` and `removed`.
 */
export function useRecord<T>(
  props: { id?: number },
  fetch: (id: number) => Promise<Answer<T>>,
  nameOf: (record: T) => string | undefined,
  take?: (record: T) => void,
): { id: ComputedRef<number>; read: Load<T> } {
  const id = useRecordId(props)
  const read = useLoad(() => fetch(id.value), { dependsOn: id, take })
  useScreenTab().about(() => read.data && nameOf(read.data))
  keepFresh(id, read)
  return { id, read }
}
