/*
 * Uses the home screen as a way into work and back. The manager opens a waiting order review from
 * its tile and approves it, then finds the count lowered and the scroll position kept. The
 * salesperson compares a figure with the list it opens, and tries a wrong mail address.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test("a manager's morning: what waits for him is on the home screen, and one click opens it", async ({ signIn }) => {
  const page = await signIn('manager')
  const home = page.locator('.home')
  const tiles = home.getByRole('region', { name: '工作台' }).getByRole('listitem')
  const reviews = tiles.filter({ hasText: '订单审核' })
  // A list of texts fixes the number and order of the tiles as well as their words.
  await expect(tiles).toHaveText(
    ['12 新收款', '异常订单', '异常出运', '出运统计', '报价审核', 'PI审核', '3 订单审核', '销售目标'],
    { useInnerText: true },
  )
  await expect(home.getByRole('img', { name: '销售目标' })).toBeVisible()

  await home.evaluate((element) => (element.scrollTop = 120))
  // Unlike the button's own `click`, this never scrolls.
  const { x, y } = (await reviews.getByRole('button').boundingBox())!
  // The mouse clicks at fixed coordinates, so the scroll position of 120 set above is still there
  // to compare at the end.
  await page.mouse.click(x + 5, y + 5)
  await page.getByRole('button', { name: '通过' }).first().click()
  const dialog = page.getByRole('dialog')
  await typeInto(dialog, '同意')
  await dialog.getByRole('button', { name: '通过' }).click()
  // Three reviews less the approved one leave two, and the tile must agree.
  await expect(page.getByRole('button', { name: '通过' })).toHaveCount(2)

  // The former tab still shows the same place, with the new count.
  await page.getByRole('tab', { name: '工作台' }).click()
  await expect(reviews).toContainText('2')
  expect(await home.evaluate((element) => element.scrollTop)).toBe(120)
})

test('a salesperson goes from a figure to its customers, and looks for new ones', async ({ signIn }) => {
  const page = await signIn('sales')
  const home = page.locator('.home')
  const back = () => page.getByRole('tab', { name: '工作台' }).click()

  const figure = home.getByRole('region', { name: '客户联系统计' }).getByRole('row').last().getByRole('button').nth(1)
  // The figure is read before the click leaves the screen. A figure of 7 would have to open a list
  // saying 共 7 条.
  const count = await figure.textContent()
  await figure.click()
  await expect(page.getByText(`共 ${count!.trim()} 条`)).toBeVisible()
  await back()

  await home.getByLabel('有效性验证').fill('buyer@garden')
  await home.getByLabel('有效性验证').press('Enter')
  await said(page, '邮箱格式不正确')
})
