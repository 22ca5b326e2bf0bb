// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { defineComponent, h, nextTick, shallowReactive, shallowRef, type Component, type VNode } from 'vue'
import { expect, test, vi } from 'vitest'
import { TableGroup, columnsOf } from './columns'
import DataTable from './DataTable.vue'
import { focusCell } from '../interaction/focus'
import { watchFocus } from '../interaction/restoreFocus'
import ListTable from './ListTable.vue'
import { fillPrintFrame } from '../files/print'
import { useLines } from '../forms/useLines'

const TableColumn = columnsOf<{ name: string; amount: number }>()
/**
 * The second row has no `amount`, which shows how an empty number is drawn. The rows are reactive
 * one by one, as lines of a form are.
 */
const rows = [{ name: 'Nordlys', amount: 5000 }, { name: 'Thalassa' }].map((row) => shallowReactive<object>(row))

/**
 * Whatever is in `attrs` reaches the table as props or listeners, and may replace the two default
 * rows.
 */
function draw(columns: () => VNode[], attrs = {}) {
  return mount(defineComponent(() => () => h(DataTable, { rows, ...attrs }, { default: columns })))
}

test('a heading sorts upwards, downwards, and then no more', async () => {
  const onSortChange = vi.fn()
  const table = draw(() => [h(TableColumn, { label: 'Name', prop: 'name', sortable: true })], { onSortChange })
  // Three clicks on the same heading, in this order. The third call has no `order`, which is how a
  // table says that it sorts no more.
  for (const sort of [{ prop: 'name', order: 'ascending' }, { prop: 'name', order: 'descending' }, { prop: 'name' }]) {
    await table.get('th button').trigger('click')
    expect(onSortChange).toHaveBeenLastCalledWith(sort)
  }
})

test('the order that the rows come in shows at its heading; the first click turns it round', async () => {
  const sort = { prop: 'name', order: 'descending' }
  const table = draw(() => [h(TableColumn, { label: 'Name', prop: 'name', sortable: true })], { sort })
  const order = () => table.get('th').attributes('aria-sort')
  expect(order()).toBe('descending')
  // With "descending" given from outside, a click leads to "ascending", not to the unsorted state
  // that follows "descending" in the cycle above.
  await table.get('th button').trigger('click')
  expect(order()).toBe('ascending')
})

// Runs once while the file loads, before any table is mounted, so it is in force for both
// browsers' runs.
watchFocus()
const browsers = ['Chromium', 'Firefox']
test.each(browsers)('in %s, the keyboard goes on beside a deleted, moved or settled row', async (browser) => {
  const lines = useLines<{ name: string; settled?: boolean }>(['a', 'b', 'c', 'd'].map((name) => ({ name })))
  // A settled row keeps its input but loses its button, so the focused element vanishes while its
  // row stays.
  const field = ({ row }: { row: (typeof lines.rows)[number] }) => [h('input'), !row.settled && h('button', row.name)]
  const content = () => h(TableColumn, { label: 'Name' }, { default: field })
  const table = mount(() => h(DataTable as Component, { rows: lines.rows, rowKey: 'key' }, content), {
    attachTo: document.body,
  })
  table.findAll('button')[1].element.focus()
  const after = async (change: () => void) => {
    // Firefox and Safari don't send this event when a focused button is removed.
    if (browser === 'Chromium') document.activeElement!.dispatchEvent(new FocusEvent('focusout', { bubbles: true }))
    change()
    await new Promise((resolve) => setTimeout(resolve))
    // Gives the text for a button and the element itself for anything else, so the last two steps
    // below can tell the input from the table.
    return document.activeElement!.matches('button') ? document.activeElement!.textContent : document.activeElement
  }
  // Each step starts from the focus that the last one left. The rows go from a b c d to b a c d,
  // then a c d; a is settled and loses its button, so c is next. Without c, d follows; without d,
  // only a's input is left, and without any row the table itself.
  expect(await after(() => lines.up(lines.rows[1]))).toBe('b')
  expect(await after(() => lines.remove(lines.rows[0]))).toBe('a')
  expect(await after(() => (lines.rows[0].settled = true))).toBe('c')
  expect(await after(() => lines.remove(lines.rows[1]))).toBe('d')
  expect(await after(() => lines.remove(lines.rows[1]))).toBe(table.get('input').element)
  expect(await after(() => lines.remove(lines.rows[0]))).toBe(table.element)
})

test('columns that several tables share come from one function', () => {
  // A plain function as component: `readColumns` calls it and reads the columns it returns,
  // instead of looking for a mounted child.
  const Both = () => ['Name', 'Amount'].map((label) => h(TableColumn, { label }))
  expect(
    draw(() => [h(Both)])
      .get('thead')
      .text(),
  ).toBe('NameAmount')
})

test('a click marks a row, unless the screen still shows another one', async () => {
  const columns = () => [h(TableColumn, { label: 'Name', prop: 'name' })]
  // The second row is clicked both times. Without `current` it gets the mark; with the first row
  // as `current`, the mark stays there.
  for (const [current, marked] of [
    [undefined, 'Thalassa'],
    [rows[0], 'Nordlys'],
  ] as const) {
    const table = draw(columns, { current })
    await table.findAll('tbody tr')[1].trigger('click')
    expect(table.get('tr.current').text()).toBe(marked)
  }
})

test('what is typed in a row stays with its record when others come before it, or a new one after it', async () => {
  const records = shallowRef<{ id?: number }[]>([{ id: 7 }, { id: 8 }])
  const table = mount(() =>
    h(
      DataTable,
      { rows: records.value },
      { default: () => h(TableColumn, { label: 'Tags' }, { default: () => h('input') }) },
    ),
  )
  const fields = () => table.findAll('input').map(({ element }) => element.value)
  await table.find('input').setValue('urgent')
  // These are new objects, so only the id can tie the text to its record: 7 moves from first to
  // second place, and "urgent" must move with it. The last record has no id yet.
  records.value = [9, 7, 8, undefined].map((id) => ({ id }))
  await nextTick()
  expect(fields()).toEqual(['', 'urgent', '', ''])
})

test('Shift ticks all rows up to the one ticked before', async () => {
  const list = { rows: [1, 2, 3, 4, 5].map((id) => ({ id })), busy: false, failed: false, reload() {} }
  const ticked = shallowRef<object[]>([])
  const table = mount(() =>
    h(ListTable, { list, ticked: ticked.value, 'onUpdate:ticked': (now?: object[]) => (ticked.value = now!) }),
  )
  const boxes = table.findAll('tbody input')
  await boxes[3].trigger('click')
  await boxes[1].trigger('click', { shiftKey: true })
  // The boxes at 3 and 1 belong to the ids 4 and 2. The range runs upwards, yet the result stands
  // in the order of the list.
  expect(ticked.value).toEqual([{ id: 2 }, { id: 3 }, { id: 4 }])
  await boxes[2].trigger('click')
  expect(ticked.value).toEqual([{ id: 2 }, { id: 4 }])
  // In Firefox, clicks beside the box meet its cell.
  await table.findAll('tbody td')[0].trigger('click', { shiftKey: true })
  // The range starts at the row clicked last, 3, although that click unticked it. So 1 to 3 are
  // ticked and 4 stays as it was.
  expect(ticked.value).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }])
})

test('what is ticked stays so when the rows are read again, as far as they are still there', async () => {
  // Each call builds new objects, down to the nested `read`, so no row is identical to its
  // predecessor. The row "new" has no id and must be recognised without one.
  const read = (...names: string[]) => ({
    rows: names.map((name) => (name === 'new' ? { name } : { id: name, name, read: {} })),
    busy: false,
    failed: false,
    reload() {},
  })
  const list = shallowRef(read('a', 'b', 'new'))
  const ticked = shallowRef<object[]>([])
  const table = mount(() =>
    h(ListTable, {
      list: list.value,
      ticked: ticked.value,
      'onUpdate:ticked': (now?: object[]) => (ticked.value = now!),
    }),
  )
  for (const box of table.findAll('tbody input')) await box.trigger('click')
  list.value = read('c', 'new', 'a')
  await nextTick()
  // Of a, b and new, b is gone, and c was never ticked. What remains follows the new order: new,
  // then a.
  expect(ticked.value).toEqual(list.value.rows.slice(1))
  // `toEqual` would also accept the old object with the same content; the ticked row must be the
  // very one that the list now holds.
  expect(ticked.value[1]).toBe(list.value.rows[2])
})

test("a screen's own styles reach its list", () => {
  const list = { rows: [], busy: false, failed: false, reload: vi.fn() }
  // Vue passes a parent's `__scopeId` on to the root element of a child component, and the class
  // falls through to it as well. Both must meet on one element.
  const screen = mount({ __scopeId: 'data-v-screen', render: () => h(ListTable, { list, class: 'templates' }) })
  expect(screen.find('.templates').attributes()).toHaveProperty('data-v-screen')
})

test('grouped columns stand under one heading; pinned ones beside each other', () => {
  const table = draw(() => [
    h(TableColumn, { width: 40, fixed: true }),
    h(TableColumn, { label: 'Name', prop: 'name', fixed: true }),
    h(TableGroup, { label: 'This year' }, () => [
      h(TableColumn, { label: 'Amount', prop: 'amount', align: 'right' }, { foot: () => 'Total' }),
      h(TableColumn, { label: 'Share' }, { default: ({ index }: { index: number }) => `#${index}` }),
    ]),
  ])
  const texts = (selector: string) => table.findAll(selector).map((cell) => cell.text())
  // Columns without a group have their heading in the first row only; the second row holds just
  // those of the group.
  expect(texts('thead tr:first-child th')).toEqual(['', 'Name', 'This year'])
  expect(texts('thead tr:last-child th')).toEqual(['Amount', 'Share'])
  expect(texts('tbody td')).toEqual(['', 'Nordlys', '5,000', '#0', '', 'Thalassa', '', '#1'])
  expect(texts('tfoot td')).toEqual(['', '', 'Total', ''])
  // The second pinned column starts where the first one ends, so its offset is that column's width
  // of 40 pixels.
  expect(table.get('tbody td:nth-child(2)').attributes('style')).toContain('40px')
})

test('a changed line redraws itself and the sums, nothing else', async () => {
  const lines = [1, 2, 3].map((amount) => shallowReactive({ amount }))
  const drawn: unknown[] = []
  const table = draw(
    () => [
      h(
        TableColumn,
        { label: 'Amount' },
        {
          default: ({ row, index }: { row: { amount: number }; index: number }) => (drawn.push(index), row.amount),
          foot: () => lines.reduce((sum, { amount }) => sum + amount, 0),
        },
      ),
    ],
    { rows: lines },
  )
  // Forgets the first drawing, so that only redrawn cells are counted from here on.
  drawn.length = 0
  lines[1].amount = 20
  await nextTick()
  expect(table.findAll('td').map((cell) => cell.text())).toEqual(['1', '20', '3', '24'])
  await table.get('tbody tr').trigger('click')
  // The changed line drew cell 1 once, and the click then drew cell 0, whose row it marks. The
  // sum, 1 + 20 + 3 = 24, was renewed without drawing the other lines.
  expect(drawn).toEqual([1, 0])
})

test('of a long list only some rows are drawn, on paper all of them', async () => {
  const list = {
    rows: Array.from({ length: 400 }, (_, amount) => ({ amount })),
    busy: false,
    failed: false,
    reload() {},
  }
  const columns = { default: () => h(TableColumn, { prop: 'amount' }) }
  const table = mount(
    defineComponent(() => () => h(ListTable, { list }, columns)),
    { attachTo: document.body },
  )
  // A separate document stands in for the frame's page, so rows on paper and rows on the screen
  // can be counted apart.
  const page = document.implementation.createHTMLDocument()
  await fillPrintFrame({ contentDocument: page } as HTMLIFrameElement, table.element as HTMLElement, 'List')
  await nextTick()
  expect(page.querySelectorAll('tbody tr')).toHaveLength(400)
  expect(table.findAll('tbody tr:not(.not-drawn)').length).toBeLessThan(40)
})

test('a row out of sight is drawn when the keyboard leads there, and stays as long as it is there', async () => {
  vi.useFakeTimers()
  let see!: (seen: object[]) => void
  // The stub hands the table's callback to the test, which then decides itself which rows are in
  // sight. It must be in place before the table is mounted.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(callback: typeof see) {
        see = callback
      }
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  )
  const lines = useLines(Array.from({ length: 100 }, (_, id) => ({ id, name: `${id}` })))
  const field = ({ row }: { row: { name: string } }) => [h('input', { 'aria-label': 'Name', value: row.name })]
  const content = () => h(TableColumn, { label: 'Name' }, { default: field })
  const table = mount(() => h(DataTable as Component, { rows: lines.rows, rowKey: 'key' }, content), {
    attachTo: document.body,
  })
  const rows = () => table.findAll('tbody tr').map(({ element }) => element)
  const drawn = () => rows().flatMap((row, index) => (row.matches('.not-drawn') ? [] : [index]))
  const scrollTo = async (...near: number[]) => {
    // Reports every row each time, so those that aren't in `near` count as having left the screen.
    see(
      rows().map((target, index) => ({
        target,
        isIntersecting: near.includes(index),
        boundingClientRect: { height: 30 },
      })),
    )
    await nextTick()
  }
  await scrollTo(0, 1, 2)
  // Besides the rows in sight, the last one is drawn too, though it was reported as out of sight.
  expect(drawn()).toEqual([0, 1, 2, 99])
  focusCell(table.element as HTMLElement, 50, 'Name')
  await vi.runAllTimersAsync()
  expect((document.activeElement as HTMLInputElement).value).toBe('50')
  await scrollTo(7)
  // Rows 1 and 2 have left and are no longer drawn. Row 50 holds the focus and stays with its
  // neighbours 49 and 51, as do the first and last rows.
  expect(drawn()).toEqual([0, 7, 49, 50, 51, 99])
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
