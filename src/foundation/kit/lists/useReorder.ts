import { ref, type Ref } from 'vue'
import { t } from '../../i18n'
import { toastOnError } from '../forms/useSubmit'

/**
 * Rows that are put in order by dragging or with the arrow keys: `v-bind="order.row(index)"` for a row, and
 * `v-bind="order.handle(index)"` for the button in it that is grabbed. Each move shows at once and is stored after those
 * before it, with the `order` that it makes; when one is refused or lost, the rows go back to what is stored.
 */
export function useReorder<Row>(
  rows: Ref<Row[]>,
  store: (moved: Row, replaced: Row, order: Row[]) => Promise<{ ok: boolean }>,
) {
  const dragged = ref(-1)
  const waiting: Parameters<typeof store>[] = []
  let storing = false

  function move(from: number, to: number) {
    dragged.value = -1
    const before = rows.value
    const [moved, replaced] = [before[from], before[to]]
    if (!moved || !replaced || from === to) return
    rows.value = before.toSpliced(from, 1).toSpliced(to, 0, moved)
    waiting.push([moved, replaced, rows.value])
    if (!storing) void storeAll(before)
  }

  async function storeAll(stored: Row[]) {
    storing = true
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      if ((await toastOnError(store(...next)))?.ok) [, , stored] = next
      else {
        waiting.length = 0
        // Rows may have been added or deleted meanwhile.
        const place = (row: Row) => (stored.includes(row) ? stored.indexOf(row) : stored.length)
        rows.value = rows.value.toSorted((one, other) => place(one) - place(other))
      }
    }
    storing = false
  }

  return {
    row: (index: number) => ({
      style: { opacity: index === dragged.value ? 0.4 : undefined },
      onDragover: (event: DragEvent) => event.preventDefault(),
      onDrop(event: DragEvent) {
        event.preventDefault()
        move(dragged.value, index)
      },
    }),
    handle: (index: number) => ({
      draggable: true,
      'aria-label': t('拖拽序号可修改顺序'),
      onDragstart: () => (dragged.value = index),
      onDragend: () => (dragged.value = -1),
      onKeydown(event: KeyboardEvent) {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
        if (!step) return
        event.preventDefault()
        move(index, index + step)
      },
    }),
  }
}
