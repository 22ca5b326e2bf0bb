// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { ElMessageBox } from 'element-plus'
import { expect, test, vi } from 'vitest'
import { $http } from '../../server/http'
import type { PushMessage } from '../../server/push'
import { LostRequest } from '../../server/send'
import { $mMessage } from '../../util/toast'
import SheetImport from './SheetImport.vue'

/**
 * The handler that the mounted component registers. Calling it delivers a message as the socket
 * would; each newly mounted importer replaces the former one here.
 */
let push: (message: PushMessage) => unknown
vi.mock('../../server/push', () => ({ useSocketObserver: (handle: typeof push) => void (push = handle) }))
vi.mock('../../server/http', () => ({ $http: { post: vi.fn() } }))
vi.mock('../../util/toast', () => ({ $mMessage: vi.fn() }))

function importer(own: { unchecked?: boolean; keepsLog?: boolean; newestFirst?: boolean; takesXls?: boolean } = {}) {
  const props = {
    modelValue: true,
    title: 'x',
    path: 'company/importCompany',
    template: 'x.xlsx',
    rules: [],
    pushKind: 'customerImport' as const,
    fields: { type: '公海' },
  }
  const piece = mount(SheetImport, {
    props: { ...props, ...own },
    global: { stubs: { AppDialog: { template: '<div><slot /></div>' } } },
  })
  return {
    done: () => piece.emitted('done'),
    text: () => piece.text(),
    async retry() {
      await piece
        .findAll('button')
        .find((button) => button.text() === '重试')!
        .trigger('click')
      await flushPromises()
    },
    // Faint paragraphs of the log are left out, so the tests compare only its proper lines.
    lines: () => piece.findAll('.log p:not(.faint)').map((line) => line.text()),
    async choose(name: string, size = 9) {
      const file = new File(['x'], name)
      // A file's size follows from its content and can't be assigned, so it is defined on the
      // object; the limit is tested without 50 MB of data.
      Object.defineProperty(file, 'size', { value: size })
      const input = piece.find<HTMLInputElement>('input[type=file]')
      // `configurable` allows a second choice with the same input, as with a.xlsx and then b.xlsx;
      // without it, defining `files` again would throw.
      Object.defineProperty(input.element, 'files', { value: [file], configurable: true })
      await input.trigger('change')
    },
  }
}

const limit = 50 * 1024 * 1024
// The limit itself is already too large, one byte less is accepted, and the ending is compared
// regardless of case. Both checks run: a csv file of 50 MB gets two warnings, not just the first.
test.each([
  ['a.XLSX', limit - 1, true, 0],
  ['a.xls', limit, true, 1],
  ['a.csv', 9, true, 1],
  ['a.csv', limit, true, 2],
  ['a.xlsx', 9, false, 0],
  ['a.xls', 9, false, 1],
])('%s of %i bytes, xls allowed: %s, gets %i warnings', async (name, size, takesXls, warnings) => {
  vi.clearAllMocks()
  vi.mocked($http.post).mockResolvedValue({ kind: 'data', ok: true, data: [] })
  await importer({ takesXls }).choose(name, size)
  expect([vi.mocked($mMessage).mock.calls.length, vi.mocked($http.post).mock.calls.length]).toEqual([
    warnings,
    warnings ? 0 : 1,
  ])
  // An unchecked import sends the same file whatever its name and size. The calls add up: 1 if the
  // checked import was held back, 2 if it was sent.
  await importer({ unchecked: true }).choose(name, size)
  expect($http.post).toHaveBeenCalledTimes(warnings ? 1 : 2)
})

test.each([
  [true, ['second', 'first']],
  [false, ['first', 'second']],
])(
  'pushed lines, newest first: %s, stand in the log until the reply takes their place',
  async (newestFirst, pushed) => {
    vi.clearAllMocks()
    let answer!: (reply: unknown) => void
    vi.mocked($http.post).mockReturnValue(new Promise((resolve) => (answer = resolve as typeof answer)))
    const { choose, lines } = importer({ newestFirst })
    // Nothing has been chosen here yet, so a message of the right kind belongs to somebody else's
    // import and must not reach the log.
    push({ kind: 'customerImport', data: 'of another window' })
    await choose('a.xlsx')
    expect(Object.fromEntries(vi.mocked($http.post).mock.calls[0][1] as FormData)).toMatchObject({ type: '公海' })
    push({ kind: 'otherImport', data: 'of another import' })
    push({ kind: 'customerImport', data: 'first' })
    // A pushed line comes either as plain text or as an object with a `remark`; both end up as
    // text.
    push({ kind: 'customerImport', data: { remark: 'second' } })
    await vi.waitFor(() => expect(lines()).toEqual(pushed))
    // The first import is still waiting for its reply, so a second file is refused with a warning
    // instead of being sent.
    await choose('b.xlsx')
    expect($mMessage).toHaveBeenCalledWith('只能选择1个文件', 'warning')
    // The reply repeats the pushed lines. It replaces them, or 'first' and 'second' would stand
    // there twice, and its order holds even where pushed lines go newest first. The closing line
    // is added by the component.
    answer({ kind: 'data', ok: true, data: ['first', 'second', '2 of 2'] })
    await flushPromises()
    expect(lines()).toEqual(['first', 'second', '2 of 2', '导入完成'])
  },
)

test.each([
  [false, []],
  [true, ['first']],
])('a refused import says why and empties the log unless it keeps it (%s)', async (keepsLog, left) => {
  let refuse!: (reply: unknown) => void
  vi.mocked($http.post).mockReturnValue(new Promise((resolve) => (refuse = resolve as typeof refuse)))
  const { choose, lines, text } = importer({ keepsLog })
  await choose('a.xlsx')
  push({ kind: 'customerImport', data: 'first' })
  // The reply is held back until a line has been pushed, so that there is a log to empty or to
  // keep.
  refuse({ kind: 'refused', ok: false, text: '缺少必填列：公司名' })
  await flushPromises()
  expect(text()).toContain('缺少必填列：公司名')
  expect(lines()).toEqual(left)
})

test('an import without an answer may have succeeded: its lines go on, and it is sent again only after a question', async () => {
  vi.clearAllMocks()
  vi.mocked($http.post).mockRejectedValue(new LostRequest('company/importCompany', 0))
  // Element Plus rejects the promise of `confirm` when the user cancels. The question is thus
  // asked once and answered with no, and the count of requests stays at 1.
  const ask = vi.spyOn(ElMessageBox, 'confirm').mockRejectedValue('cancel')
  const { choose, lines, retry } = importer()
  await choose('a.xlsx')
  await flushPromises()
  push({ kind: 'customerImport', data: 'first' })
  await retry()
  expect(lines()).toEqual(['first'])
  expect([vi.mocked($http.post).mock.calls.length, ask.mock.calls.length]).toEqual([1, 1])
})

test('rows that come in place of a log go to the parent component, and the log stays', async () => {
  let answer!: (reply: unknown) => void
  vi.mocked($http.post).mockReturnValue(new Promise((resolve) => (answer = resolve as typeof answer)))
  const { choose, done, lines } = importer()
  await choose('a.xlsx')
  push({ kind: 'customerImport', data: 'reading' })
  answer({ kind: 'data', ok: true, data: [{ id: 1 }] })
  await flushPromises()
  // The nesting is that of `emitted`: one event, its one argument, and in it the array of rows. As
  // the data are records and not lines, the log keeps 'reading' and gets no closing line.
  expect(done()).toEqual([[[{ id: 1 }]]])
  expect(lines()).toEqual(['reading'])
})
