/*
 * Checks writing mail from the user's side: answering, drafts, separate letters with attachments,
 * and signatures, senders and doubtful addresses. Each test signs in and works in a compose tab,
 * whose letter is an editor inside an iframe. Much of the text is typed by plain keys, so the
 * tests also depend on where the page puts the focus. The small locators below are shared, and
 * take the page as an argument because one test has two users.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { said } from './said'

const titles = (page: Page) => page.getByRole('grid', { name: '所有邮件' }).getByRole('row')
/**
 * Looks the iframe up at each use, so it still works after a reload or when a letter is opened
 * again.
 */
const letterOf = (page: Page) => page.frameLocator('.compose iframe')
const send = (page: Page) => page.getByRole('button', { name: '发送', exact: true })
const tabs = (page: Page) => page.getByRole('tablist', { name: '已打开的页面' }).getByRole('tab')

test('an answer is written in a tab of its own, which asks before it closes, and marks its mail', async ({
  signIn,
}) => {
  const page = await signIn('sales2', 'email')
  await titles(page).filter({ hasText: 'Price list' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: '回复', exact: true }).click()

  // The cursor stands at the top, above the signature and the quoted letter.
  const letter = letterOf(page)
  await expect(letter.getByText('Please send us your current price list')).toBeVisible()
  await expect(letter.locator('.crm-email-sign')).toContainText('赵一鸣')
  // The next keys go to the page as a whole, so the editor must have the focus first.
  await expect(page.locator('.compose iframe')).toBeFocused()
  // Undo removes only what the user has typed, not the signature and the quoted letter.
  await page.keyboard.type('x')
  // Four undos are more than the single typed letter needs, so the extra ones would reach the
  // signature if it could be undone.
  for (let times = 0; times < 4; times++) await page.keyboard.press('Control+Z')
  await expect(letter.locator('.crm-email-sign')).toContainText('赵一鸣')
  await page.keyboard.type('Here it is.')
  await expect(page.getByLabel('主题')).toHaveValue('Re:Price list')
  await expect(page.locator('.chip')).toHaveText(/amelia.merrick@wrenfold-garden.example/)

  // A second mail opens in a tab of its own and doesn't change the first one.
  await tabs(page).first().click()
  await page.locator('.mailbox').getByRole('button', { name: '写邮件' }).click()
  await expect(tabs(page)).toHaveText(['邮箱', '写邮件 · Re:Price list', '写邮件'])
  // Names match in part, so this one fits both compose tabs. `last()` closes the empty one, which
  // asks nothing. After that the same name fits the answer alone.
  await page.getByRole('button', { name: '关闭 写邮件' }).last().click()
  await page.getByRole('button', { name: '关闭 写邮件' }).click()
  // Cancelling the question keeps the tab, and the text typed before is still in it.
  await page.getByRole('button', { name: '取消' }).click()
  await expect(letter.getByText('Here it is.')).toBeVisible()

  await send(page).click()
  await said(page, '已发送')
  await tabs(page).first().click()
  await expect(tabs(page)).toHaveText(['邮箱'])
  await expect(titles(page).filter({ hasText: 'Price list' }).getByTitle('已回复')).toBeVisible()
  await page.getByRole('treeitem', { name: '已发送' }).click()
  await expect(titles(page).first()).toContainText('Re:Price list')
})

test('a draft is written on from what was saved last, wherever it is opened', async ({ signIn }) => {
  const page = await signIn('sales2', 'writeemail')
  const subject = page.getByLabel('主题')
  // Puts the text at the very top of the letter, before what is there. So the second call turns
  // "Ten lanterns. " into "Twelve lanterns. Ten lanterns.", which shows that the saved text was
  // continued and not replaced.
  const write = async (title: string, text: string) => {
    await subject.fill(title)
    await letterOf(page).locator('body').click()
    await page.keyboard.press('Control+Home')
    await page.keyboard.type(text)
    await page.getByRole('button', { name: '保存到草稿' }).click()
    await said(page, '已保存至草稿箱')
  }
  const mail = page.getByRole('region', { name: '邮件详情' })
  const edit = mail.getByRole('button', { name: '再次编辑' })
  await expect(letterOf(page).locator('.crm-email-sign')).toContainText('赵一鸣')
  await write('First offer', 'Ten lanterns. ')
  await page.getByRole('button', { name: '邮箱', exact: true }).click()
  await page.getByRole('treeitem', { name: '草稿箱' }).click()
  await expect(mail).toContainText('Ten lanterns.')

  await edit.click()
  await expect(letterOf(page).getByText('Ten lanterns.')).toBeVisible()
  await write('Better offer', 'Twelve lanterns. ')
  // This click fails if two tabs fit the name, so it also checks that editing again opened no
  // second tab for the same draft.
  await page.getByRole('button', { name: '关闭 写邮件' }).click()
  // One row with the new subject: the second save has replaced the draft instead of adding
  // another.
  await expect(titles(page)).toHaveText([/Better offer/])
  await expect(mail).toContainText('Twelve lanterns. Ten lanterns.')
  // The tab is closed by now, so subject and text have to come from the stored draft.
  await edit.click()
  await expect(subject).toHaveValue('Better offer')
  await expect(letterOf(page).getByText('Twelve lanterns. Ten lanterns.')).toBeVisible()

  // A mail that was sent is no longer in the list of delayed mails.
  await page.locator('.address-field input').first().fill('manager@demo.example')
  await send(page).click()
  await expect(tabs(page)).toHaveText(['邮箱'])
  await expect(page.getByRole('grid', { name: '所有邮件' })).toHaveText('暂无邮件')
})

test('everybody gets a letter of his own, with the files that failed at first', async ({ signIn }) => {
  const page = await signIn('sales', 'writeemail')
  await expect(letterOf(page).locator('.crm-email-sign')).toContainText('林晓彤')
  // No field is clicked: the recipients have the focus from the start, and Tab leads on to the
  // subject and the letter. Commas part the addresses, and "abc" is marked as a bad one.
  await page.keyboard.type('sales2@demo.example,abc,manager@demo.example')
  await page.keyboard.press('Tab')
  await page.keyboard.type('New colours')
  await page.keyboard.press('Tab')
  await page.keyboard.type('Sand and olive.')
  await expect(page.locator('.chip.danger')).toHaveText(/abc/)

  await page.getByText('群发单显').click()
  // Tracking is on at first and doesn't go with separate letters, so sending is refused until the
  // click on 追踪邮件 below turns it off.
  await send(page).click()
  await said(page, '群发单显模式不可使用追踪功能')
  await page.getByRole('button', { name: '保存到草稿' }).click()
  await said(page, '使用群发单显功能时不可存为草稿')
  await page.getByText('追踪邮件').click()

  // Makes the file within the browser, so 40 MB needn't be sent there from the test. Setting
  // `files` by script fires no event, so `change` is dispatched by hand.
  const attach = (name: string, size: number) =>
    page
      .locator('.compose input[type=file]')
      .first()
      .evaluate(
        (input: HTMLInputElement, [name, size]) => {
          const chosen = new DataTransfer()
          chosen.items.add(new File([new ArrayBuffer(Number(size))], String(name)))
          input.files = chosen.files
          input.dispatchEvent(new Event('change'))
        },
        [name, size],
      )
  // Exactly 40 MB is already too much: a file has to be smaller than the limit.
  await attach('film.mp4', 40 * 1024 * 1024)
  await said(page, '单个文件大小不能超过40MB')
  // Breaks one upload only, so the retry below gets through.
  await page.route('**/upload', (route) => route.abort(), { times: 1 })
  await attach('colours.pdf', 2000)
  await send(page).click()
  await said(page, '有文件未上传成功')
  await page.getByRole('button', { name: '重试' }).click()
  await send(page).click()
  await said(page, '已发送')

  const colleague = await signIn('sales2', 'email')
  await titles(colleague).filter({ hasText: 'New colours' }).click()
  await expect(colleague.getByText('Sand and olive.')).toBeVisible()
  // Checked after the letter's text is visible, since a count of zero would also pass on a page
  // that is still empty.
  await expect(colleague.getByText('manager@demo.example')).toHaveCount(0)
})

test('another signature takes no letter along, and nobody is left out unseen', async ({ signIn }) => {
  const page = await signIn('sales', 'writeemail')
  const signature = letterOf(page).locator('.crm-email-sign')
  await expect(signature).toContainText('林晓彤')
  // Adds the signature through the service with the user's own token. The open page doesn't fetch
  // it by this, but the reload below does.
  await page.evaluate(() => {
    const headers = { 'content-type': 'application/json', token: localStorage.token }
    return fetch('/api/email/addsign', {
      method: 'POST',
      headers,
      body: JSON.stringify({ name: 'Short', content: 'Lily' }),
    })
  })
  // What the user writes while the editor is still loading is kept.
  let load = () => {}
  // The promise hands out its `done` at once, so `load` is ready before the route is set. Until it
  // is called, the editor's script is held back.
  const loading = new Promise<void>((done) => (load = done))
  await page.route('**/editorSettings-*.js', (route) => loading.then(() => route.continue()))
  await page.reload()
  await page.getByRole('textbox', { name: '正文' }).click()
  await page.keyboard.type('Good morning')
  load()
  await expect(letterOf(page).getByText('Good morning')).toBeVisible()
  const sign = async (name: string) => {
    await page.getByLabel('签名').click()
    await page.getByRole('option', { name, exact: true }).click()
  }
  await signature.click()
  await sign('Short')
  await expect(signature).toHaveText('Lily')
  await signature.click()
  await page.keyboard.press('Home')
  // Moves the signature's text to a new line, where the user then writes on. The sentence is now
  // the user's own, so the next signature must not remove it.
  await page.keyboard.press('Enter')
  await page.keyboard.press('End')
  await page.keyboard.type(' has good news')
  await sign('默认签名')
  await expect(signature).toContainText('林晓彤')
  // The cursor is still in its former place.
  await page.keyboard.type(' today')
  await expect(letterOf(page).getByText('Lily has good news today')).toBeVisible()
  const sendFrom = async (account: string) => {
    await page.getByLabel('发件人').click()
    await page.getByRole('option', { name: account }).click()
  }
  await send(page).click()
  await said(page, '请至少输入一个收件人')
  await sendFrom('newsletter')
  // Typed without a click: after a sender is chosen, the focus returns to where it was, here the
  // letter and below the subject.
  await page.keyboard.type(' and tomorrow')
  await expect(letterOf(page).getByText('Lily has good news today and tomorrow')).toBeVisible()
  await page.getByLabel('主题').click()
  await sendFrom('sales@')
  await page.keyboard.type('News')
  await expect(page.getByLabel('主题')).toHaveValue('News')

  const field = (name: string) => page.getByRole('combobox', { name })
  await field('收件人').fill('赵')
  await page.getByRole('button', { name: '保存到草稿' }).click()
  // A draft is saved in spite of the bad address, so both messages appear. Sending, below, stops
  // at the first click instead.
  await said(page, '“赵”不是邮箱地址，不会收到邮件')
  await said(page, '已保存至草稿箱')
  await field('收件人').fill('sales2@demo.example')
  await page.getByRole('button', { name: '添加抄送' }).click()
  await field('抄送').fill('陆文')
  // The name is suggested but not chosen, so it stays plain text without an address.
  await expect(page.getByRole('option', { name: '陆文' })).toBeVisible()
  await send(page).click()
  await said(page, '“陆文”不是邮箱地址，不会收到邮件')
  // The letter waits for a second click.
  await expect(send(page)).toBeEnabled()
  await expect(page.getByRole('button', { name: '移除 陆文' })).toBeVisible()
  await send(page).click()
  await said(page, '已发送')
})
