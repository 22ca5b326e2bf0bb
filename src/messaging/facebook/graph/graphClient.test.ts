// @vitest-environment happy-dom
import { createServer } from 'node:http'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { configure } from '@/foundation/app/config'
import { LostRequest } from '@/foundation'
import { FacebookSDK } from './FacebookSDK'
import { FacebookApiException, GraphClient, type GraphOptions } from './GraphClient'

let received: { call: string; body: string }
let reply: [status: number, body: string]

const server = createServer(async (request, response) => {
  response.setHeader('access-control-allow-origin', '*')
  response.setHeader('access-control-allow-headers', '*')
  response.setHeader('access-control-allow-methods', '*')
  if (request.method === 'OPTIONS') return response.end()
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part)
  received = { call: `${request.method} ${request.url}`, body: String(Buffer.concat(parts)) }
  if (!reply[0]) return response.destroy()
  response.writeHead(reply[0], { 'content-type': 'application/json' }).end(reply[1])
})

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const graphApi = `http://127.0.0.1:${(server.address() as { port: number }).port}`
  configure({ graphApi, facebookLogin: 'https://login.example' })
})
afterAll(() => (server.closeAllConnections(), server.close()))
beforeEach(() => void (reply = [200, '{"id":"1"}']))

function clientOf(options: Partial<GraphOptions> = {}) {
  const client = new GraphClient({ version: 'v16.0', ...options })
  client.createHttpClient()
  return client
}

const recipient = { id: '7' }

test.each<[args: [string, ...unknown[]], call: string, body?: object | string]>([
  [['/me/', { metadata: 1, access_token: 'T' }], 'GET /v16.0/me/?metadata=1&access_token=T'],
  [['1/accounts', 'GET'], 'GET /v16.0/1/accounts'],
  [['v17.0/1/messages?after=a%3D&limit=5'], 'GET /v17.0/1/messages?after=a%3D&limit=5'],
  [['V16.0/1'], 'GET /v16.0/V16.0/1'],
  [['1?a=1', { a: 0, b: null, c: '', d: undefined, e: { f: 1 } }], 'GET /v16.0/1?a=0&b=&c=&e=%7B%22f%22%3A1%7D'],
  [
    ['1/messages?access_token=T', { recipient, messaging_type: 'RESPONSE' }, 'post'],
    'POST /v16.0/1/messages?access_token=T',
    { recipient, messaging_type: 'RESPONSE' },
  ],
  [
    ['1/feed', 'post', { message: 'A & B #1\n你好', access_token: 'T' }],
    'POST /v16.0/1/feed?access_token=T',
    { message: 'A & B #1\n你好' },
  ],
  [['1', 'delete', { access_token: 'T' }], 'DELETE /v16.0/1?access_token=T'],
])('%j asks for %s', async (args, call, body) => {
  const result = await new Promise((resolve) => clientOf().api(...args, resolve))
  expect(result).toEqual({ id: '1', success: true })
  expect(received.call).toBe(call)
  expect(received.body && JSON.parse(received.body)).toEqual(body ?? '')
})

test('files are sent as a form', async () => {
  const source = { value: new File(['x'], 'a.png') }
  await clientOf().api('1/photos', 'post', { message: 'hi', source, access_token: 'T' })
  expect(received.call).toBe('POST /v16.0/1/photos?access_token=T')
  expect(received.body).toMatch(/name="message"[^]+hi[^]+name="source"; filename=/)
})

test('the token and its proof come from the client, where a request has none', async () => {
  const client = clientOf({ appSecret: 'secret', accessToken: 'T' })
  await client.api('me')
  const proof = '655096119561f9b0a776ff33acee7583c6d7d243b4e68b2a9bcbf3c6d1071786'
  expect(received.call).toBe(`GET /v16.0/me?access_token=T&appsecret_proof=${proof}`)
  const firstCall = received.call
  await client.withAccessToken('other').api('me')
  expect(received.call).toContain('access_token=other')
  await clientOf({ appSecret: 'secret' }).api('me', { access_token: 'T' })
  expect(received.call).toBe(firstCall)
})

test("a failure has Facebook's message and calls onFailure; the token in its address is never logged", async () => {
  reply = [400, '{"error":{"message":"(#10) Not your page","code":10}}']
  const log = vi.spyOn(console, 'debug')
  const client = clientOf()
  const onFailure = vi.fn()
  client.createHttpClient().onFailure = onFailure
  const result = await client.api('1/comments', 'post', { message: 'x', access_token: 'hidden' })
  expect(result).toMatchObject({ data: null, success: false, info: { message: '(#10) Not your page', code: 10 } })
  expect(onFailure).toHaveBeenCalledOnce()
  expect(JSON.stringify([log.mock.calls, result])).not.toContain('hidden')
})

test('a post, comment or message rejects when its answer is lost; a lost read is only reported', async () => {
  reply = [0, '']
  const sdk = new FacebookSDK()
  const onFailure = vi.fn()
  sdk.initClientWithOptions({ version: 'v16.0' }).onFailure = onFailure
  const sent = [sdk.commentNode('T', '1', 'Hi'), sdk.publishPost('T', '1', 'Hi'), sdk.postDataToUrl('1/messages', {})]
  for (const writing of sent) await expect(writing).rejects.toThrow(LostRequest)
  expect(onFailure).not.toHaveBeenCalled()
  expect(await sdk.getPagePosts('T', '1')).toMatchObject({ success: false })
  expect(onFailure).toHaveBeenCalledOnce()
})

test("an answer with an error rejects, or is the callback's first argument", async () => {
  reply = [200, '{"error":{"message":"no"}}']
  await expect(clientOf().api('1')).rejects.toThrow(FacebookApiException)
  const failure = await new Promise((resolve) => clientOf().napi('1', resolve))
  expect(failure).toMatchObject({ name: 'FacebookApiException', response: { error: { message: 'no' } } })
})

test('wrong arguments throw before a request is sent', () => {
  const client = clientOf()
  expect(() => client.api(1 as never)).toThrow('Path is of type number, not string')
  expect(() => client.api('1', {}, {})).toThrow('Invalid argument passed to FB.api(): [object Object]')
  expect(() => client.api('1', 'patch')).toThrow('Invalid method passed to FB.api(): patch')
})

test('a child client takes over the options, and builds the address of the login dialog', () => {
  const client = clientOf({ scope: 'a,b' })
  expect(() => client.getLoginUrl()).toThrow('client_id required')
  const child = client.extend({ appId: '9' })
  client.options({ version: 'v17.0', unknown: 1 } as never)
  expect(child.options('unknown')).toBeNull()
  expect(child.getLoginUrl({ state: 's', redirect_uri: 'https://x.example/' })).toBe(
    'https://login.example/v17.0/dialog/oauth?response_type=code&scope=a%2Cb&state=s' +
      '&redirect_uri=https%3A%2F%2Fx.example%2F&client_id=9',
  )
})
