/*
 * Takes an account from its creation to its end, with the administrator in one browser context and
 * the new colleague in another. The administrator adds a department and a person, passing the
 * form's refusals on the way. The colleague then logs in and is at work when his account is
 * switched off. Both pages stay open, so each side's effect on the other can be seen.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

test('a new colleague gets a department, an account and rights; once disabled, he is refused', async ({
  signIn,
  browser,
  service,
}) => {
  const page = await signIn('admin', 'setting')
  await page.getByRole('button', { name: '部门人员' }).click()
  const people = page.getByRole('dialog', { name: '部门人员' })
  const department = (name: string) => people.getByRole('listitem').filter({ hasText: name })
  await department('销售部').getByRole('button', { name: '添加子部门' }).click()
  // The name is typed without choosing a field, so the button must have put the focus into the new
  // entry.
  await page.keyboard.type('华南组')
  await page.keyboard.press('Enter')
  await expect(department('华南组')).toBeVisible()

  await people.getByRole('button', { name: '添加人员' }).click()
  const form = page.getByRole('dialog', { name: '添加人员' })
  const submit = form.getByRole('button', { name: '提交' })
  await submit.click()
  await said(page, '请选择部门')
  await form.getByLabel('部门').click()
  await page.keyboard.type('华南')
  await page.getByRole('option', { name: '华南组' }).click()
  await form.getByLabel('姓名').fill('赵六')
  await form.getByLabel('手机号').fill('13911112222')
  await form.getByLabel('密码').fill('12345')
  await submit.click()
  await expect(form.getByText('密码长度最低6位')).toBeVisible()
  await form.getByLabel('密码').fill('123456')
  await form.getByText('销售员', { exact: true }).click()
  await expect(form.getByText('没有权限“销售”，销售员看不到自己的客户')).toBeVisible()
  // The exact match is needed because "销售" is also part of "销售员" and "销售部". The warning goes once
  // the role has the right it depends on.
  await form.getByText('销售', { exact: true }).click()
  await expect(form.getByText('没有权限')).toBeHidden()
  await submit.click()
  await said(page, '添加成功')
  // The form stays open after a success, so it is closed by hand before the list is used.
  await form.getByRole('button', { name: '取消' }).click()
  const row = people.getByRole('row', { name: /赵六/ })
  await expect(row).toContainText('华南组')

  // A context of its own keeps his cookies and storage apart from the administrator's.
  const context = await browser.newContext()
  const own = await context.newPage()
  const logIn = async () => {
    await own.getByPlaceholder('手机号 | 邮箱').fill('13911112222')
    await own.getByPlaceholder('密码').fill('123456')
    await own.keyboard.press('Enter')
  }
  await own.goto(service.origin)
  await own.getByRole('button', { name: '不再提示' }).click()
  await logIn()
  await expect(own.getByRole('button', { name: /赵六/ })).toBeVisible()
  await own.getByRole('dialog', { name: '点击可跳转到相应功能' }).getByRole('button', { name: '关闭' }).click()
  await own.getByRole('navigation').getByText('通知公告').click()
  await choose(own.locator('.toolbar'), '选择发布人', '赵六')
  await expect(own.getByText('暂无公告')).toBeVisible()

  await row.locator('.el-switch').click()
  await said(page, '操作成功')
  // Nothing reloads his page here. Filling the login fields waits for them to appear, so this
  // works only if the switch has thrown him out.
  await logIn()
  await expect(own.getByText('账号已停用，请联系管理员')).toBeVisible()
  await context.close()
})
