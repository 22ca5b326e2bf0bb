import { afterAll, beforeAll, expect, test } from 'vitest'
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

test('the window takes the addresses of outside services from the service that it was started with', async () => {
  expect(await client.page.evaluate(() => fetch('static/basicinfo.json').then((r) => r.json()))).toMatchObject({
    baseurl: service.origin,
    whatsappWeb: `${service.origin}/outside/whatsapp-web`,
  })
})
