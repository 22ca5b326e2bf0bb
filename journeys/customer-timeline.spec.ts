/*
 * The first journey writes, finds, changes and deletes a note in a customer's timeline, and
 * compares the cards with the counters beside them. All counts are relative to those read at the
 * start, so the test doesn't depend on how many notes exist. The second one feeds the timeline an
 * unusable entry and checks that the other tabs still work.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { retype, typeInto } from './type'

test('a note about a customer is written, found and deleted', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist?keyword=Harbour')
  await page.getByRole('button', { name: 'Harbour & Pine Trading Ltd' }).click()
  await expect(page.getByRole('tab', { name: '来往动态' })).toHaveAttribute('aria-selected', 'true')

  const [all, thisMonth] = [page.getByRole('button', { name: '全部' }), page.locator('.periods .current')]
  const cards = page.getByRole('article').filter({ hasText: '[动态]' })
  await expect(cards.first()).toBeVisible()
  // The number is read after the first card is visible, since `count` doesn't wait for the cards
  // to load.
  const before = await cards.count()
  await expect(all).toContainText(`动态： ${before}`)
  // The counter's text is matched for its digits; a missing counter fails here at once.
  const inMonth = Number(/动态： (\d+)/.exec(await thisMonth.innerText())![1])

  await page.getByRole('button', { name: '写动态' }).click()
  const dialog = page.getByRole('dialog', { name: '写动态' })
  await dialog.getByRole('button', { name: '提交' }).click()
  await said(page, '内容不能为空')
  await typeInto(dialog, 'sent samples')
  const file = { name: 'packing list.txt', mimeType: 'text/plain', buffer: Buffer.from('2 cartons') }
  await dialog.locator('input[type=file]').setInputFiles(file)
  await dialog.getByRole('button', { name: '提交' }).click()
  await said(page, '添加成功')

  await expect(all).toContainText(`动态： ${before + 1}`)
  // A note written now belongs to the current month, so both counters rise by one.
  await expect(thisMonth).toContainText(`动态： ${inMonth + 1}`)
  const note = cards.filter({ hasText: 'sent samples' })
  await expect(note).toContainText('packing list.txt')

  const keyword = page.getByLabel('关键词').last()
  await keyword.fill('samples')
  await keyword.press('Enter')
  // This counts every card, not just the notes, so entries of other kinds must be filtered out as
  // well.
  await expect(page.getByRole('article')).toHaveCount(1)
  await expect(note).toBeVisible()
  await retype(keyword, 'Samples')
  await keyword.press('Enter')
  await expect(page.getByText('没有更多内容')).toBeVisible()
  // The empty keyword brings the full timeline back, which the final count needs.
  await retype(keyword, '')
  await keyword.press('Enter')

  await note.getByRole('button', { name: '修改' }).click()
  await expect(dialog.getByLabel('内容')).toHaveValue('sent samples')
  await dialog.getByLabel('内容').fill('sent two samples')
  await dialog.getByRole('button', { name: '提交' }).click()
  // The changed text no longer contains "sent samples", so `note` wouldn't match it and the card
  // is looked up anew. The file must survive the change.
  await expect(cards.filter({ hasText: 'sent two samples' })).toContainText('packing list.txt')
  await cards.filter({ hasText: 'sent two samples' }).getByTitle('删除').click()
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '删除' }).click()
  await expect(all).toContainText(`动态： ${before}`)
  await expect(cards).toHaveCount(before)
})

test('a reply of the wrong form is told, and the rest of the customer stays usable', async ({ signIn }) => {
  const page = await signIn('sales')
  // The reply claims success and has a list, but its one entry is null, so the failure comes up
  // when the entry is used.
  const answer = { state_code: 1, Data: { list: [null] } }
  await page.route('**/api/company/getDynamics', (route) => route.fulfill({ json: answer }))
  await page.waitForURL(/mnav\/home/)
  await expect(page.getByRole('tab', { name: '工作台' })).toBeVisible()
  // Changing the hash moves within the running application; the page isn't loaded again.
  await page.evaluate(() => (location.hash = '#/mnav/companydetail?id=1'))
  await said(page, '部分内容无法显示')
  await page.getByRole('tab', { name: '资料', exact: true }).click()
  await expect(page.getByLabel('公司名', { exact: true })).toHaveValue('Harbour & Pine Trading Ltd')
})
