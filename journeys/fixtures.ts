import { test as base, expect, type BrowserContext, type Page } from '@playwright/test'
import { startService } from '../demo-backend/service'
import { readAnswer } from '../src/foundation/server/readAnswer'
import { hearMessages } from './said'

interface Fixtures {
  /** `test.use({ language: 'en' })` for the English client. */
  language: 'zh' | 'en'
  /** The demo service with the built page. Each test has its own port and new examples. */
  service: { origin: string }
  /**
   * Opens the client with a user logged in ("sales" for sales@demo.example), and a screen if one is named, as
   * "customerlist?keyword=x". Each call opens a new browser, so two users can work at the same time.
   */
  signIn(account?: string, screen?: string): Promise<Page>
}

async function logIn(origin: string, account: string) {
  const reply = await fetch(`${origin}/api/auth/login`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ account: `${account}@demo.example`, pwd: 'demo1234' }),
  })
  const { Data } = readAnswer(await reply.text()) as { Data: { token: string; user: object; message?: string } }
  if (!Data?.token) throw new Error(`${account} could not log in: ${Data?.message}`)
  return Data
}

export const test = base.extend<Fixtures>({
  language: ['zh', { option: true }],

  // eslint-disable-next-line no-empty-pattern
  service: async ({}, use) => {
    const service = await startService({ begin: process.env.FIRST_RECORDS, page: true })
    await use(service)
    await service.stop()
  },

  signIn: async ({ browser, service, language }, use) => {
    const failures: Error[] = []
    const contexts: BrowserContext[] = []
    await use(async (account = 'admin', screen = '') => {
      const { token, user } = await logIn(service.origin, account)
      const stored = { token, user_info: JSON.stringify(user), language, skipguide: '1', autologin: '1' }
      const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
      const context = await browser.newContext({
        storageState: { cookies: [], origins: [{ origin: service.origin, localStorage }] },
      })
      contexts.push(context)
      await hearMessages(context)
      const page = await context.newPage()
      page.on('pageerror', (failure) => {
        // Firefox reports it whenever the client asks for notifications without a click; the next click then asks.
        if (!/Notification permission may only/.test(failure.message)) failures.push(failure)
      })
      // Cleaning a foreign mail also reports its blocked event handlers: they are no failure.
      page.on('console', (message) => {
        const text = message.text()
        if (/Content Security Policy/i.test(text) && !/inline event handler/.test(text)) failures.push(new Error(text))
      })
      await page.goto(`${service.origin}/#/mnav/${screen}`)
      return page
    })
    await Promise.all(contexts.map((context) => context.close()))
    expect(failures, 'errors in the page').toEqual([])
  },
})

export { expect }
