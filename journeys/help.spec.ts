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

  const before = (await launcher.boundingBox())!
  await page.mouse.move(before.x + 30, before.y + 30)
  await page.mouse.down()
  await page.mouse.move(before.x - 370, before.y - 270, { steps: 4 })
  await page.mouse.up()
  await expect(panel).toBeHidden()
  await page.reload()
  await expect(launcher).toBeVisible()
  expect(await launcher.boundingBox()).toMatchObject({ x: before.x - 400, y: before.y - 300 })
})
