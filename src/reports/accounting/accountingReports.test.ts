// @vitest-environment happy-dom
import { choose, fill, openScreen, press, rowOf, settled } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { useRootStore } from '@/foundation'
import { exportDownload } from '@/foundation/server/files'
import OfferList from '@/sales/list/OfferList.vue'
import WaybillList from '@/shipping/list/WaybillList.vue'
import AccountingReports from './AccountingReports.vue'
import { getAccountTree } from './accounting.api'

// Keeps the real module except for `exportDownload`, which only records its arguments. The test
// can then look at the exported data without a download.
vi.mock('@/foundation/server/files', async (original) => ({
  ...(await original<object>()),
  exportDownload: vi.fn(async () => {}),
}))

/**
 * The texts of a row without its name cell. Index 0 is thus the number of orders and index 5 the
 * number of shipments, after the four other figures of the orders.
 */
const figuresOf = (name: string) =>
  [...rowOf(name).querySelectorAll('td')].slice(1).map((cell) => cell.textContent!.trim())

test('a click on a count lists the accounted documents behind it; the export has the people with such documents', async () => {
  await openScreen(AccountingReports, { as: 'finance' })
  await fill('开始日期', '2024-01-01')
  await fill('结束日期', '2024-12-31')
  await press('查询')
  const counts = figuresOf('林晓彤')
  expect(Number(counts[0])).toBeGreaterThan(2)
  // Year and month are changed without a new search. The links must still use the range of the
  // figures on the screen, which is why the lists below are expected to show the whole of 2024.
  await choose('年份', '2024')
  await choose('月份', '3')

  const [orders, shipments] = rowOf('林晓彤').querySelectorAll<HTMLElement>('.link')
  const tabs = useRootStore().tabList
  orders.click()
  // Read right after the click, as the newest tab is the last one and the next click adds another.
  const opened = [tabs.at(-1)!]
  shipments.click()
  opened.push(tabs.at(-1)!)
  expect(opened.map(({ name }) => name)).toEqual(['订单列表', '出运单列表'])
  await press('导出')
  const [path, body] = vi.mocked(exportDownload).mock.calls[0] as [string, { data: { name: string; type: string }[] }]
  expect(path).toBe('report/exportAccountData')
  expect(body.data.map(({ name }) => name)).toContain('林晓彤')
  // The tree also has departments; the export must leave them out.
  expect(body.data.every(({ type }) => type === '个人')).toBe(true)

  for (const [index, list] of [OfferList, WaybillList].entries()) {
    const shown = await openScreen(list, { as: 'finance', query: opened[index].query })
    expect(shown.text()).toContain(`共 ${counts[index ? 5 : 0]} 条`)
    expect(shown.text()).toContain(`林晓彤, ${index ? '出运数量' : '订单数量'}, 2024-01-01 ~ 2024-12-31`)
    // Closing the tag drops the condition from the report, so the list must show a different
    // total.
    await shown.findComponent({ name: 'CountedTag' }).vm.$emit('close')
    await settled()
    expect(shown.text()).not.toContain(`共 ${counts[index ? 5 : 0]} 条`)
  }
})

test('documents can be limited by the days since the customer’s first order', async () => {
  await openScreen(AccountingReports, { as: 'finance' })
  const count = async (companyday: string, companyday2: string) =>
    (await getAccountTree({ companyday, companyday2, daterange: ['2024-1-01', '2030-12-31'] })).data!.offerCount
  // The limits 400 and 399 meet without a gap or an overlap, so both parts must add up to the
  // number without limits. Both must also be above zero, or the sum would prove nothing.
  const [all, old, young] = [await count('', ''), await count('400', ''), await count('', '399')]
  expect([old + young, old > 0, young > 0]).toEqual([all, true, true])

  await fill('开始日期', '2024-01-01')
  await fill('结束日期', '2030-12-31')
  await fill('首次成单起大于等于多少天', '400')
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
  // The first link in the table is the number of orders in the top row, which must equal the
  // figure requested directly for the same limit.
  expect(document.querySelector('tbody .link')!.textContent).toBe(String(old))
})
