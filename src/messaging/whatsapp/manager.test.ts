// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { basicinfo, session } from '@/foundation'
import type { WhatsappEvent, WhatsappMessage, WhatsappStart } from '@/host/channels'
import { messaging } from '../area'
import { useSending } from './chat/useSending'
import * as api from './whatsapp.api'
import type { StoredMessage, WaContact, WaUser } from './whatsapp.types'
import { useWhatsapp } from './useWhatsapp'
import { WAClientManager, type ManagerEvents } from './WAClientManager'

/** A fake host: it records the calls, and sends the events that a test wants. */
const host = vi.hoisted(() => {
  const listeners = new Map<string, Set<(value: unknown) => void>>()
  const fake = {
    requests: [] as string[],
    runs: [] as string[],
    starts: [] as WhatsappStart[],
    stored: true,
    calls: {} as Record<string, (...values: any[]) => unknown>,
    emit: (event: WhatsappEvent, run?: string): void =>
      listeners.get('whatsapp')?.forEach((listener) => listener({ ...event, run: run ?? fake.runs.at(-1) })),
  }
  window.velmoraHost = {
    send: () => {},
    sendSync: (channel) => (channel === 'sync.fs.exists' ? fake.stored : '/folder'),
    async invoke(channel, ...values) {
      fake.requests.push(channel === 'whatsapp-call' ? String(values[1]) : channel)
      if (channel === 'whatsapp-start') {
        fake.runs.push(values[0] as string)
        return fake.starts.shift() ?? 'started'
      }
      return channel === 'whatsapp-call' ? fake.calls[values[1] as string]?.(...values.slice(2)) : undefined
    },
    listen(channel, listener) {
      if (!listeners.has(channel)) listeners.set(channel, new Set())
      listeners.get(channel)!.add(listener)
      return () => void listeners.get(channel)!.delete(listener)
    },
  }
  return fake
})

vi.mock('./whatsapp.api', { spy: true })

const ownAccount = { id: 1, meid: '8613', name: '', userid: 3, userName: '', status: 0 } as WaUser
const answer = <T>(data: T) => ({ kind: 'data', ok: true, data }) as const
const refused = { kind: 'refused', ok: false, text: 'no' } as const
const ready: WhatsappEvent = { kind: 'ready', account: { id: '8613@c.us', name: 'Lin' } }

const manager = WAClientManager.getInstance()
let emitted: string[]
const events = ['no-auth', 'qr', 'bound', 'refused', 'auth-expired', 'auth-timeout', 'launch-timeout', 'disconnected']
for (const event of events as (keyof ManagerEvents)[]) manager.on(event, () => emitted.push(event))

const found = { found: true, expectedRevision: '', platform: '', cacheDir: '', hwDetectMethod: '' }
const settle = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
const browsers = () => host.requests.filter((name) => name === 'whatsapp-start').length

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  setActivePinia(createPinia())
  Object.assign(host, {
    requests: [],
    runs: [],
    starts: [],
    stored: true,
    calls: { state: () => 'CONNECTED', chats: () => [] },
  })
  Object.assign(basicinfo, { whatsappWeb: 'https://whatsapp.example/' })
  session.user = { id: 3, cname: 'Lin', organization_id: 1, auths: [], roles: [] }
  localStorage.setItem('clientId', 'client-3')
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => ({ status: 200 })),
  )
  for (const level of ['warn', 'log'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  vi.mocked(api.getStart).mockResolvedValue(answer({ userset: {}, wauserlist: [ownAccount] }))
  vi.mocked(api.comparePartners).mockResolvedValue(answer([]))
  emitted = []
})

afterEach(async () => {
  manager.leave()
  await settle()
  vi.useRealTimers()
})

test('a second automatic login does nothing while one runs, and the account is bound once', async () => {
  manager.startAutoLogin()
  manager.startAutoLogin()
  await settle()
  host.emit({ kind: 'authenticated' })
  host.emit(ready)
  host.emit(ready)
  await settle()
  expect([browsers(), vi.mocked(fetch).mock.calls.length]).toEqual([1, 1])
  expect(emitted).toEqual(['bound'])
  expect(useWhatsapp()).toMatchObject({ wauser: ownAccount, login: '' })

  manager.startAutoLogin()
  await settle(70_000)
  expect([browsers(), emitted]).toEqual([1, ['bound']])
})

test.each<[string, () => void]>([
  ['there was no login before', () => localStorage.removeItem('clientId')],
  ['another user had logged in', () => localStorage.setItem('clientId', 'client-4')],
  ['the session was deleted', () => (host.stored = false)],
  ['WhatsApp is out of reach', () => vi.mocked(fetch).mockRejectedValue(new TypeError())],
])('no browser starts by itself when %s', async (_case, prepare) => {
  prepare()
  manager.startAutoLogin()
  await settle()
  expect([browsers(), emitted]).toEqual([0, ['no-auth']])
})

test('a login that is cancelled while the network is tried starts nothing', async () => {
  manager.startAutoLogin()
  await manager.cancelAutoLogin()
  await settle(1000)
  expect([browsers(), emitted]).toEqual([0, []])
})

test('a login with a code works right after another one was cancelled', async () => {
  manager.startAutoLogin()
  await settle()
  const detect = vi.spyOn(window.chromeAPI!, 'detectChromium').mockResolvedValue(found)
  host.calls.end = () => new Promise((ended) => setTimeout(ended, 500))
  void manager.cancelAutoLogin()
  await manager.startQrLogin('client-3')
  await settle(1000)
  detect.mockRestore()
  // The cancel doesn't end the new browser, nor does the former login's time limit.
  await settle(240_000)
  expect([host.requests.at(-1), browsers(), emitted]).toEqual(['whatsapp-start', 2, []])
})

test('a code stays valid while an automatic login is tried', async () => {
  const detect = vi.spyOn(window.chromeAPI!, 'detectChromium').mockResolvedValue(found)
  await manager.startQrLogin('client-3')
  detect.mockRestore()
  host.emit({ kind: 'qr', code: 'x' })
  manager.startAutoLogin()
  await settle()
  host.emit(ready)
  await settle()
  expect([browsers(), emitted]).toEqual([1, ['qr', 'bound']])
})

test('a stored session that asks for a code has expired, and the code isn’t shown', async () => {
  manager.startAutoLogin()
  await settle()
  host.emit({ kind: 'qr', code: 'x' })
  await settle()
  expect(emitted).toEqual(['auth-expired'])
  expect([host.requests.at(-1), manager.client]).toEqual(['end', undefined])
})

test.each<[WhatsappStart[], string[], number]>([
  [['held', 'started'], [], 2],
  [['held', 'held'], ['auth-expired'], 2],
  [['timeout'], ['launch-timeout'], 1],
  [['failed'], ['auth-expired'], 1],
  [['cancelled'], [], 1],
])('a start that ends with %j emits %j', async (starts, expected, count) => {
  host.starts = [...starts]
  manager.startAutoLogin()
  await settle(1400)
  expect(browsers()).toBe(1)
  await settle(200)
  expect([emitted, browsers()]).toEqual([expected, count])
})

test('a login that never gets ready ends, and the next one begins with a code', async () => {
  manager.startAutoLogin()
  await settle()
  host.emit({ kind: 'authenticated' })
  await settle(60_000)
  expect([emitted, host.requests.slice(-2)]).toEqual([['auth-timeout'], ['logout', 'end']])

  manager.startAutoLogin()
  await settle(240_000)
  expect(emitted).toEqual(['auth-timeout', 'auth-expired'])
})

test('events of a replaced client are ignored', async () => {
  manager.startAutoLogin()
  await settle()
  const [previousRun] = host.runs
  const invoke = vi.spyOn(window.chromeAPI!, 'detectChromium').mockResolvedValue(found)
  await manager.startQrLogin('client-3')
  invoke.mockRestore()
  host.emit({ kind: 'disconnected' }, previousRun)
  host.emit({ kind: 'qr', code: 'x' })
  expect(emitted).toEqual(['qr'])
})

test.each<[string, Partial<WaUser>, boolean]>([
  ['a colleague’s', { userid: 4 }, true],
  ['a disabled', { status: 1 }, false],
  ['a new, which the service refuses', { meid: '99' }, true],
])('an automatic login with %s number ends before anything is synchronised', async (_case, changes, forgotten) => {
  vi.mocked(api.getStart).mockResolvedValue(answer({ userset: {}, wauserlist: [{ ...ownAccount, ...changes }] }))
  vi.mocked(api.addAccount).mockResolvedValue(refused)
  manager.startAutoLogin()
  await settle()
  host.emit(ready)
  await settle()
  expect([emitted, manager.client, useWhatsapp().wauser]).toEqual([['refused'], undefined, null])
  expect(host.requests).not.toContain('chats')
  // Without its session, the next login shows a code.
  expect(host.requests.includes('logout')).toBe(forgotten)
  // The user is told once that the account is disabled, not at every start.
  expect(localStorage.getItem('clientId')).toBe(changes.status ? null : 'client-3')
})

const message = (fields: Partial<WhatsappMessage>): WhatsappMessage => ({
  id: 'm',
  chatId: '44@c.us',
  type: 'chat',
  timestamp: 5,
  fromMe: false,
  body: 'Hi',
  hasQuotedMsg: false,
  hasMedia: false,
  links: [],
  vCards: [],
  ...fields,
})

async function logIn() {
  const chat = { id: '44@c.us', name: 'Ann', isGroup: false, timestamp: 5 }
  host.calls.chats = () => [chat, { ...chat, id: '1@g.us', isGroup: true }, { ...chat, id: 'status@broadcast' }]
  host.calls.chat = () => chat
  host.calls.messages = () => [message({ id: 'old' })]
  const stored: StoredMessage[] = []
  vi.mocked(api.addPartner).mockResolvedValue(answer({ id: 7, number: '44', isDel: false } as WaContact))
  vi.mocked(api.getMessages).mockImplementation(async () => answer(stored.slice(-1)))
  vi.mocked(api.addMessage).mockImplementation(async (fields) => {
    stored.push({ ...fields, id: stored.length + 1 })
    return answer(stored.at(-1)!)
  })
  manager.startAutoLogin()
  await settle()
  host.emit(ready)
  await settle()
  return stored
}

test('a refused comparison creates no partners', async () => {
  vi.mocked(api.comparePartners).mockResolvedValue(refused)
  await logIn()
  expect(api.addPartner).not.toHaveBeenCalled()
})

test('a message that came in before its answer is stored, too, and none is stored twice', async () => {
  const stored = await logIn()
  expect(vi.mocked(api.comparePartners).mock.lastCall).toEqual([[{ number: '44', name: 'Ann' }], '8613'])
  const question = message({ id: 'question', timestamp: 6 })
  const reply = message({ id: 'reply', timestamp: 7, fromMe: true })
  host.calls.messages = () => [message({ id: 'old' }), question, reply]
  host.emit({ kind: 'message', message: question })
  // The chat stores its own messages at once.
  await manager.sync!.store(reply, 7)
  host.emit({ kind: 'message', message: reply })
  await settle(2500)
  expect(stored.map(({ messageid }) => messageid)).toEqual(['old', 'reply', 'question'])
})

test('messages of one second keep their order, however long a picture takes', async () => {
  const stored = await logIn()
  host.calls.media = () => new Promise((done) => setTimeout(done, 500, { mimetype: 'none', data: '' }))
  const picture = message({ id: 'picture', type: 'image', hasMedia: true, timestamp: 9, fromMe: true })
  const storing = [picture, message({ id: 'caption', timestamp: 9 })].map((sent) => manager.sync!.store(sent, 7))
  await settle(1000)
  await Promise.all(storing)
  expect(stored.map(({ messageid }) => messageid)).toEqual(['old', 'picture', 'caption'])
})

test('a logout ends everything, but the session stays on the machine', async () => {
  await logIn()
  messaging.loggedOut!()
  await settle()
  expect([host.requests.at(-1), useWhatsapp().wauser]).toEqual(['end', null])
  expect(localStorage.getItem('clientId')).toBe('client-3')
  const requestCount = host.requests.length
  await settle(600_000)
  expect(host.requests).toHaveLength(requestCount)
})

test('items that couldn’t be sent are returned; each sent one is stored under its receiver', async () => {
  const stored = await logIn()
  const sent: string[] = []
  host.calls.contact = () => ({ id: '44@c.us', name: 'Ann', isMe: false, isMyContact: true, isUser: true })
  host.calls.send = (_chat, { text }) => {
    if (text === 'two') throw new Error('offline')
    sent.push(text)
    return message({ id: text, body: text, fromMe: true })
  }
  const shown: string[] = []
  const partner = { key: '2-1', name: 'Ann', number: '+44' }
  const { busy, send } = useSending(
    () => partner,
    ({ body }) => shown.push(body),
  )
  const sending = send(partner, ['one', 'two', 'three'], '', (text) => ({ text }))
  // A second click in a panel does nothing while the first is under way.
  const second = send(
    partner,
    ['four'],
    '',
    (text) => ({ text }),
    () => {},
  )
  expect([busy.value, await second]).toEqual([true, undefined])
  expect(await sending).toEqual(['two', 'three'])
  await settle()
  expect([sent, shown, partner]).toEqual([
    ['one'],
    ['one'],
    expect.objectContaining({ waContact: { id: 7, number: '44', isDel: false } }),
  ])
  expect(stored.at(-1)).toMatchObject({ body: 'one', contactid: 7 })

  host.calls.state = () => 'OPENING'
  expect(await send(partner, ['five'], '', (text) => ({ text }))).toBeUndefined()
  expect(document.body.textContent).toContain('WhatsApp已离线，请重新登陆')
})

test('a message that can’t be stored is shown all the same; a hanging browser blocks a chat only for a while', async () => {
  await logIn()
  const [ann, bob] = ['44', '45'].map((number) => ({ key: number, name: '', number, variables: { 客户名: 'Ann' } }))
  const said: string[] = []
  host.calls.contact = (id) => ({ id, name: '', isMe: false, isMyContact: true, isUser: true })
  host.calls.send = (_chat, { text }) => {
    said.push(text)
    return message({ id: 'unstored', body: text, fromMe: true })
  }
  vi.mocked(api.addMessage).mockResolvedValue(refused)
  const { send } = useSending(
    () => ann,
    () => expect.unreachable(),
  )
  const text = (to: typeof ann) => send(to, [1], 'Hello {客户名}', (_item, _index, text) => ({ text }))
  expect(await text(ann)).toEqual([])
  await settle()
  expect(said).toEqual(['Hello Ann'])
  expect(useWhatsapp().sendingStateOf(ann)!.sent).toMatchObject([{ messageid: 'unstored', body: 'Hello Ann' }])
  expect(document.body.textContent).toContain('消息已发送，但未能保存到聊天记录')

  host.calls.send = () => new Promise(() => {})
  const hanging = text(bob)
  await settle()
  expect([useWhatsapp().sendingStateOf(bob)!.busy, useWhatsapp().sendingStateOf(ann)!.busy]).toEqual([true, false])
  await settle(30_000)
  expect(await hanging).toEqual([1])
  expect(useWhatsapp().sendingStateOf(bob)).toMatchObject({ busy: false, doubtful: true })
})

test('before sending from another account than the chat’s the user is asked, and the chat stays with its account', async () => {
  await logIn()
  host.calls.contact = (id) => ({ id, name: '', isMe: false, isMyContact: true, isUser: true })
  host.calls.send = () => message({ id: 'elsewhere', body: 'Hi', fromMe: true })
  const old = { id: 99, waid: 2, number: '44' } as WaContact
  const george = { key: '1-99', name: 'George', number: '44', waContact: old }
  const { send } = useSending(
    () => george,
    () => expect.unreachable(),
  )
  const asking = send(george, [1], 'Hi', (_item, _index, text) => ({ text }))
  await settle()
  expect(document.querySelector('.el-message-box')!.textContent).toContain('消息将从8613发出')
  document.querySelector<HTMLElement>('.el-message-box .el-button--primary')!.click()
  await settle(500)
  expect(await asking).toEqual([])
  await settle()
  expect(george.waContact).toBe(old)
  expect(useWhatsapp().sendingStateOf(george)!.sent).toMatchObject([{ messageid: 'elsewhere' }])
})
