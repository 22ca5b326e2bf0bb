/*
 * Follows one sentence, typed at the end of a generated mail, through every place the text travels
 * to: the template dialog, the saved template and finally the window for sending. In between, the
 * template gets a variable, a colleague's template is opened for reading, and two dialogs are
 * worked with the keyboard alone. The editors are iframes, so text is checked through their frame
 * bodies, while typing goes to whatever has the focus.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('a mail that the AI wrote is improved, kept as a template, changed there and sent', async ({ signIn }) => {
  const page = await signIn('sales', 'developmentlettersupper')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // Locators are resolved anew at each use, so this one serves for every dialog that opens in
  // turn, as does the text locator further down.
  const dialog = page.getByRole('dialog')
  const tab = (name: string) => page.getByRole('tablist', { name: '已打开的页面' }).getByRole('tab', { name })
  await page.getByRole('tab', { name: '模板设置' }).click()
  await page.getByRole('tabpanel').getByRole('button', { name: 'Scrivel' }).click()

  const mail = page.locator('.scrivel iframe').contentFrame().locator('body')
  await page.getByRole('treeitem', { name: '认证' }).locator('label').first().click()
  await button('生成').click()
  await expect(mail).toContainText('solar lanterns')
  await expect(mail).not.toContainText('ISO 9001')
  // This puts the focus into the mail and the caret at its end, so the sentence typed next is
  // appended. Its leading blank parts it from the text before.
  await mail.press('Control+End')
  await page.keyboard.type(' See you in Cologne.')

  await button('存为模板').click()
  await typeInto(dialog, 'After the fair')
  // Finding the sentence here shows that the template takes the mail as edited, not as generated.
  await expect(dialog.locator('iframe').contentFrame().locator('body')).toContainText('See you in Cologne.')
  await button('保存模板').click()
  await said(page, '保存成功。可在高级开发信模板中查看。')

  await tab('开发信').click()
  await button('刷新列表').click()
  const template = page.getByRole('row', { name: /After the fair/ })
  await expect(template).toContainText('for your business')
  await template.getByRole('button', { name: '修改' }).click()
  const text = dialog.locator('iframe').contentFrame().locator('body')
  await expect(text).toContainText('See you in Cologne.')
  // A click could miss the editor while the dialog is still opening.
  await text.press('Control+End')
  await dialog.getByRole('button', { name: /^认证/ }).click()
  // The variable follows the full stop directly, without a blank, so it went in at the caret that
  // Control+End had set, although the click on the button came in between.
  await expect(text).toContainText('See you in Cologne.{认证}')
  await dialog.getByRole('button', { name: '保存' }).click()
  // The row lies behind the dialog, so the test waits until the dialog is gone before it reads the
  // changed template.
  await expect(dialog).toHaveCount(0)
  await expect(template).toContainText('{认证}')

  // A colleague's template can be read and copied, but not changed.
  await page
    .getByRole('row', { name: /展会邀请/ })
    .getByText('查看')
    .click()
  await expect(text).toContainText('{见面地点}')
  await expect(text).not.toHaveAttribute('contenteditable', 'true')
  await expect(dialog.getByRole('button', { name: '保存' })).toBeDisabled()
  await page.keyboard.press('Escape')

  // Enter in the name moves to the text and skips the checkbox, which a typed blank would change.
  await page.getByRole('tabpanel').getByRole('button', { name: '添加' }).first().click()
  await typeInto(dialog, 'Spring')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Dear friend')
  await expect(text).toHaveText(/Dear friend/)
  await expect(dialog.getByRole('checkbox', { name: '共享' })).not.toBeChecked()
  await dialog.getByRole('button', { name: '关闭' }).click()

  // After each text of a variable, the next one can be typed, until Escape.
  await page.getByRole('tab', { name: '变量设置' }).click()
  await page.getByRole('row', { name: /^认证/ }).getByText('添加HTML').click()
  // Keys go to the focused element, so typing has to wait until the editor has the focus. The same
  // check after saving shows that a further text could follow without a click.
  await expect(dialog.locator('iframe')).toBeFocused()
  await page.keyboard.type('BSCI')
  await button('保存').click()
  await said(page, '添加成功')
  await expect(dialog.locator('iframe')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(dialog).toHaveCount(0)

  // The first tab stayed open all the while, and the mail in it must still hold the added sentence
  // when it is sent.
  await tab('Scrivel').click()
  await button('发送').click()
  await expect(page.locator('.compose iframe').contentFrame().locator('body')).toContainText('See you in Cologne.')
  await expect(page.getByLabel('主题', { exact: true })).toHaveValue(/for your business/)
})
