/*
 * Reads the shipment statistics of February 2024 from a table and from charts, and follows one
 * figure to the list behind it. The period is set by choosing year and month or by typing dates,
 * and the figures are read after that. Charts show their figures only under the pointer here, so
 * they are read through find.
 */
import type { Locator } from '@playwright/test'
import { choose } from './choose'
import { expect, test } from './fixtures'

/**
 * Moves the pointer over a chart, within a part of it (from and to, in shares of its width and height), until it says
 * the text.
 */
async function find(chart: Locator, text: string, [left, top, right, bottom]: number[]) {
  const said = chart.getByText(text)
  const { x, y, width, height } = (await chart.boundingBox())!
  await expect(async () => {
    // Both ends belong to the sweep: with top and bottom at 0.5, this loop runs once, along the
    // middle of the chart.
    for (let down = top; down <= bottom; down += 0.02) {
      for (let along = left; along <= right; along += 0.01) {
        await chart.page().mouse.move(x + along * width, y + down * height)
        if (await said.isVisible()) return
      }
    }
    // The error makes toPass start the sweep again, which gives a chart that is still loading more
    // time.
    throw new Error(`nothing says ${text}`)
  }).toPass()
}

test('a manager reads what February’s shipments came to, whose they were and where they went', async ({ signIn }) => {
  const page = await signIn('manager', 'waybilldata')
  const open = (name: string) => page.getByRole('tab', { name, exact: true }).click()
  const days = () => Promise.all(['开始日期', '结束日期'].map((name) => page.getByPlaceholder(name).inputValue()))
  const of = (name: string) => page.getByRole('row').filter({ hasText: name })
  const chart = page.locator('.app-chart')
  await expect(of('林晓彤')).toBeVisible()

  let asked = 0
  // Counting begins before the choices, so the zero below shows that they change the dates without
  // asking for data. The search button does that.
  page.on('request', (request) => void (request.url().includes('getWaybillData') && asked++))
  await choose(page.locator('.screen'), '年份', '2024')
  // The pattern is anchored because a plain 2 could also match 12.
  await choose(page.locator('.screen'), '月份', /^2$/)
  // 2024 is a leap year, so its February ends on the 29th.
  expect(await days()).toEqual(['2024-02-01', '2024-02-29'])
  expect(asked).toBe(0)
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(of('林晓彤')).toContainText(/2\s*12,345/)

  await of('林晓彤').getByRole('button', { name: '2', exact: true }).click()
  await expect(page.getByRole('tab', { name: '出运单列表' })).toBeVisible()
  await expect(page.getByText('共 2 条')).toBeVisible()
  const tag = page.getByText('来自统计: 林晓彤, 已装运数量, 2024-02-01 ~ 2024-02-29')
  await expect(tag).toBeVisible()
  // The button beside the tag removes the filter, so the list must no longer count 2.
  await tag.locator('..').getByRole('button').click()
  await expect(tag).toBeHidden()
  await expect(page.getByText('共 2 条')).toBeHidden()

  await page.getByRole('tab', { name: '出运统计' }).click()
  await open('已装运出运单完成率')
  await choose(page.locator('.screen'), '年份', '2024')
  await choose(page.locator('.screen'), '月份', /^2$/)
  await find(chart, '完成率 61%', [0.1, 0.5, 0.9, 0.5])

  await open('各国出运额统计')
  await page.getByPlaceholder('开始日期').fill('2024-02-01')
  const end = page.getByPlaceholder('结束日期')
  await end.fill('2-29')
  // Waiting starts before Enter is pressed, or a quick answer could be missed.
  const counted = page.waitForResponse(/getWaybillCountryData/)
  await end.press('Enter')
  await counted
  await find(chart, '德国 2 12,345.00 CNY', [0.5, 0.1, 0.6, 0.35])
  // A typed date replaces the former one, also after a double click, which selects only the month.
  for (const [clickCount, text, day] of [
    [0, '5-31', '2024-05-31'],
    [1, '3-31', '2024-03-31'],
    [2, '4-30', '2024-04-30'],
  ] as const) {
    // A count of 0 means no click: the focus is still in the field after the last Enter, and 5-31
    // must become 2024-05-31.
    if (clickCount) await end.click({ clickCount })
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
    await expect(end).toHaveValue(day)
  }
})
