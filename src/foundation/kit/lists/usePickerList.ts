import { computed, reactive, ref, watch, type Ref } from 'vue'
import type { Answer } from '../../server/reply'
import { $mMessage } from '../../util/toast'
import { useList, type Page, type PageQuery } from './useList'

interface PickerListOptions<Row, Query> {
  open: Ref<boolean>
  /** The conditions that the parent component keeps; without them the picker keeps its own. */
  query: () => Query | undefined
  fetch: (query: Query & PageQuery) => Promise<Answer<Page<Row>>>
  /** A condition that is dropped when nothing is found, once for each opening. */
  retryWithout?: () => keyof Query | undefined
  /** Rows per page. */
  size?: number
}

/**
 * The list of a picker. `filter`: the conditions, edited in place. `stale`: they have changed since the last search. The
 * rows stay while the user fills in the filter. They are removed if `query` gives another record, or if the conditions
 * change while the picker is closed.
 */
export function usePickerList<Row extends object, Query extends object>(options: PickerListOptions<Row, Query>) {
  const own = {} as Query
  const filter = computed(() => reactive(options.query() ?? own) as Query)
  const stale = ref(false)
  /** The conditions have changed since the rows were found. */
  let outdated = false
  let dropped: keyof Query | undefined
  watch(options.open, (opens) => opens && (dropped = options.retryWithout?.()), { immediate: true })

  const list = useList<Row, PageQuery>({
    query: { index: 1, size: options.size ?? 10, total: 0 },
    async fetch(page) {
      stale.value = false
      async function read() {
        const reply = await options.fetch({ ...filter.value, ...page })
        if (reply.data?.list.length) outdated = stale.value
        return reply
      }
      const reply = await read()
      if (!dropped || !reply.data || reply.data.list.length) return reply
      Object.assign(filter.value, { [dropped]: '' })
      dropped = undefined
      stale.value = false
      return read()
    },
    onEmpty() {
      $mMessage('暂无记录', 'warning')
      return outdated ? undefined : 'keep'
    },
  })

  watch(
    filter,
    (now, before) => {
      stale.value = outdated = true
      if (options.open.value && now === before) return
      list.rows = []
      list.query.total = 0
    },
    { deep: true, flush: 'sync' },
  )
  return { list, filter, stale }
}
