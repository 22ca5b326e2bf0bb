import { expect } from '@playwright/test'
import { afterAll, beforeAll, test } from 'vitest'
import { startClient, startDemo, type Client } from './client'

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

/** A button of the page that plays the phones. */
const press = (path: string, fields: Record<string, string>) =>
  fetch(`${service.origin}/outside/whatsapp/${path}`, { method: 'POST', body: new URLSearchParams(fields) })

const number = '8613857400301'

test('from the login code to the customer', async () => {
  const { page } = client
  page.setDefaultTimeout(20_000)
  const shot = (name: string) => page.screenshot({ path: `/tmp/whatsapp/j-${name}.png` })
  try {
    await page.getByRole('navigation').getByText('客户管理').click()
    await page.getByRole('navigation').getByText('WhatsApp').click()
    await page.getByRole('button', { name: '二维码' }).click()
    await page.getByText('运行环境未找到,需要下载').waitFor()
    await shot('missing')
    await page.getByRole('button', { name: '下载' }).click()
    await page.getByRole('img', { name: '二维码' }).waitFor()
    await shot('code')
    await press('scan', { number })
    await expect(page.getByText(`${number} 林晓彤`)).toBeVisible()
    await expect(page.getByText('Sofia Lindgren').first()).toBeVisible()
    await shot('bound')

    await page.getByText('Sofia Lindgren').first().click()
    const field = page.getByPlaceholder('输入消息')
    await field.fill('Hello')
    await field.press('Enter')
    const bubbles = page.getByRole('log').getByText('Hello', { exact: true })
    await expect(bubbles).toHaveCount(1)
    await shot('hello')
    await page.waitForTimeout(5000)
    await expect(bubbles).toHaveCount(1)
  } catch (e) {
    await shot('failed')
    throw e
  }
})
