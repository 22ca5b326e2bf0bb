/*
 * Two journeys through a customer's detail page check that figures and searches follow what was
 * really stored. The manager changes a credit limit and a product code, and leaves each tab and
 * returns to see whether the values last. The salesperson adds a second company name for customs
 * data, first with a faked reply and then with the real one, and subscribes to its trades. The
 * tabs share one `dialog` locator, so a dialog must be closed before the next one is used.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { retype, typeInto } from './type'

test('a manager looks through the figures of a customer', async ({ signIn }) => {
  const page = await signIn('manager', 'companydetail?id=1')
  const open = (name: string) => page.getByRole('tab', { name, exact: true }).first().click()
  const dialog = page.getByRole('dialog')
  const confirm = dialog.getByRole('button', { name: '确定' })
  // The label must stand at the beginning of an entry, so an entry that merely mentions it further
  // on isn't matched.
  const figure = (label: string) => page.locator('dl > div', { hasText: new RegExp(`^\\s*${label}`) })

  await open('信用额度')
  await expect(figure('剩余额度')).toContainText('937,300')
  // A negative number and a misplaced comma leave the limit at 1,200,000; the third entry is
  // accepted with its decimals.
  for (const [typed, limit] of [
    ['-5', '1,200,000'],
    ['50,00', '1,200,000'],
    ['1300000.5', '1,300,000.5'],
  ]) {
    await page.getByRole('button', { name: '修改' }).click()
    await dialog.getByRole('textbox').fill(typed)
    await confirm.click()
    await expect(dialog).toBeHidden()
    await expect(figure('信用额度')).toContainText(limit)
  }
  await said(page, '修改成功')
  // 1,200,000 less 937,300 is 262,700 in use. The new limit of 1,300,000.5 therefore leaves
  // 1,037,300.5.
  await expect(figure('剩余额度')).toContainText('1,037,300.5')
  await open('订单')
  await open('信用额度')
  await expect(figure('剩余额度')).toContainText('1,037,300.5')
  await expect(figure('信用额度')).toContainText('1,300,000.5')

  await open('产品')
  const code = page.getByLabel('客户物料编码').first()
  const before = await code.inputValue()
  await code.fill('')
  await code.press('Enter')
  // An empty code isn't accepted: the field goes back to the value it had.
  await expect(code).toHaveValue(before)
  await retype(code, 'PINE-7')
  await code.press('Enter')
  await said(page, '修改成功')
  await open('订单')
  await open('产品')
  await expect(code).toHaveValue('PINE-7')
})

test('customs data is searched by every name under which a customer trades', async ({ signIn }) => {
  const page = await signIn('sales', 'companydetail?id=1')
  await page.getByRole('tab', { name: '海关数据' }).click()
  const dialog = page.getByRole('dialog')
  const branch = page.getByRole('row').filter({ hasText: 'BRISTOL' })
  // The lookahead leaves out names that go on with " -", so the row of the Bristol branch doesn't
  // count as the whole company.
  const whole = page.getByRole('row').filter({ hasText: /TRADING LTD(?! -)/ })
  await expect(whole).toBeVisible()

  // The service answers "done" without storing the name: the client reports no success and keeps the typed name.
  const lost = '**/newSpecificCustomer'
  await page.route(lost, (route) => route.fulfill({ json: { state_code: 2, state_text: '' } }))
  await page.getByRole('button', { name: '新增搜索公司名' }).click()
  await typeInto(dialog, 'Trading Ltd - Bristol')
  // The wait begins before the click, otherwise a quick response could pass unnoticed.
  const reloaded = page.waitForResponse(/getSpecificCompanyList/)
  await dialog.getByRole('button', { name: '提交' }).click()
  await reloaded
  await expect(dialog.getByRole('button', { name: '提交' })).toBeEnabled()
  await expect(page.getByText('操作成功')).toBeHidden()
  await page.unroute(lost)
  await dialog.getByRole('button', { name: '提交' }).click()
  await said(page, '操作成功')
  await expect(whole).toBeHidden()

  await branch.getByRole('button', { name: '订阅海关数据' }).click()
  await expect(branch).toContainText('已订阅')
  await page.getByRole('button', { name: '删除' }).click()
  await dialog.getByRole('button', { name: '删除' }).click()
  await expect(page.getByRole('button', { name: 'Trading Ltd - Bristol', exact: true })).toBeHidden()
  // Deleting the search name removes its button, while the rows it found stay in the list.
  await expect(branch).toBeVisible()

  await page.getByRole('button', { name: 'Harbour & Pine Trading Ltd' }).first().click()
  await expect(whole).toBeVisible()
  await expect(branch).toContainText('已订阅')
  await branch.getByRole('button', { name: '取消订阅' }).click()
  await expect(branch).not.toContainText('已订阅')

  await whole.getByRole('button').first().click()
  let details = 0
  // Counting begins before the first opening. The same trade is opened twice, and the total of 1
  // shows that the second time needs no request.
  page.on('request', (request) => void (request.url().includes('getTradeDetail') && details++))
  for (let time = 0; time < 2; time++) {
    await dialog.getByRole('row').nth(1).getByRole('button').click()
    await expect(page.getByRole('heading', { name: '商品信息' })).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(page.getByRole('heading', { name: '商品信息' })).toBeHidden()
  }
  expect(details).toBe(1)
})
