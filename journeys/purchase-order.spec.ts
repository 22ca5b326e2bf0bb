/*
 * Two journeys of a buyer: an order written from the products that sales wait for, and a new
 * supplier who is given contacts, an account and a price. In the first, press and type bring the
 * focus to a control before any key is sent, so the place of a field on the page decides whether
 * Tab or Shift+Tab leads to it. Its lines and fees feed the totals, and its end checks that the
 * ordered product has left the waiting list.
 */
import type { Locator } from '@playwright/test'
import { expect, test } from './fixtures'
import { said } from './said'
import { reach, typeInto } from './type'

test('a buyer orders what a sale waits for, with the keyboard alone, and goes on with the next order', async ({
  signIn,
}) => {
  const page = await signIn('buyer', 'waitbuyproduct')
  const { keyboard } = page
  const press = async (name: string, within: Locator = page.locator('body')) => {
    await reach(within.getByRole('button', { name, exact: true }).first())
    await keyboard.press('Enter')
  }
  const type = async (target: Locator, text: string) => {
    await reach(target)
    await keyboard.type(text)
  }
  const field = (name: string) => page.getByLabel(name, { exact: true })
  const sums = page.locator('.totals')

  // ---- Fifteen cartons of four tables
  await press('从订单产品添加')
  const waiting = page.getByRole('dialog', { name: '待采购产品' })
  await type(waiting.getByLabel('产品名,型号,规格'), 'CT-60')
  await keyboard.press('Enter')
  const wanted = waiting.locator('tbody tr').filter({ hasText: '箱' })
  await expect(wanted).toHaveCount(1)
  // The text of the fourth cell is kept for the end, where its first line tells this row from
  // others with the same model.
  const order = await wanted.locator('td').nth(3).innerText()
  await press('选择', wanted)
  // Wait, or the client would take the next Enter for a double press.
  await page.waitForTimeout(300)
  // The focus is still on the button of the chosen row, so this Enter chooses the row again, which
  // must be refused.
  await keyboard.press('Enter')
  await said(page, '请勿重复选择订单产品')
  await keyboard.press('Escape')

  const line = page.locator('.products tbody tr')
  await expect(line).toHaveCount(1)
  await expect(line).toContainText('15 箱')
  await reach(line.getByLabel('单位'))
  // Changing the unit converts the quantity, with 4 pieces to a carton: 15 x 4 = 60, and 60 / 4 =
  // 15 on the way back.
  for (const [way, count] of [
    ['ArrowUp', '60'],
    ['ArrowDown', '15'],
  ]) {
    await keyboard.press('Enter')
    await page.getByRole('option', { name: '个' }).waitFor()
    for (const key of [way, 'Enter']) await keyboard.press(key)
    await expect(line.getByLabel('数量')).toHaveValue(count)
    // The list has to be gone before the next Enter, which is meant to open it again and not to
    // take an option.
    await expect(page.getByRole('option', { name: '个' })).toHaveCount(0)
  }

  // ---- The choice of a supplier fills in contact, reminder and price
  await reach(field('供应商'), 'Shift+Tab')
  await keyboard.type('拓野')
  await page.getByRole('option', { name: '永康拓野户外用品厂' }).waitFor()
  await keyboard.press('Enter')
  await expect(line).toContainText('供应商报价')
  await expect(page.getByText('徐志强 13957401003')).toBeVisible()
  await press('全用标准采购价')
  await expect(line.getByLabel('含税采购价')).toHaveValue('480')

  for (const money of ['100', '-20']) {
    // The field of the first fee comes after the button, so the way back to the button for the
    // second fee is Shift+Tab.
    await reach(page.getByRole('button', { name: '新增费用' }), money === '100' ? 'Tab' : 'Shift+Tab')
    await keyboard.press('Enter')
    await type(field('金额').last(), money)
  }
  await expect(page.getByText('费用合计: 80')).toBeVisible()
  // 15 cartons at 480 are 7,200, and the fees of 100 - 20 = 80 make it 7,280.
  await expect(sums).toContainText('总金额 CNY 7,280')

  // ---- The first missing field gets the focus
  await press('提交')
  await said(page, '请选择付款方式')
  await expect(field('付款方式')).toBeFocused()
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await keyboard.press(key)
  await press('提交')
  await said(page, '请输入交货期')
  await expect(line.getByLabel('交货期')).toBeFocused()
  // The refused attempt has left the focus in the missing field, so the date is typed without
  // looking for it.
  await keyboard.type('2030-03-01')
  await keyboard.press('Enter')
  await press('提交')
  await expect(line).toHaveCount(0)
  await expect(field('供应商')).toHaveValue('')
  // Sending clears the products and the supplier but keeps the two fees, so the next order begins
  // at 80.
  await expect(sums).toContainText('总金额 CNY 80')

  // Tab would leave the page at its end and lead through the browser's own buttons.
  await reach(page.getByRole('button', { name: '从订单产品添加', exact: true }), 'Shift+Tab')
  await keyboard.press('Enter')
  // A list that is still loading has no rows either, so one must show before the absence of the
  // ordered product means anything.
  await expect(waiting.locator('tbody tr').first()).toBeVisible()
  await expect(
    waiting
      .locator('tbody tr')
      .filter({ hasText: order.split('\n')[0] })
      .filter({ hasText: 'CT-60' }),
  ).toHaveCount(0)
})

test('a new supplier is kept with contacts and an account, and quotes for a product', async ({ signIn }) => {
  const page = await signIn('buyer', 'supplierindex')
  await page.getByRole('button', { name: '新增', exact: true }).click()
  const dialog = page.getByRole('dialog', { name: '新增供应商' })
  // This supplier exists already, so the first attempt has to be refused, and the open dialog then
  // takes another name.
  await typeInto(dialog, '永康拓野户外用品厂')
  await dialog.getByRole('button', { name: '保存' }).click()
  await expect(dialog.getByText('供应商永康拓野户外用品厂已存在')).toBeVisible()
  await dialog.getByLabel('公司名').fill('海宁阳光灯具厂')
  await dialog.getByLabel('姓名').fill('周敏')
  await dialog.getByRole('button', { name: '保存' }).click()
  await said(page, '添加成功')
  // After a success the dialog stays open, emptied for the next supplier, which is why Escape is
  // needed to get back to the list.
  await expect(dialog.getByLabel('公司名')).toHaveValue('')
  await expect(dialog.getByLabel('公司名')).toBeFocused()
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: '海宁阳光灯具厂' }).click()
  const panel = page.getByRole('complementary')
  await panel.getByRole('button', { name: '添加联系人' }).click()
  await panel.getByLabel('姓名').fill('陈立')
  await panel.getByRole('button', { name: '保存' }).click()
  await said(page, '修改成功')
  await panel.getByRole('row', { name: '周敏' }).getByTitle('置顶').click()
  await expect(panel.locator('tbody tr').first()).toContainText('周敏')

  await panel.getByRole('tab', { name: '银行' }).click()
  await panel.getByRole('button', { name: '添加' }).click()
  await typeInto(page.getByRole('dialog', { name: '付款信息' }), '对公账户')
  await page.keyboard.press('Enter')
  await expect(panel.getByRole('row', { name: '对公账户' })).toBeVisible()

  await panel.getByRole('tab', { name: '相关产品' }).click()
  await panel.getByRole('button', { name: '添加' }).click()
  await page.getByRole('dialog', { name: '选择产品' }).getByRole('button', { name: '选中' }).first().click()
  await said(page, '已添加一个关联产品')
  await page.keyboard.press('Escape')
  await panel.getByRole('button', { name: '更新' }).click()
  const quotation = page.getByRole('dialog', { name: '更新报价' })
  await typeInto(quotation, '12.5')
  // The locator looks anew at each check, so the same one sees the price appear while the dialog
  // is open and vanish on cancelling.
  const price = panel.getByText('12.50 CNY')
  await expect(price).toBeVisible()
  await quotation.getByRole('button', { name: '取消' }).click()
  await expect(price).toHaveCount(0)
  await panel.getByRole('button', { name: '更新' }).click()
  await typeInto(quotation, '13')
  await page.keyboard.press('Enter')
  await said(page, '成功更新供应商报价')
  await expect(panel.getByText('13.00 CNY')).toBeVisible()
})
