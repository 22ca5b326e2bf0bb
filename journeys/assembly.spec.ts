/*
 * Follows a buyer who assembles kits from parts in stock: closing the dialog, recovering from a
 * failed preview, two refused attempts, and the assembly itself. The steps share one page and
 * build on each other, since the list and the assembly order at the end show the result of the
 * accepted attempt.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { retype, typeInto } from './type'

test('kits are made of parts from several batches; their batch tells how', async ({ signIn }) => {
  const page = await signIn('buyer', 'productstock')
  const dialog = (name: string) => page.getByRole('dialog', { name, exact: true })
  const assembly = dialog('组装产品')
  const choose = async () => {
    await page.getByRole('button', { name: '可组装产品' }).click()
    await dialog('可组装产品').getByRole('row', { name: '露营套装' }).getByRole('button', { name: '组装' }).click()
  }
  await choose()
  await expect(assembly.getByLabel('BC-2-A')).toBeVisible()
  // A click beside the dialog must not close it and lose the input; Escape does close it.
  await page.mouse.click(10, 600)
  await expect(assembly).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(assembly).toBeHidden()

  // Fails one preview request, so the dialog offers 重试, and the second request gets through.
  await page.route(/combProductPreview/, (route) => route.abort(), { times: 1 })
  await choose()
  const confirm = () => assembly.getByRole('button', { name: '确定' }).click()
  const share = (batch: string) => assembly.getByLabel(batch)
  await assembly.getByRole('button', { name: '重试' }).click()
  await typeInto(assembly, '99')
  await confirm()
  await said(page, '组合数量不能超过最大可组装数量')
  await assembly.getByLabel('组装数量').fill('3')
  // The shares follow the number of kits: three kits take six of this batch, two for each.
  await expect(share('BC-2-A')).toHaveValue('6')
  await confirm()
  await said(page, '折叠露营桌 (P1004)的批次使用数量与BOM用量不一致')
  // Shares changed by hand must add up to what the parts list demands, or the refusal above comes
  // again.
  await share('SM-350-A').fill('12')
  await share('CG').fill('1')
  await share('ZH-2').fill('2')
  await confirm()
  await said(page, '组合成功')

  // A long list draws only the rows near the visible part, so search for the row.
  const rows = page.locator('.list-table tbody tr')
  await page.getByLabel('关键词').fill('ZH-2')
  await page.keyboard.press('Enter')
  await expect(rows.filter({ hasText: 'ZH-2' })).toContainText('34')
  await retype(page.getByLabel('关键词'), 'CA-6')
  await page.keyboard.press('Enter')
  await expect(rows).toHaveCount(2)
  await rows.first().getByRole('button', { name: '操作' }).click()
  await page.getByRole('menuitem', { name: '查看组装单' }).click()
  const order = dialog('组装单详情')
  await expect(order.getByRole('row', { name: 'ZH-2' })).toContainText('96')
  await expect(order.getByRole('row', { name: 'CA-6' })).toContainText('332')
})
