// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h, reactive, type Component } from 'vue'
import AppDialog from '../forms/AppDialog.vue'
import DateField from '../forms/DateField.vue'
import FormDialog from '../forms/FormDialog.vue'
import NumberField from '../forms/NumberField.vue'
import { columnsOf } from '../lists/columns'
import DataTable from '../lists/DataTable.vue'

// Fields are looked up by label in the whole document: a dialog left from the test before could be
// found first.
enableAutoUnmount(afterEach)

interface Line {
  id: number
  amount?: number
  date?: string
  locked?: boolean
}
const TableColumn = columnsOf<Line>()

const submitted = vi.fn()
afterEach(() => submitted.mockClear())

/** A dialog around a table with amounts and dates. */
function show(lines: Line[], dialog: Component = FormDialog) {
  // Wraps a function of the row as the default slot of a column, so each line gets its own field.
  const cell = (field: (row: Line) => unknown) => ({ default: ({ row }: { row: Line }) => [field(row)] })
  const columns = () => [
    h(
      TableColumn as Component,
      { label: 'Amount' },
      cell((row) =>
        h(NumberField, {
          modelValue: row.amount,
          disabled: row.locked,
          'aria-label': `amount ${row.id}`,
          'onUpdate:modelValue': (now: unknown) => (row.amount = now as number),
        }),
      ),
    ),
    h(
      TableColumn as Component,
      { label: 'Date' },
      cell((row) =>
        h(DateField, {
          modelValue: row.date,
          'aria-label': `date ${row.id}`,
          'onUpdate:modelValue': (now: unknown) => (row.date = now as string),
        }),
      ),
    ),
  ]
  const table = () => h(DataTable as Component, { rows: lines }, columns)
  mount(
    defineComponent(() => () => h(dialog, { title: 'Lines', onSubmit: submitted }, table)),
    { attachTo: document.body },
  )
  // Callers await this, as the dialog and its table need further ticks before their fields exist.
  return flushPromises()
}

const focused = () => document.activeElement as HTMLInputElement
async function enter(label: string) {
  document.querySelector<HTMLElement>(`[aria-label="${label}"]`)!.focus()
  await flushPromises()
}
/** Types over what is selected, as keys do, and strikes Enter. */
async function type(text: string) {
  const field = focused()
  // Text typed while the focus is on something other than an input is dropped. The tests rely on
  // this when they type one text more than there are fields.
  if (!field.matches('input')) return
  // Replaces only the selection, and inserts at the caret if there is none. Typing 4 over 240
  // gives 4 only if the field selected its content on arrival.
  field.setRangeText(text, field.selectionStart!, field.selectionEnd!, 'end')
  // Setting text by script fires no event, so the component would not learn of the change without
  // this one.
  field.dispatchEvent(new Event('input', { bubbles: true }))
  await flushPromises()
  const key = { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true }
  field.dispatchEvent(new KeyboardEvent('keydown', key))
  await flushPromises()
}

test('a column is typed down: each Enter keeps what was typed and goes to the next field that takes something', async () => {
  const lines = reactive<Line[]>([{ id: 1 }, { id: 2, amount: 7, locked: true }, { id: 3, amount: 240 }])
  await show(lines)
  await enter('amount 1')
  // The last one finds no line.
  for (const text of ['3', '4', '5']) await type(text)
  expect(lines.map(({ amount }) => amount)).toEqual([3, 7, 4])

  await enter('date 1')
  // The lock covers amounts only, so the dates fill all three lines.
  for (const text of ['2030-03-01', '2030-03-05', '2030-03-07']) await type(text)
  expect(lines.map(({ date }) => date)).toEqual(['2030-03-01', '2030-03-05', '2030-03-07'])
  // The last date was new to its field, and its Enter does not submit. The submitting Enter in a
  // later test types the date that its field already holds.
  expect(submitted).not.toHaveBeenCalled()
})

test('Enter leads through lines that are not drawn yet', async () => {
  const lines = reactive<Line[]>(Array.from({ length: 100 }, (_, id) => ({ id, locked: id > 0 && id < 50 })))
  await show(lines)
  await enter('amount 0')
  for (const text of ['1', '2', '3']) await type(text)
  // Amounts start out undefined and those typed are above zero, so the filter leaves just the
  // lines that were typed into.
  expect(lines.filter(({ amount }) => amount).map(({ id }) => id)).toEqual([0, 50, 51])
})

test('what is no number stays where it is; the last field of all submits the dialog', async () => {
  const lines = reactive<Line[]>([{ id: 1 }, { id: 2, date: '2030-03-05' }])
  await show(lines)
  await enter('amount 1')
  await type('1.2.3')
  expect(focused().getAttribute('aria-label')).toBe('amount 1')
  // The 6 goes into the last amount of the column. Its Enter must not submit, as the date fields
  // are still there beside it.
  for (const text of ['5', '6']) await type(text)
  expect(submitted).not.toHaveBeenCalled()
  await enter('date 2')
  await type('2030-03-05')
  expect(submitted).toHaveBeenCalledOnce()
})

test('where nothing is submitted, one figure too many is not joined to the last field of all either', async () => {
  const lines = reactive<Line[]>([{ id: 1 }])
  await show(lines, AppDialog)
  await enter('date 1')
  for (const text of ['2030-03-05', '7']) await type(text)
  // Had the caret stayed in the field, the 7 would have been appended to the date.
  expect(lines[0].date).toBe('2030-03-05')
  // The focus rests on the table cell, no longer on an input, and so the 7 went nowhere.
  expect(focused().tagName).toBe('TD')
})
