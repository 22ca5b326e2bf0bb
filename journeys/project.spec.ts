/*
 * Follows one project from a form closed half-way to a finished entry with a note of progress.
 * Adding and changing use a dialog found by the same name, so one set of locators works for both.
 * The name typed first carries through: it is the kept draft, and later it finds the row.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

test('a project is begun, put aside, finished, changed and followed up', async ({ signIn }) => {
  const page = await signIn('sales', 'project')
  const dialog = page.getByRole('dialog', { name: '项目' })
  const add = page.getByRole('button', { name: '新增' })
  const name = dialog.getByLabel('名称')
  const close = dialog.getByRole('button', { name: '取消' })

  // The form keeps a project that was begun, also after the user has looked at another one.
  await add.click()
  await name.fill('广交会样品间')
  await close.click()
  await page.getByRole('button', { name: /^XM/ }).first().click()
  await page.getByRole('button', { name: '修改项目' }).click()
  // The draft must not spill into the form of an existing project.
  await expect(name).not.toHaveValue('广交会样品间')
  await close.click()
  await page.getByRole('button', { name: /^XM/ }).first().click()
  await add.click()
  await expect(name).toHaveValue('广交会样品间')
  // No status has been chosen yet, so this is refused and the dialog stays open for the choice.
  await dialog.getByRole('button', { name: '提交' }).click()
  await said(page, '请选择项目状态')
  await choose(dialog, '状态', '进行中')
  await dialog.getByRole('button', { name: '提交' }).click()
  await said(page, '添加成功')

  const row = page.getByRole('row', { name: /广交会样品间/ })
  await row.getByRole('button').click()
  await page.getByRole('button', { name: '更新进度' }).click()
  const progress = page.getByRole('dialog', { name: '新增进度' })
  await progress.getByLabel('描述').fill('展位已订')
  await progress.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('complementary')).toContainText('展位已订')
  await expect(row).toContainText('展位已订')
})
