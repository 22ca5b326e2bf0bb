import { watch } from 'vue'
import { useScreenTab } from '../../app/tab'
import type { Answer } from '../../server/reply'
import { useLatest } from '../mechanics/useLatest'
import type { Load } from './useLoad'

/**
 * The `lists` that an open form offers for choice are read again, alone, as it comes forward: whoever missed one has
 * just made it in the settings. `take` is for lists that are kept elsewhere too.
 */
export function keepLists<Form extends { lists: unknown }>(
  form: Load<Form>,
  fetch: () => Promise<Answer<Form['lists']>>,
  take?: (lists: Form['lists']) => void,
) {
  const { inFront } = useScreenTab()
  const newest = useLatest()
  watch(inFront, async (front) => {
    if (!front || !form.data || form.busy) return
    const reply = await newest(fetch()).catch(() => undefined)
    if (!reply?.data || !form.data) return
    form.data = { ...form.data, lists: reply.data }
    take?.(reply.data)
  })
}
