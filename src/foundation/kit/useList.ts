import { reactive, shallowReactive } from 'vue'
import type { Reply } from '../server/reply'
import { useLatest } from './useLatest'

/** A page of records as the service sends it. */
export interface Page<Row> {
  list: Row[]
  total: number
}

/** The request's body: the page's number and size, the last total and whatever else narrows the list. */
export interface PageQuery {
  index: number
  size: number
  total?: number
}

export interface List<Row = object, Query extends PageQuery = PageQuery> {
  rows: Row[]
  query: Query
  busy: boolean
  /** The last request got no answer; the table offers to try again. */
  failed: boolean
  /** Shows a page; true when the rows are new. */
  load(page: number): Promise<boolean>
  /** Shows the current page again. */
  reload(): Promise<boolean>
  /** Starts at page 1, with changes of the query: conditions, order, page size. */
  search(changes?: Partial<Query>): Promise<boolean>
  patch(id: unknown, fields: Partial<Row>): void
  remove(id: unknown): void
}

interface ListOptions<Row, Query> {
  query: Query
  fetch: (query: Query) => Promise<Reply<Page<Row>>>
  /** Where it is given, an empty answer calls it and leaves the rows as they were, unless it gives false. */
  onEmpty?: () => unknown
}

/** The rows of a paged list, for `ListTable` and `ListPager`. The query object is the request's body. */
export function useList<Row extends object, Query extends PageQuery>(options: ListOptions<Row, Query>) {
  const newest = useLatest()
  const at = (id: unknown) => list.rows.findIndex((row) => (row as { id?: unknown }).id === id)

  const list: List<Row, Query> = shallowReactive({
    rows: [] as Row[],
    query: reactive(options.query) as Query,
    busy: false,
    failed: false,

    async load(page: number) {
      const before = list.query.index
      list.query.index = page
      list.busy = true
      list.failed = false
      try {
        const reply = await newest(options.fetch(list.query))
        if (reply.kind !== 'data') return false
        if (!reply.data.list.length && options.onEmpty && options.onEmpty() !== false) {
          list.query.index = before
          return false
        }
        list.rows = reply.data.list.map((row) => shallowReactive(row))
        list.query.total = reply.data.total
        return true
      } catch {
        list.failed = true
        return false
      } finally {
        list.busy = false
      }
    },

    reload: () => list.load(list.query.index),

    search(changes: Partial<Query> = {}) {
      Object.assign(list.query, changes)
      return list.load(1)
    },

    patch(id: unknown, fields: Partial<Row>) {
      if (at(id) >= 0) Object.assign(list.rows[at(id)], fields)
    },

    remove(id: unknown) {
      if (at(id) < 0) return
      list.rows = list.rows.toSpliced(at(id), 1)
      if (list.query.total) list.query.total--
    },
  })
  return list
}
