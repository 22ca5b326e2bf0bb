import type { Locator } from '@playwright/test'
import { expect, test } from './fixtures'

/** Two clicks at one place, wherever the first one has led. */
async function doubleClick(target: Locator, gap: number) {
  const { x, y, height } = (await target.boundingBox())!
  const { mouse } = target.page()
  await mouse.move(x + 8, y + height / 2)
  for (const clickCount of [1, 2]) {
    await mouse.down({ clickCount })
    await mouse.up({ clickCount })
    await target.page().waitForTimeout(gap)
  }
}

test('a double click and two quick Enters do a thing once, and nothing to what comes next', async ({ signIn }) => {
  const page = await signIn('buyer', 'waitbuyproduct?from=purchasedetail&cmd=edit&id=1')
  const bins = page.getByTitle('删除费用')
  const add = page.getByRole('button', { name: '新增费用' })
  for (const lines of [1, 2, 3, 4]) {
    await add.click()
    await expect(bins).toHaveCount(lines)
    await page.waitForTimeout(500)
  }
  await doubleClick(bins.first(), 150)
  await expect(bins).toHaveCount(3)
  await page.waitForTimeout(500)
  await doubleClick(bins.first(), 400)
  await expect(bins).toHaveCount(2)
  await bins.first().focus()
  for (let presses = 0; presses < 2; presses++) await page.keyboard.press('Enter', { delay: 50 })
  await expect(bins).toHaveCount(1)

  const orders = await signIn('sales', 'offer?type=3')
  const number = orders.getByRole('button', { name: /^SO\d+/ }).first()
  await number.hover()
  await doubleClick(number, 200)
  await expect(orders.getByRole('complementary').last()).toBeVisible()
})
