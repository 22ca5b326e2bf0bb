/*
 * Takes one receipt of USD 1000.1 through its whole life: finance registers it, sales claims parts
 * of it for an order and a shipment, and one claim is given back. Every stage relies on the
 * amounts that the former one left, so a changed figure has to be followed to the end. The last
 * steps check the focus after a cancelled question, the shipment's paid amount, and a list of
 * options that must stay in place.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('a receipt is registered, claimed in parts for an order and one of its shipments, and given back', async ({
  signIn,
}) => {
  const finance = await signIn('finance', 'addreceipts')
  const form = finance.locator('form')
  await form.getByLabel('金额').fill('1000.1')
  await finance.keyboard.press('Tab')
  await finance.keyboard.type('Harbour Pay Ltd')
  await expect(form.getByText('请输入付款账号')).toHaveCount(0)
  await choose(form, '币种', 'USD')
  await expect(form.getByLabel('汇率')).toHaveValue('7.1')
  await choose(form, '收款账号')
  await finance.getByRole('button', { name: '提交' }).click()
  await said(finance, '添加成功')
  await expect(form.getByLabel('金额')).toHaveValue('')

  const page = await signIn('sales', 'lingkuanzhi')
  const receipt = page.getByRole('row', { name: /Harbour Pay Ltd/ })
  const act = async (name: string) => {
    await receipt.getByRole('button', { name: '操作' }).click()
    // The exact name is needed because 认领 is also part of the menu item 订单认领状态.
    await page.getByRole('menuitem', { name, exact: true }).click()
  }
  const dialog = page.getByRole('dialog', { name: '收款金额分配至销售订单和出运单' })
  const rows = dialog.locator('tbody tr')
  const submit = dialog.getByRole('button', { name: '提交' })

  await act('认领')
  await dialog.getByRole('button', { name: '选择订单' }).click()
  const picker = page.getByRole('dialog', { name: '选择单据' })
  await typeInto(picker, '分批出运')
  await picker.getByRole('button', { name: '搜索' }).click()
  await picker
    .getByRole('row', { name: /USD 350/ })
    .getByRole('button', { name: '选中' })
    .click()
  // Choosing the order brings its shipments along: one row for the order of USD 350, and two for
  // the shipments of 137.5 and 212.5 that make it up.
  await expect(rows).toHaveCount(3)
  await rows.filter({ hasText: 'USD 137.5' }).getByRole('button', { name: '删除' }).click()
  await rows.filter({ hasText: 'USD 350' }).getByLabel('金额').fill('300.05')
  await rows.filter({ hasText: 'USD 350' }).getByLabel('银行费用').fill('3.5')
  // Refused at first, because the shipment's row is still without an amount.
  await submit.click()
  await said(page, '请输入金额')
  await rows.filter({ hasText: 'USD 212.5' }).getByLabel('金额').fill('212.5')
  await submit.click()
  await said(page, '领取成功')
  // Orders and shipments are counted separately, and both are claimed in part.
  await expect(receipt.getByText('部分')).toHaveCount(2)

  // The amounts stay for the next receipt. More than the order's total has to be confirmed.
  await act('认领')
  // Each side starts from the full receipt: 1000.1 - 300.05 leaves 700.05 for orders, and 1000.1 -
  // 212.5 leaves 787.6 for shipments.
  await expect(dialog).toContainText(/未认领\s*700\.05.*未认领\s*787\.6/)
  await expect(rows.filter({ hasText: 'USD 350' })).toContainText('300.05')
  await rows.filter({ hasText: 'USD 212.5' }).getByRole('button', { name: '删除' }).click()
  await submit.click()
  const question = page.getByRole('dialog', { name: '提示' })
  // The question names the figures that are still those of the last claim, here the amount and the
  // bank charge. Once the amount is changed to 100, just the charge of 3.5 is named.
  await expect(question).toContainText(/尚未改动：SO\d+ 300\.05 \+ 3\.5。/)
  await question.getByRole('button', { name: '取消' }).click()
  await expect(submit).toBeFocused()
  // Needs no filter by row, as the order's row is the last one left.
  await rows.getByLabel('金额').fill('100')
  // The extra "5" isn't added to the number, and Tab moves on from this field.
  for (const key of ['Enter', '5', 'Tab']) await page.keyboard.press(key)
  await expect(rows.getByLabel('银行费用')).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(rows.getByLabel('金额')).toBeFocused()
  await submit.click()
  await expect(question).toContainText(/尚未改动：SO\d+ 3\.5。/)
  await question.getByRole('button', { name: '确定' }).click()
  // A second question follows, because 300.05 + 100 = 400.05 is more than the order's 350.
  await page.getByRole('dialog', { name: '超额认领提示' }).getByRole('button', { name: '确定' }).click()
  await expect(receipt).toContainText('400.05')

  await act('订单认领状态')
  const claims = page.getByRole('dialog', { name: '订单认领状态' })
  // Gives back the second claim. The first one stays, so the receipt goes from 400.05 back to
  // 300.05.
  await claims
    .getByRole('row', { name: /SO\d+ 100\.00 / })
    .getByRole('button', { name: '取消' })
    .click()
  await question.getByRole('button', { name: '确定' }).click()
  await expect(claims.locator('tbody tr')).toHaveCount(1)
  await claims.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '搜索' }).last().click()
  await expect(receipt).toContainText('300.05')
  await expect(page.getByRole('button', { name: '搜索' }).last()).toBeFocused()

  // After "cancel", the focus returns to its former place, even if the question came late.
  const receipts = await signIn('finance', 'waitreceivelist?role=caiwu')
  await receipts.getByRole('button', { name: '操作' }).first().click()
  await receipts.getByRole('menuitem', { name: '编辑' }).click()
  // A negative amount makes the dialog ask before it saves.
  await receipts.getByRole('dialog').getByLabel('金额').fill('-5')
  const correct = receipts.getByRole('dialog').getByRole('button', { name: '修改', exact: true })
  await correct.click()
  await receipts.getByRole('button', { name: '取消' }).click()
  await expect(correct).toBeFocused()

  const shipments = await signIn('sales', 'waybilllist')
  // The shipment of 212.5 is paid in full, and giving back the order's 100 hasn't touched it.
  const paid = shipments.getByRole('row', { name: /USD 212\.5/ }).locator('.received')
  await expect(paid).toHaveText('212.50')
  await expect(paid).toHaveCSS('color', 'rgb(15, 123, 84)')

  // The list of options doesn't move when an option is chosen.
  await shipments.getByLabel('收款').click()
  const states = shipments.getByRole('listbox').getByRole('option')
  await expect(states).toHaveCount(3)
  // All places are measured before the first click. If the list moved after a choice, a later
  // click would hit another option, and one of the three would stay unselected.
  const places = await Promise.all((await states.all()).map((state) => state.boundingBox()))
  for (const place of places) await shipments.mouse.click(place!.x + 9, place!.y + 9)
  for (const state of await states.all()) await expect(state).toHaveAttribute('aria-selected', 'true')
})
