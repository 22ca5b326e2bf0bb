import { computed, ref } from 'vue'
import type { SortOrder } from '../kit.types'

const compare = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number'
    ? one - other
    : String(one ?? '').localeCompare(String(other ?? ''), 'zh')

/** Sorts the rows of a list that the service doesn't sort: by `sort-change`, and again whenever rows are read. */
export function useSorting<Row extends object>(list: { rows: Row[] }) {
  const sort = ref<SortOrder>({})
  const rows = computed(() => {
    const { prop, order } = sort.value
    if (!order) return list.rows
    const value = (row: Row) => row[prop as keyof Row]
    const sign = order === 'ascending' ? 1 : -1
    return list.rows.toSorted((one, other) => sign * compare(value(one), value(other)))
  })
  return { sort, rows }
}
