// @vitest-environment happy-dom
import { ElMessageBox } from 'element-plus'
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { $tmMessage } from '../../util/toast'
import { useMergeOnSave } from './useMergeOnSave'
import { useLines } from './useLines'

// Vitest hoists this above the imports, so `useMergeOnSave` gets the mocks too, and `told` can
// read its messages.
vi.mock('../../util/toast', () => ({ $mMessage: vi.fn(), $tmMessage: vi.fn() }))
/**
 * Resolves at once, because `join` waits until the alert is closed. `clearAllMocks` forgets the
 * recorded calls but keeps this answer.
 */
const alert = vi.spyOn(ElMessageBox, 'alert').mockResolvedValue('confirm' as never)
beforeEach(() => vi.clearAllMocks())

interface Line {
  id?: number
  name: string
  count?: number | string
  /** The line's place in the list; editors store it. */
  sort?: number
}
interface Order {
  order: { rate: number; payday?: number | null; remark?: string; label?: string; state: number; seen?: number }
  lines: Line[]
  files: { url: string; name: string }[]
}

const first: Order = {
  order: { rate: 7.1, payday: 45, remark: '', label: '首单,加急', state: 0 },
  lines: [1, 2, 3].map((id) => ({ id, name: `P${id}`, count: 10, sort: id - 1 })),
  files: [{ url: 'a.pdf', name: 'a' }],
}

/** A stored order, and two people who have opened it. */
function opened() {
  // Each test changes its own copy; `first` must stay as it is, since the last test builds a
  // baseline from it.
  const service = structuredClone(first)
  let ids = 3
  function person() {
    const order = ref({}) as unknown as { value: Order['order'] }
    const lines = useLines<Line>()
    const files = ref<Order['files']>([])
    // Every reading gets a clone. A form that shared objects with `service` would change the
    // stored order while typing, and no difference would be left to merge.
    const merge = useMergeOnSave(async () => ({ ok: true, data: structuredClone(service) }), {
      mine: () => ({ order: order.value, lines: lines.rows, files: files.value }),
      put(stored) {
        // An empty count is none, as in most editors.
        order.value = stored.order
        lines.rows = stored.lines.map((line) => ({ ...line, count: line.count || undefined }))
        files.value = stored.files
      },
      names: { rate: '汇率', lines: '产品' },
      texts: { state: (one) => `S${one}` },
      watched: ['state'],
    })
    // Fills the form before `setBaseline`, which records what the form holds at that moment as the
    // state without own changes.
    function read() {
      const stored = structuredClone(service)
      order.value = stored.order
      lines.rows = stored.lines
      files.value = stored.files
      merge.setBaseline(stored)
    }
    read()
    const store = () => {
      // Does the service's part: `sort` follows the place in the list, known ids stay, and a line
      // without one gets the next, beginning with 4.
      const stored = lines.rows.map((line, sort) => ({ ...line, sort, id: line.id ?? ++ids }))
      Object.assign(service, JSON.parse(JSON.stringify({ order: order.value, lines: stored, files: files.value })))
    }
    async function save() {
      // Nothing is stored if `join` returns true. Otherwise the merged form is stored and read
      // again, so that the next save compares with this version.
      if (await merge.join()) return false
      store()
      read()
      return true
    }
    return { order, lines, files, merge, save, store }
  }
  return { service, one: person(), two: person() }
}

const told = () => vi.mocked($tmMessage).mock.calls.map(([text]) => text)

test('who saves second keeps what the first has saved', async () => {
  const { service, one, two } = opened()
  Object.assign(one.order.value, { rate: 7.2, label: '首单,加急,样品单', seen: 1 })
  one.lines.rows[0].count = 11
  one.lines.remove(one.lines.rows[2])
  one.lines.add({ name: 'new', count: 1 })
  one.files.value.push({ url: 'b.pdf', name: 'b' })
  expect(await one.save()).toBe(true)

  // Both have changed the label: one added 样品单, the other took 首单 out, and the merged label is
  // 加急,样品单. Only a merge by its single parts can keep both changes.
  Object.assign(two.order.value, { remark: 'urgent', label: '加急', payday: null })
  two.lines.rows[1].count = 22
  two.lines.add({ name: 'mine', count: 2 })
  two.files.value = []
  expect(await two.save()).toBe(true)

  expect(service.order).toEqual({ rate: 7.2, payday: null, remark: 'urgent', label: '加急,样品单', state: 0, seen: 1 })
  expect(service.lines.map(({ name, count }) => `${name} ${count}`)).toEqual(['P1 11', 'P2 22', 'mine 2', 'new 1'])
  expect(service.files).toEqual([{ url: 'b.pdf', name: 'b' }])
  // `seen` was merged as well, but it has no name to show and so isn't announced.
  expect(told()).toEqual(['已并入别人刚保存的修改：汇率、标签、数量 #1、产品、附件'])
})

test('what a colleague has emptied isn’t filled in again', async () => {
  const { service, two } = opened()
  // Changed directly in the service, as `undefined` and not as a missing field: the merge must
  // carry this over instead of putting back 45 and 10.
  service.order.payday = undefined
  service.lines[0].count = undefined
  two.order.value.rate = 7.3
  expect(await two.save()).toBe(true)
  expect(service.order).toMatchObject({ rate: 7.3, remark: '' })
  expect([service.order.payday, service.lines[0].count]).toEqual([undefined, undefined])
  expect(told()).toEqual(['已并入别人刚保存的修改：账期、数量 #1'])
})

test('nothing is sent over what both have changed, or over a decision, before the user has seen it', async () => {
  const { service, one, two } = opened()
  one.order.value.rate = 7.2
  one.order.value.state = 1
  one.lines.rows[1].count = 11
  await one.save()
  two.order.value.rate = 7.3
  two.order.value.remark = 'urgent'
  // The same line was given the count 11 by the other person, so the deletion is a clash and not
  // just an own change.
  two.lines.remove(two.lines.rows[1])
  expect(await two.save()).toBe(false)
  // The state is in the list although the second person never touched it, because it is `watched`;
  // `texts` turns 0 and 1 into S0 and S1.
  expect(JSON.stringify(alert.mock.calls[0][0])).toMatch(/汇率：你改为“7.3”，别人改为“7.2”.*状态: S0 → S1.*产品：/)
  expect([service.order.rate, service.lines.length]).toEqual([7.2, 3])
  // The next click saves his, and what others do meanwhile still comes in.
  one.order.value.label = ''
  await one.save()
  // The first try has made the version with 7.2 the new baseline. Compared with that, 7.3 and the
  // deleted line are changes of one side only and go through.
  expect(await two.save()).toBe(true)
  expect(service.order).toEqual({ rate: 7.3, payday: 45, remark: 'urgent', label: '', state: 1 })
  expect(service.lines.map(({ id }) => id)).toEqual([1, 3])
})

test('rows that get new ids whenever they are stored stay the same rows', async () => {
  const { service, one, two } = opened()
  one.order.value.rate = 7.2
  await one.save()
  for (const line of service.lines) line.id! += 10
  two.lines.rows[1].count = 11
  two.lines.remove(two.lines.rows[0])
  expect(await two.save()).toBe(true)
  expect(service.lines).toMatchObject([
    { id: 12, name: 'P2', count: 11 },
    { id: 13, name: 'P3', count: 10 },
  ])
  expect(told()).toEqual(['已并入别人刚保存的修改：汇率'])
})

test('rows without ids are told apart by their places', async () => {
  const { service, one, two } = opened()
  const names = () => service.lines.map(({ name, count }) => `${name} ${count}`)
  // Takes the ids out of the service, both forms and both baselines. An id left in one of them
  // would look like a change.
  for (const { lines, merge, order, files } of [one, two]) {
    for (const line of service.lines) delete line.id
    lines.rows = structuredClone(service.lines)
    merge.setBaseline({ ...structuredClone(service), order: { ...order.value }, files: [...files.value] })
  }
  // Stands in for the `store` of `opened`, which would give ids to the lines again. For the same
  // reason `join` is called here without `save`.
  const store = ({ lines }: typeof one) => (service.lines = lines.rows.map(({ name, count }) => ({ name, count })))
  one.lines.rows[0].count = 11
  store(one)
  two.lines.rows[1].count = 22
  expect(await two.merge.join()).toBe(false)
  store(two)
  expect(names()).toEqual(['P1 11', 'P2 22', 'P3 10'])
})

test('what was deleted here and edited there isn’t lost, nor stored twice after a lost answer', async () => {
  const { service, one, two } = opened()
  one.lines.remove(one.lines.rows[0])
  // After the first removal P2 stands at the top, so this line removes P2. P1 is edited by the
  // other person and has to survive, P2 is not and goes.
  one.lines.remove(one.lines.rows[0])
  await one.save()
  two.lines.rows[0].count = 12
  two.lines.add({ name: 'mine', count: 2 })
  await two.merge.join()
  // Stores without reading again, so the form still has 'mine' without an id and its old baseline,
  // as after a request whose answer was lost. The next save has to recognise the stored 'mine' as
  // the same line.
  two.store()
  // No answer came, and the user saves again.
  await two.save()
  expect(service.lines.map(({ name, count }) => `${name} ${count}`)).toEqual(['P1 12', 'P3 10', 'mine 2'])
  expect(new Set(service.lines.map(({ id }) => id)).size).toBe(3)
})

test('a form that comes forward again shows what others have stored; what both have changed is told when saving', async () => {
  const { service, one, two } = opened()
  two.order.value.rate = 7.3
  one.order.value.rate = 7.2
  one.order.value.remark = 'urgent'
  one.lines.rows = [one.lines.rows[2], ...one.lines.rows.slice(0, 2)]
  one.lines.add({ name: 'new', count: 1 })
  await one.save()
  await two.merge.refresh()
  expect(two.order.value).toMatchObject({ rate: 7.3, remark: 'urgent' })
  // The rate is missing here because both have changed it: the form keeps 7.3, and `refresh` puts
  // the clash aside for the next save.
  expect(told()).toEqual(['已并入别人刚保存的修改：备注、产品、顺序'])
  expect(two.lines.rows.map(({ name }) => name)).toEqual(['P3', 'P1', 'P2', 'new'])
  // The user can change merged fields like all others.
  two.lines.remove(two.lines.rows[3])
  two.order.value.remark = ''
  // Nothing new was stored since `refresh`; only the clash put aside there stops this save. It is
  // told once, so the next one goes through.
  expect(await two.save()).toBe(false)
  expect(JSON.stringify(alert.mock.calls)).toMatch(/汇率：你改为“7.3”，别人改为“7.2”/)
  expect(JSON.stringify(alert.mock.calls)).not.toMatch(/产品|备注/)
  expect(await two.save()).toBe(true)
  expect(service.order).toMatchObject({ rate: 7.3, remark: '' })
  expect(service.lines.map(({ name }) => name)).toEqual(['P3', 'P1', 'P2'])

  // Changes that the form shows already aren't announced.
  two.lines.rows.reverse()
  // The baseline still has the old order, so the service differs from it, but only by what the
  // form already shows.
  two.store()
  vi.clearAllMocks()
  expect(await two.save()).toBe(true)
  expect(told()).toEqual([])
})

test('a decision that the form shows since it came forward holds nothing up', async () => {
  const { service, two } = opened()
  service.order.state = 3
  // `refresh` merges without `watched` fields and makes the new state part of the baseline, so the
  // save finds no change to warn about.
  await two.merge.refresh()
  expect(two.order.value.state).toBe(3)
  expect(await two.save()).toBe(true)
  expect(alert).not.toHaveBeenCalled()
})

test('an answer that comes after the form was saved is too old to be shown', async () => {
  const { two } = opened()
  // The service is cloned during this call, so the answer holds the old rate 7.1, whatever is
  // stored before it is awaited.
  const late = two.merge.refresh()
  two.order.value.rate = 7.3
  two.store()
  // Raises the `turn` that `refresh` has remembered, so its answer is dropped. Otherwise 7.1 would
  // look like a colleague's change of 7.3 and be put into the form.
  two.merge.setBaseline({ ...structuredClone(first), order: { ...first.order, rate: 7.3 } })
  await late
  expect(two.order.value.rate).toBe(7.3)
})
