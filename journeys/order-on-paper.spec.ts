/*
 * Puts orders, receipts and payments straight into the demo backend's records, then opens them by
 * id as the user concerned. The first test takes a PI from a refused preview through approval to a
 * PDF and template files. The second compares receipts and costs with sums worked out from the
 * seeded amounts, then closes and clears the books. The amounts are chosen so that rounding shows.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { companies } from '../demo-backend/customers/records'
import { addOrder, addPayment, addReceipt } from '../demo-backend/seed/documents'
import { now } from '../demo-backend/time'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

/**
 * The order needs a customer of user 3 that isn't open. If the records hold none, `company.id`
 * throws here.
 */
const offerOfSales = () => {
  const company = companies.find(({ user_id, isOpen }) => user_id === 3 && !isOpen)!
  return { company_id: company.id, gmt_create: now(), headid: 0, mark: '' }
}
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click()

test('a PI is approved, printed for the customer, and made into files from templates', async ({ signIn }) => {
  const { id } = addOrder(
    'PI-1',
    {
      ...offerOfSales(),
      type: 2,
      offer_number: 'PI-1',
      approve_state: 7,
      effective_day: 15,
      priceTerm: 'fob',
      payment_detail: '30%',
    },
    [
      { product_id: 1, amount: 3, price: 1.005 },
      { product_id: 3, amount: 2, price: 12.5 },
    ],
    [{ cname: '运费', ename: 'Freight', salemoney: 10 }],
  )
  const page = await signIn('sales', `offerdetail?id=${id}`)
  const print = async (choice: string) => {
    await page.getByRole('button', { name: '生成PI' }).click()
    await page.getByRole('menuitem', { name: choice }).click()
  }
  // The preview is refused as long as the PI isn't approved; the same choice works further down.
  await print('费用单独列出-英文')
  await said(page, '审核通过的报价PI订单才能预览单据')

  await page.getByRole('button', { name: '提交审核' }).click()
  const reviewers = page.getByRole('dialog', { name: '提交给上级审核' })
  await reviewers.getByText('陆文博').click()
  await reviewers.getByRole('button', { name: '提交上级' }).click()
  await said(page, '已提交审核')
  await expect(page.getByRole('button', { name: '提交审核' })).toHaveCount(0)

  const manager = await signIn('manager', 'offerexamine?type=2')
  const request = manager.getByRole('row', { name: 'PI-1' })
  await request.getByRole('button', { name: '通过' }).click()
  await manager.getByRole('dialog').getByRole('textbox').fill('价格合适')
  await manager.keyboard.press('Enter')
  await expect(request).toContainText('已通过')

  // This page was loaded before the manager decided, so it still shows the old state.
  await page.reload()
  await openTab(page, '审核')
  await expect(page.getByRole('row', { name: '价格合适' })).toBeVisible()
  await print('费用单独列出-英文')
  const dialog = page.getByRole('dialog', { name: '预览单据' })
  const paper = dialog.getByRole('article')
  // 3 × 1.005 gives 3.015, which must keep its third decimal, and 2 × 12.5 gives 25.00. The term
  // `fob` and the 15 days come from the seeded order.
  for (const text of [
    ...['Ningbo Volanda Import & Export Co., Ltd.', 'Proforma Invoice', '3.015', '25.00'],
    ...['1. Above price is subject to fob Ningbo', '3. Time of Shipment:30Day', '4. Validity: 15Day'],
    '6. Transportation: By Sea',
  ])
    await expect(paper).toContainText(text)
  // 3.015 + 25 = 28.015 for the goods. With 10 for freight that is 38.015, which the last line
  // shows as 38.02.
  await expect(paper.locator('tfoot tr')).toHaveText([/Total:\s*28\.015/, /Freight\s*10\.00/, /Total Amount:\s*38\.02/])

  await dialog.getByRole('button', { name: '设置', exact: true }).click()
  const settings = page.getByRole('dialog', { name: '设置', exact: true })
  const columns = settings.getByRole('group', { name: '产品属性' })
  // After these clicks the table has 14 columns, which makes it a hard case for the width of the
  // sheet.
  for (const column of ['主图', '产品属性', '物料编码', '净重', '毛重', '包装数量', '尺寸'])
    await columns.getByText(column).click()
  await settings.getByRole('button', { name: '确认' }).click()
  await expect(paper.locator('thead th')).toHaveCount(14)
  // Content that is wider than the page would be cut off in the file.
  expect(await paper.evaluate((sheet) => sheet.scrollWidth - sheet.clientWidth)).toBe(0)

  const save = dialog.getByRole('button', { name: '生成', exact: true })
  // Without a bank account no file is made, only a message.
  await save.click()
  await said(page, '请在配置中选择银行帐号')
  // `force` skips Playwright's checks, such as the one that no other element would receive the
  // click.
  await dialog.getByRole('combobox', { name: '请选择银行信息' }).click({ force: true })
  await page.getByRole('option', { name: 'Bank of China' }).click()
  await expect(paper).toContainText('SWIFT CODE: BKCHCNBJ92A')
  // The wait for the download starts before the click, otherwise the event could be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), save.click()])
  expect(file.suggestedFilename()).toBe('PI-1.pdf')
  // `latin1` turns each byte into one character, so the binary parts of the PDF don't disturb the
  // search.
  const pdf = readFileSync(await file.path(), 'latin1')
  // 595 by 841 points is A4, and a single match means a single page.
  expect(pdf.match(/\/MediaBox \[0 0 595\.\d+ 841\.\d+\]/g)).toHaveLength(1)

  await dialog.getByRole('button', { name: '根据模板生成' }).click()
  const templates = page.getByRole('dialog', { name: '选择模板' })
  await templates.getByRole('checkbox', { name: '全选' }).check()
  await templates.getByRole('button', { name: '生成' }).click()
  await expect(page.getByRole('row', { name: /PI-1 .*\.(xlsx|pdf)/ })).toHaveCount(3)
})

test('finance sees what an order has brought and cost, and closes its books', async ({ signIn }) => {
  // The order is worth 3 × 300 + 100 = 1,000, while the receipts below bring only 500.55, so part
  // of it stays open.
  const offer = addOrder(
    'books',
    { ...offerOfSales(), offer_number: 'SO-1' },
    [{ product_id: 3, amount: 3, price: 300 }],
    [{ salemoney: 100 }],
  )
  const date = { registrationDate: now().slice(0, 10), currencyEname: 'USD' }
  addReceipt('first', { ...date, money: 300, exchangeRate: 7.1 }, [{ offer }])
  addReceipt('second', { ...date, money: 200.55, exchangeRate: 7.1234 }, [{ offer }])
  for (const [currency, exchangeRate, money] of [
    ['USD', 7.1, 100],
    ['CNY', 1, 50],
  ] as const) {
    // The charge ties the payment to the order by its id, so that the payment counts among the
    // order's costs.
    const charge = { type: '订单' as const, id: offer.id, code: 'SO-1', money }
    addPayment(currency, { supplierid: 1, created: now(), currency, exchangeRate, money }, [charge])
  }
  const page = await signIn('finance', `offerdetail?id=${offer.id}`)
  // When the text gets the focus, it becomes a field.
  await page.locator('.editable [tabindex]').first().focus()
  await expect(page.getByRole('textbox', { name: '汇率' })).toBeFocused()

  await openTab(page, '收款')
  // 300 × 7.1 + 200.55 × 7.1234 = 2,130 + 1,428.598, shown as 3,558.6. Each receipt keeps its own
  // rate.
  await expect(page.getByText('3,558.6')).toBeVisible()
  await expect(page.getByText('认领中')).toBeVisible()
  await page.getByRole('button', { name: '添加' }).click()
  const expected = page.getByRole('dialog', { name: '预计收款' })
  // The amount is checked before the date: 0 fails on the amount, 100 gets past it and fails on
  // the missing date.
  await typeInto(expected, '0')
  await page.keyboard.press('Enter')
  await said(page, '请输入正确的金额')
  await typeInto(expected, '100')
  await page.keyboard.press('Enter')
  await said(page, '请输入正确的时间')
  await expected.getByRole('button', { name: '取消' }).click()

  await openTab(page, '核算')
  // 100 × 7.1 + 50 × 1 = 760.
  await expect(page.getByText('实际费用 760')).toBeVisible()
  const line = page.getByRole('row', { name: 'SB-750' })
  // 3 × 3.333 = 9.999, shown as 10.
  await line.getByLabel('采购单价').fill('3.333')
  await expect(line).toContainText('￥ 10')
  const book = page.getByRole('button', { name: '提交核算' })
  await book.click()
  await said(page, '核算成功')
  // Closed books have no input fields, and closing them again is refused until they are cleared.
  await expect(line.getByLabel('退税金额')).toHaveCount(0)
  await book.click()
  await said(page, '此订单已经核算，重新核算请先清空核算数据')

  const list = await signIn('finance', 'offer?type=3&accountState=Accounted&keyword=SO-1')
  await expect(list.getByRole('button', { name: 'SO-1', exact: true })).toBeVisible()
  await page.getByRole('button', { name: '清空核算数据' }).click()
  await expect(line.getByLabel('退税金额')).toBeVisible()
  // The list was loaded while the order still counted as closed.
  await list.reload()
  await expect(list.getByText('暂无数据')).toBeVisible()
})
