import { reactive, shallowReactive } from 'vue'
import type { Answer } from '../../server/reply'
import { logUnlessLost } from '../../server/send'
import { endingTogether, useReading } from '../interaction/useTakeLatest'

/** A page of records as the service sends it. */
export interface Page<Row> {
  list: Row[]
  total: number
}

/** The request's body: the page's number and size, and the last total. Lists add their own conditions. */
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
  /** Why the service refused the last request. */
  refusal: string
  /** Counts the searches and changes of page: after each, a table begins at its top. */
  turn: number
  /** Shows a page; true when the rows are new. */
  load(page: number): Promise<boolean>
  /** Shows the current page again. */
  reload(): Promise<boolean>
  /** Shows the current page again because records may have changed elsewhere; not while the user is typing another search. */
  refresh(): Promise<boolean>
  /** Starts at page 1, with changes of the query: conditions, order, page size. */
  search(changes?: Partial<Query>): Promise<boolean>
  /** Shows a record that was just stored. */
  add(row: Row, place: 'first' | 'last'): void
  patch(id: unknown, fields: Partial<Row>): void
  /** Changes a row that no longer fits the search, such as an approved order, and keeps it in sight. */
  patchInSight(id: unknown, fields: Partial<Row>): void
  remove(id: unknown): void
}

/** The conditions of a query as a text, without its page. */
export const conditionsOf = (query: object) => JSON.stringify({ ...query, index: 0, total: 0 })

interface ListOptions<Row, Query> {
  query: Query
  fetch: (query: Query) => Promise<Answer<Page<Row>>>
  /** Called when a search or another page finds nothing; with "keep" the rows stay as they were, otherwise the list is empty. */
  onEmpty?: () => 'keep' | undefined
  /** "empty": the old rows go when a request fails, as they would pass for results of the new conditions. */
  onFailure?: 'empty'
  /** The service charges for each search: the list is never read again by itself. */
  charged?: boolean
}

/**
 * The rows of a paged list, for `ListTable` and `ListPager`, from the first `load(1)` on. The query object is the request's
 * body; `search({ … })` changes it and starts at page 1.
 */
export function useList<Row extends object, Query extends PageQuery>(options: ListOptions<Row, Query>) {
  const read = useReading()
  /** The conditions that found the rows. */
  let shownConditions: string | undefined
  /** The page in the table. */
  let shown = options.query.index
  /** The page that failed to load. */
  let lost: number | undefined
  /** The ids that this page had when the user turned to it. */
  let firstIds = new Set<unknown>()
  /** Rows have left this page, so that rows of the next page have moved up to its end. */
  let gaps = false
  /** The ids that `patchInSight` keeps in sight until the user loads a page. */
  const settled = new Set<unknown>()
  /** Rows that have left the page since the user turned to it, with their places. */
  const missing = new Map<unknown, { place: number; row: Row }>()
  const conditions = () => conditionsOf(list.query)
  const fail = () => {
    if (options.onFailure !== 'empty') return
    list.rows = []
    list.query.total = 0
  }
  const idOf = (row: Row) => (row as { id?: unknown }).id
  const wasThere = (row: Row) => firstIds.has(idOf(row))
  const at = (id: unknown) => list.rows.findIndex((row) => idOf(row) === id)

  /** The rows that were just read, with the settled ones at their former places. */
  function withSettled(rows: Row[]) {
    const now = [...rows]
    const found = new Set(rows.map(idOf))
    list.rows.forEach((row, place) => {
      if (settled.has(idOf(row)) && !found.has(idOf(row))) now.splice(place, 0, row)
    })
    return now
  }

  function rememberMissing(rows: Row[]) {
    const found = new Set(rows.map(idOf))
    list.rows.forEach((row, place) => found.has(idOf(row)) || missing.set(idOf(row), { place, row }))
  }

  /** `again`: the page is shown already, and may be empty by now; `quietly`: the list reloads by itself. */
  async function show(page: number, again = false, quietly = false): Promise<boolean> {
    // The user has changed a condition without searching: the new results begin at page 1.
    const wanted = conditions()
    if (shownConditions && shownConditions !== wanted) [page, again] = [1, false]
    // Rows have moved up from the next page: "next" shows this page again first, or nobody would see them.
    const goal = page
    if (gaps && page === shown + 1) page = shown
    list.query.index = page
    list.busy = true
    list.failed = false
    lost = undefined
    try {
      const { ok, data, text = '' } = await read(() => options.fetch(list.query))
      const hasNoRows = page === 1 && !!data?.total && !data.list?.length
      if (Array.isArray(data) || hasNoRows)
        console.error('The service has to answer this list as {list, total}, with rows on the first page:', data)
      const found = ok ? { total: 0, ...data, list: data?.list ?? [] } : undefined
      list.refusal = text
      // All rows of the last page may have been deleted: then the page before it is the last one.
      const last = Math.ceil((found?.total ?? 0) / list.query.size)
      if (!found?.list.length && last && last < page) return await show(last, again, quietly)
      if (!found) fail()
      if (!found || (!found.list.length && !again && options.onEmpty?.() === 'keep')) {
        list.query.index = shown
        return false
      }
      gaps = !found.list.slice(-1).some(wasThere)
      if (page < goal && !gaps) return await show(goal)
      if (!quietly) settled.clear()
      const rows = withSettled(found.list.map((row) => shallowReactive(row)))
      if (quietly) rememberMissing(rows)
      else missing.clear()
      shownConditions = wanted
      shown = page
      if (!again || !rows.some(wasThere)) {
        firstIds = new Set(rows.map(idOf))
        gaps = false
        list.turn++
      }
      list.rows = rows
      list.query.total = found.total
      return true
    } catch (failure) {
      logUnlessLost(failure)
      list.failed = true
      fail()
      lost = page
      list.query.index = shown
      return false
    } finally {
      list.busy = false
    }
  }

  const showNewest = endingTogether(show)

  const list: List<Row, Query> = shallowReactive({
    rows: [] as Row[],
    query: reactive(options.query) as Query,
    busy: false,
    failed: false,
    refusal: '',
    turn: 0,

    load: (page: number) => showNewest(page),
    reload: () => showNewest(lost ?? list.query.index, true),
    async refresh() {
      const page = lost ?? list.query.index
      // The user may be turning to another page: nothing of this one is kept there.
      return !options.charged && shownConditions === conditions() && showNewest(page, true, page === shown)
    },

    search(changes: Partial<Query> = {}) {
      Object.assign(list.query, changes)
      return list.load(1)
    },

    add(row: Row, place: 'first' | 'last') {
      const added = [shallowReactive(row)]
      list.rows = place === 'first' ? [...added, ...list.rows] : [...list.rows, ...added]
      list.query.total = (list.query.total ?? 0) + 1
    },

    patch(id: unknown, fields: Partial<Row>) {
      if (at(id) >= 0) Object.assign(list.rows[at(id)], fields)
    },

    patchInSight(id: unknown, fields: Partial<Row>) {
      gaps = true
      settled.add(id)
      // The service tells of a decision before it answers: the page may have been read without the row.
      const gone = missing.get(id)
      if (gone && at(id) < 0) list.rows = list.rows.toSpliced(gone.place, 0, gone.row)
      list.patch(id, fields)
    },

    remove(id: unknown) {
      missing.delete(id)
      if (at(id) < 0) return
      gaps = true
      list.rows = list.rows.toSpliced(at(id), 1)
      if (list.query.total) list.query.total--
      // The last row of this page is gone, but other pages have rows.
      if (!list.rows.length && list.query.total) void list.reload()
    },
  })
  return list
}

/** A list without pages, read at once, or `later`, when the screen first asks for it. */
export function useWholeList<Row extends object>(
  fetch: () => Promise<Answer<Row[]>>,
  { later, ...options }: Pick<ListOptions<Row, PageQuery>, 'onEmpty' | 'onFailure'> & { later?: boolean } = {},
): List<Row> {
  const list = useList<Row, PageQuery>({
    ...options,
    query: { index: 1, size: Infinity },
    async fetch() {
      const reply = await fetch()
      const list = reply.data ?? []
      return { ...reply, data: { list, total: list.length } }
    },
  })
  if (!later) void list.load(1)
  return list
}
