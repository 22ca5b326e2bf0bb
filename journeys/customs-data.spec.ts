/*
 * The first journey goes from a product code to a country, a supplier and its trades, and ends
 * with the supplier saved as a lead. The second one subscribes to a customer's trades and follows
 * the resulting message to the records. Dates are compared as text, which works because year,
 * month and day stand in this order with fixed widths.
 */
import dayjs from 'dayjs'
import { expect, test } from './fixtures'
import { said } from './said'

test('a salesperson finds the supplier behind a competitor and keeps it as a lead', async ({ signIn }) => {
  const page = await signIn('sales', 'customsdata')
  const dialog = page.getByRole('dialog')
  await page.getByRole('textbox', { name: 'HS编码' }).fill('441919')
  await page.getByRole('button', { name: '搜索', exact: true }).click()
  await expect(page.getByRole('status')).toHaveText('搜索结果：2 个目的国/地区，6次交易次数，2个采购商，2个供应商')
  await page.getByRole('tab', { name: '国家/地区分析' }).click()
  await page.getByRole('row', { name: /^中国/ }).getByRole('button', { name: '1' }).click()

  const supplier = dialog.getByRole('row', { name: /^QINGXI BAMBOO CO LTD/ })
  // Only cells made up of digits are compared, which leaves out names and dates.
  await expect(supplier.getByRole('cell').filter({ hasText: /^\d+$/ })).toHaveText(['5', '2', '2'])

  let searches = 0
  page.on('request', (request) => void (request.url().endsWith('/searchData') && searches++))
  for (let time = 0; time < 2; time++) {
    await supplier.getByRole('button', { name: 'QINGXI' }).click()
    const trades = page.getByRole('dialog', { name: '供应商 QINGXI BAMBOO CO LTD 的交易记录' })
    // Six rows fit the 5 in the supplier's line: five trades and the heading.
    await expect(trades.getByRole('row')).toHaveCount(6)
    const dates = await trades.getByRole('cell', { name: /^\d{4}-/ }).allTextContents()
    // `toSorted` returns a copy, so the shown order is compared with newest first and not with
    // itself.
    expect(dates).toEqual(dates.toSorted().reverse())
    await page.keyboard.press('Escape')
    await expect(trades).toBeHidden()
  }
  // The trades were opened twice, but the second time they must come without another search.
  expect(searches).toBe(1)

  await supplier.getByRole('button', { name: '存为陌生客户' }).click()
  await said(page, '成功添加 1 条陌生客户')
  // The exact name is needed, since the button that saves a lead contains the same words.
  await supplier.getByRole('button', { name: '陌生客户', exact: true }).click()
  const lead = page.getByRole('dialog', { name: '陌生客户' })
  await expect(lead).toContainText('中国 ~ China')
  await expect(lead).toContainText('海关数据')
})

test('a salesperson hears of what a customer has bought again', async ({ signIn }) => {
  const page = await signIn('sales', 'companydetail?id=1')
  await page.getByRole('tab', { name: '海关数据' }).click()
  await page
    .getByRole('row', { name: /TRADING LTD(?! -)/ })
    .getByRole('button', { name: '订阅海关数据' })
    .click()
  await expect(page.getByText('已订阅')).toBeVisible()
  await page.getByRole('button', { name: '消息' }).click()
  await page.getByRole('button', { name: '历史消息' }).click()
  await page.getByRole('row', { name: '有新的海关交易记录' }).getByRole('button', { name: 'HARBOUR' }).click()
  await expect(page.getByRole('tab', { name: '海关交易记录' })).toBeVisible()
  // Cells in tabs that aren't shown could match too, so only visible ones count.
  const dates = page.getByRole('cell', { name: /^\d{4}-\d\d-\d\d$/ }).filter({ visible: true })
  // `allTextContents` doesn't wait. On an empty table the loop would check nothing and pass.
  await dates.first().waitFor()
  const aMonthAgo = dayjs().subtract(1, 'month').format('YYYY-MM-DD')
  for (const date of await dates.allTextContents()) expect(date >= aMonthAgo).toBe(true)

  const statistics = await signIn('sales', 'customsStatistic')
  await statistics.getByRole('tab', { name: '海关数据订阅记录' }).click()
  await expect(statistics.getByRole('row', { name: /^HARBOUR & PINE TRADING LTD/ })).toContainText('Harbour & Pine')
})
