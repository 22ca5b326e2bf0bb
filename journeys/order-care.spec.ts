/*
 * Takes one order through three changes: a shipment made from its detail pane, a new creation date
 * and a new owner. The last two start from the ticked row and the same menu, so the row must be
 * ticked again after the list has been loaded anew.
 */
import { expect, test } from './fixtures'
import { typeInto } from './type'

test('an order goes whole onto a shipment, gets another date and passes to a colleague, by keyboard', async ({
  signIn,
}) => {
  const page = await signIn('sales', 'offer?type=3&keyword=Lighthouse')
  const rows = page.getByRole('tabpanel', { name: '订单列表' }).locator('tbody tr')
  const row = rows.first()
  const { keyboard } = page
  const operation = async (name: string) => {
    await page.getByRole('button', { name: '操作', exact: true }).click()
    await page.getByRole('menuitem', { name, exact: true }).click()
  }

  await row.getByRole('button', { name: /^SO/ }).click()
  await page.getByRole('button', { name: '生成出运单' }).click()
  const shipment = page.getByRole('dialog', { name: '生成出运单' })
  await typeInto(shipment, 'CY-1')
  for (const key of ['Tab', 'Tab', 'ArrowDown']) await keyboard.press(key)
  // Typing replaces the day that was chosen in the calendar.
  await page.locator('td:focus').press('Enter')
  // Waits until the chosen day stands in the field, as the typing must come after it.
  await expect(shipment.locator('input:focus')).toHaveValue(/^2/)
  await keyboard.type('2030-01-05')
  // The first Enter accepts the date, the second submits the form.
  for (const key of ['Enter', 'Enter']) await keyboard.press(key)
  await expect(shipment).toHaveCount(0)
  await page.getByRole('tab', { name: '采购出运发货' }).click()
  await expect(page.getByRole('complementary')).toContainText('CY-1')
  await page.getByRole('complementary').getByTitle('关闭').click()

  await row.getByRole('checkbox').check()
  await operation('修改创建时间')
  await typeInto(page.getByRole('dialog'), '2024-02-03 10:00:00')
  for (const key of ['Enter', 'Enter']) await keyboard.press(key)
  // The old date sends the order to the end of the list, and its tick is lost.
  await expect(rows.last()).toContainText('2024-02-03 10:00:00')
  await expect(rows.last().getByRole('checkbox')).not.toBeChecked()

  await rows.last().getByRole('checkbox').check()
  await operation('转移创建人')
  await typeInto(page.getByRole('dialog'), '赵一鸣')
  await keyboard.press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // The order now belongs to the colleague and leaves this user's list.
  await expect(page.getByText('2024-02-03 10:00:00')).toHaveCount(0)
})
