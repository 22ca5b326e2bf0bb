/*
 * Works through the mail screen as a user does and checks that the list, the folder counts and the
 * reading pane agree after each step. Folders, mail rows and menu entries are found by role and
 * name through three small helpers, so a test reads as a row of actions. Much of it turns on which
 * mail counts as the current one, after a key, a right click, a search or a deletion.
 */
import type { Page } from '@playwright/test'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

const folder = (page: Page, name: string | RegExp) => page.getByRole('treeitem', { name })
const mails = (page: Page, list = '所有邮件') => page.getByRole('grid', { name: list }).getByRole('row')
/**
 * Several names walk down nested menus: each click opens the level in which the next name is
 * looked for.
 */
const chooseInMenu = async (page: Page, ...names: string[]) => {
  for (const name of names) await page.getByRole('menuitem', { name, exact: true }).click()
}

test('unread mail is read, filed and deleted with the keyboard, and every number follows', async ({ signIn }) => {
  const page = await signIn('sales2', 'email')
  const total = page.getByRole('button', { name: /所有未读/ })
  // The total and the inbox mostly agree, so the second number defaults to the first. They part
  // once an unread mail is archived: the total stays at 1 and the inbox falls to 0, which is shown
  // without brackets.
  const expectUnread = async (count: number, inbox = count) => {
    await expect(total).toHaveText(`所有未读(${count})`)
    await expect(folder(page, /收件箱/).first()).toHaveText(inbox ? `收件箱(${inbox})` : '收件箱')
  }
  await expectUnread(3)
  await mails(page).filter({ hasText: 'Price list' }).click()
  await expect(page.getByText('Please send us your current price list')).toBeVisible()
  await expectUnread(2)

  await page.keyboard.press('ArrowDown')
  await expect(page.getByText('our inspector arrives on Thursday')).toBeVisible()
  await expectUnread(1)
  // Delete removes the open mail and opens the next, which is thereby read. So one key takes the
  // list to two rows and the unread count from 1 to 0.
  await page.keyboard.press('Delete')
  await expect(mails(page)).toHaveCount(2)
  await expect(page.getByText('the deposit of 30%')).toBeVisible()
  await expectUnread(0)

  await mails(page).last().click({ button: 'right' })
  await chooseInMenu(page, '标为未读')
  await expectUnread(1)
  await mails(page).last().getByRole('button', { name: '归档' }).click()
  await expect(folder(page, '已归档')).toBeVisible()
  await expectUnread(1, 0)

  await folder(page, '已删除').click()
  await expect(mails(page)).toHaveText(/Re: Inspection on Thursday/)
  await page.keyboard.press('Tab')
  await mails(page).click()
  await page.keyboard.press('Delete')
  // In the folder of deleted mails the key asks first, whereas in the inbox it acted at once.
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByRole('grid', { name: '所有邮件' })).toHaveText('暂无邮件')
})

test('Delete means the mail that is read, and the next one at once, whatever was clicked beside it', async ({
  signIn,
}) => {
  const page = await signIn('sales', 'email')
  await folder(page, /^收件箱/).click()
  const firstFive = () => mails(page).evaluateAll((rows) => rows.slice(0, 5).map(({ id }) => id))
  // evaluateAll does not wait for rows to appear, so the ids are polled until five are there.
  await expect.poll(firstFive).toHaveLength(5)
  const [first, , , , last] = await firstFive()
  // The second mail is the one being read. The right click and the star on the fifth must not
  // change that, so three presses remove the second, third and fourth, and the first and fifth end
  // up side by side.
  await mails(page).nth(1).click()
  await mails(page).nth(4).click({ button: 'right' })
  await chooseInMenu(page, '标为已读')
  await mails(page).nth(4).getByRole('button', { name: '星标邮件' }).click()
  // Each move is held for half a second, so the next press comes before the former answer. The
  // list has to go on by itself instead of waiting for the service.
  await page.route('**/move_mail', (route) => setTimeout(() => route.continue(), 500))
  for (let press = 0; press < 3; press++) await page.keyboard.press('Delete')
  await expect.poll(async () => (await firstFive()).slice(0, 2)).toEqual([first, last])
})

test('a search spans the folders of a mailbox; leaving it brings everything back', async ({ signIn }) => {
  const page = await signIn('sales', 'email')
  const keyword = page.getByRole('textbox', { name: '关键词' })
  await keyword.fill('Price')
  await keyword.press('Enter')
  // With no mailbox chosen the search is refused, and the keyword stays in place for the second
  // try.
  await said(page, '请先选择邮箱')
  await folder(page, /^收件箱/).click()
  await choose(page.getByRole('search'), '搜索范围', '主题')
  await keyword.press('Enter')
  const found = mails(page, '搜索邮件')
  await expect(found.first()).toContainText('Price list')
  await expect(folder(page, '草稿箱(0)')).toBeVisible()
  await folder(page, /^已归档\(\d+\)/).click()
  await found.first().click({ button: 'right' })
  await chooseInMenu(page, '移动至', '展会')
  await page.getByRole('tab', { name: '所有邮件' }).click()
  await expect(folder(page, /^收件箱\(90\)/)).toBeVisible()
  const letter = page.getByRole('region', { name: '邮件详情' })
  // The row must be both in the list and marked as selected. Its time is then looked for in the
  // reading pane, which shows that list and pane are on the same mail after the search is left.
  const marked = mails(page).and(page.locator('[aria-selected=true]'))
  await expect(letter).toContainText(await marked.locator('time').innerText())

  await folder(page, /^展会/).click({ button: 'right' })
  await chooseInMenu(page, '修改文件夹名')
  await page.getByRole('textbox').last().fill('Fairs')
  await page.keyboard.press('Enter')
  await folder(page, 'Fairs').click()
  await expect(mails(page)).toHaveCount(4)
  // The mail moved out of the search results must be among those in the renamed folder, so neither
  // the move nor the new name lost it.
  await expect(mails(page).filter({ hasText: 'Price list' })).not.toHaveCount(0)

  // A deleted mail disappears from the list and from the reading pane.
  await folder(page, '垃圾邮件').click()
  await expect(letter).toContainText("Stranger's letter")
  // This menu belongs to the mailbox itself, not to the junk folder that is open. The open list
  // and the reading pane must follow all the same.
  await folder(page, 'sales@demo.example').click({ button: 'right' })
  await chooseInMenu(page, '清除垃圾邮件')
  await expect(page.getByRole('grid', { name: '所有邮件' })).toHaveText('暂无邮件')
  await expect(letter).toBeEmpty()
})

test('a new mailbox is checked with its provider and brings its mail', async ({ signIn }) => {
  const page = await signIn('sales2', 'email')
  await page.getByRole('button', { name: '添加' }).click()
  const dialog = page.getByRole('dialog', { name: '账号设置' })
  await choose(dialog, '邮件服务商', '网易163邮箱')
  await dialog.getByLabel('邮箱账号').fill('zhao@163.example')
  await dialog.getByLabel('授权码|密码').fill('wrong')
  await dialog.getByRole('button', { name: '提交' }).click()
  // The dialog stays open after the refusal with its other fields kept, so only the password is
  // typed again.
  await expect(dialog.getByRole('status')).toHaveText('登录失败，请检查授权码或密码')
  await dialog.getByLabel('授权码|密码').fill('demo1234')
  await dialog.getByRole('button', { name: '提交' }).click()
  await expect(dialog).toBeHidden()
  await expect(page.getByRole('button', { name: '所有未读(15)' })).toBeVisible()
})
