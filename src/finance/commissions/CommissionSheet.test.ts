// @vitest-environment happy-dom
import { choose, fill, openScreen, press, see, settled, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import CommissionSheet from './CommissionSheet.vue'
import * as api from './commissions.api'

useOwnService()
// With `spy` the functions keep their real behaviour, and a single call can be replaced later.
vi.mock('./commissions.api', { spy: true })

test('wages are reckoned one after the other without waiting, and what is typed meanwhile isn’t stored yet', async () => {
  await openScreen(CommissionSheet, { as: 'finance' })
  // June of last year is over on whatever day the test runs.
  await choose('年份', `${new Date().getFullYear() - 1}`)
  await choose('月', '6')
  await press('搜索')
  await press('新增全部')
  const [, first, second] = document.querySelectorAll<HTMLElement>('tbody tr')
  await fill('基本工资', '6100', first)
  const field = document.activeElement as HTMLInputElement
  // The real function, so that the replacement still stores the salary after it has typed.
  const { saveSalary } = await vi.importActual<typeof api>('./commissions.api')
  // Types 6200 while the first save is under way with 6100; the second row's save isn't replaced.
  vi.mocked(api.saveSalary).mockImplementationOnce((salary) => {
    field.value = '6200'
    field.dispatchEvent(new Event('input', { bubbles: true }))
    return saveSalary(salary)
  })
  // Both clicks come in the same tick, so the second save is asked for before the first has ended.
  for (const row of [first, second]) row.querySelector<HTMLElement>('td button')!.click()
  await settled()
  expect([first, second].map((row) => row.textContent)).toEqual(Array(2).fill(expect.stringContaining('修改')))
  expect(field.value).toBe('6200')
  await press('导出')
  await see('的工资有改动，请先保存再导出')
})
