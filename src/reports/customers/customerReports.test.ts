// @vitest-environment happy-dom
import { choose, openScreen, press, rowOf, see, settled } from '@build/openScreen'
import { expect, test } from 'vitest'
import { useRootStore } from '@/foundation'
import CustomerList from '@/customers/list/CustomerList.vue'
import LeadList from '@/customers/leads/LeadList.vue'
import CustomerReports from './CustomerReports.vue'

/**
 * Opens a tab. New customers are shown for a whole year of which at least two months have passed: the sample data has new
 * leads in it on any day.
 */
async function openTab(tab: string) {
  await openScreen(CustomerReports, { as: 'manager' })
  await press(tab)
  // Only this tab needs a period to be chosen; the others are used as they open.
  if (tab !== '新客户') return
  const now = new Date()
  // `Date` carries negative months over into the year before: in January, month 0 - 2 becomes
  // November of the previous year. In January and February the previous year is therefore chosen,
  // from March on the current one.
  await choose('年份', `${new Date(now.getFullYear(), now.getMonth() - 2).getFullYear()}`)
  await choose('月份', '全年')
}

/** Clicks a figure; returns its number and the query of the list that it opens. */
async function pressFigure(row: HTMLElement, column: number) {
  // `column` counts all cells of the row, with the name as 0.
  const figure = row.querySelectorAll('td')[column].querySelector('button')!
  const shown = figure.textContent!.trim()
  figure.click()
  await settled()
  // The click opens the list in a tab, which is the last one in the store. Its query is what the
  // test then passes to the real list.
  return { shown, query: useRootStore().tabList.at(-1)!.query }
}

// Column 2 of the new customers is missing here, as it counts leads and opens another list; the
// next test covers it.
test.each([
  ['新客户', '欧美组', 1],
  ['新客户', '亚非组', 3],
  ['新客户', '销售部', 4],
  ['跟进情况', '赵一鸣', 1],
  ['跟进情况', '赵一鸣', 2],
])('%s: a click on a count of %s (column %s) lists as many customers', async (tab, name, column) => {
  await openTab(tab)
  const { shown, query } = await pressFigure(rowOf(name), column)
  const list = await openScreen(CustomerList, { as: 'manager', query })
  expect(list.text()).toContain(`共 ${shown} 条`)
})

test('a click on the count of new leads lists as many leads', async () => {
  await openTab('新客户')
  const { shown, query } = await pressFigure(rowOf('欧美组'), 2)
  const list = await openScreen(LeadList, { as: 'manager', query })
  expect(list.text()).toContain(`共 ${shown} 条`)
})

test('a new query for the open customer list replaces all its former conditions', async () => {
  const list = await openScreen(CustomerList, { as: 'manager', query: { keyword: 'Harbour', recent_contact: '30' } })
  const [tab] = useRootStore().tabList
  // Changes the query of the tab that is already open. Neither the keyword nor the days without
  // contact may remain, or the list would show fewer customers than the person has.
  tab.query = { belongtype: '人员', belongid: 3, customertype: 'allcount' }
  await settled()
  const all = list.text().match(/共 \d+ 条/)![0]
  // A newly opened list for the same person, asked for by another condition, supplies the total to
  // compare with.
  const fresh = await openScreen(CustomerList, { as: 'manager', query: { uids: '3' } })
  expect(fresh.text()).toContain(all)
})

test('the follow-ups of the chosen person are listed until the next search', async () => {
  const page = await openScreen(CustomerReports, { as: 'manager' })
  await page.findAll('input[type=radio]')[2].setValue()
  await press('搜索')
  // The node's text is the name, a colon and the number of follow-ups; the number is compared with
  // the heading of the list below.
  const node = page.findAll('button.node').find((button) => button.text().startsWith('林晓彤:'))!
  await node.trigger('click')
  await settled()
  expect(page.text()).toContain(`${node.text().split(':')[1]} 动态`)
  expect(page.findAll('tbody tr').length).toBeGreaterThan(0)

  // A new search also forgets the chosen person: the rows disappear, and the export asks for a
  // choice instead of using the former one.
  await press('搜索')
  expect(page.findAll('tbody tr')).toHaveLength(0)
  await press('导出')
  await see('请先选择部门或人员')
})
