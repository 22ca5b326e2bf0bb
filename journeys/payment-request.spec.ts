/*
 * Carries one payment request, FK-4, through four users, each signing in after the step before is
 * done, so that their lists already hold its result. The buyer picks a purchase order and sends
 * the request, the first approver passes it on, the second approves, and finance pays, exports and
 * returns it. The number typed by the buyer is what the others find it by.
 */
import type { Page } from '@playwright/test'
import { purchases } from '../demo-backend/flow/records'
import { purchaseFigures } from '../demo-backend/flow/sums'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

test('a payment request goes from its buyer through two approvers to finance, which pays and returns it', async ({
  signIn,
}) => {
  // 30 % of USD 10,000 in advance, goods for 4,000 in stock, 2,000 requested.
  const buyer = await signIn('buyer', 'payapplyadd')
  // The purchase is found by its computed total instead of a fixed code. The sums below hold only
  // for this one.
  const { purchaseCode } = purchases.find((one) => one.currency === 'USD' && purchaseFigures(one).totalPrice === 10000)!
  await buyer.getByRole('button', { name: '采购单', exact: true }).click()
  const picker = buyer.getByRole('dialog', { name: '选择采购单' })
  await picker.getByLabel('关键词').fill(purchaseCode)
  await picker.getByRole('button', { name: '查询' }).click()
  // The search must have narrowed the list to one row, or the button below would match several.
  await expect(picker.locator('tbody tr')).toHaveCount(1)
  await picker.getByRole('button', { name: '选中' }).click()
  // The picker stays open after a choice, so that more can be added.
  await buyer.keyboard.press('Escape')
  await expect(picker).toBeHidden()

  const form = buyer.locator('.editor-screen')
  const item = form.locator('tbody tr')
  await expect(item).toContainText('总金额:USD 10000; 已发货或入库:4000; 已申请付款:2000; 剩余未付:8000')
  // 30 % of 10,000 is 3,000, and the other 70 % of the 4,000 in stock is 2,800. Less the 2,000
  // already requested, that leaves 3,800.
  await expect(item.getByLabel('金额')).toHaveValue('3800')
  await expect(buyer.getByLabel('总金额')).toHaveValue('3800')
  await form.getByLabel('单号', { exact: true }).fill('FK-4')
  await choose(form, '付款类型', '货款')
  await choose(form, '付款信息', '对公账户')
  // The payee comes with the chosen account and isn't typed.
  await expect(form.getByLabel('收款人')).toHaveValue('安吉藤韵家居有限公司')
  await form.getByText('罗静怡 (付款初审)').click()
  await form.getByRole('button', { name: '提交' }).click()
  // Once sent, the request can no longer be edited, so its amount isn't a field any more.
  await expect(item.getByLabel('金额')).toHaveCount(0)

  // Both approvers open the request from their list and must see the same amount.
  const review = async (page: Page) => {
    await page.getByRole('button', { name: 'FK-4' }).click()
    await expect(page.getByText('USD 3,800').first()).toBeVisible()
  }
  const first = await signIn('finance-manager', 'payapplyapprove')
  await review(first)
  await first.getByRole('button', { name: '提交上级' }).click()
  const superiors = first.getByRole('dialog', { name: '付款申请提交给上级审核' })
  await superiors.getByRole('button', { name: '提交上级' }).click()
  await said(first, '已提交上级')
  // The request closes for the first approver after it is passed on.
  await expect(first.getByRole('heading', { name: /付款申请/ })).toHaveCount(0)

  const second = await signIn('admin', 'payapplyapprove')
  await review(second)
  await second.getByRole('button', { name: '同意' }).click()
  await second.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确定' }).click()
  await said(second, '已通过审核')
  await expect(second.getByRole('row', { name: /FK-4/ }).locator('.success')).toHaveText('已通过')
  // The focus returns to the request's button in the list, from which it was opened.
  await expect(second.getByRole('button', { name: 'FK-4' })).toBeFocused()

  const finance = await signIn('finance', 'payapplylist')
  await finance.getByLabel('关键词').fill('FK-4')
  await finance.keyboard.press('Enter')
  await expect(finance.locator('.list-table tbody tr')).toHaveCount(1)
  await finance.getByRole('button', { name: 'FK-4' }).click()
  const detail = finance.getByRole('complementary')
  await detail.getByRole('button', { name: '财务付款' }).click()
  await finance.getByRole('dialog', { name: '付款' }).getByRole('button', { name: '提交' }).click()
  await said(finance, '已确认付款完毕')
  await expect(detail).toContainText('付款状态已付')
  await expect(finance.locator('.list-table').getByRole('row', { name: /FK-4/ })).toContainText('已付')

  await detail.getByRole('button', { name: '导出单据' }).click()
  const paper = finance.getByRole('dialog', { name: '预览付款申请' })
  await expect(paper).toContainText('审核人沈嘉禾')
  // The promise is made before the click and awaited after it, so the event can't slip by.
  const download = finance.waitForEvent('download')
  await paper.getByRole('button', { name: '保存为PDF' }).click()
  expect((await download).suggestedFilename()).toBe('付款申请FK-4.pdf')
  await finance.keyboard.press('Escape')

  // Returning a paid request removes its payment as well: it goes back to unpaid, and finance can
  // then delete it.
  await detail.getByRole('button', { name: '财务退回' }).click()
  const question = finance.getByRole('dialog', { name: '提示' })
  await expect(question).toContainText('退回将删除付款信息')
  await question.getByRole('button', { name: '确定' }).click()
  await expect(detail).toContainText('审核状态已退回')
  await expect(detail).toContainText('付款状态未付')
  await expect(detail.getByRole('button', { name: '删除' })).toBeVisible()
})
