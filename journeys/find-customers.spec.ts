/*
 * Follows the two ways to new customers through the client. The first test takes one company name
 * through search, choice of website and mining to saved leads, then looks at the records this
 * left. The second starts mining for many companies at once from two screens, and a third screen
 * shows the resulting tasks. Each screen there is a browser of its own, so what they share is held
 * by the test's service.
 */
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

test('from a company name to leads', async ({ signIn }) => {
  const page = await signIn('sales', 'customerscene')
  await page.getByLabel('公司名或网址').fill('Nordlicht Tools')
  await choose(page.locator('body'), '国家地区,搜公司名用', /德国/)
  // Each step is shown for less than half a second, so note them as they appear.
  const lines = await page.evaluateHandle(() => {
    const seen: string[] = []
    // While no steps are shown, this notes an empty string, which is filtered out later.
    const look = () => seen.push(document.querySelector<HTMLElement>('.search-steps')?.style.cssText ?? '')
    // Attributes are watched as well, because progress changes the element's style without adding
    // a node. The observer has to be in place before the search is clicked.
    new MutationObserver(look).observe(document.body, { subtree: true, childList: true, attributes: true })
    return seen
  })
  await page.getByRole('button', { name: '搜索', exact: true }).first().click()

  const names = page.getByRole('dialog', { name: '搜索公司名 关闭不影响搜索' })
  const candidates = names.getByRole('row', { name: /Nordlicht Tools/ })
  await expect(candidates).toHaveCount(3)
  // The array grows in the page, and this takes a copy of it once the candidates are there. Notes
  // such as '', '--filled: 50%;', '--filled: 50%;' shrink to a single entry, so it doesn't matter
  // how often a step was noted.
  expect([...new Set(await lines.jsonValue())].filter(Boolean)).toContain('--filled: 50%;')
  // The last candidate from 黄页 offers neither reporting nor confirming.
  await expect(
    candidates
      .filter({ hasText: '黄页' })
      .last()
      .getByRole('button', { name: /上报|确认/ }),
  ).toHaveCount(0)
  await candidates.nth(1).getByRole('button', { name: '上报为无效网址' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await said(page, '已成功上报')
  // Three candidates less the reported one. The locator is looked up anew each time, so `first()`
  // below picks from the remaining two.
  await expect(candidates).toHaveCount(2)

  await candidates.first().getByRole('button', { name: '确认网址并挖掘' }).click()
  const people = page.getByRole('dialog', { name: '挖掘联系人' })
  await expect(people.getByText('10个联系人，6个邮箱已验证，4个有效邮箱')).toBeVisible()
  await people.getByRole('button', { name: '存为陌生客户' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The number equals the 10 contacts found above: those without a verified mailbox are saved too.
  await said(page, '成功添加 10 条陌生客户')
  await people.getByRole('button', { name: '关闭' }).click()
  await names.getByRole('button', { name: '关闭' }).click()

  await page.getByRole('button', { name: '查询' }).click()
  await expect(page.getByRole('row', { name: /Nordlicht Tools/ })).toContainText('10 邮箱')
  await page.getByRole('tab', { name: '挖掘联系人记录' }).click()
  const site = page.getByRole('row', { name: /nordlicht-tools/ })
  await expect(site).toContainText('10 联系人')
  await expect(site.getByRole('button', { name: '陌生客户' }).first()).toBeVisible()
  // This site's contacts were saved in the dialog above, so saving them again finds nothing to do.
  await site.getByRole('checkbox').check()
  await page.getByRole('button', { name: '批量存为陌生客户' }).click()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await said(page, '没有需要保存的挖掘记录')
  await page.keyboard.press('Escape')
  const stranger = page.getByRole('row', { name: /terra-verde/ })
  await stranger.getByRole('checkbox').check()
  await page.getByRole('button', { name: '批量存为陌生客户' }).click()
  await page.getByRole('button', { name: '保存', exact: true }).click()
  // The same button marked the first site as saved; here it appears after the batch has saved this
  // record.
  await expect(stranger.getByRole('button', { name: '陌生客户' }).first()).toBeVisible()
})

test('whole pages are mined in the background, competitors left out', async ({ signIn }) => {
  const page = await signIn('sales', 'quarnSearch')
  await page.locator('.toolbar').getByRole('button', { name: '行业搜' }).click()
  const industries = page.getByRole('dialog', { name: '全球企业数据库' })
  // Searching without an industry is refused with a message, and the dialog stays open for the
  // choices below.
  await industries.getByRole('button', { name: '搜索' }).click()
  await said(page, '请选择行业')
  await choose(industries, '行业', '计算机程序设计')
  await choose(industries, '国家地区', /德国/)
  await industries.getByRole('button', { name: '搜索' }).first().click()
  await industries.getByRole('button', { name: '批量挖掘' }).click()
  await said(page, '已建立批量挖掘任务')

  const products = await signIn('sales', 'productnamesearch')
  await products
    .getByRole('row', { name: /solar lantern/ })
    .getByRole('button', { name: '详情' })
    .click()
  const results = products.getByRole('dialog', { name: '产品搜客户(关闭继续)' })
  await expect(results.getByRole('row', { name: /8联系人/ })).toBeVisible()
  // `nth` counts from 0, so row 0 is passed over and rows 1 to 3 are ticked. Row 4, made a
  // competitor below, is not among them.
  for (const row of [1, 2, 3]) await results.getByRole('row').nth(row).getByRole('checkbox').check()
  await results.getByRole('button', { name: '批量挖掘联系人' }).click()
  await expect(products.getByText('已建立挖掘任务，稍后可查看结果')).toBeVisible()
  await results.getByRole('row').nth(4).getByRole('button', { name: '设为竞品' }).click()
  await expect(results.getByRole('row')).toHaveCount(10)
  await results.getByRole('button', { name: '关闭' }).click()
  await products.getByRole('button', { name: '竞品设置' }).click()
  await expect(products.getByRole('dialog', { name: '竞品设置' }).getByRole('row')).toHaveCount(2)

  const tasks = await signIn('sales', 'autotask')
  // The counts take in every matching row, including any that the demo data begins with, so
  // changed examples can change them.
  await expect(tasks.getByRole('row', { name: /行业搜挖掘客户/ })).toHaveCount(5)
  await expect(tasks.getByRole('row', { name: /批量域名挖掘客户.*lantern/ })).toHaveCount(2)
})
