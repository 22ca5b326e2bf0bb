// @vitest-environment happy-dom
import { choose, openScreen, press, rowOf } from '@build/openScreen'
import { expect, test } from 'vitest'
import { useRootStore } from '@/foundation'
import WaybillList from '@/shipping/list/WaybillList.vue'
import { getCountryShipments, getShipmentTargets } from './shipments.api'
import ShipmentReports from './ShipmentReports.vue'

/**
 * 2024 is a leap year, so these days cover the same period as year 2024 with month "2" in the
 * report by target.
 */
const february = ['2024-02-01', '2024-02-29']

test('a click on a count lists the shipments of the period in which they were counted', async () => {
  const page = await openScreen(ShipmentReports, { as: 'manager' })
  const before = page.find('table').text()
  await choose('年份', '2024')
  await choose('月份', '2')
  expect(page.find('table').text()).toBe(before)

  await press('搜索')
  const row = rowOf('林晓彤')
  expect([...row.querySelectorAll('td')].slice(1, 3).map((cell) => cell.textContent!.trim())).toEqual([
    '2',
    '12,345.00',
  ])
  // The month is changed without a new search, so the table still counts February. The click must
  // pass on the period of the table, not that of the fields.
  await choose('月份', '3')
  await press('2', row)
  // The click adds a tab at the end of the store's list. Its query is then used to open the list,
  // which has to find the same 2 shipments that the cell counted.
  const { query, name } = useRootStore().tabList.at(-1)!
  expect(name).toBe('出运单列表')
  const list = await openScreen(WaybillList, { as: 'manager', query })
  expect(list.text()).toContain('共 2 条')
})

test('the reports by target and by country count the same shipments', async () => {
  await openScreen(ShipmentReports, { as: 'manager' })
  // If the team were missing, `find` would give undefined and the match would fail.
  const team = (await getShipmentTargets(2024, '2')).data!.find(({ name }) => name === '欧美组')
  expect(team).toMatchObject({ saleTarget: 20000, waybillMoney: 12345, waybillCount: 2 })
  expect((await getCountryShipments(february)).data).toMatchObject([{ countryName: '德国', money: 12345, count: 2 }])
})
