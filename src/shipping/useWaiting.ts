import { shallowRef, watch, type Ref } from 'vue'
import { $mMessage, type Answer } from '@/foundation'
import { useWholeList } from '@/foundation/kit'

/**
 * What still waits, for a picker that searches it: `add` takes a line, `takeTicked` all ticked ones at once, which closes
 * the picker.
 */
export function useWaiting<Row extends object>(
  open: Ref<boolean>,
  fetch: () => Promise<Answer<Row[]>>,
  add: (row: Row) => unknown,
) {
  const waiting = useWholeList(fetch, { later: true })
  // What others have taken meanwhile waits no longer.
  watch(open, (opens) => opens && waiting.rows.length && waiting.reload())

  const ticked = shallowRef<Row[]>([])
  function takeTicked() {
    if (!ticked.value.length) $mMessage('请先选中多行产品', 'warning')
    for (const row of ticked.value) add(row)
    open.value = false
  }
  return { waiting, ticked, takeTicked }
}
