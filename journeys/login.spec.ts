/*
 * Checks how a login begins, lasts and ends, with one or several windows open at once. Some tests
 * reach past the screen: they hold back a request, overwrite the token in localStorage, clear
 * cookies or push notices from the backend. Pages of one browser context share their storage,
 * which is how one window's login can concern another. Several checks depend on where the focus
 * is, because typing through the keyboard goes to the focused element.
 */
import type { Locator, Page } from '@playwright/test'
import { push } from '../demo-backend/push'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { retype, typeInto } from './type'

test('a user logs in, sees the menu of his rights, and logs out', async ({ page, service }) => {
  // The release notes arrive late and must not interrupt the user's typing.
  let letCome = () => {}
  // The route below holds the request for the release notes until letCome() is called, which
  // happens in the middle of the account name.
  const typed = new Promise<void>((resolve) => (letCome = resolve))
  await page.route('**/config/lastrelease', (route) => typed.then(() => route.continue()))
  await page.goto(service.origin)
  const account = page.getByPlaceholder('手机号 | 邮箱')
  await account.pressSequentially('buyer@')
  letCome()
  const notes = page.getByRole('button', { name: '不再提示' })
  await notes.waitFor()
  // This types into whatever has the focus, not into a named field. Had the notes taken the focus,
  // the account would still read "buyer@".
  await page.keyboard.type('demo.example')
  await expect(account).toHaveValue('buyer@demo.example')
  await notes.click()
  await page.getByPlaceholder('密码').fill('wrong')
  await page.getByRole('button', { name: '登录' }).click()
  await expect(page.getByText('账号或密码错误')).toBeVisible()

  await page.getByPlaceholder('密码').fill('demo1234')
  await page.keyboard.press('Enter')
  await expect(page.getByText('供应链')).toBeVisible()
  await expect(page.getByText('客户开发')).toBeHidden()

  // The guide for new users leads to a screen, or says that the user has no right to it.
  const guide = page.getByRole('dialog', { name: '点击可跳转到相应功能' })
  await guide.getByRole('button', { name: '创建客户' }).click()
  await expect(page.getByText('销售角色可以创建客户')).toBeVisible()
  await guide.getByText('关闭自动弹窗').click()
  await guide.getByRole('button', { name: '创建采购单' }).click()
  await expect(page.getByRole('tab', { name: '新增采购单' })).toBeVisible()
  await page.reload()
  // The wait for this button comes first because a check for something hidden passes at once on a
  // page that has not been drawn yet.
  await expect(page.getByRole('button', { name: '使用向导' })).toBeVisible()
  await expect(guide).toBeHidden()

  await page.getByText('吴建国').click()
  await page.getByText('退出登陆').click()
  await expect(page.getByPlaceholder('密码')).toBeVisible()
})

// Each pair makes a test of its own. With lasts, the box for automatic login is ticked, and the
// same steps must end in the opposite result.
for (const [wish, lasts] of [
  ['forgets who logged in', false],
  ['still knows who wished it', true],
] as const)
  test(`a browser that was closed ${wish}`, async ({ page, service }) => {
    await page.goto(service.origin)
    await page.getByRole('button', { name: '不再提示' }).click()
    await page.getByPlaceholder('手机号 | 邮箱').fill('finance@demo.example')
    await page.getByPlaceholder('密码').fill('demo1234')
    if (lasts) await page.getByText('七天内自动登录').click()
    await page.keyboard.press('Enter')
    const menu = page.getByRole('navigation').first()
    await menu.waitFor()
    // A page in the same context shares the login, so it can open a screen by its address. Closing
    // it must not log the first page out, which the reload proves.
    const second = await page.context().newPage()
    await second.goto(service.origin + '/#/mnav/payapplylist')
    await expect(second.getByRole('tab', { name: '付款申请' })).toBeVisible()
    await second.close()
    await page.reload()
    await expect(menu).toBeVisible()

    await page.context().clearCookies()
    // The two addresses differ only after the hash, and going from one to the other would not load
    // the page again. The blank page in between forces a full start, as after opening the browser
    // anew.
    await page.goto('about:blank')
    await page.goto(service.origin + '/#/mnav/payapplylist')
    await expect(lasts ? menu : page.getByPlaceholder('密码')).toBeVisible()
    // Clearing cookies leaves localStorage alone, so a token that should not last must have been
    // removed by the client itself.
    expect(await page.evaluate(() => !!localStorage.getItem('token'))).toBe(lasts)
  })

test('two users work side by side', async ({ signIn }) => {
  const admin = await signIn('admin')
  await expect(admin.getByRole('button', { name: '沈嘉禾' })).toBeVisible()
  const sales = await signIn('sales', 'schedule')
  await expect(sales.getByRole('button', { name: '林晓彤' })).toBeVisible()
  await expect(sales.getByRole('tab', { name: '日程' })).toBeVisible()
})

test('one user works in English while a colleague does in Chinese', async ({ page, service, signIn }) => {
  const colleague = await signIn('manager')
  await page.goto(service.origin)
  await page.getByRole('button', { name: '不再提示' }).click()
  await page.getByLabel('语言').selectOption('English')
  await page.getByPlaceholder('Cellphone | Email').fill('buyer@demo.example')
  await page.getByPlaceholder('Password').fill('wrong')
  await page.getByRole('button', { name: 'Log in' }).click()
  await expect(page.getByRole('alert')).toHaveText('Wrong account or password.')

  await page.getByPlaceholder('Password').fill('demo1234')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Supply chain')).toBeVisible()
  // The reload comes after the other user chose English, so a language kept for everybody would
  // show up here.
  await colleague.reload()
  await expect(colleague.getByText('客户管理')).toBeVisible()
})

/** Ends the login and clicks the button in one step, before the client can cover the button with its login form. */
const askWithEndedLogin = (button: Locator) =>
  button.evaluate((button: HTMLElement) => {
    localStorage.setItem('token', 'ended')
    button.click()
  })

test('a login that the service has ended leads back to the login screen, which says so', async ({ signIn }) => {
  const page = await signIn('sales', 'customerlist')
  const notice = page.getByText('Casa Ceibo 已转给您').first()
  // The whole block is repeated until a notice shows within half a second. Each round pushes
  // another one with the same title, which is why the locator takes the first.
  await expect(async () => {
    push('all', { kind: 'notice', msg: 'p2', data: { title: 'Casa Ceibo 已转给您' } })
    await expect(notice).toBeVisible({ timeout: 500 })
  }).toPass()
  await askWithEndedLogin(page.getByRole('button', { name: '搜索' }))
  await expect(page.getByText('登录已失效，请重新登录')).toBeVisible()
  await expect(notice).toBeHidden()
})

test('a login that ends takes nothing that is half written, in any window', async ({ signIn }) => {
  const page = await signIn('sales', 'addresslist')
  const other = await page.context().newPage()
  await other.goto(page.url())
  const form = (window: Page) => window.getByRole('dialog', { name: '联系人' })
  const again = (window: Page) => window.getByRole('dialog', { name: '登录已失效，请重新登录' })
  for (const window of [page, other]) {
    // Typing needs the focus, so each window is brought to the front before its form is filled.
    await window.bringToFront()
    await window.getByRole('button', { name: '添加' }).click()
    await typeInto(form(window), window === page ? 'Nordlys' : 'Fjordlys')
    await choose(form(window), '属性', '仅自己可见')
  }

  await askWithEndedLogin(form(page).getByRole('button', { name: '确定' }))
  // Only the first window sent a request with the ended token, yet the other one must ask for the
  // password too.
  await expect(again(other)).toBeVisible()
  await page.bringToFront()
  await typeInto(again(page), 'wrong')
  await page.keyboard.press('Enter')
  await expect(again(page).getByRole('alert')).toHaveText('账号或密码错误')
  await retype(again(page).getByLabel('密码'), 'demo1234')
  await page.keyboard.press('Enter')
  // One login in the first window has to close the question in both. Each form can then be saved
  // as it stood, without being filled again.
  for (const window of [page, other]) {
    await expect(again(window)).toBeHidden()
    await form(window).getByRole('button', { name: '确定' }).click()
    await expect(form(window)).toBeHidden()
  }
  // The other window saved last, so its list must also show the contact that the first window had
  // saved before.
  await expect(other.getByRole('row', { name: 'Nordlys' })).toBeVisible()
})

test('the newest notices are in sight; older ones come back as room is made', async ({ signIn }) => {
  const page = await signIn('sales')
  // Notices that wait for room may be in the page without being seen, so only visible ones are
  // counted.
  const notices = page.locator('.el-notification').filter({ visible: true })
  let sent = 0
  const send = () => push('all', { kind: 'notice', msg: 'p2', data: { title: `第 ${++sent} 条` } })
  await expect(async () => {
    send()
    await expect(notices).not.toHaveCount(0, { timeout: 500 })
  }).toPass()
  // Several that come at once may stand in another order.
  const first = Math.min(...(await notices.allInnerTexts()).map((text) => Number(text.match(/\d+/)![0])))
  for (let more = 0; more < 5; more++) send()
  await expect(notices).toHaveCount(4)
  // Closing runs from the newest down. With 2 to 7 sent, four are in sight, and the older ones
  // must return as the newer ones go, or their close button would never be found.
  for (let number = sent; number >= first; number--) {
    // The blanks around the number matter: "第 1 条" is not part of "第 11 条".
    const notice = notices.filter({ hasText: `第 ${number} 条` })
    await notice.locator('.el-notification__closeBtn').click()
    await expect(notice).toHaveCount(0)
  }
  await expect(notices).toHaveCount(0)
})
