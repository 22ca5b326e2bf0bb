import { ref, type Ref } from 'vue'
import { t } from '../../i18n'
import { useSubmit } from '../forms/useSubmit'

/**
 * Rows that are put in order by dragging or with the arrow keys: `v-bind="order.row(index)"` for a row, and
 * `v-bind="order.handle(index)"` for the button in it that is grabbed. The new order shows at once, then it is stored.
 */
export function useReorder<Row>(rows: Ref<Row[]>, store: (moved: Row, replaced: Row) => Promise<unknown>) {
  const dragged = ref(-1)
  const { submit: move } = useSubmit(async (from: number, to: number) => {
    dragged.value = -1
    const [moved, replaced] = [rows.value[from], rows.value[to]]
    if (!moved || !replaced || from === to) return
    rows.value = rows.value.toSpliced(from, 1).toSpliced(to, 0, moved)
    await store(moved, replaced)
  })
  return {
    row: (index: number) => ({
      style: { opacity: index === dragged.value ? 0.4 : undefined },
      onDragover: (event: DragEvent) => event.preventDefault(),
      onDrop(event: DragEvent) {
        event.preventDefault()
        void move(dragged.value, index)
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
        void move(index, index + step)
      },
    }),
  }
}
