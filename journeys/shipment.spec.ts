/*
 * Checks that what is left of two partly shipped orders becomes one shipment, and that later
 * entries reach the list. The test seeds the orders in the demo records, picks them in a dialog,
 * compares the form's sums, submits, then opens the new row to enter dates and a document text.
 * The expected sums follow from the seeded numbers, so both have to change together.
 */
import { companies } from '../demo-backend/customers/records'
import { waybillFees } from '../demo-backend/flow/records'
import { addOrder, addWaybill, linesOf } from '../demo-backend/seed/documents'
import { now } from '../demo-backend/time'
import { expect, test } from './fixtures'
import { said } from './said'
import { reach } from './type'

/** Adds two orders of one customer that are partly shipped. */
function addOrders() {
  const company = companies.find(({ user_id }) => user_id === 3)!
  const about = { company_id: company.id, gmt_create: now(), approve_state: 5 }
  const pieces = addOrder(
    'pieces',
    { ...about, offer_number: 'SO-PIECES' },
    [
      {
        product_id: 1,
        amount: 100,
        price: 2.5,
        packNum: 20,
        length: 50,
        width: 40,
        height: 30,
        weight: 10,
        netweight: 9,
      },
    ],
    [{ salemoney: 100 }],
  )
  const packed = { packNum: 12, length: 60, width: 40, height: 50, weight: 13.5, netweight: 12 }
  // With `beishu` 2, the 25 units count as 50 pieces: four full cartons of 12, and 2 pieces in a
  // fifth.
  const boxes = addOrder(
    'boxes',
    { ...about, offer_number: 'SO-BOXES', market: '内销' },
    [{ product_id: 2, amount: 25, price: 0.1, beishu: 2, ...packed }],
    [{ salemoney: 30 }],
  )
  const { id } = addWaybill('first part', { created: now() }, [{ line: linesOf(pieces)[0], count: 40 }])
  // Freight uses up 40 of the 100 charged on the first order, and the next line all 30 of the
  // second, though no boxes were shipped. So 60 and 0 are left to share.
  waybillFees.save({ id: waybillFees.by('waybillid', id)[0].id, fright: 40 })
  waybillFees.add({ waybillid: id, offer_id: boxes.id, fright: 30 })
  return company.name
}

test('lines of two orders become a shipment, whose progress is followed beside the list', async ({ signIn }) => {
  const page = await signIn('merchandiser', 'waybilladd')
  const customer = addOrders()
  await page.getByRole('button', { name: '选择订单产品' }).click()
  const dialog = page.getByRole('dialog', { name: '待出运产品' })
  const take = async (order: string) => {
    await dialog.getByLabel('订单号').fill(order)
    await dialog.getByRole('button', { name: '搜索' }).click()
    await dialog.getByRole('row', { name: order }).first().getByRole('button', { name: '选择' }).click()
  }
  await take('SO-PIECES')
  await take('SO-BOXES')
  await dialog.getByLabel('订单号').fill('')
  await dialog.getByRole('button', { name: '搜索' }).click()
  // The heading row lacks the customer's name too, so `nth(1)` passes over it to a row of another
  // customer.
  await dialog.getByRole('row').filter({ hasNotText: customer }).nth(1).getByRole('button', { name: '选择' }).click()
  await said(page, '一个出运单必须是同一个订单客户')
  await page.keyboard.press('Escape')

  // Keys go to whatever has the focus, so typing waits until a date input has it.
  const enterDate = async (name: string, date: string) => {
    await page.getByLabel(name, { exact: true }).focus()
    await expect(page.locator('.el-date-editor input:focus')).toBeVisible()
    await page.keyboard.type(date)
    await page.keyboard.press('Enter')
  }
  const lines = page.locator('.products tbody tr')
  await expect(lines).toHaveCount(2)
  for (const [line, count, sum] of [
    [0, '60', '150.00'],
    [1, '25', '2.50'],
  ] as const) {
    await expect(lines.nth(line).getByLabel('数量')).toHaveValue(count)
    await expect(lines.nth(line).getByRole('cell', { name: sum, exact: true })).toBeVisible()
  }
  await expect(page.getByLabel('SO-PIECES 分摊费用')).toHaveValue('60')
  await expect(page.getByLabel('SO-BOXES 分摊费用')).toHaveValue('0')
  const sums = page.locator('.totals')
  // Pieces: 60 / 20 = 3 cartons, 0.18 M3, 30 KG. Boxes: 5 cartons, 0.6 M3, and 4 × 13.5 + 3.5 =
  // 57.5 KG, because the last carton adds 1.5 KG of packing to 2 pieces of 1 KG. The money is 150
  // + 2.5 for goods plus 60 of fees.
  for (const sum of ['总金额 USD 212.5', '总量 85', '总体积 0.78 M3', '总毛重 87.5 KG', '0.03个货柜']) {
    await expect(sums).toContainText(sum)
  }
  await sums.getByRole('combobox').press('Enter')
  await page.getByRole('option', { name: '40尺高柜' }).click()
  await expect(sums).toContainText('0.01个货柜')

  await page.getByRole('button', { name: '提交' }).click()
  await said(page, '请输入装运日期')
  await enterDate('装运日期', '2027-03-01')
  await page.getByRole('button', { name: '提交' }).click()
  await said(page, '添加成功')
  await expect(lines).toHaveCount(0)

  await page.getByRole('button', { name: '出运单列表' }).click()
  // A locator searches anew at each use, so the same row can be checked again at the end, after
  // its dates were saved.
  const row = page
    .locator('.screen > .list-table tbody tr')
    .filter({ hasText: 'USD 212.5' })
    .filter({ hasText: customer })
  await row.locator('.link').click()
  await page.getByRole('tab', { name: '跟踪' }).click()
  // A click on another date field stores the typed date.
  await page.getByLabel('ETD').click()
  await page.keyboard.type('2027-03-01')
  await page.getByLabel('实际装运').click()
  await expect(page.getByLabel('ETD')).toHaveValue('2027-03-01')
  // One day later than the ETD, so the list can't pass the last check by showing the other date.
  await enterDate('实际装运', '2027-03-02')
  await said(page, '保存成功')

  // After Tab, typing replaces the proposed text.
  await page.getByRole('button', { name: '出运单据' }).click()
  const notified = page.getByLabel('提单通知人')
  await reach(notified)
  await page.keyboard.type('ABC Brokers')
  await expect(notified).toHaveValue('ABC Brokers')
  await page.getByRole('dialog').getByRole('button', { name: '保存', exact: true }).click()
  await said(page, '已保存最新的报关资料')
  await page.keyboard.press('Escape')
  await page.getByRole('complementary').getByRole('button', { name: '关闭' }).click()
  await expect(row).toContainText('2027-03-02')
})
