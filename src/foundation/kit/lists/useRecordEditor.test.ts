// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { ElMessageBox } from 'element-plus'
import { beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { LostRequest } from '../../server/send'
import { $mMessage } from '../../util/toast'
import { useRecordEditor } from './useRecordEditor'

vi.mock('../../util/toast', () => ({ $mMessage: vi.fn(), $tmMessage: vi.fn() }))
// All tests share the one `$mMessage` mock, and one of them compares its complete list of calls,
// so calls from earlier tests have to go first.
beforeEach(() => vi.clearAllMocks())

interface Term {
  id?: number
  name: string
  days?: number
  tags: string[]
}

/**
 * `stored` plays the service's records. Saving never writes to it; a test changes it with `store`,
 * so what a later read brings is told apart from what the save answered.
 */
async function editor(added: 'first' | 'last' | 'reload' = 'last', complete?: (term: Term) => Promise<boolean>) {
  let stored: Term[] = [{ id: 1, name: 'Deposit', tags: ['a'] }]
  const save = vi.fn(async (term: Term) => ({ ok: true, data: { ...term, id: term.id ?? 7 } }))
  const terms = useRecordEditor<Term>({
    empty: { name: '', tags: [] },
    complete,
    // Each read gets its own copy, as the editor changes the rows in place and would otherwise
    // change the service's records too.
    load: async () => ({ ok: true, data: structuredClone(stored) }),
    // The mocked `$mMessage` returns undefined, so a record without a name ends like a failed
    // check: nothing is stored and the dialog stays open.
    save: async (term) => (term.name ? save(term) : $mMessage('请输入名称', 'error')),
    remove: async ({ id }) => ({ ok: id !== 1 }),
    added,
    said: { added: '添加成功', changed: '修改成功' },
  })
  await flushPromises()
  const names = () => terms.list.rows.map(({ id, name }) => `${id} ${name}`)
  return { terms, save, names, store: (rows: Term[]) => (stored = rows) }
}

test('the row follows the typing, and closing without saving gives the stored values back', async () => {
  const { terms, names, save } = await editor()
  const seen: string[] = []
  watch(
    () => terms.list.rows[0].name,
    (name) => seen.push(name),
    { flush: 'sync' },
  )
  terms.edit(terms.list.rows[0])
  Object.assign(terms.record, { name: 'Advance', days: 3 })
  terms.record.tags.push('b')
  terms.open = false
  // Nothing is awaited between typing and closing, so only a synchronous watcher sees both values.
  // The pushed tag goes too, because `edit` took a deep copy beforehand.
  expect(seen).toEqual(['Advance', 'Deposit'])
  expect(terms.list.rows[0]).toEqual({ id: 1, name: 'Deposit', tags: ['a'] })

  terms.edit(terms.list.rows[0])
  terms.record.name = 'Advance'
  await terms.submit()
  expect([names(), terms.open, save.mock.calls.length]).toEqual([['1 Advance'], false, 1])
  expect($mMessage).toHaveBeenCalledWith('修改成功')
})

test.each([
  ['first', ['7 Credit', '1 Deposit']],
  ['last', ['1 Deposit', '7 Credit']],
  ['reload', ['2 Other']],
] as const)('an added record shows: %s', async (added, shown) => {
  const { terms, names, store } = await editor(added)
  terms.edit()
  await terms.submit()
  expect([terms.open, vi.mocked($mMessage).mock.calls]).toEqual([true, [['请输入名称', 'error']]])
  terms.record.name = 'Credit'
  // With "first" and "last" the answer itself, id 7, joins the old rows; only "reload" reads the
  // service again and so shows record 2 alone.
  store([{ id: 2, name: 'Other', tags: [] }])
  await terms.submit()
  await flushPromises()
  expect(names()).toEqual(shown)
  terms.edit()
  expect(terms.record).toEqual({ name: '', tags: [] })
})

test('what a colleague has changed in the record stays, whether it is saved here or not', async () => {
  const { terms, names, save, store } = await editor()
  terms.edit(terms.list.rows[0])
  terms.record.days = 3
  store([{ id: 1, name: 'Advance', tags: ['a'] }])
  // The save is refused, but the read before it has already renewed the values that closing gives
  // back: the name becomes "Advance", and the unsaved `days` disappears.
  save.mockResolvedValueOnce({ ok: false } as never)
  await terms.submit()
  terms.open = false
  expect(terms.list.rows[0]).toEqual({ id: 1, name: 'Advance', tags: ['a'] })

  terms.edit(terms.list.rows[0])
  terms.record.days = 3
  store([{ id: 1, name: 'Deposit', tags: ['a', 'b'] }])
  await terms.submit()
  expect(save).toHaveBeenLastCalledWith({ id: 1, name: 'Deposit', days: 3, tags: ['a', 'b'] })
  expect(names()).toEqual(['1 Deposit'])
})

test('a text that stands beside the record is no less the user’s than what is in it', async () => {
  // `complete` runs before the records are joined, so "Mine" meets "Theirs" while the baseline is
  // still "Deposit". The first submit only tells the user; the second one saves.
  const { terms, save, store } = await editor('last', async (term) => !!(term.name = 'Mine'))
  terms.edit(terms.list.rows[0])
  store([{ id: 1, name: 'Theirs', tags: ['a'] }])
  const told = vi.spyOn(ElMessageBox, 'alert').mockResolvedValue('confirm' as never)
  await terms.submit()
  expect([told.mock.calls.length, save.mock.calls.length]).toEqual([1, 0])
  await terms.submit()
  expect(save).toHaveBeenCalledWith({ id: 1, name: 'Mine', tags: ['a'] })
})

test('an addition without an answer shows in the list if it was stored', async () => {
  const { terms, names, save, store } = await editor()
  terms.edit()
  terms.record.name = 'Credit'
  store([{ id: 7, name: 'Credit', tags: [] }])
  // The lost request makes the editor read the list again at once, which is how record 7 appears
  // although the dialog still holds the record without an id.
  save.mockRejectedValueOnce(new LostRequest('term/addTerm', 0))
  await terms.submit()
  await flushPromises()
  expect([names(), terms.open]).toEqual([['7 Credit'], true])

  // The doubt is about that one, not about the next.
  const ask = vi.spyOn(ElMessageBox, 'confirm').mockReset().mockRejectedValue('cancel')
  await terms.submit()
  expect(ask).toHaveBeenCalledOnce()
  terms.open = false
  // `edit()` makes a new object, and a record without an id is known to `useSubmit` by its object.
  // So "Cash" is saved without the question that "Credit" raised.
  terms.edit()
  terms.record.name = 'Cash'
  await terms.submit()
  expect([ask.mock.calls.length, terms.open]).toEqual([1, false])
})

test('a record goes only after a yes, and only when the service lets it go', async () => {
  const { terms, names } = await editor()
  terms.edit()
  terms.record.name = 'Credit'
  await terms.submit()
  const ask = vi
    .spyOn(ElMessageBox, 'confirm')
    .mockRejectedValueOnce('cancel')
    .mockResolvedValue('confirm' as never)
  // The array is built before the first removal: Credit is kept by the cancel, Deposit by the
  // service's refusal of id 1, and Credit then goes after the second yes.
  for (const row of [terms.list.rows[1], ...terms.list.rows]) await terms.remove(row)
  expect([ask.mock.calls.length, names()]).toEqual([3, ['1 Deposit']])
})
