import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** Two clicks at one place, wherever the first one has led. */
async function doubleClick(target: Locator) {
  const { x, y, height } = (await target.boundingBox())!
  const { mouse } = target.page()
  await mouse.move(x + 8, y + height / 2)
  for (const clickCount of [1, 2]) {
    await mouse.down({ clickCount })
    await mouse.up({ clickCount })
    await target.page().waitForTimeout(200)
  }
}

/** Two Enters, 150 milliseconds apart by their time stamps, also if the machine is slower. */
async function enterTwice(page: Page) {
  const keyboard = await page.context().newCDPSession(page)
  const enter = { key: 'Enter', code: 'Enter', text: '\r', windowsVirtualKeyCode: 13 }
  const now = Date.now() / 1000
  for (const timestamp of [now, now + 0.15]) {
    for (const type of ['keyDown', 'keyUp'] as const)
      await keyboard.send('Input.dispatchKeyEvent', { ...enter, type, timestamp })
    await page.waitForTimeout(200)
  }
}

test('a double click and two quick Enters do a thing once, but add two lines', async ({ signIn }) => {
  const page = await signIn('buyer', 'waitbuyproduct?from=purchasedetail&cmd=edit&id=1')
  const bins = page.getByTitle('删除费用')
  const add = page.getByRole('button', { name: '新增费用' })
  await add.waitFor()
  await doubleClick(add)
  await expect(bins).toHaveCount(2)
  await doubleClick(add)
  await expect(bins).toHaveCount(4)
  await doubleClick(bins.first())
  await expect(bins).toHaveCount(3)
  await bins.first().focus()
  await enterTwice(page)
  await expect(bins).toHaveCount(2)

  const orders = await signIn('sales', 'offer?type=3')
  const number = orders.getByRole('button', { name: /^SO\d+/ }).first()
  await number.waitFor()
  await doubleClick(number)
  await expect(orders.getByRole('complementary').last()).toBeVisible()
})
