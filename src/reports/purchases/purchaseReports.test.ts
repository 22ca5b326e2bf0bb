// @vitest-environment happy-dom
import { choose, openScreen, press } from '@build/openScreen'
import { expect, test } from 'vitest'
import { YearSelect } from '@/foundation/kit'
import PurchaseReports from './PurchaseReports.vue'

test('a chosen year is loaded at once; each tab keeps its own', async () => {
  const page = await openScreen(PurchaseReports, { as: 'admin' })
  // Gives undefined if the page shows no such amount; the comparison of the two years then fails,
  // as both would be undefined.
  const total = () => page.text().match(/金额: CNY ([\d,.]+)/)?.[1]
  const thisYear = total()
  await choose('年份', '2023')
  const before = total()
  expect(before).not.toBe(thisYear)

  await press('12个月供应商采购金额')
  // The second tab still has the current year, although 2023 was chosen in the first.
  expect(page.findComponent(YearSelect).props('modelValue')).toBe(new Date().getFullYear())
  await press('12个月采购金额和数量')
  expect(total()).toBe(before)
})
