import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** Two clicks at one place, wherever the first one has led. */
async function doubleClick(target: Locator) {
  const { x, y, height } = (await target.boundingBox())!
  await target.page().mouse.click(x + 8, y + height / 2, { clickCount: 2, delay: 100 })
}

/** Two Enters, 150 milliseconds apart by the page's clock, also if the machine is slower. */
async function enterTwice({ clock, keyboard }: Page) {
  await clock.install()
  await clock.pauseAt(Date.now() + 10_000)
  await keyboard.press('Enter')
  await clock.runFor(150)
  await keyboard.press('Enter')
  await clock.resume()
}

test('a double click and two quick Enters do a thing once, but add two lines, which come into sight', async ({
  signIn,
}) => {
  const page = await signIn('buyer', 'waitbuyproduct?from=purchasedetail&cmd=edit&id=1')
  // On a laptop at 150 %, the new lines are below the edge.
  await page.setViewportSize({ width: 1280, height: 593 })
  const bins = page.getByTitle('删除费用')
  const add = page.getByRole('button', { name: '新增费用' })
  await add.waitFor()
  await doubleClick(add)
  await expect(bins).toHaveCount(2)
  await expect(bins.last()).toBeInViewport({ ratio: 1 })
  await doubleClick(add)
  await expect(bins).toHaveCount(4)
  await expect(bins.last()).toBeInViewport({ ratio: 1 })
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
