/*
 * Covers how customers and leads change hands: through the public pool, by sharing, and by turning
 * leads into a customer. The helpers find a row by a name in its text and start a menu entry
 * either for the ticked rows or from the row's own button. Two tests have a second user whose
 * action must come first, such as giving the customer away or changing a setting.
 */
import type { Page } from '@playwright/test'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })

async function runOnTicked(page: Page, name: string, entry: string) {
  await row(page, name).getByRole('checkbox').check()
  await page.getByRole('button', { name: '选中操作' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

/**
 * Several rows may contain the name, as with the leads of one company, so the first one is taken.
 */
async function runOnRow(page: Page, name: string, entry: string) {
  await row(page, name).first().getByRole('button', { name: '操作' }).click()
  await page.getByRole('menuitem', { name: entry }).click()
}

/**
 * Row 0 is the header, so row 1 is the latest entry of the log.
 */
const newestEntry = (page: Page) => page.getByRole('dialog', { name: '操作日志' }).getByRole('row').nth(1)

test('a customer given to the public pool is claimed there by a colleague', async ({ signIn }) => {
  const owner = await signIn('sales', 'customerlist?keyword=Harbour')
  const name = 'Harbour & Pine Trading Ltd'
  await runOnTicked(owner, name, '移至公海')
  await typeInto(owner.getByRole('dialog'), '转岗')
  await owner.keyboard.press('Enter')
  await expect(row(owner, name)).toHaveCount(0)

  const colleague = await signIn('sales2', 'customeropensea')
  await colleague.getByLabel('关键词').fill(name)
  await colleague.keyboard.press('Enter')
  // The header and one customer: the pool holds exactly one match.
  await expect(colleague.getByRole('row')).toHaveCount(2)
  await runOnRow(colleague, name, '操作日志')
  await expect(newestEntry(colleague)).toContainText('移至公海转岗')
  await colleague.keyboard.press('Escape')

  await colleague.getByRole('button', { name }).click()
  await expect(colleague.getByRole('cell', { name: 'KH1001' })).toBeVisible()
  await colleague.getByTitle('关闭').click()
  await runOnRow(colleague, name, '领取')
  await said(colleague, '领取成功')
  // A claimed customer leaves the pool, and the search below finds it under its new owner.
  await expect(row(colleague, name)).toHaveCount(0)

  await colleague.getByRole('navigation').getByText('联系客户').click()
  const search = colleague.getByPlaceholder('公司名,联系人,邮箱,其他')
  await search.fill(name)
  await search.press('Enter')
  // The name may also stand in rows that aren't shown, so only visible ones count.
  await expect(row(colleague, name).filter({ visible: true })).toContainText('赵一鸣')
  await runOnTicked(colleague, name, '操作日志')
  await expect(newestEntry(colleague)).toContainText('从公海领取')
})

test('sharing keeps its chooser when the request is lost, not when it is refused', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist?keyword=Harbour')
  const call = /company\/shareCompanys/
  // An aborted request leaves open whether the server has stored anything. The chooser therefore
  // stays, with the choice still in it.
  await page.route(call, (route) => route.abort())
  await runOnTicked(page, 'Harbour & Pine Trading Ltd', '共享')
  const chooser = page.getByRole('dialog', { name: '选择销售' })
  await choose(chooser, '选择销售', '赵一鸣')
  await chooser.getByRole('button', { name: '确定' }).click()
  await said(page, '服务没有回应，内容可能已经保存，请先核对')
  await expect(chooser).toBeVisible()

  await page.unroute(call)
  // Now the server does answer, with a refusal. Its text is shown as it came, and the chooser
  // closes.
  await page.route(call, (route) => route.fulfill({ json: { state_code: 0, state_text: '不能共享' } }))
  await chooser.getByRole('button', { name: '确定' }).click()
  // The first request got no answer, so the client asks before it sends a second one.
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确定' }).click()
  await said(page, '不能共享')
  await expect(chooser).toBeHidden()
})

test('a customer of the pool shows only its company once the administrator has said so', async ({ signIn }) => {
  const admin = await signIn('admin')
  await admin.evaluate(async () => {
    const headers = { 'content-type': 'application/json', token: localStorage.getItem('token')! }
    // The setting is changed by a direct request with the administrator's token, and before the
    // other user signs in, so that his page starts with it.
    await fetch('/api/config/showAlltab', { method: 'POST', headers, body: '{"showalltab":0}' })
  })

  const page = await signIn('sales', 'customeropensea')
  await page.getByRole('row').nth(1).getByRole('button').first().click()
  await expect(page.getByRole('cell', { name: '客户编码' })).toBeVisible()
  await page.getByRole('tab', { name: '来往动态' }).click()
  await said(page, '管理员已设置只允许查看公司信息')
  // The refused tab isn't opened: the one with the company's data stays selected.
  await expect(page.getByRole('tab', { name: '资料' })).toHaveAttribute('aria-selected', 'true')
})

test('a company with more leads than a page holds becomes one customer with all of them', async ({ signIn }) => {
  const page = await signIn('sales', 'customerunfamiliar')
  const company = 'Gartenring Hollerau eG'
  await page.getByLabel('关键词').fill('hollerau')
  await page.keyboard.press('Enter')
  // 108 leads don't fit on one page of the list, so the dialog must gather more than the rows in
  // view.
  await expect(page.getByText('共 108 条')).toBeVisible()
  await runOnRow(page, company, '转成客户')

  const dialog = page.getByRole('dialog', { name: '转成客户' })
  await expect(dialog.getByText('108个联系人')).toBeVisible()
  // A lead with a wrong address must stay in the list.
  const email = dialog.getByRole('textbox', { name: '邮箱' }).first()
  // The real address is kept before it is overwritten, to recognise the lead at the end.
  const address = await email.inputValue()
  await email.fill('nobody@')
  await choose(dialog, '级别')
  await dialog.getByRole('button', { name: '保存客户资料' }).click()
  // Of 108 contacts, the one with the address `nobody@` is left out and 107 are added. The list
  // then holds just that lead, still with its old address, so the wrong one wasn't stored.
  await expect(page.getByRole('dialog', { name: '保存客户结果' })).toContainText('成功添加107个联系人')
  await expect(page.getByText('共 1 条')).toBeVisible()
  await expect(row(page, company)).toContainText(address)
})
