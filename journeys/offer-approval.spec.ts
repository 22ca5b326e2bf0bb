/*
 * Follows decisions on two approval screens that are open at once, one of a manager and one of the
 * administrator. The manager passes an order on with a remark, the administrator finds it and
 * approves a quotation, and the manager then reads the reason in his own list. Both work on the
 * first row of their table, so the number is read before a decision changes that row.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { said } from './said'

test('a manager passes an order to his superior, who approves his quotation with a reason', async ({ signIn }) => {
  const [manager, admin] = await Promise.all([signIn('manager', 'offerexamine'), signIn('admin', 'offerexamine')])
  await manager.bringToFront()
  const first = (page: Page) => page.locator('tbody tr').first()
  const decide = (page: Page, name: string) => first(page).getByRole('button', { name }).click()

  const order = await first(manager).getByRole('button').first().innerText()
  await decide(manager, '提交上级')
  const dialog = manager.getByRole('dialog', { name: '提交给上级审核' })
  await dialog.getByLabel('审核备注').fill('超出我的折扣权限')
  await dialog.getByRole('button', { name: '提交上级' }).click()
  await expect(first(manager)).toContainText('已提交上级')
  // The one button left is the order's number; the decisions are gone.
  await expect(first(manager).getByRole('button')).toHaveCount(1)
  // The focus moves to the same button of the next row, so the keyboard user can carry on.
  await expect(manager.locator('tbody tr').nth(1).getByRole('button', { name: '提交上级' })).toBeFocused()

  // This list was loaded before the order was passed on, so it has to be searched again.
  await admin.getByRole('button', { name: '搜索' }).last().click()
  await expect(first(admin)).toContainText(order)
  await expect(first(admin)).toContainText('超出我的折扣权限')
  // Nobody stands above the administrator, so passing on is refused with a message.
  await decide(admin, '提交上级')
  await said(admin, '找不到上级审核人，请自行决定是否通过审核')

  await admin.getByRole('tab', { name: '报价', exact: true }).click()
  const quotation = first(admin).getByRole('button', { name: /^QT/ })
  const number = await quotation.innerText()
  await decide(admin, '通过')
  // The field for the reason has the quotation's number as its placeholder.
  await admin.getByRole('dialog').getByPlaceholder(number).fill('长期客户')
  await admin.keyboard.press('Enter')
  await expect(first(admin)).toContainText('已通过')
  await expect(first(admin).getByRole('button')).toHaveCount(1)

  await manager.getByText('报价PI', { exact: true }).click()
  await manager.getByText('报价列表', { exact: true }).click()
  // After a click in the menu, the list's search field has the focus and a visible frame.
  await expect(manager.locator('.is-focus').getByLabel('关键词')).toBeFocused()
  await manager.getByLabel('关键词').fill(number)
  await manager.keyboard.press('Enter')
  await expect(manager.locator('tbody tr')).toHaveCount(1)
  await expect(first(manager)).toContainText('通过审核执行中')
  await first(manager).getByRole('button', { name: number }).click()
  const detail = manager.getByRole('complementary')
  await detail.getByRole('tab', { name: '审核' }).click()
  await expect(detail).toContainText('长期客户')
})
