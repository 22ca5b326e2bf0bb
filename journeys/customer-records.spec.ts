/*
 * Three journeys cover what is kept beside a customer's main record: files and delivery addresses,
 * the address book, and the search for duplicates. Rows are found by their text, so the texts
 * typed in one step are the handles for the next. Several steps leave a form early or switch tabs
 * to tell values that are only shown from values that are stored.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('a customer gets files, one of them from a phone, and a consignee address', async ({ signIn }) => {
  const page = await signIn('sales', 'companydetail?id=1')
  const dialog = page.getByRole('dialog')
  const confirm = page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '删除' })
  const row = (text: string) => page.getByRole('row').filter({ hasText: text })

  await page.getByRole('tab', { name: '附件' }).click()
  await expect(page.getByText('Enquiry spring range.txt')).toBeVisible()
  // The wait is set up before the click that asks for the code. The answer's `Data` is the address
  // a phone would open.
  const code = page.waitForResponse(/getQrcode/)
  await page.getByRole('button', { name: '添加' }).click()
  // A second page in the same browser context plays the phone.
  const phone = await page.context().newPage()
  await phone.goto((await (await code).json()).Data)
  await phone
    .locator('input')
    .setInputFiles({ name: 'Label.txt', mimeType: 'text/plain', buffer: Buffer.from('label') })
  await expect(dialog.getByText('Label.txt')).toBeVisible()
  await phone.close()
  await dialog.getByRole('button', { name: '载入最新附件' }).click()
  await dialog
    .locator('input[type=file]')
    .setInputFiles({ name: 'scan.txt', mimeType: 'text/plain', buffer: Buffer.from('marks') })
  await expect(dialog.getByText('scan.txt')).toBeVisible()
  // Loading the latest files must not list the phone's file a second time.
  await expect(dialog.getByText('Label.txt')).toHaveCount(1)

  await dialog.getByRole('button', { name: '修改文件名' }).click()
  const name = page.getByLabel('新文件名 scan.txt')
  // The new name is typed without an ending; the list later shows "Carton drawing.txt", so the
  // ending is kept.
  await name.fill('Carton drawing')
  await name.press('Enter')
  await page
    .getByRole('dialog', { name: '修改文件名' })
    .getByRole('button', { name: /关闭|Close/ })
    .click()
  await dialog.getByRole('button', { name: '提交' }).click()
  // Files alone aren't enough: without a description the form stays open and asks for one.
  await expect(dialog.getByText('请输入内容')).toBeVisible()
  await dialog.getByLabel('内容').fill('新唛头')
  await dialog.getByRole('button', { name: '提交' }).click()
  // A list of patterns also fixes the number and the order of the rows. Two files handed in
  // together give two rows with the same description.
  await expect(row('新唛头')).toHaveText([/Carton drawing\.txt/, /Label\.txt/])

  await row('Label.txt').getByTitle('修改').click()
  await expect(dialog.getByText('载入最新附件')).toBeHidden()
  // The description belongs to a single file from here on: changing it for Label.txt gives that
  // row a text of its own.
  await dialog.getByLabel('内容').fill('旧标签')
  await dialog.getByRole('button', { name: '提交' }).click()
  await expect(row('旧标签')).toContainText('Label.txt')
  await row('旧标签').getByTitle('删除').click()
  await confirm.click()
  await expect(row('旧标签')).toBeHidden()

  await page.getByRole('tab', { name: '收货地址' }).click()
  await page.getByRole('button', { name: '添加' }).click()
  await typeInto(dialog, 'Pine Depot')
  // Enter in a field hands in the form. The address is still missing, which must be told.
  await dialog.getByLabel('收货人').press('Enter')
  await said(page, '请输入收货地址')
  await dialog.getByLabel('收货地址').fill('Dock 4\nBristol')
  await dialog.getByRole('button', { name: '提交' }).click()
  await row('Pine Depot').getByTitle('查看').click()
  await dialog.getByLabel('联系人').fill('Gate office')
  // The row follows the field while the dialog is still open, before anything is handed in.
  await expect(row('Pine Depot')).toContainText('Gate office')
  await dialog.getByRole('button', { name: '提交' }).click()
  await row('Harbour & Pine').getByTitle('删除').click()
  await confirm.click()
  // Leaving the tab and coming back shows whether the change and the deletion last.
  await page.getByRole('tab', { name: '附件' }).click()
  await page.getByRole('tab', { name: '收货地址' }).click()
  await expect(row('Gate office')).toBeVisible()
  await expect(row('Harbour & Pine')).toBeHidden()
})

test('the address book shows private entries to their creator alone', async ({ signIn }) => {
  // Both users are signed in at once, so the manager can look for entries the salesperson has just
  // made.
  const [sales, manager] = await Promise.all([signIn('sales', 'addresslist'), signIn('manager', 'addresslist')])
  const dialog = sales.getByRole('dialog')
  await sales.bringToFront()
  for (const [name, attr] of [
    ['Ana Public', '全公司可见'],
    ['Ana Private', '仅自己可见'],
  ]) {
    await sales.getByRole('button', { name: '添加' }).click()
    await typeInto(dialog, name)
    await choose(dialog, '属性', attr)
    await dialog.getByRole('button', { name: '确定' }).click()
    await expect(sales.getByRole('row', { name })).toBeVisible()
  }

  await sales.getByRole('row', { name: 'Ana Public' }).getByTitle('修改').click()
  await dialog.getByLabel('姓名').fill('Bea')
  // The typed name is shown in the list at once, and cancelling must bring back the former one.
  await expect(sales.getByRole('cell', { name: 'Bea' })).toBeVisible()
  await dialog.getByRole('button', { name: '取消' }).click()
  await expect(sales.getByRole('cell', { name: 'Ana Public' })).toBeVisible()

  await manager.getByLabel('关键词').fill('ana')
  await manager.getByRole('button', { name: '搜索' }).click()
  // Exactly one row may match. A search for "ana" in small letters finds the public entry, and the
  // private one stays out.
  await expect(manager.getByRole('row').filter({ hasText: 'Ana' })).toHaveText([/Ana Public/])
  await manager.getByRole('row', { name: 'Ana Public' }).getByTitle('删除').click()
  await manager.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  // The manager sees the public entry but can't delete it, because somebody else made it.
  await said(manager, '不能删除他人的通讯录')
})

test('a search for duplicates that finds nothing keeps the lines of the one before', async ({ signIn }) => {
  const page = await signIn('sales', 'customerfindingduplicate')
  const search = async (word: string) => {
    await page.getByLabel('关键词').fill(word)
    await page.getByRole('button', { name: '搜索', exact: true }).click()
  }
  await search('harbour & pine')
  await expect(page.getByRole('row', { name: /KH1001/ })).toHaveCount(3)
  await choose(page.locator('.screen'), '类型', '公司编码')
  // "KH" has no duplicates among the company codes. The three rows of the earlier search must
  // outlast the message.
  await search('KH')
  await said(page, '没有重复 公司编码')
  await expect(page.getByRole('row', { name: /KH1001/ })).toHaveCount(3)
})
