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
  const answer = panel.getByText('“陌生客户”在左侧菜单')
  await answer.getByRole('button', { name: '跳转菜单' }).click()
  await expect(page.getByRole('tab', { name: '陌生客户' })).toBeVisible()
  const [help] = await Promise.all([
    page.waitForEvent('popup'),
    answer.getByRole('button', { name: '查看文档' }).click(),
  ])
  await expect(help.getByRole('heading', { name: '陌生客户' })).toBeVisible()
  await panel.getByRole('button', { name: '关闭' }).click()

  // At the window's edge it shows only partly, to leave the button below it free.
  await expect.poll(async () => (await launcher.boundingBox())!.x).toBeGreaterThan(1250)
  const before = (await launcher.boundingBox())!
  await page.mouse.move(before.x + 10, before.y + 30)
  await page.mouse.down()
  await page.mouse.move(before.x - 390, before.y - 270, { steps: 4 })
  await page.mouse.up()
  await expect(panel).toBeHidden()
  const dragged = (await launcher.boundingBox())!
  expect(dragged.x).toBeLessThan(before.x - 350)
  expect(dragged.y).toBe(before.y - 300)
  await page.reload()
  await expect(launcher).toBeVisible()
  expect(await launcher.boundingBox()).toEqual(dragged)
})

test('the assistant leaves an editor its buttons, also after a dialog', async ({ signIn }) => {
  const page = await signIn('sales', 'inquiryadd')
  const place = () => expect.poll(async () => (await page.locator('.launcher').boundingBox())!.x)
  await place().toBeGreaterThan(1250)
  await page.getByRole('button', { name: '选择产品' }).click()
  await place().toBeLessThan(1250)
  await page.keyboard.press('Escape')
  await place().toBeGreaterThan(1250)
})
