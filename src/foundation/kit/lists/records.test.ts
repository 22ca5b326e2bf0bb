// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { $mMessage } from '../../util/toast'
import ApproverDialog from '../documents/ApproverDialog.vue'
import NoteList from '../documents/NoteList.vue'
import { placeOnPaper } from '../files/saveRegion'
import { useLines } from '../forms/useLines'

vi.mock('../../util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// The other exports stay real; only the user is fixed. Id 7 is therefore "me" in the approver
// tests below.
vi.mock('../../session/session', async (original) => ({
  ...(await original<object>()),
  currentUser: () => ({ id: 7 }),
}))
// Any question asked through `confirmed` is answered with yes at once, so a click on delete needs
// no further step.
vi.mock('../forms/useSubmit', async (original) => ({ ...(await original<object>()), confirmed: async () => true }))
beforeEach(() => vi.clearAllMocks())

/**
 * The stub's form exists only while the dialog is open, which lets tests read the open state from
 * it. It passes `submit` on and reports `closed` when the form is unmounted, so closing through
 * `modelValue` still runs what the parent does afterwards.
 */
const dialogs = {
  stubs: {
    FormDialog: {
      props: ['modelValue'],
      emits: ['submit', 'closed'],
      template:
        '<form v-if="modelValue" @submit="$emit(\'submit\')" @vue:unmounted="$emit(\'closed\')"><slot /></form>',
    },
    FileDrop: true,
  },
}

// The columns after the name are the ids on offer, the suggested id (0 for none), whether the user
// himself is left out, and the id that is submitted. In the fourth case 7 is suggested but left
// out, so the first of 8 and 9 is taken.
test.each([
  ['the suggested one', [7, 8, 9], 9, false, 9],
  ['the only one', [8], 0, false, 8],
  ['nobody, without a suggestion', [8, 9], 0, false, undefined],
  ['the first of the others, when I am suggested', [7, 8, 9], 7, true, 8],
  ['myself, where I may approve', [7, 8], 7, false, 7],
])('an approver is chosen beforehand: %s', async (_who, ids, approveUserid, withoutMe, expected) => {
  const submit = vi.fn(async () => true)
  const load = async () => ({
    ok: true,
    data: { approveUserList: ids.map((id) => ({ id, cname: `${id}` })), approveUserid },
  })
  const dialog = mount(ApproverDialog, { props: { load, submit, withoutMe }, global: dialogs })
  await flushPromises()
  await dialog.find('form').trigger('submit')
  // Without a choice the form is submitted all the same, but `submit` must not be called.
  // Otherwise it gets the id and an empty text, once.
  expect(submit.mock.calls).toEqual(expected ? [[expected, '']] : [])
})

test('without anybody else who may approve, nothing opens', async () => {
  const load = async () => ({ ok: true, data: { approveUserList: [{ id: 7, cname: 'me' }], approveUserid: 7 } })
  const dialog = mount(ApproverDialog, { props: { load, submit: vi.fn(), withoutMe: true }, global: dialogs })
  await flushPromises()
  expect(dialog.find('form').exists()).toBe(false)
  // The dialog never opened, yet it has to report `closed`, or a parent waiting for that event
  // would keep it mounted.
  expect(dialog.emitted('closed')).toHaveLength(1)
  expect($mMessage).toHaveBeenCalledWith('找不到上级审核人，请自行决定是否通过审核', 'error')
})

interface Note {
  id?: number
  content: string
  file?: { name: string; url: string } | null
}

/**
 * Plays a parent with `v-model`: each update goes back in as a prop, without which the list would
 * go on showing its first value.
 */
function noteList(props: object) {
  const list = mount(NoteList<Note>, {
    props: { 'onUpdate:modelValue': (modelValue: Note[]) => list.setProps({ modelValue }), ...props },
    global: dialogs,
  })
  return {
    list,
    rows: () => list.findAll('tbody tr').map((row) => row.findAll('td')[1].text()),
    open: (title: string) => list.find(title).trigger('click'),
    async write(text: string) {
      await list.find('textarea').setValue(text)
      await list.find('form').trigger('submit')
      await flushPromises()
    },
  }
}

test('an edited note shows what is typed, keeps its file, and is again as stored when the dialog closes', async () => {
  const file = { name: 'a.pdf', url: '/a.pdf' }
  // The answer says `file: null` although the note has a file. The list is expected to keep its
  // own file and to take only the rest.
  const save = vi.fn(async (note: Note) => ({ ok: true, data: { ...note, file: null } }))
  const { list, rows, open, write } = noteList({ modelValue: [{ id: 1, content: 'old', file }], save })
  await open('[title=编辑]')
  await list.find('textarea').setValue('typed')
  expect(rows()).toEqual(['typed'])
  // Closing without a submit stands for giving up: the row that followed the typing shows 'old'
  // again.
  list.findComponent({ name: 'NoteDialog' }).vm.$emit('closed')
  await flushPromises()
  expect(rows()).toEqual(['old'])
  await open('[title=编辑]')
  await write('new')
  expect(list.props('modelValue')).toEqual([{ id: 1, content: 'new', file }])
  // An answer that is ok but has no data still counts as saved: the typed text stays and the
  // dialog closes.
  save.mockResolvedValueOnce({ ok: true } as never)
  await open('[title=编辑]')
  await write('stored without an answer')
  expect(rows()).toEqual(['stored without an answer'])
  expect(list.find('form').exists()).toBe(false)
})

test('notes of a record that is not stored yet stay in the list, in their order', async () => {
  const { list, rows, open, write } = noteList({ modelValue: [], needsText: ['请输入内容', 'error'] })
  await open('.toolbar .el-button')
  // A blank text is refused and the dialog stays open, so 'first' is written into the same form
  // without another click on the button.
  await write(' ')
  expect($mMessage).toHaveBeenCalledWith('请输入内容', 'error')
  await write('first')
  await open('.toolbar .el-button')
  await write('second')
  expect(rows()).toEqual(['first', 'second'])
  expect(list.find('[title=编辑]').exists()).toBe(false)
  await open('[title=删除]')
  await flushPromises()
  expect(rows()).toEqual(['second'])
})

test('a late answer finds its line, wherever it stands by then', () => {
  const lines = useLines<{ name: string; price?: number }>([{ name: 'a' }, { name: 'b' }])
  const [a, b] = lines.rows
  const late = lines.add({ name: 'c' }, b)
  lines.add({ ...late, name: 'copy' })
  // Two steps up bring c to the front, then a moves below b and b is removed, which leaves c, a
  // and copy. The price set afterwards through `late` has to show in the row, so `add` must return
  // the row itself and not a copy.
  lines.up(late)
  lines.up(late)
  lines.down(a)
  lines.remove(b)
  late.price = 5
  expect(JSON.parse(JSON.stringify(lines.rows))).toEqual([{ name: 'c', price: 5 }, { name: 'a' }, { name: 'copy' }])
  expect(new Set(lines.rows.map(({ key }) => key)).size).toBe(3)
})

test('saved lines stay the same ones, in the order and with the ids that the service gives them', () => {
  const lines = useLines<{ id?: number; name: string; typed?: string }>([
    { id: 1, name: 'a' },
    { name: 'b', typed: '5' },
    { id: 2, name: 'c' },
  ])
  const [a, b] = lines.rows
  const stored = [
    { id: 7, name: 'b' },
    { id: 1, name: 'A' },
    { id: 8, name: 'd' },
  ]
  // The line b has no id yet and is still recognised, getting id 7; a is found by its id 1 and
  // renamed. The line c is missing from the answer and goes, d is new, and what was only typed
  // (`typed`) is dropped.
  lines.takeStored(stored)
  expect(JSON.parse(JSON.stringify(lines.rows))).toEqual(stored)
  expect([lines.rows[0] === b, lines.rows[1] === a]).toEqual([true, true])
})

// With a width of 198 a height of 273 still fits on one page, while 294 needs a second one; `tops`
// has one entry for each page.
test.each([
  [1.3, false, [198, 273], 1],
  [1.4, false, [198, 294], 2],
  [0.8, true, [285.15, 237.72], 2],
])('a picture %f times as high as wide, across: %s', (proportion, wide, size, pages) => {
  const { width, height, tops } = placeOnPaper(proportion, wide)
  expect([width, height]).toEqual(size.map((side) => expect.closeTo(side)))
  expect(tops).toHaveLength(pages)
})
