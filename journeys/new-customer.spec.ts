/*
 * Fills the customer dialog over and over without leaving it, and checks what is kept, corrected
 * or cleared between one save and the next. The first test follows the order of two contacts
 * through form, list and detail pane. The second types new data over a saved customer and stores
 * it as another. New contacts are added at the top, so the position of a name or mail field
 * changes during a test.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('a new customer with two contacts, the second one made the first', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist')
  await page.getByRole('button', { name: '新增' }).click()
  const dialog = page.getByRole('dialog', { name: '新增客户' })
  const save = dialog.getByRole('button', { name: '保存客户资料' })
  const row = page.getByRole('row', { name: /Nordlys AS/ })
  // The dialog is closed first because the search field lies behind it. Enter fetches the list
  // again, so the row shows what was really stored.
  const search = async () => {
    await dialog
      .getByRole('button', { name: /关闭|Close/ })
      .first()
      .click()
    await page.getByLabel('关键词').first().fill('Nordlys AS')
    await page.getByLabel('关键词').first().press('Enter')
  }

  // The name is put together out of order: "ordlys A", then N at the start and S at the end give
  // "Nordlys AS". This works only if the field leaves the caret where the keys put it.
  await typeInto(dialog, 'ordlys A')
  await page.keyboard.press('Home')
  await page.keyboard.type('N')
  await page.keyboard.press('End')
  await page.keyboard.type('S')
  await choose(dialog, '国家地区', /挪威/)
  await dialog.getByLabel('姓名').fill('Contact A')
  await dialog.getByLabel('邮箱').fill('a@nordlys.example')
  const festival = dialog.getByPlaceholder('节日，勾选可提醒')
  await festival.click()
  await page.keyboard.type('2026-05-06')
  await page.keyboard.press('Enter')
  // A full date is typed, but the field keeps only month and day, since a festival returns each
  // year.
  await expect(festival).toHaveValue('05-06')
  // Level and source are still empty, so this save must be refused with a message at each of them.
  await save.click()
  await said(page, '数据格式有误')
  await expect(dialog.getByText('请选择级别')).toBeVisible()
  await expect(dialog.getByText('请选择来源')).toBeVisible()

  await choose(dialog, '级别')
  await choose(dialog, '来源')
  // The button moves up as the errors vanish.
  await expect(dialog.locator('.el-form-item__error')).toHaveCount(0)
  await save.click()
  await said(page, 'Nordlys AS')
  await expect(dialog.getByText('1个联系人')).toBeVisible()
  for (const name of ['验证有效性', '全选', '写邮件']) await expect(dialog.getByRole('button', { name })).toBeVisible()
  await expect(row).toContainText('Contact A')

  await dialog.getByRole('button', { name: '添加联系人' }).click()
  // The added contact stands above Contact A, so the first name field is now the empty one.
  await dialog.getByLabel('姓名').first().fill('Contact B')
  await save.click()
  await said(page, '修改成功')
  await expect(dialog.getByText('2个联系人')).toBeVisible()
  await search()
  // The list shows a customer's first contact, which is now B. This is the state that the change
  // of order below reverses.
  await expect(row).toContainText('Contact B')

  // The form for the next customer is empty, even if the answer for the former one comes late.
  const company = dialog.getByLabel('公司名')
  let answer = () => {}
  const slow = new Promise<void>((resolve) => (answer = resolve))
  // The request is held so that the dialog opens before its data is there. Until then it must show
  // no company field at all, rather than one with the former customer's name.
  await page.route(/beforeCompanyDetailInit/i, async (route) => {
    await slow
    await route.continue()
  })
  await page.getByRole('button', { name: '新增' }).click()
  await expect(dialog).toBeVisible()
  await expect(company).toHaveCount(0)
  answer()
  await expect(company).toHaveValue('')
  await expect(dialog.getByText('1个联系人')).toBeVisible()
  // The emptied form must not start with complaints about fields that nobody has filled yet.
  await expect(dialog.getByText('请选择国家地区')).toHaveCount(0)
  await dialog
    .getByRole('button', { name: /关闭|Close/ })
    .first()
    .click()

  await row.getByRole('button', { name: 'Nordlys AS' }).click()
  const detail = page.getByRole('complementary')
  await detail.getByRole('tab', { name: '资料' }).click()
  await detail.getByLabel('允许账期').scrollIntoViewIfNeeded()
  // B is first and A second, so index 1 moves A to the top. The form, the summary and, after a new
  // search, the list must all follow.
  await detail.getByTitle('将联系人置顶').nth(1).click()
  await expect(detail.getByLabel('姓名').first()).toHaveValue('Contact A')
  await expect(detail.getByRole('definition').first()).toHaveText('Contact A')
  await page.getByLabel('关键词').first().press('Enter')
  await expect(row).toContainText('Contact A')
})

test('business cards typed one over the other: what was refused is corrected, and each becomes a customer', async ({
  signIn,
}) => {
  const page = await signIn('sales', 'customerlist')
  await page.getByRole('button', { name: '新增' }).click()
  const dialog = page.getByRole('dialog', { name: '新增客户' })
  const save = dialog.getByRole('button', { name: '保存客户资料' })
  const [name, email] = [dialog.getByLabel('姓名'), dialog.getByLabel('邮箱')]

  await typeInto(dialog, 'Nordlys AS')
  await choose(dialog, '国家地区', /挪威/)
  await choose(dialog, '级别')
  await choose(dialog, '来源')
  const own = ['客户编码', '电话', '手机', '地址'].map((label) => dialog.getByLabel(label, { exact: true }))
  // The four fields get "Kai 0" to "Kai 3", so a value that turns up in the wrong field would be
  // noticed.
  for (const [at, field] of own.entries()) await field.fill(`Kai ${at}`)
  await name.fill('Ann')
  // An address pasted with a name around it is cut down to the bare address, as the check after
  // saving shows.
  await email.fill('Ann <ann@nordlys.example>')
  await dialog.getByRole('button', { name: '添加联系人' }).click()
  await name.first().fill('Bob')
  await email.first().fill('bob@nordlys')
  await save.click()
  await page.getByRole('dialog', { name: '保存客户结果' }).getByRole('button', { name: '确定' }).click()
  // Bob was typed above Ann, but his address has no ending and is refused. After the save Ann
  // stands first and Bob second, so the correction goes to index 1.
  await expect(email.first()).toHaveValue('ann@nordlys.example')
  await expect(email.nth(1)).toHaveValue('bob@nordlys')
  await email.nth(1).fill('bob@nordlys.example')
  // Only the case of the name changes, and this must alter the same customer, not make a second
  // one.
  await dialog.getByLabel('公司名').fill('NORDLYS AS')
  await save.click()
  await said(page, '修改成功')

  // The next customer has the same address, which is typed again.
  await dialog.getByLabel('公司名').fill('Birkenhof GmbH')
  // The text equals what is already there, but typing it again marks it as meant for the new
  // customer.
  await own[3].fill('Kai 3')
  await name.first().fill('Carl')
  await email.first().fill('carl@birkenhof.example')
  await save.click()
  await page.getByRole('button', { name: '另存为新客户' }).click()
  await said(page, 'Birkenhof GmbH')
  // Fields left alone are emptied because they belonged to the former customer. Only index 3, the
  // address typed again, keeps its value.
  for (const [at, field] of own.entries()) await expect(field).toHaveValue(at === 3 ? 'Kai 3' : '')
  // Carl was typed over Ann, and Bob was not touched. Only Carl goes along to the new customer,
  // while the old one keeps Ann, as the last line checks.
  await expect(dialog.getByText('1个联系人')).toBeVisible()
  await expect(page.getByRole('row', { name: /Birkenhof GmbH/ })).toContainText('Carl')
  await expect(page.getByRole('row', { name: /NORDLYS AS/ })).toContainText('Ann')
})
