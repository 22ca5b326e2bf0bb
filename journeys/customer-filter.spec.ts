/*
 * The first journey saves two search conditions, then renames and reorders them, once with the
 * requests cut off and once with the service answering. The second one covers the keyword field:
 * which clicks select its text, which set the caret, and where the focus goes afterwards. Both
 * compare what the fields show with what the user should expect after each step.
 */
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

test('saved conditions show what is stored, also when a change is lost', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist')
  await page.getByRole('button', { name: '高级筛选' }).click()
  for (const name of ['展会客户', '老客户']) {
    await page.getByRole('button', { name: '保存条件' }).click()
    const question = page.getByRole('dialog', { name: '保存条件' })
    await typeInto(question, name)
    await question.getByRole('button', { name: '确定' }).click()
    await expect(question).toBeHidden()
  }

  await page.getByRole('button', { name: '我的条件集合' }).click()
  const names = page.getByRole('dialog', { name: '我的条件集合' }).getByRole('textbox', { name: '名称' })
  const shown = () => names.evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
  await expect.poll(shown).toHaveLength(2)
  // The order in which the two come back is read from the page, not assumed. The later
  // expectations are built from these two names.
  const [first, second] = await shown()

  const handle = page.getByRole('button', { name: '拖拽序号可修改顺序' }).first()
  // One pattern covers both renaming and sorting, so both kinds of change get lost until the route
  // is removed.
  const lost = /(updateCompanySearchCollectName|sortCompanySearchCollect)/
  const notice = page.getByText('服务没有回应，内容可能已经保存，请先核对')
  await page.route(lost, (route) => route.abort())
  await names.first().fill('广交会')
  await names.first().press('Enter')
  await expect(notice).toBeVisible()
  // The typed name stays until Escape restores the former one.
  await expect.poll(shown).toEqual(['广交会', second])
  await names.first().press('Escape')
  await expect.poll(shown).toEqual([first, second])
  await handle.press('ArrowDown')
  await expect.poll(shown).toEqual([first, second])

  await page.unroute(lost)
  await handle.press('ArrowDown')
  await expect.poll(shown).toEqual([second, first])
  // The first field now holds the name that was second before the move, so after the reload the
  // list must read 广交会, then `first`.
  await names.first().fill('广交会')
  await names.first().press('Enter')
  await said(page, '修改成功')
  // Only a reload shows that the name and the order were stored, and not just kept on the page.
  await page.reload()
  await page.getByRole('button', { name: '高级筛选' }).click()
  await page.getByRole('button', { name: '我的条件集合' }).click()
  await expect.poll(shown).toEqual(['广交会', first])
})

test('a second search replaces the first one, or a word of it; a press amid typing sets the caret', async ({
  signIn,
}) => {
  const page = await signIn('sales', 'customerlist')
  const keyword = page.getByLabel('关键词')
  await keyword.click()
  await page.keyboard.type('Harbour')
  // This click falls amid typing and must not select the text: " & Pine" has to be added behind
  // "Harbour", not replace it.
  await keyword.click()
  await page.keyboard.press('End')
  await page.keyboard.type(' & Pine')
  await page.keyboard.press('Enter')
  const rows = page.locator('.list-table tbody tr')
  await expect(rows).toHaveCount(1)
  const { x, y } = (await keyword.boundingBox())!
  // The drag covers about 29 pixels at the start of the field. The hyphen may replace this part
  // alone, so the text must still end in "Pine".
  await page.mouse.move(x + 1, y + 9)
  await page.mouse.down()
  await page.mouse.move(x + 30, y + 9, { steps: 3 })
  await page.mouse.up()
  await page.keyboard.type('-')
  await expect(keyword).toHaveValue(/^-.+Pine$/)
  await page.keyboard.press('Enter')
  // After a finished search, the click selects the whole keyword, and typing replaces it.
  await keyword.click()
  await page.keyboard.type('Seeblick')
  await expect(keyword).toHaveValue('Seeblick')

  // After a double click on a customer, the focus stays in the list, and Escape closes the detail.
  await page.keyboard.press('Enter')
  await expect(rows).toHaveCount(1)
  await rows.getByRole('button', { name: 'Seeblick' }).first().dblclick()
  const detail = page.locator('.side-panel')
  await expect(detail).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(detail).toBeHidden()
})
