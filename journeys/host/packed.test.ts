import { test } from 'vitest'
import { expect, startClient, startDemo } from './client'

test('what is packed holds all that the client needs', async () => {
  const service = await startDemo()
  const client = await startClient({ service: service.origin, account: 'sales', packed: true })
  await expect(client.page.getByRole('button', { name: '林晓彤' })).toBeVisible()
  expect(await client.page.evaluate(() => window.chromeAPI!.getPuppeteerExecutable())).toContain('chrome')
  await client.stop()
  await service.stop()
})
