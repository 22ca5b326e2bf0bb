// @vitest-environment happy-dom
import { choose, openScreen, press, rowOf } from '@build/openScreen'
import { expect, test } from 'vitest'
import { AppChart } from '@/foundation/kit'
import {
  getConversions,
  getCountrySales,
  getGroupedMonths,
  getOrderGrowth,
  getOrderTargets,
  getSalesMonths,
} from './sales.api'
import SalesReports from './SalesReports.vue'
import { shortAmount } from './shortAmount'

type Page = Awaited<ReturnType<typeof openScreen>>

// The characters are counted, not the size: "-3000" has five and is divided by 10000, and "0.25"
// has four and is divided by 1000.
test.each([
  [800, '800'],
  [2000, '2k'],
  [1500, '1.5k'],
  [50000, '5w'],
  [-3000, '-0.3w'],
  [0.25, '0.00025k'],
])('an axis shows %s as %s', (value, label) => expect(shortAmount(value)).toBe(label))

const year = 2023
/**
 * The month is unpadded here, as `monthRange` writes it with `unpadded`.
 */
const march = ['2023-3-01', '2023-3-31']
const cellsOf = (row: Element) => [...row.querySelectorAll('td')].map((cell) => cell.textContent!.trim())
const tabsOf = (page: Page) => page.findAll('[role=tab]').map((tab) => tab.text())
const chartOf = (page: Page) =>
  page.findComponent(AppChart).props('option') as { series: { name: string; data: number[] }[] }

test('growth compares with the same days a year earlier; a new period is loaded by “搜索” only', async () => {
  const page = await openScreen(SalesReports, { as: 'finance' })
  const before = page.find('table').text()
  await choose('年份', '2024')
  await choose('月份', '3')
  // Choosing a year and a month must leave the table as it was until the search is pressed.
  expect(page.find('table').text()).toBe(before)
  await press('搜索')
  const row = rowOf('赵一鸣')
  // The first cell holds the name and is skipped. Nothing in March 2024 against something in March
  // 2023 is a fall of 100%.
  expect(cellsOf(row).slice(1, 3)).toEqual(['0', '-100%'])
  expect(row.querySelector('.fallen')).toBeTruthy()
})

test('a salesperson has three tabs, and gets no profits without the right to see them', async () => {
  const page = await openScreen(SalesReports, { as: 'sales' })
  expect(tabsOf(page)).toEqual(['订单增长率', '个人销售额', '地区销售额'])
  expect(cellsOf(rowOf('林晓彤')).slice(-2)).toEqual(['***', '***'])
  // The masked cells alone would not show whether the amounts were sent, so the answer itself is
  // checked for the field.
  expect((await getOrderGrowth(march)).data).not.toHaveProperty('preProfit')
})

test('all reports show the same amount for an order', async () => {
  await openScreen(SalesReports, { as: 'admin' })
  const { money, count } = (await getOrderGrowth(march)).data!
  expect(count).toBe(1)
  const months = (await getSalesMonths(year, 1)).data!
  // The list begins with January, so index 2 is March.
  expect(months[2]).toMatchObject({ orderCount: 1, orderMoney: money })
  // `toMatchObject` also compares the length of arrays, so exactly one country may be listed for
  // the period.
  expect((await getCountrySales(march, 3)).data).toMatchObject([{ value: money }])
  expect((await getOrderTargets({ year, month: 3 })).data).toMatchObject([{ money }])
  expect((await getConversions(1, { year, month: 3 })).data).toMatchObject([{ order_count: 1 }])
  const groups = (await getGroupedMonths(year, '1')).data!
  for (const grouping of ['bumen', 'hangye', 'quyu'] as const) {
    // Reads only the first group of each month, which is enough as long as one group has all of
    // the month's receipts. A month without groups counts as 0.
    expect(groups.map((month) => month[grouping][0]?.offerReceiveMoney ?? 0)).toEqual(
      months.map(({ receiveMoney }) => receiveMoney),
    )
  }
})

test('the receipts of the groups add up to those of the month, also if some groups have none', async () => {
  const page = await openScreen(SalesReports, { as: 'admin' })
  await press('分区月度销售额')
  const lastYear = new Date().getFullYear() - 1
  await choose('年份', String(lastYear))
  const { series } = chartOf(page)
  expect(series.length).toBeGreaterThan(1)
  // Adds up the same month across all series. If a series lacked an entry for a month, the sum
  // would become NaN and the comparison below would fail.
  const sums = Array.from({ length: 12 }, (_, month) => series.reduce((sum, { data }) => sum + data[month], 0))
  const months = (await getSalesMonths(lastYear, 1)).data!
  // With one digit, the difference has to stay below 0.05.
  months.forEach(({ receiveMoney }, month) => expect(sums[month]).toBeCloseTo(receiveMoney, 1))
})
