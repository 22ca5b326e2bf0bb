/*
 * Asks the assistant questions in Chinese and English, follows its answer to a menu entry and a
 * help page, then drags its launcher and reloads to see that the place is kept. A second test
 * makes sure that the launcher's first place doesn't cover the submit buttons of two screens.
 */
import { expect, test } from './fixtures'

test('the assistant finds the menu entry that a question is about, and stays where it was dragged', async ({
  signIn,
}) => {
  const page = await signIn('sales')
  const launcher = page.getByRole('button', { name: 'AI助手' })
  const panel = page.getByRole('region', { name: 'AI助手' })
  await launcher.click()
  await panel.getByPlaceholder('请输入问题').fill('什么是陌生客户？')
  await page.keyboard.press('Enter')
  const answer = panel.getByText('还没有联系上的潜在客户')
  await answer.getByRole('button', { name: '跳转菜单' }).click()
  await expect(page.getByRole('tab', { name: '陌生客户' })).toBeVisible()
  // The wait for the popup is listed first, so it is listening before the click opens the page.
  const [help] = await Promise.all([
    page.waitForEvent('popup'),
    answer.getByRole('button', { name: '查看文档' }).click(),
  ])
  await expect(help.getByRole('heading', { name: '陌生客户' })).toBeVisible()
  await panel.getByPlaceholder('请输入问题').fill('How do I add a customer?')
  await page.keyboard.press('Enter')
  await expect(panel.getByText('All your customers')).toBeVisible()
  await panel.getByRole('button', { name: '关闭' }).click()

  const before = (await launcher.boundingBox())!
  await page.mouse.move(before.x + 10, before.y + 30)
  await page.mouse.down()
  // From the grip at +10, +30 to -390, -270 is 400 pixels left and 300 up, sent as four moves.
  await page.mouse.move(before.x - 390, before.y - 270, { steps: 4 })
  await page.mouse.up()
  // Letting go must not count as a click, which would open the panel.
  await expect(panel).toBeHidden()
  const dragged = (await launcher.boundingBox())!
  // Across, up to 50 of the 400 pixels may be missing; upwards, the 300 must be exact.
  expect(dragged.x).toBeLessThan(before.x - 350)
  expect(dragged.y).toBe(before.y - 300)
  await page.reload()
  await expect(launcher).toBeVisible()
  expect(await launcher.boundingBox()).toEqual(dragged)
})

test('where the assistant stands at first, it leaves screens their buttons', async ({ signIn }) => {
  const page = await signIn('finance', 'addreceipts')
  await expect(page.getByRole('button', { name: 'AI助手' })).toBeVisible()
  // A trial click does the checks of a real one, including that nothing covers the button, but
  // submits nothing.
  await page.getByRole('button', { name: '提交' }).click({ trial: true })
  await page.goto(page.url().replace('addreceipts', 'payapplyadd'))
  await page.getByRole('button', { name: '提交' }).click({ trial: true })
})
