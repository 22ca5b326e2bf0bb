// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import TargetList from './TargetList.vue'
import { getTargets, saveTarget, type SalesTarget } from './targets.api'

// The module's other exports, such as months, stay real; just the three calls are replaced.
vi.mock('./targets.api', async (original) => ({
  ...(await original<object>()),
  getDepartments: async () => ({ ok: true, data: [{ id: 1, name: 'Sales', child: [] }] }),
  getTargets: vi.fn(),
  saveTarget: vi.fn(),
}))
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))

test('the sum of a row follows typing; the total adds the rows below the department, a year only once it is stored', async () => {
  // The cast is needed because the rows leave out the year and eleven of the months.
  const row = (name: string, m1: number | string, year_target: number | string, user_id = 7) =>
    ({ name, m1, year_target, user_id }) as unknown as SalesTarget
  // The department's own target comes first. The two people share a name, so only user_id tells
  // them apart.
  const rows = [row('Sales', 1000, 1000), row('Zhao', 0.1, 0.1), row('Zhao', '', '', 8)]
  vi.mocked(getTargets).mockResolvedValue({ kind: 'data', ok: true, data: rows })
  const screen = mount(TargetList, { global: { plugins: [ElementPlus] } })
  await flushPromises()
  const cells = (line: string) => screen.findAll(`${line} td`).map((cell) => cell.text())
  // The last cell is skipped; the sum of the year stands just before it.
  const total = (line: string) => cells(line).at(-2)
  // The 1000 of the department is left out, and the empty strings add nothing.
  expect([cells('tfoot')[1], total('tfoot')]).toEqual(['0.1', '0.1'])

  const zhao = 'tbody tr:nth-child(3)'
  await screen.find(`${zhao} td:nth-child(2) input`).setValue('0.2')
  // In floating point 0.1 + 0.2 gives 0.30000000000000004, so '0.3' also needs rounding. The
  // year's total still counts the stored 0.1.
  expect([total(zhao), cells('tfoot')[1], total('tfoot')]).toEqual(['0.2', '0.3', '0.1'])

  vi.mocked(saveTarget).mockResolvedValueOnce({ kind: 'refused', ok: false, text: 'no' })
  await screen.find(`${zhao} button`).trigger('click')
  await flushPromises()
  // A refused save must not count as stored.
  expect(total('tfoot')).toBe('0.1')
  vi.mocked(saveTarget).mockResolvedValueOnce({ kind: 'data', ok: true, data: { id: 9 } })
  await screen.find(`${zhao} button`).trigger('click')
  await flushPromises()
  expect(total('tfoot')).toBe('0.3')
  // The typed text '0.2' is sent as a number, with the year's target following the sum.
  expect(saveTarget).toHaveBeenLastCalledWith(expect.objectContaining({ user_id: 8, m1: 0.2, year_target: 0.2 }))
})
