import { afterAll, beforeAll, test } from 'vitest'
import { choose } from '../choose'
import { said } from '../said'
import { typeInto } from '../type'
import { expect, startClient, startDemo, type Client } from './client'

// The demo service has WhatsApp's browser for Linux only.
const linuxTest = test.skipIf(process.platform !== 'linux')

let service: Awaited<ReturnType<typeof startDemo>>
let client: Client

beforeAll(async () => {
  service = await startDemo()
  client = await startClient({ service: service.origin, account: 'sales' })
})

afterAll(async () => {
  await client.stop()
  await service.stop()
})

/** A button of the page on which the tests play the phones. */
const press = (path: string, fields: Record<string, string>) =>
  fetch(`${service.origin}/outside/whatsapp/${path}`, { method: 'POST', body: new URLSearchParams(fields) })

const number = '8613857400301'
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

linuxTest('from the login code to the customer', async () => {
  const { page } = client
  const menu = page.getByRole('navigation')
  const chat = page.getByRole('log')
  const field = page.getByPlaceholder('输入消息')
  const partner = (name: string) => page.locator('.contact-item', { hasText: name })
  async function write(text: string) {
    await field.fill(text)
    await field.press('Enter')
  }
  await menu.getByText('客户管理').click()
  await menu.getByText('WhatsApp').click()
  await page.getByRole('button', { name: '二维码' }).click()
  await expect(page.getByText('运行环境未找到,需要下载')).toBeVisible()
  await page.getByRole('button', { name: '下载' }).click()
  await expect(page.getByRole('img', { name: '二维码' })).toBeVisible()
  await press('scan', { number })
  await expect(page.getByText(`${number} 林晓彤`)).toBeVisible()

  await partner('Sofia Lindgren').click()
  // The chat's field has the focus, and takes the text before the chat has loaded.
  await page.keyboard.type('Hello\nHow are you?\n')
  await expect(chat.getByText('How are you?', { exact: true })).toHaveCount(1)
  const bubbles = chat.getByText('Hello', { exact: true })
  await expect(bubbles).toHaveCount(1)
  await press('write', { number, from: '46701234567', text: 'Good to hear from you' })
  // When this text appears, the synchronisation has read both messages.
  await expect(chat.getByText('Good to hear from you')).toHaveCount(1)
  await expect(bubbles).toHaveCount(1)

  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '图片媒体' }).click()
  const files = ['one.png', 'two.png'].map((name) => ({ name, mimeType: 'image/png', buffer: picture }))
  await (await choosing).setFiles(files)
  await expect(page.getByPlaceholder('添加说明')).toBeFocused()
  await page.keyboard.type('Our new lantern\n')
  await expect(field).toBeFocused()
  await expect(chat.getByRole('button', { name: '查看大图' })).toHaveCount(2)
  await expect(chat.getByText('Our new lantern')).toHaveCount(1)
  await expect(chat.getByRole('listitem').last()).toContainText('Our new lantern')

  await partner('Velmora Sales').click()
  await write('Note')
  await said(page, '当前号码是登录账号本身，不能发送会话')

  await partner('Sofia Lindgren').getByRole('button', { name: '建档' }).click()
  const dialog = page.getByRole('dialog', { name: '新增客户' })
  await expect(dialog.getByPlaceholder('姓名')).toHaveValue('Sofia Lindgren')
  await typeInto(dialog, 'Lindgren Trädgård AB')
  await choose(dialog, '国家地区', /瑞典/)
  await choose(dialog, '级别')
  await choose(dialog, '来源')
  await dialog.getByRole('button', { name: '保存客户资料' }).click()
  await said(page, 'Lindgren Trädgård AB')
  await dialog
    .getByRole('button', { name: /关闭|Close/ })
    .first()
    .click()
  await page.getByRole('button', { name: '同步', exact: true }).click()
  await expect(partner('Sofia Lindgren').getByRole('button', { name: '联系' })).toBeVisible()
  await page.getByRole('tab', { name: /^联系客户/ }).click()
  await page.getByRole('textbox', { name: /^Whatsapp, / }).fill('lindgren')
  await expect(partner('Lindgren Trädgård AB')).toBeVisible()

  await page.getByRole('button', { name: '更多' }).click()
  await page.getByRole('menuitem', { name: '清除缓存' }).click()
  await said(page, '请先退出登陆')
})

linuxTest('the login outlasts the client, and follows the user from window to window', async () => {
  await client.stop({ keep: true })
  client = await startClient({ service: service.origin, account: 'sales', folder: client.root })
  const { page, context } = client
  const online = (window: typeof page) =>
    expect(window.getByRole('button', { name: '同步', exact: true })).toBeVisible()
  await page.getByRole('navigation').getByText('客户管理').click()
  await page.getByRole('navigation').getByText('WhatsApp').click()
  await online(page)

  const opening = context.waitForEvent('page')
  await page.evaluate(() => window.ipcRendererApi!.send('open-newBrowser', { url: location.href }))
  const second = await opening
  await online(second)
  await expect(page.getByRole('button', { name: '同步', exact: true })).toHaveCount(0)
  await expect(page.getByRole('button', { name: '二维码' })).toHaveCount(0)
  // The first window no longer has the client, so it can't end the client of the second one.
  await page.evaluate(() => window.chromeAPI!.chekWhatsAppProcess())
  await second.reload()
  await online(second)
  const comeTo = (window: typeof page) => window.evaluate(() => dispatchEvent(new Event('focus')))
  await comeTo(page)
  await online(page)
  await comeTo(second)
  await online(second)
  await second.close()
  await online(page)
})
