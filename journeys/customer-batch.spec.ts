/*
 * A salesperson transfers two customers and merges two others in the batch menu, then searches the
 * list by keyword. The browser does the visible work, while the test reads and changes the stored
 * records directly through `companies`. The steps build on one signed-in page: each search
 * replaces the list from which `run` ticks its rows.
 */
import type { Page } from '@playwright/test'
import { companies } from '../demo-backend/customers/records'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })

/**
 * The named customers must be in the list as it stands, because `row` looks at the current page.
 * Callers search first when they need others.
 */
async function run(page: Page, entry: string, ...names: string[]) {
  for (const name of names) await row(page, name).getByRole('checkbox').check()
  await page.getByRole('button', { name: '选中操作' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('customers are handed over and merged, and the list shows what came of it', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist?keyword=Wohnen')
  const keyword = page.getByPlaceholder('公司名,联系人,邮箱,其他')
  const search = async (text: string) => {
    await keyword.fill(text)
    await keyword.press('Enter')
  }

  // One of these customers is only shared with this user.
  await run(page, '转移', 'Birkental', 'Sonnleiten')
  const chooser = page.getByRole('dialog', { name: '选择销售' })
  await choose(chooser, '选择销售', '赵一鸣')
  await chooser.getByRole('button', { name: '确定' }).click()
  await said(page, '成功转移1个客户，1个客户无权转移')
  await expect(row(page, 'Birkental')).toHaveCount(0)
  await expect(row(page, 'Sonnleiten')).toBeVisible()

  const { id } = companies.find(({ name }) => name.startsWith('Domov a Terasa'))!
  // The stored text makes the two customers differ in one field, so the merge dialog has a value
  // to choose there.
  companies.save({ id, other: 'Fair in Brno' })
  await search('Domov a Terasa')
  // The pair is collected over two searches: the dialog is expected after the second customer has
  // been sent to the merge.
  await run(page, '合并客户', 'Domov a Terasa')
  await search('Lipová Zahrada')
  await run(page, '合并客户', 'Lipová Zahrada')
  const merging = page.getByRole('dialog', { name: '客户合并' })
  await expect(merging.getByRole('row')).toHaveCount(17)
  // Choose the empty field of the second customer.
  await merging.getByRole('row', { name: '其他 公司1 Fair in Brno' }).getByRole('radio').nth(1).check()
  await merging.getByRole('button', { name: '合并' }).click()
  await expect(merging).toBeHidden()
  // The empty value was chosen, so the record that keeps this id must have lost "Fair in Brno".
  expect(companies.get(id)!.other).toBeFalsy()
  await expect(row(page, 'Lipová Zahrada')).toHaveCount(0)
  await expect(page.getByText('没有符合条件的客户')).toHaveCount(0)

  // The typed keyword counts, whichever way the user leaves the field.
  await keyword.press('Control+A')
  await page.keyboard.type('Copperlane')
  // A click on a column heading takes the focus away without Enter, and the search must still run.
  await page.getByRole('columnheader', { name: '公司名' }).click()
  await expect(row(page, 'Copperlane')).toBeVisible()
})
