/*
 * Checks how a list pages, searches and reads itself again while the records of its service
 * change. `listOf` builds a small service in memory together with a list that reads from it; the
 * tests change `total`, `gone` or `answer` between two loads and compare the page number and the
 * ids in sight. Much of it concerns records that were removed, or patched after a decision, and
 * rows that therefore slide to an earlier page. The last tests cover `turn`, which tells when to
 * begin at the top, and sorting by the user.
 */
import { expect, test, vi } from 'vitest'
import { useList, type Page } from './useList'
import { useSorting } from './useSorting'

/** A service with so many records; `answer` can be replaced by anything else that may come back. */
function listOf(total: number, onEmpty?: () => 'keep' | undefined, onFailure?: 'empty') {
  const service = {
    total,
    gone: [] as number[],
    answer: ({
      index,
      size,
    }: {
      index: number
      size: number
    }): Promise<{ ok: boolean; data?: Page<{ id: number }> }> => {
      const ids = Array.from({ length: service.total }, (_, at) => ({ id: at + 1 }))
      // Gone records are taken out before the page is cut, so later ones move up: without 1, 2 and
      // 3, page 1 holds 4 to 13.
      const left = ids.filter(({ id }) => !service.gone.includes(id))
      const list = left.slice((index - 1) * size, index * size)
      return Promise.resolve({ ok: true, data: { list, total: left.length } })
    },
  }
  const query = { index: 1, size: 10, keyword: '' }
  // `service.answer` is looked up at each request, so a test can replace it after the list was
  // made. The copy keeps a late answer tied to the page that was asked for.
  const list = useList({ query, fetch: (query) => service.answer({ ...query }), onEmpty, onFailure })
  const seen = () => [list.query.index, list.rows.map(({ id }) => id).join()]
  return { service, list, seen }
}

test('when the last page has lost all its rows, the page before it is shown', async () => {
  const { service, list, seen } = listOf(21)
  await list.load(3)
  expect(seen()).toEqual([3, '21'])
  // With 12 records left, page 3 is empty and page 2 is the last that has rows.
  service.total = 12
  await list.reload()
  expect(seen()).toEqual([2, '11,12'])
  expect(list.busy).toBe(false)
})

test('an answer that counts rows and has none on its first page is named in the console', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { service, list } = listOf(12)
  await list.load(1)
  expect(log).not.toHaveBeenCalled()
  // The rows come under the wrong name, `rows` instead of `list`: the answer counts one record but
  // shows none.
  service.answer = async () => ({ ok: true, data: { rows: [{ id: 1 }], total: 1 } as never })
  await list.load(1)
  expect(log).toHaveBeenCalledOnce()
})

test('where nothing matches, the list is empty unless the screen keeps its rows', async () => {
  for (const [answer, rows] of [
    [undefined, ''],
    ['keep', '11,12'],
  ] as const) {
    const { service, list, seen } = listOf(12, () => answer)
    await list.load(2)
    service.total = 0
    // `search` returns false when the former rows are kept; the index then stays at 2 with them
    // instead of going to 1.
    expect(await list.search()).toBe(!answer)
    expect(seen()).toEqual([answer ? 2 : 1, rows])
  }
})

test('a page of other conditions than those of the rows is their first one', async () => {
  const { list, seen } = listOf(30)
  await list.load(2)
  // Changed conditions make the rows in sight outdated, so page 3 is answered with page 1 first.
  // The second request for page 3 has the same conditions as the rows and is followed.
  list.query.keyword = 'typed, not searched'
  await list.load(3)
  expect(seen()[0]).toBe(1)
  await list.load(3)
  expect(seen()[0]).toBe(3)
})

test('what is gone when the list is read again leaves it, also where a vain search would keep the rows', async () => {
  const { service, list, seen } = listOf(1, () => 'keep')
  await list.load(1)
  service.total = 0
  await list.reload()
  expect(seen()).toEqual([1, ''])
})

test('a late reply, a refusal and a lost request leave the rows alone', async () => {
  const { service, list, seen } = listOf(30)
  const { answer } = service
  let late!: () => void
  // The answer waits until `late` is called. By then page 1 has been loaded, and the older reply
  // for page 3 must not overwrite it.
  service.answer = (query) => new Promise((resolve) => (late = () => resolve(answer(query))))
  void list.load(3)
  service.answer = answer
  await list.load(1)
  late()
  service.answer = async () => ({ ok: false })
  expect(await list.load(2)).toBe(false)
  expect(seen()).toEqual([1, '1,2,3,4,5,6,7,8,9,10'])
  service.answer = () => Promise.reject(new Error('lost'))
  await list.load(2)
  expect([list.failed, list.busy, ...seen()]).toEqual([true, false, 1, '1,2,3,4,5,6,7,8,9,10'])
  service.answer = answer
  // After a lost request the index shows the page of the rows, 1, but reading again repeats the
  // request that failed and brings page 2.
  await list.reload()
  expect([list.failed, ...seen()]).toEqual([false, 2, '11,12,13,14,15,16,17,18,19,20'])
})

test('where old rows would pass for the answer, a refusal and a lost request leave none', async () => {
  const { service, list, seen } = listOf(30, undefined, 'empty')
  const { answer } = service
  for (const failure of [async () => ({ ok: false }), () => Promise.reject(new Error('lost'))]) {
    service.answer = answer
    await list.load(1)
    service.answer = failure
    await list.load(1)
    expect(seen()).toEqual([1, ''])
  }
})

test('whoever goes on from a page whose rows have gone, or were decided on, misses none of the next ones', async () => {
  const { service, list, seen } = listOf(30)
  await list.load(1)
  for (const id of [1, 2]) list.remove(id)
  list.patchInSight(3, {})
  service.gone = [1, 2, 3]
  await list.refresh()
  expect(seen()).toEqual([1, '3,4,5,6,7,8,9,10,11,12,13'])
  list.patchInSight(4, {})
  // Records 11 to 13 have slid up to page 1, so the first step forward shows page 1 once more, now
  // without 3, which was decided on. Only the second step goes on to 14.
  await list.load(2)
  expect(seen()).toEqual([1, '4,5,6,7,8,9,10,11,12,13'])
  await list.load(2)
  expect(seen()).toEqual([2, '14,15,16,17,18,19,20,21,22,23'])
})

test('what was decided on stays in its place, also if messages come before the answer; nothing deleted comes back', async () => {
  const { service, list, seen } = listOf(3)
  await list.load(1)
  for (const gone of [[2], [2, 3], [1, 2, 3]]) {
    service.gone = gone
    await list.refresh()
  }
  list.remove(3)
  // The refreshes had already dropped these rows when the patches arrive. 1 and 2 return to their
  // places, but 3 was removed by then and stays away.
  for (const id of [1, 2, 3]) list.patchInSight(id, {})
  expect(seen()).toEqual([1, '1,2'])
})

test('the only row of the last page stays in sight, above the page before, if a message comes before the answer', async () => {
  const { service, list, seen } = listOf(21)
  await list.load(3)
  service.gone = [21]
  await list.refresh()
  // The refresh has moved the list to page 2, as page 3 lost its only row. The patch puts 21 back
  // above the rows of that page.
  list.patchInSight(21, {})
  expect(seen()).toEqual([2, '21,11,12,13,14,15,16,17,18,19,20'])
})

test('what was decided on never comes to another page, also if a message comes while that is read', async () => {
  const { service, list, seen } = listOf(30)
  await list.load(1)
  service.gone = [4]
  await list.refresh()
  await list.load(3)
  list.patchInSight(4, {})
  expect(seen()).toEqual([3, '22,23,24,25,26,27,28,29,30'])
  service.gone = [4, 25, 26]
  list.patchInSight(25, {})
  // Not awaited, so that the refresh and the patch of 26 fall into the time in which page 2 is
  // read. Neither 25 nor 26, which belong to page 3, may turn up there.
  void list.load(2)
  await list.refresh()
  list.patchInSight(26, {})
  expect(seen()).toEqual([2, '12,13,14,15,16,17,18,19,20,21'])
})

// The last column is the page that the first request for page 2 leads to. It is 1 where some rows
// of page 1 went and others slid up among those left; where all ten were replaced, or none, it is
// 2 at once.
test.each<[string, gone: number[], act: (list: ReturnType<typeof listOf>['list']) => unknown, page: number]>([
  ['some were decided on, and a message came', [2, 10], (list) => (list.patchInSight(2, {}), list.refresh()), 1],
  ['several were deleted at once', [2, 3, 4], (list) => list.reload().then(list.refresh), 1],
  ['all of them were', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10], (list) => list.reload(), 2],
  ['others have gone', [15], (list) => list.refresh(), 2],
  ['what was decided on is still listed', [], (list) => list.patchInSight(2, {}), 2],
])('the next page comes once nothing of this one is missed: %s', async (_name, gone, act, page) => {
  const { service, list, seen } = listOf(30)
  await list.load(1)
  service.gone = gone
  await act(list)
  await list.load(2)
  expect(seen()[0]).toBe(page)
  await list.load(2)
  expect(seen()[0]).toBe(2)
})

test('a search or another page begins at the top; the same page read again stays where it is', async () => {
  const { list } = listOf(30)
  const anew = []
  for (const act of [() => list.load(2), () => list.reload(), () => list.remove(12), () => list.search()]) {
    const before = list.turn
    await act()
    // A changed `turn` is the sign to begin at the top; reading again and removing a row leave it
    // as it was.
    anew.push(list.turn !== before)
  }
  expect(anew).toEqual([true, false, false, true])
})

test('rows sorted by the user stay so when others are read', async () => {
  const { list } = listOf(13)
  const { sort, rows } = useSorting(list)
  sort.value = { prop: 'id', order: 'descending' }
  await list.load(2)
  expect(rows.value.map(({ id }) => id)).toEqual([13, 12, 11])
  // Without an `order` the rows return to the sequence in which the service sent them.
  sort.value = { prop: 'id' }
  expect(rows.value.map(({ id }) => id)).toEqual([11, 12, 13])
})
