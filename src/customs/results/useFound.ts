import { shallowRef, watch } from 'vue'
import { useList } from '@/foundation/kit'
import type { PageOf, SearchQuery } from '../customs.api'
import type { CustomsSearch } from '../customs.types'

/**
 * What a search gives, page by page; another `search` starts at page 1. If that one is refused, the rows stay together
 * with the search that they are of (`searched`): their further pages and their dialogs ask by it.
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
    (open) => open || (list.query.search = searched.value),
    { flush: 'sync' },
  )
  watch(search, (wanted) => list.search({ search: wanted } as Partial<typeof list.query>), { immediate: true })
  return { list, searched }
}
