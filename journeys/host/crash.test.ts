import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import { expect, test } from 'vitest'
import { startClient } from './client'

test.each(['crashed', 'hung'])('a page that has %s is loaded again', async (end) => {
  const client = await startClient()
  if (end === 'crashed') {
    const devtools = await client.context.newCDPSession(client.page)
    void devtools.send('Page.crash').catch(() => {})
  } else {
    const asking = client.context.waitForEvent('page')
    await client.page.evaluate(
      () =>
        void setTimeout(() => {
          for (;;);
        }),
    )
    await (await asking).getByRole('button', { name: '重新加载' }).click()
  }
  await expect.poll(client.log).toContain('The page has ended')
  const port = readFileSync(join(client.home, '.config/Velmora/Chromium/DevToolsActivePort'), 'utf8').split('\n')[0]
  const again = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const [page] = again.contexts()[0]!.pages()
  await page!.waitForFunction(() => document.body?.dataset.desktop === 'true')
  expect(await page!.evaluate(() => window.electronApi!.sync.os.getPlatform())).toBe(process.platform)
  await client.stop()
})
