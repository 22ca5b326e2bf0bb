// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { $http } from '../server/http'
import type { PushMessage } from '../server/push'
import { $mMessage } from '../util/toast'
import SheetImport from './SheetImport.vue'

/**
 * Set when a component calls `useSocketObserver`, so a test must mount an importer before it
 * pushes; the one mounted last receives the message.
 */
let push: (message: PushMessage) => unknown
// Vitest hoists this mock above the imports; that works because `push` is touched only when the
// inner function is called.
vi.mock('../server/push', () => ({ useSocketObserver: (handle: typeof push) => void (push = handle) }))
vi.mock('../server/http', () => ({ $http: { post: vi.fn() } }))
vi.mock('../util/toast', () => ({ $mMessage: vi.fn() }))

function importer(own: { unchecked?: boolean; keepsLog?: boolean } = {}) {
  const props = {
    modelValue: true,
    title: 'x',
    path: 'company/importCompany',
    template: 'x.xlsx',
    rules: [],
    pushCode: 15,
    fields: { type: '公海' },
  }
  const piece = mount(SheetImport, {
    props: { ...props, ...own },
    global: { stubs: { 'el-dialog': { template: '<div><slot /></div>' } } },
  })
  return {
    // Faint paragraphs are left out, so the expected lists hold just the other lines of the log.
    lines: () => piece.findAll('.log p:not(.faint)').map((line) => line.text()),
    async choose(name: string, size = 9) {
      const file = new File(['x'], name)
      // A file's size is a read-only getter, and this one holds a single byte; an own property
      // stands in for 50 MB without allocating them.
      Object.defineProperty(file, 'size', { value: size })
      const input = piece.find<HTMLInputElement>('input[type=file]')
      // `configurable` lets the same input be given a second file, as the log test does with
      // b.xlsx.
      Object.defineProperty(input.element, 'files', { value: [file], configurable: true })
      await input.trigger('change')
    },
  }
}

const limit = 50 * 1024 * 1024
// The limit itself is already too large: 52428799 bytes pass, 52428800 warn. Name and size are
// judged separately, so a csv at the limit warns twice.
test.each([
  ['a.XLSX', limit - 1, 0],
  ['a.xls', limit, 1],
  ['a.csv', 9, 1],
  ['a.csv', limit, 2],
])('%s of %i bytes gets %i warnings', async (name, size, warnings) => {
  vi.clearAllMocks()
  vi.mocked($http.post).mockResolvedValue({ kind: 'data', ok: true, data: [] })
  await importer().choose(name, size)
  expect([vi.mocked($mMessage).mock.calls.length, vi.mocked($http.post).mock.calls.length]).toEqual([
    warnings,
    warnings ? 0 : 1,
  ])
  await importer({ unchecked: true }).choose(name, size)
  // The calls add up over both importers: the checked one sent 0 or 1, and the unchecked one adds
  // one whatever the file.
  expect($http.post).toHaveBeenCalledTimes(warnings ? 1 : 2)
})

test('pushed lines stand newest first while the own file is on its way; then the reply is the log', async () => {
  vi.clearAllMocks()
  let answer!: (reply: unknown) => void
  vi.mocked($http.post).mockReturnValue(new Promise((resolve) => (answer = resolve as typeof answer)))
  const { choose, lines } = importer()
  // Comes before a file is chosen, so it must not appear among the lines below.
  push({ code: 15, data: 'of another window' })
  await choose('a.xlsx')
  expect(Object.fromEntries(vi.mocked($http.post).mock.calls[0][1] as FormData)).toMatchObject({ type: '公海' })
  push({ code: 16, data: 'of another import' })
  push({ code: 15, data: 'first' })
  push({ code: 15, data: { remark: 'second' } })
  await flushPromises()
  expect(lines()).toEqual(['second', 'first'])
  // The first request is still pending here, which is why another file gets the warning.
  await choose('b.xlsx')
  expect($mMessage).toHaveBeenCalledWith('只能选择1个文件', 'warning')
  answer({ kind: 'data', ok: true, data: ['first', 'second', '2 of 2'] })
  await flushPromises()
  // The reply's own order replaces the pushed lines, which stood the other way round, and a
  // closing line follows.
  expect(lines()).toEqual(['first', 'second', '2 of 2', '导入完成'])
})

test.each([
  [false, []],
  [true, ['first']],
])('a refused import empties the log unless it keeps it (%s)', async (keepsLog, left) => {
  let refuse!: (reply: unknown) => void
  vi.mocked($http.post).mockReturnValue(new Promise((resolve) => (refuse = resolve as typeof refuse)))
  const { choose, lines } = importer({ keepsLog })
  await choose('a.xlsx')
  push({ code: 15, data: 'first' })
  refuse({ kind: 'refused', ok: false })
  await flushPromises()
  expect(lines()).toEqual(left)
})
