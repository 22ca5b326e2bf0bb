/*
 * Follows a calendar entry from its form through the month grid and the message history to its
 * deletion, and checks in a second test that messages can be marked by keys alone. The first test
 * sets the page's clock to March 2026, on which the month shown, the holiday and the dates typed
 * without a year depend. Positions are compared in pixels, because an entry is one bar across
 * several days.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

/** Checks that the entry covers exactly these days in the calendar. */
async function expectDays(page: Page, entry: Locator, first: string, last: string) {
  // Both edges are measured in the browser, relative to the window, so they can be subtracted from
  // each other.
  const side = async (place: Locator, edge: 'left' | 'right') =>
    place.evaluate((element, edge) => element.getBoundingClientRect()[edge], edge)
  for (const [day, edge] of [
    [first, 'left'],
    [last, 'right'],
  ] as const) {
    // The bar may be inset a little from its day cells: less than 6 pixels pass, while a bar that
    // is a whole day off fails.
    const away = (await side(entry, edge)) - (await side(page.locator(`time[datetime="${day}"]`), edge))
    expect(Math.abs(away), `${edge} edge on ${day}`).toBeLessThan(6)
  }
}

test('a visit: planned over the end of a month, done, told of among the messages, and deleted', async ({ signIn }) => {
  const page = await signIn('manager')
  await page.clock.install({ time: '2026-03-10T09:00:00' })
  await page.getByRole('navigation').getByText('日程').click()
  await expect(page.locator('time[datetime="2026-03-20"]')).toHaveText('开斋节 20')

  await page.getByRole('button', { name: '添加' }).click()
  const dialog = page.getByRole('dialog', { name: '新建日程' })
  await dialog.getByRole('button', { name: '提交' }).click()
  await expect(dialog.getByText('请输入内容')).toBeVisible()
  // Typing without a click also checks that the refused, empty form has put the focus back into
  // its content field.
  await typeInto(dialog, '拜访客户')
  await dialog.getByPlaceholder('开始日期').fill('2026-03-31')
  await dialog.getByPlaceholder('结束日期').fill('2.4.2026')
  await page.keyboard.press('Enter')
  await said(page, '“2.4.2026”不是有效的日期')
  // A refused date blocks the form for a moment. Users need longer to type another one.
  await page.clock.runFor(600)
  // A date without a year is accepted and becomes 2026-04-02, as the bar's right edge shows below.
  await dialog.getByPlaceholder('结束日期').fill('4-2')
  await page.keyboard.press('Enter')
  await said(page, '添加成功')

  // Look within the calendar: notices have buttons with the same name.
  const entry = page.locator('.month-grid').getByRole('button', { name: '拜访客户' })
  // Tuesday to Thursday lie in one week, so a single bar covers them, and that week appears in
  // both the March and the April grid.
  await expectDays(page, entry, '2026-03-31', '2026-04-02')
  await page.getByRole('button', { name: '下个月' }).click()
  await expect(page.getByRole('heading', { name: '2026年4月' })).toBeVisible()
  await expectDays(page, entry, '2026-03-31', '2026-04-02')

  await entry.click()
  await expect(dialog.getByText('提交')).toBeVisible()
  await expect(dialog.getByText(/提醒|参与人员/)).toHaveCount(0)
  await dialog.getByText('完成').click()
  await dialog.getByRole('button', { name: '提交' }).click()
  await expect(entry.getByRole('img', { name: '完成' })).toBeVisible()

  await page.getByRole('banner').getByRole('button', { name: '消息' }).click()
  await page.getByRole('button', { name: '历史消息' }).click()
  await page.getByRole('table').getByRole('button', { name: '拜访客户' }).click()
  await expect(page.getByRole('tab', { name: '日程' }).last()).toHaveAttribute('aria-selected', 'true')

  const calendar = page.getByRole('tabpanel', { name: '日程' }).last()
  const shown = calendar.getByRole('button', { name: '拜访客户' })
  await shown.click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '删除' }).click()
  await said(page, '删除成功')
  await expect(shown).toHaveCount(0)
})

test('several messages are marked from the keyboard, as fast as one types', async ({ signIn }) => {
  const page = await signIn('manager', 'messagecenter2')
  const rows = page.locator('.list-table tbody tr')
  // Compare only the first rows, because the others may not be drawn yet.
  const marks = async () => (await rows.locator('td:last-child').allTextContents()).slice(0, 5)
  await expect(rows.first()).toContainText('未读')
  const before = await marks()
  // The row between the two stays unchecked, to show that the action leaves it as it was.
  for (const place of [0, 2]) await rows.nth(place).getByRole('checkbox').press('Space')
  await page.getByRole('button', { name: '批量操作' }).focus()
  // Press the keys at once, before the menu has opened.
  await Promise.all(['Enter', 'ArrowDown', 'Enter'].flatMap((key) => [page.keyboard.down(key), page.keyboard.up(key)]))
  // `with` returns a changed copy, so places 0 and 2 must read as done and the other three as
  // before.
  await expect.poll(marks).toEqual(before.with(0, '已读').with(2, '已读'))
  await expect(page.getByRole('button', { name: '批量操作' })).toBeFocused()
})
