// @vitest-environment node
import { mkdtempSync, readFileSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { get, type OutgoingHttpHeaders } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { actions, data, done, download, findAction, mailActions, refuse, warn } from './actions'
import { lockFolder, unlockFolder } from './folderLock'
import { push } from './push'
import { startService } from './service'

// The exports of an ES module can't be replaced from outside, so the module is swapped for a copy
// whose renameSync is a mock. The mock calls the real function until the last test gives it
// another implementation; everything else in node:fs works as usual.
vi.mock(import('node:fs'), async (original) => {
  const fs = await original()
  return { ...fs, renameSync: vi.fn(fs.renameSync) }
})

/**
 * Made once when the module loads, and used by each start of the service below, so records written
 * by one test are still there after a restart in another.
 */
const folder = mkdtempSync(join(tmpdir(), 'velmora-test-'))
/**
 * Both variables change during the run: a test that restarts the service must store the new
 * object, or afterAll would stop the wrong one, and must renew origin if later calls are to reach
 * the new port.
 */
let service: Awaited<ReturnType<typeof startService>>
let origin: string

/**
 * Sends a GET without a body and a POST with one. The result is the parsed JSON for status 200 and
 * the bare status number otherwise, which is why some tests compare with 401 and others with an
 * object.
 */
async function call(path: string, { body, token = '', language = 'zh' }: CallOptions = {}) {
  // A FormData body goes to fetch as it is, so that fetch writes the multipart content type with
  // its boundary; other objects are sent as JSON with an explicit type.
  const json = body && !(body instanceof FormData)
  const reply = await fetch(`${origin}/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { token, 'accept-language': language, ...(json && { 'content-type': 'application/json' }) },
    body: json ? JSON.stringify(body) : (body as FormData),
  })
  return reply.status === 200 ? reply.json() : reply.status
}

interface CallOptions {
  body?: object
  token?: string
  language?: string
}

/**
 * Returns the Data part even when the login fails: then it has no token, but fields such as
 * needCaptcha and locked. Further form fields, such as a captcha, go into more.
 */
async function logIn(account: string, pwd = 'demo1234', more = {}) {
  const { Data } = await call('api/auth/login', { body: { account: `${account}@demo.example`, pwd, ...more } })
  return Data
}

beforeAll(async () => {
  // The tests send 2468 wherever a captcha or a code sent by mail or phone is expected, so this
  // must be set before the first of them runs.
  vi.stubEnv('DEMO_CODE', '2468')
  vi.spyOn(console, 'log').mockImplementation(() => {})
  // Small actions that exist only here, one for each way in which an action can end: data, done,
  // warning, refusal, an exception, a download and a missing right.
  actions({
    'shape/data': ({ args }) => data(args),
    'shape/done': () => done(),
    'shape/warning': () => warn('请输入密码'),
    'shape/refusal': () => refuse('账号已锁定，请{}分钟后重试', 3),
    'shape/full'() {
      // Imitates the error that Node throws when a disk has no space left. The test expects a
      // readable sentence about the disk in the answer.
      throw Object.assign(new Error('write'), { code: 'ENOSPC' })
    },
    'shape/file': () => download('报价 1.csv', 'a,b'),
    'shape/finance'({ need }) {
      // Lets the finance account through and ends the action for the sales account, so done() is
      // reached only with the right.
      need('account')
      return done()
    },
  })
  mailActions({ shape_refusal: () => refuse('密码错误') })
  service = await startService({ folder })
  origin = service.origin
})

afterAll(async () => {
  // Stopping comes first, because it flushes the records into the folder and gives up the lock;
  // only then can the folder go.
  await service.stop()
  rmSync(folder, { recursive: true })
})

it('answers in the envelopes of both services', async () => {
  const { token } = await logIn('sales')
  // The arguments of the address and of the JSON body arrive in one object. Values from the
  // address stay strings, so a is '1', while b keeps its type and is the number 2.
  expect(await call('api/shape/data?a=1', { token, body: { b: 2 } })).toEqual({
    state_code: 1,
    state_text: '',
    Data: { a: '1', b: 2 },
  })
  // Upper and lower case make no difference in the path of an action.
  expect(await call('api/SHAPE/Done', { token })).toMatchObject({ state_code: 2 })
  expect(await call('api/shape/warning', { token })).toMatchObject({ state_code: 3, state_text: '请输入密码' })
  // The text is translated first and the 3 then takes the place of the braces, so the English
  // sentence has its number, too.
  expect(await call('api/shape/refusal', { token, language: 'en' })).toMatchObject({
    state_code: 0,
    state_text: 'Account locked. Retry in 3 minutes.',
  })
  expect((await call('api/shape/full', { token, language: 'en' })).state_text).toMatch('disk is full')
  // Actions of the mail service answer with status and errmsg in place of state_code and
  // state_text.
  expect(await call('email/shape_refusal', { token })).toEqual({ status: 0, errmsg: '密码错误' })

  const file = await fetch(`${origin}/api/shape/file`, { headers: { token } })
  // The space and the Chinese characters can't stand in the header as they are, so the name is
  // expected in percent encoding.
  expect(file.headers.get('content-disposition')).toContain(`; filename="${encodeURIComponent('报价 1.csv')}"`)
})

it('refuses strangers, missing rights and unknown actions', async () => {
  // A missing and an unknown token both end with HTTP status 401, whereas a known user without the
  // right gets status 200 and state_code 0 in the envelope.
  expect(await call('api/shape/done')).toBe(401)
  expect(await call('api/shape/done', { token: 'invented' })).toBe(401)
  const { token } = await logIn('sales')
  expect(await call('api/shape/finance', { token })).toMatchObject({ state_code: 0 })
  expect(await call('api/shape/finance', { token: (await logIn('finance')).token })).toMatchObject({ state_code: 2 })
  expect((await call('api/no/such', { token })).state_text).toContain('no/such')
})

it('has an action for each call of the client', () => {
  const page = fileURLToPath(new URL('../src', import.meta.url))
  const files = readdirSync(page, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.api.ts'))
  // Finds calls of $http in the client's sources and takes the address up to the closing quote or
  // the question mark. Expressions become 1, and so does an identifier appended after a final
  // slash: both order/${id} and order/ turn into order/1.
  const asked = files.flatMap((file) =>
    Array.from(
      readFileSync(join(page, file), 'utf8').matchAll(/\$http\s*\.\w+(?:<.*>)?\(\s*['`]([^'`?]+)/g),
      ([, address]) => address.replace(/\$\{.*?\}/g, '1').replace(/\/$/, '/1'),
    ),
  )
  // Without this floor, a pattern that no longer fits the sources would find nothing, and the
  // comparison below would pass with an empty list.
  expect(asked.length).toBeGreaterThan(300)
  // Leave out addresses with a condition in them: they stand for two actions.
  const known = asked.filter((address) => !address.includes('${'))
  // Comparing with an empty array, not a count, makes a failure print the addresses that lack an
  // action.
  expect(known.filter((address) => !findAction(`api/${address}`))).toEqual([])
})

it('asks for a captcha after wrong passwords, then locks the account for a while', async () => {
  expect(await logIn('buyer', 'x')).toMatchObject({ needCaptcha: false, locked: false })
  await logIn('buyer', 'x')
  expect(await logIn('buyer', 'x')).toMatchObject({ needCaptcha: true })
  // After three wrong passwords the right one alone isn't enough any more; it needs a captcha with
  // it.
  expect(await logIn('buyer')).not.toHaveProperty('token')

  // Fetches a new captcha for each attempt and sends its id along with the answer.
  const withCaptcha = async (pwd: string) => {
    const { Data } = await call('api/user/getCaptcha')
    return logIn('buyer', pwd, { captchaId: Data.captchaId, captcha: '2468' })
  }
  expect(await withCaptcha('demo1234')).toHaveProperty('token')
  // Three failures without a captcha and three with one follow each other, after which even the
  // right password with a captcha is turned down. The message is Chinese because that is the
  // default language of call.
  for (let round = 0; round < 3; round++) await logIn('buyer', 'x')
  for (let round = 0; round < 3; round++) await withCaptcha('x')
  expect(await withCaptcha('demo1234')).toMatchObject({ locked: true, message: '账号已锁定，请5分钟后重试' })
})

it('sets a new password with a code that was sent to the account, which is valid once and can not be guessed', async () => {
  const account = 'inspector@demo.example'
  const { token } = await logIn('inspector')
  const change = { account, code: '2468', pwd: 'changed1', pwd2: 'changed1' }
  // The code has the right value, but none was requested for this account yet, so it is refused.
  expect(await call('api/user/findPassword', { body: change })).toMatchObject({ state_code: 0 })
  await call('api/VerCode/getEmailVercode', { body: { address: account, purpose: 'findpwd' } })
  expect(await call('api/user/findPassword', { body: change })).toMatchObject({ state_code: 2 })
  // The same request as the one that just succeeded: the code is used up.
  expect(await call('api/user/findPassword', { body: change })).toMatchObject({ state_code: 0 })
  // The token from before the change no longer counts, so a new password also ends the logins that
  // exist.
  expect(await call('api/setting/getMenu', { token })).toBe(401)
  expect(await logIn('inspector', 'changed1')).toHaveProperty('token')

  const askForCode = () => call('api/VerCode/getEmailVercode', { body: { address: account, purpose: 'findpwd' } })
  expect(await askForCode()).toMatchObject({ state_code: 2 })
  const wrong = { ...change, code: '0000' }
  // Five wrong guesses spoil the code. Afterwards the account gets no new one for now, and the
  // right code is refused as well, so trying on doesn't help.
  for (let guess = 0; guess < 5; guess++) await call('api/user/findPassword', { body: wrong })
  expect(await askForCode()).toMatchObject({ state_code: 0 })
  expect(await call('api/user/findPassword', { body: change })).toMatchObject({ state_code: 0 })
})

it('registers a first user, and logs in with WeChat only after its authorisation', async () => {
  const phone = '13900000009'
  // An openId that didn't come out of the authorisation is refused, even if it looks like the
  // number of a user.
  expect(await call('api/wechatEnterpriseRequest/loginWithOpenId?openId=3')).toMatchObject({ state_code: 0 })

  const back = encodeURIComponent(origin + '/api/wechatEnterpriseCallback/loginCallBack')
  const chooser = await (await fetch(`${origin}/connect/oauth2/authorize?redirect_uri=${back}`)).text()
  // The last link of the chooser page stands for a WeChat user without an account. The address is
  // cut out of HTML, so its escaped ampersands have to be turned back before it can be fetched.
  const unbound = [...chooser.matchAll(/href="([^"]+)"/g)].at(-1)![1].replaceAll('&amp;', '&')
  // The redirect isn't followed, because the openid has to be read from its location header.
  const returned = await fetch(origin + unbound, { redirect: 'manual' })
  const openid = returned.headers.get('location')!.split('openid=')[1]
  const arrive = () => call(`api/wechatEnterpriseRequest/loginWithOpenId?openId=${openid}`)
  // The openid is accepted now, but belongs to nobody. Registering with it binds it to the new
  // user, whom the same request finds at the end.
  expect((await arrive()).Data.exists).toBe(false)

  // Registering needs a code that was requested for this phone number, so this call has to come
  // before the form is sent.
  await call(`api/user/getPhoneValidateCode?phone=${phone}&cmd=register`)
  const form = { phone, orgname: '甬江贸易', username: '何静怡', code: '2468', pwd: 'secret1', pwd2: 'secret1', openid }
  expect(await call('api/wechatEnterpriseRequest/register', { body: form })).toMatchObject({ state_code: 2 })
  expect((await arrive()).Data.userInfo.user.cname).toBe('何静怡')
})

it('stores uploads whole and in parts, and serves them so that their scripts do not run', async () => {
  const { token } = await logIn('sales')
  // The values count up and start again after 255. Byte 3000, where the second part begins, is 184
  // and not 0, so parts joined in the wrong order would be noticed.
  const bytes = Uint8Array.from({ length: 5000 }, (_, index) => index % 256)
  const form = (fields: Record<string, string>, content: BlobPart, name = 'part') => {
    const made = new FormData()
    for (const [key, value] of Object.entries(fields)) made.set(key, value)
    made.set('file', new File([content], name))
    return made
  }

  // The bare upload address refuses the file. The host fetched next accepts one without a token
  // header, so the permission lies in that address.
  expect(await call('api/store', { body: form({}, bytes) })).toMatchObject({ state_code: 0 })
  const { host } = (await call('api/OSS/getOSSPolicyToken?type=upload', { token })).Data
  // The name tries to climb out of the folder and has characters outside ASCII. The bytes are no
  // picture, so the type image/png expected below can only come from the ending of the name.
  const whole = await (await fetch(host, { method: 'POST', body: form({}, bytes, '../../货样.png') })).json()
  const served = await fetch(whole.url)
  expect(new Uint8Array(await served.arrayBuffer())).toEqual(bytes)
  expect(served.headers.get('content-type')).toBe('image/png')

  const start = { fileId: '1', fileName: 'page.html', size: 5000, chunkCount: 2 }
  const { chunkDir } = (await call('api/UploadFile/InitPart', { token, body: start })).Data
  const part = (chunkIndex: string, content: BlobPart) =>
    call('api/UploadFile/UploadPart', { token, body: form({ chunkDir, chunkIndex }, content) })
  const complete = () => call('api/UploadFile/CompletePart', { token, body: { ...start, chunkDir } })
  // The second part goes up before the first, to show that the index decides on the place in the
  // file and not the order of arrival.
  await part('1', bytes.slice(3000))
  // An index that isn't a plain number is refused. The upload stays usable: completing it fails
  // only as long as part 0 is missing, and works once that has arrived.
  expect(await part('../9', bytes)).toMatchObject({ state_code: 0 })
  expect(await complete()).toMatchObject({ state_code: 0 })
  await part('0', bytes.slice(0, 3000))
  const joined = await fetch((await complete()).Data.url)
  expect(new Uint8Array(await joined.arrayBuffer())).toEqual(bytes)
  // An uploaded page is served with a sandbox policy, under which the browser doesn't run its
  // scripts.
  expect(joined.headers.get('content-security-policy')).toContain('sandbox')

  // The range stands first in the result, so that a failed comparison shows which one it was.
  const partOf = async (range: string) => {
    const reply = await fetch(whole.url, { headers: { range: `bytes=${range}` } })
    return [range, reply.status, reply.headers.get('content-range'), (await reply.arrayBuffer()).byteLength]
  }
  // The last byte of the file is 4999. An end beyond it is cut to 4999, and -500 means the last
  // 500 bytes, from 4500. A start at 5000 or a suffix of zero bytes can't be met and gives 416.
  // Reversed, empty and multiple ranges are ignored, and the whole file comes with status 200.
  const ranges = ['0-1', '4000-', '-500', '-9999', '4999-9999', '5000-', '-0', '3-2', '-', '0-1,5-6']
  expect(await Promise.all(ranges.map(partOf))).toEqual([
    ['0-1', 206, 'bytes 0-1/5000', 2],
    ['4000-', 206, 'bytes 4000-4999/5000', 1000],
    ['-500', 206, 'bytes 4500-4999/5000', 500],
    ['-9999', 206, 'bytes 0-4999/5000', 5000],
    ['4999-9999', 206, 'bytes 4999-4999/5000', 1],
    ['5000-', 416, 'bytes */5000', 0],
    ['-0', 416, 'bytes */5000', 0],
    ...['3-2', '-', '0-1,5-6'].map((odd) => [odd, 200, null, 5000]),
  ])

  // A file that a record refers to isn't deleted.
  await call('api/project/add', { token, body: { name: 'x', state: 1, filelist: [{ name: 'x', url: whole.url }] } })
  // Both deletions are requested in the same way, but the project added above refers to only one
  // of the files: that one stays, the other is gone.
  for (const { url } of [whole, joined]) await call('api/oss/delFile', { token, body: { url } })
  expect([(await fetch(whole.url)).status, (await fetch(joined.url)).status]).toEqual([200, 404])

  // The records lie next to the folder of files. fetch resolves the plain dots itself before
  // sending, so only the encoded forms reach the service with the climb still in them.
  for (const path of ['/files/../records.json', '/files/%2e%2e%2frecords.json', '/files/..%5crecords.json'])
    expect((await fetch(origin + path)).status, path).toBe(404)
})

/**
 * Opens a push channel and sends the token as the first frame. The result is the socket, or null
 * if the connection is refused; from becomes the Origin header. The listener heard is attached
 * before the channel opens, so it misses no early frame.
 */
const open = (id: string, token = '', from?: string, heard?: (frame: { code: number; data: unknown }) => void) =>
  new Promise<WebSocket | null>((resolve) => {
    const address = `${origin.replace('http', 'ws')}/api/WebScoket/get?id=${id}&lang=zh`
    const socket = new WebSocket(address, { origin: from })
    if (heard) socket.on('message', (frame) => heard(JSON.parse(String(frame))))
    socket.on('open', () => (socket.send(JSON.stringify({ token })), resolve(socket))).on('error', () => resolve(null))
  })

it('pushes only to the right user, and not to foreign pages', async () => {
  const [one, other] = [await logIn('sales'), await logIn('sales2')]
  const { id } = one.user
  expect(await open('w999')).toBeNull()
  expect(await open(`w${id}`, one.token, 'https://elsewhere.example')).toBeNull()
  expect(await open(`w${id}`, one.token, 'null'), 'a sandboxed frame of any page').toBeNull()
  // Here the connection itself succeeds, since the token arrives only afterwards in the first
  // frame. The service then has to close the channel; if it didn't, the test would run into its
  // time limit.
  for (const token of ['', other.token]) {
    const stranger = (await open(`w${id}`, token))!
    await new Promise((closed) => stranger.on('close', closed))
  }

  // A page on another port of the local machine is accepted, unlike the foreign origins above.
  const socket = (await open(`w${id}`, one.token, 'http://127.0.0.1:9'))!
  const frames: unknown[] = []
  const both = new Promise<void>((resolve) => {
    // push on the array returns its new length, so the promise resolves with the second frame.
    socket.on('message', (frame) => frames.push(JSON.parse(String(frame))) === 2 && resolve())
  })
  socket.send('hello service')
  // Waiting for the answer to the greeting shows that the channel is ready, and fixes the order of
  // the two frames.
  await vi.waitFor(() => expect(frames).toHaveLength(1))
  // The message for the other user is sent first: if it went to the wrong channel, it would be the
  // second frame and fail the comparison.
  push(other.user.id, { kind: 'newMail', data: 'not for him' })
  push(id, { kind: 'newMail', data: '1' })
  await both
  expect(frames).toEqual([
    { code: 1, msg: '', data: null },
    { code: 17, msg: '', data: '1' },
  ])
  socket.close()
})

it('tells clients with outdated rights of the new ones, before or after their channel opens', async () => {
  const { token, user } = await logIn('sales2')
  const { token: admin } = await logIn('admin')
  await call('api/setting/updateUserAuth2', { token: admin, body: { userid: user.id, code: 604, isadd: true } })
  const heard = vi.fn()
  // Waits until the latest frame has code 51 and returns its data, which holds the new token, the
  // rights and the name. Ten seconds replace the shorter default of waitFor.
  const renewed = () =>
    vi.waitFor(() => {
      expect(heard).toHaveBeenLastCalledWith(expect.objectContaining({ code: 51 }))
      return heard.mock.lastCall![0].data
    }, 10_000)
  // The rights changed before this channel opened, so the news has to come on opening.
  const early = (await open(`w${user.id}`, token, undefined, heard))!
  expect((await renewed()).auths).toEqual([305, 506, 604])

  // Forgets the earlier frames; otherwise renewed would return the old one at once.
  heard.mockClear()
  await call('api/setting/updateUserAuth2', { token: admin, body: { userid: user.id, code: 604, isadd: false } })
  const late = await renewed()
  heard.mockClear()
  // After a request with the renewed token, the greeting brings only its plain answer with code 1.
  // The exact comparison of all calls would also show a superfluous second notice.
  await call('api/shape/finance', { token: late.token })
  early.send('hello service')
  await vi.waitFor(() => expect(heard.mock.calls).toEqual([[expect.objectContaining({ code: 1 })]]))
  early.close()

  // His own name follows the language, too.
  await call('api/shape/finance', { token: late.token, language: 'en' })
  const other = (await open(`w${user.id}`, late.token, undefined, heard))!
  // The channel's address says zh, yet the name comes in English: the language of the last request
  // decides.
  expect((await renewed()).cname).toBe('Jason Zhao')
  await call('api/shape/finance', { token: late.token })
  other.close()
})

it('answers the client’s page and no other one in the user’s browser', async () => {
  // Uses get of node:http because it sends the host, origin and sec-fetch-site headers just as
  // they are given.
  const statusFor = (headers: OutgoingHttpHeaders) =>
    new Promise((resolve) => get(origin + '/api/user/getCaptcha', { headers }, ({ statusCode }) => resolve(statusCode)))
  const { host } = new URL(origin)
  // A request without an Origin header counts as the client's own, as do the service's own origin
  // and the two app origins.
  for (const own of [{}, { origin }, { origin: 'app://.' }, { origin: 'http://app.localhost' }])
    expect(await statusFor({ host, ...own }), JSON.stringify(own)).toBe(200)
  // Each entry changes one header of a request that would pass otherwise. The third replaces the
  // host, so a foreign name that leads to the local machine is refused, too.
  for (const foreign of [
    { origin: 'https://elsewhere.example' },
    { origin: 'null' },
    { host: 'elsewhere.example:5186' },
    { 'sec-fetch-site': 'cross-site' },
  ])
    expect(await statusFor({ host, ...foreign }), JSON.stringify(foreign)).toBe(403)
  // A phone number with control characters, here a sequence that sets the title of a terminal, is
  // refused.
  const address = encodeURIComponent('\u001b]0;title\u0007')
  expect(await call(`api/user/getPhoneValidateCode?phone=${address}&cmd=register`)).toMatchObject({ state_code: 0 })
})

it('finds records, logins and files again after a new start on another port', async () => {
  const { token, user } = await logIn('admin')
  const before = await call('api/setting/updateOrgset?key=domain&value=new.example', { token })
  expect(before.Data).toMatchObject({ domain: 'new.example', basicCurrency: 'CNY' })
  // The running service holds the lock, so a second attempt to take it has to fail.
  expect(await lockFolder(folder), 'a second service takes the same records').toBe(false)
  // Stopping writes the records and releases the folder, without which the next start would keep
  // its records in memory and find none of the old ones.
  await service.stop()
  service = await startService({ folder })
  expect(service.origin).not.toBe(origin)
  origin = service.origin
  // The token is the one from before the restart, so this shows that logins are stored along with
  // the settings.
  expect((await call('api/setting/getOrgset', { token })).Data.domain).toBe('new.example')
  const again = (await logIn('admin')).user
  // The address of the signature includes the port, so it has to be made anew for the running
  // service and still lead to the stored file.
  expect(again.e_signature).not.toBe(user.e_signature)
  expect((await fetch(again.e_signature)).status).toBe(200)
})

it('moves records and files away together for a fresh start, or neither if one of them is in use', async () => {
  const body = new FormData()
  body.set('file', new File(['x'], 'x.txt'))
  const { url } = await call('api/UploadFile/upload', { token: (await logIn('admin')).token, body })
  // Takes only the path from the address, because its port belongs to the service that stored the
  // file, and that has been stopped since.
  const statusOfFile = async () => (await fetch(service.origin + new URL(url).pathname)).status
  await service.stop()
  const move = vi.mocked(renameSync).getMockImplementation()!
  for (const busy of ['files', 'records.json']) {
    // Fails only for the busy name in the original folder. Moving files back out of the new folder
    // has another source path and gets through, which the case of records.json depends on: there,
    // files has been moved already.
    vi.mocked(renameSync).mockImplementation((from, to) => {
      if (from === join(folder, busy)) throw new Error(`${busy} in use`)
      move(from, to)
    })
    await expect(startService({ folder, fresh: true })).rejects.toThrow(`${busy} in use`)
    // The failed start had already taken the lock. If it stayed, the next start would go on
    // without the folder and move nothing.
    unlockFolder(folder)
  }
  vi.mocked(renameSync).mockImplementation(move)
  service = await startService({ folder })
  // Status 200 shows that the file is back in place after both failed attempts.
  expect(await statusOfFile()).toBe(200)
  await service.stop()

  service = await startService({ folder, fresh: true })
  expect(await statusOfFile()).toBe(404)
  // Exactly one folder is left over: the failed attempts removed theirs, and the successful one
  // holds the files together with their records.
  const [former, ...others] = readdirSync(folder).filter((name) => name.startsWith('until'))
  expect([readdirSync(join(folder, former)).sort(), others]).toEqual([['files', 'records.json'], []])
})
