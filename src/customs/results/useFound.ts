import { shallowRef, watch } from 'vue'
import { useList } from '@/foundation/kit'
import type { PageOf, SearchQuery } from '../customs.api'
import type { CustomsSearch } from '../customs.types'

/**
 * The list of a search's results; another `search` starts at page 1. If that one is refused, the old rows stay, and
 * `searched` remains the search that found them: their further pages and their dialogs use it.
 */
export function useFound<Row extends object, Search extends Partial<CustomsSearch>>(
  search: () => Search,
  fetch: PageOf<Row>,
  order: Pick<SearchQuery, 'sort' | 'order'>,
) {
  const list = useList<Row, SearchQuery & { search: Search }>({
    query: { index: 1, size: 20, ...order, search: search() },
    fetch: ({ search, ...query }) => fetch(search, query),
    charged: true,
  })
  const searched = shallowRef(list.query.search)
  watch(
    () => list.rows,
    () => (searched.value = list.query.search),
    { flush: 'sync' },
  )
  watch(
    () => list.busy || list.failed,
    (isPending) => isPending || (list.query.search = searched.value),
    { flush: 'sync' },
  )
  watch(search, (next) => list.search({ search: next } as Partial<typeof list.query>), { immediate: true })
  return { list, searched }
}
