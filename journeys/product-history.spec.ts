/*
 * Takes a buyer through one product's stock: goods go out, the record of that is read, and then a
 * file, an enquiry note and a supplier's price are handled on other tabs. The locator rows finds
 * its rows afresh at each use, so it serves whichever tab is shown. The steps build on one
 * another, as the record, the file and the note checked later come from earlier steps.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('a buyer takes goods out of stock, and looks after what else belongs to the product', async ({ signIn }) => {
  const page = await signIn('buyer', 'productstock')
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const rows = page.locator('tbody tr:visible')
  const open = (name: string) => page.getByRole('tab', { name, exact: true }).click()
  const choose = async (command: string, stock: string) => {
    await rows.filter({ hasText: stock }).getByRole('button', { name: '操作' }).click()
    await page.getByRole('menuitem', { name: command, exact: true }).click()
  }

  await page.getByLabel('关键词').fill('SL-120')
  await page.keyboard.press('Enter')
  // Zero other rows is also true of an empty table, so it is the row lookup in choose that waits
  // for the product itself.
  await expect(rows.filter({ hasNotText: 'SL-120' })).toHaveCount(0)
  await choose('出库', '900 个')
  await typeInto(dialog('出库'), '5')
  await dialog('出库').getByLabel('货架号').fill('A-3')
  await page.keyboard.press('Enter')
  await said(page, '出库成功')
  // The row shows the remaining stock.
  await choose('出入库记录', '895 个')
  // The change, the stock before and after, and the shelf each have a cell of their own: 900 - 5 =
  // 895.
  for (const cell of ['-5', '900', '895', 'A-3']) {
    await expect(rows.first().getByRole('cell', { name: cell, exact: true })).toBeVisible()
  }

  await open('产品库存')
  await page.getByRole('button', { name: '太阳能花园灯' }).first().click()
  await open('附件')
  // A second's delay on these requests keeps the file in the middle of being stored when the
  // journey leaves the tab.
  await page.route('**/api/store*', (route) => setTimeout(() => route.continue(), 1000))
  const file = { name: 'datasheet.txt', mimeType: 'text/plain', buffer: Buffer.from('30 lm') }
  await page.locator('.file-drop input[type=file]').setInputFiles(file)

  // A typed note, and one that is being stored, are kept after Escape and after a change of tabs.
  await open('询价记录')
  await page.getByTitle('添加沟通记录').click()
  const messages = dialog('询价沟通记录')
  await typeInto(messages, '800个能否43？')
  await page.keyboard.press('Escape')
  await messages.getByRole('button', { name: '保存' }).click()
  await expect(messages.locator('tbody')).toContainText('800个能否43？')
  await page.keyboard.press('Escape')
  await open('附件')
  await expect(page.getByRole('cell', { name: 'datasheet.txt' })).toBeVisible()

  await open('供应商')
  await rows.first().getByRole('button', { name: '更新' }).click()
  await typeInto(dialog('更新报价'), '43')
  // The typed price shows in the row before it is saved, and cancelling must bring back 44.00.
  await expect(rows.first()).toContainText('43.00 CNY')
  await dialog('更新报价').getByRole('button', { name: '取消' }).click()
  await expect(rows.first()).toContainText('44.00 CNY')
})
