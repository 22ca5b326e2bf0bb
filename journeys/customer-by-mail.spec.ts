/*
 * One enquiry travels between two browser pages: `outside` belongs to the person who writes in,
 * `page` to the salesperson who answers. The mail becomes a customer record, the reply carries a
 * signature and a file, and the answer comes back to the salesperson as a notice and a new mail.
 * Each side waits until the other's message is visible, so the order of steps can't be changed.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('somebody asks by mail, becomes a customer, gets a quotation and answers it', async ({
  page: outside,
  signIn,
  service,
}) => {
  await outside.goto(service.origin + '/outside')
  await outside.getByLabel("Sender's email").fill('nina@falkhaven.example')
  await outside.getByLabel('Name').fill('Nina Falk')
  await outside.getByLabel('To', { exact: true }).selectOption({ value: 'sales@demo.example' })
  await outside.getByLabel('Subject').fill('Solar lanterns')
  // The angle brackets check that the text is shown as written: taken for markup, <800> would
  // vanish from the mail.
  await outside.getByLabel('Text', { exact: true }).fill('Hello,\nplease quote <800> solar lanterns.')
  await outside.getByRole('button', { name: 'Send' }).first().click()
  // The emptied subject tells that the form has been dealt with before the salesperson signs in.
  await expect(outside.getByLabel('Subject')).toHaveValue('')

  const page = await signIn('sales', 'email')
  const mail = page.getByRole('region', { name: '邮件详情' })
  // Locators are evaluated anew at each use, so this one also finds the reply that arrives later.
  const titles = page.getByRole('grid', { name: '所有邮件' }).getByRole('row')
  await titles.filter({ hasText: 'Solar lanterns' }).first().click()
  await expect(mail).toContainText('please quote <800> solar lanterns.')
  await mail.getByRole('button', { name: /Nina Falk/ }).click()
  await page
    .getByRole('dialog', { name: /nina@falkhaven/ })
    .getByRole('button', { name: '客户建档' })
    .click()
  const dialog = page.getByRole('dialog', { name: '添加客户' })
  await typeInto(dialog, 'Falkhaven AB')
  await choose(dialog, '国家地区', /瑞典/)
  await choose(dialog, '级别')
  await choose(dialog, '来源')
  await dialog.getByRole('button', { name: '保存客户资料' }).click()
  await said(page, 'Falkhaven AB')
  await dialog.getByRole('button', { name: '关闭' }).first().click()

  await mail.getByRole('button', { name: '回复', exact: true }).click()
  // The keyboard types into whatever has the focus, so the test first waits until the signature
  // shows that the letter is there.
  await expect(page.frameLocator('.compose iframe').locator('.crm-email-sign')).toBeVisible()
  await page.keyboard.type('Here is our quotation.')
  const file = { name: 'Quotation.txt', mimeType: 'text/plain', buffer: Buffer.from('USD 4.85') }
  await page.locator('.compose input[type=file]').first().setInputFiles(file)
  await page.getByRole('button', { name: '发送', exact: true }).click()
  await said(page, '已发送')

  await expect(outside.getByText('Here is our quotation.')).toBeVisible()
  await expect(outside.getByRole('link', { name: 'Quotation.txt' })).toBeVisible()
  await outside.getByPlaceholder('What to write').first().fill('We take 800.')
  await outside.getByRole('button', { name: 'Reply' }).first().click()
  // The notice has to appear while the salesperson's page stays open, without a reload.
  await expect(page.getByRole('alert').filter({ hasText: 'Re: Solar lanterns' })).toBeVisible()
  await page.getByRole('button', { name: '邮箱', exact: true }).click()
  await titles.filter({ hasText: 'Re: Solar lanterns' }).first().click()
  await expect(mail).toContainText('We take 800.')
})
