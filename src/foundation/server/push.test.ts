// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { basicinfo } from '../app/config'
import { session } from '../session/session'
import { lastInvalidation } from './lastInvalidation'
import { closePush, openPush, pushAddress, pushReady, useSocketObserver, type PushMessage } from './push'

/**
 * The tests play the service: they call the handlers that `openPush` assigns to the socket. By
 * itself, only `close` leads to an event, with code 1000.
 */
class FakeSocket {
  static all: FakeSocket[] = []
  sent: string[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: (event: { code: number }) => void
  constructor(readonly url: string) {
    FakeSocket.all.push(this)
  }
  send = (text: string) => this.sent.push(text)
  /** Like a browser, sends the event later. */
  close = () => void setTimeout(() => this.onclose?.({ code: 1000 }))
  say = (message: unknown) =>
    this.onmessage?.({ data: typeof message === 'string' ? message : JSON.stringify(message) })
}

const sockets = FakeSocket.all
const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1000)

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  // Emptied in place, because `sockets` and `FakeSocket.all` are the same array: index 0 is the
  // first connection, index 1 the first reconnection.
  sockets.length = 0
  basicinfo.baseurl = 'https://crm.example'
  session.user = { id: 25, cname: 'A', organization_id: 1, auths: [], roles: [] }
  localStorage.setItem('token', 't25')
  // Reads the base address and the user at once and keeps the resulting address for reconnections,
  // so both must be set before this call.
  openPush()
  sockets[0].onopen!()
})

afterEach(() => {
  closePush()
  vi.useRealTimers()
})

test('sends the token first, and says hello 25 s after each answer', () => {
  expect(sockets[0].url).toBe('wss://crm.example/api/WebScoket/get?id=w25&lang=zh')
  pass(24)
  expect(sockets[0].sent.splice(0)).toEqual(['{"token":"t25"}'])
  pass(1)
  expect(sockets[0].sent).toEqual(['hello service'])
  // The answer comes at 30 s, within the 8 s after the hello of 25 s. It replaces the planned
  // `markLost` with the next hello, due at 30 + 25 = 55 s.
  pass(5)
  sockets[0].say({ code: 1 })
  pass(24)
  expect(sockets[0].sent).toHaveLength(1)
  pass(1)
  expect(sockets[0].sent).toHaveLength(2)
  expect(sockets).toHaveLength(1)
})

test("with a relay, the connection goes through the page's own server", () => {
  basicinfo.relay = '/service'
  const relayed = pushAddress()
  delete basicinfo.relay
  expect(relayed).toBe(`ws://${location.host}/service/api/WebScoket/get?id=w25&lang=zh`)
})

// A row gives an action, the seconds to wait after it and the number of sockets made by then.
// Without an answer: hello at 25 s, lost at 33 s, new socket at 41 s = 25 + 16. A message at 34 s
// replaces the reconnection due at 41 s with a hello at 59 s, so at 54 s there is still one
// socket.
test.each<[string, () => void, number, number]>([
  ['a lost connection is opened again after 8 s', () => sockets[0].onclose!({ code: 1006 }), 8, 2],
  ['and not before', () => sockets[0].onclose!({ code: 1006 }), 7, 1],
  [
    'failed connections are repeated without end',
    () => (sockets[0].onclose!({ code: 1006 }), pass(8), sockets[1].onclose!({ code: 1006 })),
    8,
    3,
  ],
  ['no answer to a hello: the connection is dead', () => pass(25), 16, 2],
  ['unless a message comes meanwhile', () => (pass(25 + 9), sockets[0].say({ code: 15, data: '' })), 20, 1],
  ['signed out by the service: never again', () => sockets[0].onclose!({ code: 1003 }), 100, 1],
  ['signed out while an answer was awaited', () => (pass(26), sockets[0].onclose!({ code: 1003 })), 100, 1],
  ['closed by the client', () => closePush(), 100, 1],
  ['closed by the client while it waited', () => (sockets[0].onclose!({ code: 1006 }), closePush()), 100, 1],
])('%s', (_name, act, seconds, connections) => {
  act()
  pass(seconds)
  expect(sockets).toHaveLength(connections)
  // New sockets get no `onopen` here, so only the row whose old connection revives ends as ready.
  expect(pushReady.value).toBe(connections === 1 && _name.startsWith('unless'))
})

test('a notice invalidates its record; after a broken connection, any record may be outdated', () => {
  const notice = { code: 21, data: { sourceid: 7 } }
  sockets[0].say(notice)
  expect(lastInvalidation.value).toEqual({ noticeAbout: 7 })
  pass(25 + 9)
  // The connection has counted as lost since 33 s. `receive` first stores `noticeAbout: 7`, then
  // `markAlive` overwrites it with `lost`.
  sockets[0].say(notice)
  expect(lastInvalidation.value).toEqual({ lost: true })
})

test('messages go to the newest listener first; an error in one listener keeps none from the others', () => {
  const heard: string[] = []
  // Takes the place of a component: `onScopeDispose` needs an active scope to remove the
  // listeners.
  const scope = effectScope()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const listen = (name: string, answer?: (message: PushMessage) => unknown) =>
    useSocketObserver((message) => (heard.push(`${name}: ${message.kind}`), answer?.(message)))
  scope.run(() => {
    listen('frame')
    listen('broken', () => {
      throw new Error('broken')
    })
    listen('sign-in', ({ kind }) => kind === 'facebookLogin')
  })
  // Code 1 only keeps the connection alive; the text without JSON and code 42 are dropped by
  // `readMessage`. Code 15 stops at "sign-in", which returns true for it.
  for (const message of [{ code: 1 }, { code: 2 }, 'no JSON', { code: 15 }, { code: 42 }]) sockets[0].say(message)
  expect(heard).toEqual([
    'sign-in: customerImport',
    'broken: customerImport',
    'frame: customerImport',
    'sign-in: facebookLogin',
  ])
  scope.stop()
  sockets[0].say({ code: 15 })
  expect(heard).toHaveLength(4)
})
