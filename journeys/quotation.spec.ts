/*
 * Three journeys of writing a quotation: by keyboard from a customer's page to the wait for
 * confirmed costs, with recommended prices that arrive late, and with lines read from a
 * spreadsheet. The first checks the totals that its lines and costs add up to. The other two hold
 * back or abort a request by its address and then go on working, to see that the lines on the page
 * stay right.
 */
import type { Locator } from '@playwright/test'
import writeSheets from 'write-excel-file/node'
import { expect, test } from './fixtures'
import { said } from './said'
import { reach } from './type'

test('a quotation is written with the keyboard alone, and waits for its costs to be confirmed', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist?keyword=Lindenhof')
  await page.getByRole('button', { name: 'Lindenhof Gartenbedarf GmbH' }).first().click()
  await page.getByRole('complementary').getByRole('button', { name: '更多' }).click()
  await page.getByRole('menuitem', { name: '新建报价' }).click()

  const { keyboard } = page
  const field = (name: string) => page.getByLabel(name, { exact: true })
  const sums = page.locator('.totals')
  const type = async (target: Locator, text: string) => {
    await reach(target)
    await keyboard.type(text)
  }
  const press = async (name: string, within: Locator = page.locator('body')) => {
    await reach(within.getByRole('button', { name, exact: true }).first())
    await keyboard.press('Enter')
  }
  // The option has to be on the page before Enter is pressed, or the key would come before there
  // is anything to take.
  const pick = async (target: Locator, option: string) => {
    await type(target, option)
    await page.getByRole('option', { name: option }).first().waitFor()
    await keyboard.press('Enter')
  }

  await expect(page.getByRole('button', { name: 'Lindenhof Gartenbedarf GmbH' }).last()).toBeVisible()
  await pick(field('币种'), 'USD')
  await expect(field('参考汇率')).toHaveValue('7.15')
  for (const choice of ['运输方式', '贸易术语']) {
    await reach(field(choice))
    // The first Enter opens the list, the arrow moves within it and the second Enter takes the
    // option.
    for (const key of ['Enter', 'ArrowDown', 'Enter']) await keyboard.press(key)
  }
  await pick(field('目的国'), 'Germany')
  await type(field('装运地'), 'Ningbo')
  await type(field('目的地'), 'Hamburg')

  await press('选择产品')
  const picker = page.getByRole('dialog', { name: '选择产品' })
  await type(picker.getByLabel('关键词'), 'SB-750')
  await keyboard.press('Enter')
  await expect(picker.getByRole('row', { name: 'SB-750' })).toHaveCount(1)
  await press('选中', picker)
  // The search field has the focus and its text is selected, ready for the next product.
  await expect(picker.getByLabel('关键词')).toBeFocused()
  await keyboard.press('Escape')
  const line = page.locator('.products tbody tr')
  await type(line.getByLabel('数量'), '100')
  await type(line.getByLabel('单价'), '2.5')

  const costs = page.locator('.data-table', { has: page.getByRole('columnheader', { name: '金额' }) })
  // One cost line is there from the start, so only the second one needs the button. Until then the
  // locator matches a single field.
  await type(costs.getByLabel('金额', { exact: true }), '30')
  await reach(page.getByRole('button', { name: '新增', exact: true }), 'Shift+Tab')
  await keyboard.press('Enter')
  await type(costs.getByLabel('金额', { exact: true }).nth(1), '-50')
  await expect(sums).toContainText('总量 100')
  // The goods come to 100 x 2.5 = 250, and the costs of 30 and -50 bring that to 230.
  await expect(sums).toContainText('总金额 USD 230')
  // Going back with Shift+Tab, the fixed columns never cover the focused field.
  await reach(line.getByLabel('数量'), 'Shift+Tab')
  const left = async (cell: Locator) => (await cell.boundingBox())!.x
  expect(await left(line.getByLabel('数量'))).toBeGreaterThan((await left(line.locator('.left-edge'))) + 100)
  // 5 cartons of 24 pieces; the last one isn't full.
  await expect(sums).toContainText('总体积 0.2808 M3')
  await expect(sums).toContainText('总毛重 46.67 KG')
  await expect(sums).toContainText('0.01个货柜')

  await type(field('有效期(天)'), '15')
  await reach(field('付款方式'))
  for (const key of ['Enter', 'ArrowDown', 'Enter']) await keyboard.press(key)
  await press('提交')
  await said(page, '请将数据填写完整')
  await expect(page.getByText('此项必填')).toBeVisible()
  await expect(field('交货期(天)')).toBeFocused()
  // The refused attempt has put the focus in the empty field, so the days go straight into it.
  await keyboard.type('30')
  await press('提交')
  await said(page, '等待跟单确认费用')
  await expect(page.getByRole('tab', { name: '新建报价' })).toHaveCount(0)
})

test('answers that come late find their lines, wherever those stand by then', async ({ signIn }) => {
  const page = await signIn('sales', 'offeradd?type=3&from=inquirylist&ids=1,3,5')
  const lines = page.locator('.products tbody tr')
  const line = (model: string) => lines.filter({ hasText: model })
  await expect(lines).toHaveCount(3)
  await page.getByLabel('币种').press('Enter')
  await page.getByRole('option', { name: 'USD' }).click()
  for (const model of ['SL-120', 'SB-750']) await line(model).getByLabel('数量').fill('10')

  let answer = () => {}
  // The executor of a promise runs at once, so answer can release the promise as soon as this line
  // is done. Each matching request waits for that.
  const slow = new Promise<void>((resolve) => (answer = resolve))
  await page.route(/getAllRecommendPrice2/i, async (route) => {
    await slow
    await route.continue()
  })
  await page.getByRole('button', { name: '获取全部产品推荐价格' }).click()
  await lines.first().getByLabel('下移').click()
  await lines.first().getByLabel('下移').click()
  await line('LS-10M').getByTitle('删除产品').click()
  // Only now does the held request go on. The lines have been moved and LS-10M deleted since it
  // was sent, so prices placed by the old positions could land on the wrong line.
  answer()
  await expect(line('SL-120')).toContainText('6.21-6.4')
  await expect(line('SB-750')).toContainText('4.07-4.2')
  await page.getByRole('button', { name: '全部使用最低推荐价格' }).click()
  // The lower end of 4.07-4.2 is taken, which also shows that the line has kept its own range.
  await expect(line('SB-750').getByLabel('单价')).toHaveValue('4.07')
})

test('lines of a spreadsheet survive a picture without products, and a draft that is read again late', async ({
  signIn,
}) => {
  const page = await signIn('sales', 'offeradd?type=1')
  const lines = page.locator('.products tbody tr')
  // No file is needed on disk: name and bytes go straight to the input of the dialog that the
  // entry has opened.
  const send = async (entry: string, name: string, buffer: Buffer) => {
    await page.getByRole('button', { name: entry }).click()
    const file = { name, mimeType: '', buffer }
    await page.getByRole('dialog').locator('input[type=file]').setInputFiles(file)
  }
  const sheet = [
    ['Code', 'Unit Price', 'Qty', 'Unit'],
    ['P1001', 2.5, 100, 'PCS'],
    ['P1003', 9, 10, '箱'],
  ]
  // Further rows come after the two good ones. With the header as row 1, P0 stands in row 4, the
  // number that the message names.
  const book = (...more: (string | number)[][]) => writeSheets([{ data: [...sheet, ...more], sheet: '1' }]).toBuffer()
  // A file with a faulty line adds no lines at all.
  await send('从Excel导入已有产品', 'lines.xlsx', await book(['P0', 1, 1, '个']))
  await said(page, '第4行：“P0”不存在')
  await expect(lines).toHaveCount(0)
  // The faulty file is taken out of the dialog, which is still open. The next file therefore goes
  // to its input directly, as send would press the entry button again.
  await page.getByRole('button', { name: '移除' }).click()
  await page.getByRole('dialog').locator('input[type=file]').setInputFiles({ name: 'lines.xlsx', mimeType: '', buffer: await book() }) // prettier-ignore
  await expect(lines).toHaveCount(2)
  await expect(lines.last().getByLabel('数量')).toHaveValue('10')

  // These bytes are no PDF, so no product can come of them, and the two lines from the spreadsheet
  // must stay.
  await send('图片/PDF导入产品', 'blank.pdf', Buffer.from('nothing'))
  await said(page, '没有匹配到产品，请确认产品已经添加')
  await page.keyboard.press('Escape')
  await expect(lines).toHaveCount(2)

  const reading = /getOfferDetailbyid/
  // Saving goes through, but reading the saved draft back is cut off, which brings up the button
  // to try again.
  await page.route(reading, (route) => route.abort())
  await page.getByRole('button', { name: '存草稿' }).click()
  await said(page, '已存为草稿')
  await page.getByRole('button', { name: '重试' }).waitFor()
  // The block has to go before the new attempt, or that would fail as well.
  await page.unroute(reading)
  await page.getByRole('button', { name: '重试' }).click()
  await expect(lines).toHaveCount(2)
  await page.getByRole('button', { name: '存草稿' }).click()
  // The first save may have left its message on the page, and waitFor refuses a locator with two
  // matches, hence the last one.
  await page.getByText('已存为草稿').last().waitFor()
  // The lines are counted once the sheet can be used again, so that the count isn't taken in the
  // middle of saving.
  await expect(page.locator('.sheet')).not.toHaveAttribute('inert')
  await expect(lines).toHaveCount(2)
})
