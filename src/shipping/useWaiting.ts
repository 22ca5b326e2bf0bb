import { shallowRef, watch, type Ref } from 'vue'
import { $mMessage, type Answer } from '@/foundation'
import { useWholeList } from '@/foundation/kit'

/** The rows of a picker for waiting goods: `add` takes a row, `takeTicked` takes all ticked rows and closes the picker. */
export function useWaiting<Row extends object>(
  open: Ref<boolean>,
  fetch: () => Promise<Answer<Row[]>>,
  add: (row: Row) => unknown,
) {
  const waiting = useWholeList(fetch, { later: true })
  // Reads the rows again when the picker opens: colleagues may have taken some meanwhile.
  watch(open, (opens) => opens && waiting.rows.length && waiting.reload())

  const ticked = shallowRef<Row[]>([])
  function takeTicked() {
    if (!ticked.value.length) $mMessage('请先选中多行产品', 'warning')
    for (const row of ticked.value) add(row)
    open.value = false
  }
  return { waiting, ticked, takeTicked }
}
