/*
 * Puts the relay in front of a small local service and sends it real HTTP and WebSocket requests.
 * The service records what reaches it, so the test can compare what the page sent with what was
 * passed on.
 */
import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { servePage } from '../scripts/relay.mjs'

test('passes on what its own page asks of the service, without cookies of this machine, and refuses other pages', async () => {
  const asked: [path?: string, headers?: IncomingHttpHeaders][] = []
  const service = createServer(({ url, headers }, response) => {
    asked.push([url, headers])
    // The empty `baseurl` must reach the page as the service's address, while `title` comes
    // through unchanged.
    response.end(url === '/static/basicinfo.json' ? '{"title":"Ours","baseurl":""}' : 'answer')
  })
  new WebSocketServer({ server: service }).on('connection', (socket) => socket.send('pushed'))
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(service.address() as AddressInfo).port}`
  const page = await servePage(address)
  try {
    const settings = await (await fetch(`${page.origin}/static/basicinfo.json`)).json()
    expect(settings).toMatchObject({ title: 'Ours', baseurl: address, relay: '/service' })

    const ask = (headers: Record<string, string>) => fetch(`${page.origin}/service/api/x?a=1`, { headers })
    expect(await (await ask({ token: 't', cookie: 'other=1', origin: page.origin })).text()).toBe('answer')
    // Read before the refused requests below, so the last entry is the one just answered. The
    // prefix `/service` is gone, the query is kept.
    const [path, headers] = asked.at(-1)!
    expect(path).toBe('/api/x?a=1')
    expect(headers).toMatchObject({ token: 't', origin: address, host: address.slice(7) })
    expect(headers).not.toHaveProperty('cookie')
    expect((await ask({ origin: 'https://elsewhere.example' })).status).toBe(404)
    expect((await ask({ 'sec-fetch-site': 'cross-site' })).status).toBe(404)

    // An error resolves too, so that both outcomes can be compared as plain values.
    const connect = (origin: string) =>
      new Promise((resolve) => {
        const socket = new WebSocket(`${page.origin.replace('http', 'ws')}/service/api/WebScoket/get`, { origin })
        socket.on('message', (text) => resolve(String(text)))
        socket.on('error', () => resolve('refused'))
      })
    expect(await connect(page.origin)).toBe('pushed')
    expect(await connect('https://elsewhere.example')).toBe('refused')
  } finally {
    // Runs even when an expectation fails. `close` waits for active connections, so these are
    // ended first.
    await page.stop()
    service.closeAllConnections()
    service.close()
  }
})
