import { expect, test } from './fixtures'
import { typeInto } from './type'

test("a manager's morning: what waits for him is on the home screen, and one click opens it", async ({ signIn }) => {
  const page = await signIn('manager')
  const home = page.locator('.home')
  const tiles = home.getByRole('region', { name: '工作台' }).getByRole('listitem')
  const reviews = tiles.filter({ hasText: '订单审核' })
  await expect(tiles).toHaveText(
    ['12 新收款', '异常订单', '异常出运', '出运统计', '报价审核', 'PI审核', '3 订单审核', '销售目标'],
    { useInnerText: true },
  )
  await expect(home.getByRole('img', { name: '销售目标' })).toBeVisible()

  await home.evaluate((element) => (element.scrollTop = 120))
  await reviews.getByRole('button').click()
  await page.getByRole('button', { name: '通过' }).first().click()
  const dialog = page.getByRole('dialog')
  await typeInto(dialog, '同意')
  await dialog.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('button', { name: '通过' })).toHaveCount(2)

  // He stands where he was, before the figures of the morning, until he begins anew.
  await page.getByRole('tab', { name: '工作台' }).click()
  await expect(reviews).toContainText('3')
  expect(await home.evaluate((element) => element.scrollTop)).toBe(120)
  await page.getByRole('navigation').getByText('工作台').click()
  await expect(reviews).toContainText('2')
})
