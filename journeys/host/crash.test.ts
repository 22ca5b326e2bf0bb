import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import { expect, test } from 'vitest'
import { startClient } from './client'

test('a page that has crashed is loaded again', async () => {
  const client = await startClient()
  const devtools = await client.context.newCDPSession(client.page)
  void devtools.send('Page.crash').catch(() => {})
  await expect.poll(client.log).toContain('The page has ended')
  const port = readFileSync(join(client.home, '.config/Velmora/Chromium/DevToolsActivePort'), 'utf8').split('\n')[0]
  const again = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const [page] = again.contexts()[0]!.pages()
  await page!.waitForFunction(() => document.body?.dataset.desktop === 'true')
  expect(await page!.evaluate(() => window.electronApi!.sync.os.getPlatform())).toBe(process.platform)
  await client.stop()
})
