// @vitest-environment happy-dom
import { createServer, type RequestListener } from 'node:http'
import { afterEach, expect, test, vi } from 'vitest'
import { basicinfo } from '../app/config'
import { session } from '../session/session'
import { $http } from './http'
import { $pyapi } from './mailService'
import { LostRequest, send, withAbortSignal } from './send'

const servers: (() => void)[] = []
afterEach(() => servers.splice(0).forEach((end) => end()))

/**
 * Starts a real HTTP server on a free port (0 lets the system choose) and returns its address. The
 * page has another origin, so the headers must allow the request and expose `content-disposition`
 * to the client.
 */
async function serve(answer: RequestListener) {
  const server = createServer((request, response) => {
    response.setHeader('access-control-allow-origin', '*')
    response.setHeader('access-control-allow-headers', '*')
    response.setHeader('access-control-expose-headers', '*')
    answer(request, response)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  // Ends open connections too, as some tests leave requests unanswered.
  servers.push(() => (server.closeAllConnections(), server.close()))
  return `http://127.0.0.1:${(server.address() as { port: number }).port}/`
}

/**
 * Matches any `LostRequest`, so a table can name a failure as the expected value.
 */
const lost = expect.any(LostRequest)

test.each([
  ['an answer', 200, 'application/json', '{"state_code":2}', { state_code: 2 }],
  ['an answer without a body', 204, '', '', undefined],
  ["a store's own text", 200, 'application/xml', '<Location/>', '<Location/>'],
  ["a network's login page", 200, 'text/html; charset=utf-8', '<!doctype html><p>Please log in', lost],
  ["a proxy's message", 200, 'text/plain', 'busy', lost],
  ['half an answer', 200, 'application/json', '{"state_code":1,"Data":[{"id"', lost],
  ['an error with a body', 500, 'application/json', '{"state_code":2}', lost],
])('%s', async (_case, status, type, body, result) => {
  const address = await serve((_request, response) => response.writeHead(status, { 'content-type': type }).end(body))
  // Turns a rejection into a value, so that one comparison serves answers and failures alike.
  const answer = await send('POST', address, { name: 'x' }).then(
    ({ data }) => data,
    (failure) => failure,
  )
  expect(answer).toEqual(result)
})

// `send` gives undefined for status 204, which `readEnvelope` takes as "done"; a null would be
// data to it.
test('an answer without a body means "done"', async () => {
  basicinfo.servehost = await serve((_request, response) => response.writeHead(204).end())
  expect(await $http.post('user/save')).toEqual({ kind: 'done', ok: true })
})

// Status 3 alone doesn't make a refusal: `send_mail` with "success" passes as "raw". The last body
// is the JSON text `null`, not an empty answer, and is refused here.
test.each([
  ['del_mail', { status: 3, errmsg: '邮箱登录失败' }, 'refused'],
  ['send_mail', { status: 3, errmsg: 'success' }, 'raw'],
  ['edit_setting_pwd', { code: 2 }, 'raw'],
  ['get_mail_content', { state_code: 1, Data: {} }, 'data'],
  ['get_mail_content', { state_code: 0 }, 'refused'],
  ['get_mail_content', null, 'refused'],
])('the mail service answers %s with %j: %s', async (action, body, kind) => {
  basicinfo.servehost2 = await serve((_request, response) => response.end(JSON.stringify(body)))
  expect((await $pyapi.post(action)).kind).toBe(kind)
})

const refusal = { state_code: 0, state_text: '请输入名称' }
// `LostRequest.refusal` accepts a status from 400 to 499 with a `state_code` or `status` of 0 or
// 3. So the 404 row is lost because its body says 404, and the 500 row despite its readable body.
// With a stored token, the same 401 ends the session instead of showing a refusal.
test.each([
  ['a refusal', 400, refusal, '', 'refused'],
  ['a warning', 409, { ...refusal, state_code: 3 }, '', 'warned'],
  ['a wrong password', 401, refusal, '', 'refused'],
  ['an expired login', 401, refusal, 'token', lost],
  ['a path that the framework does not know', 404, { status: 404, title: 'Not Found' }, '', lost],
  ['a breakdown', 500, refusal, '', lost],
])('%s comes with HTTP %i', async (_case, status, body, token, result) => {
  localStorage.setItem('token', token)
  // The preflight must succeed: with an error status, the browser would never send the request
  // itself.
  basicinfo.servehost = await serve((request, response) =>
    request.method === 'OPTIONS' ? response.end() : response.writeHead(status).end(JSON.stringify(body)),
  )
  const answer = await $http.post('user/save').then(
    ({ kind }) => kind,
    (failure) => failure,
  )
  expect(answer).toEqual(result)
  expect(session.ended).toBe(!!token)
  // The session is shared by all tests of the file.
  session.ended = false
})

test('downloads and mail calls that are refused with an error status show the reason, too', async () => {
  // Carries the reason under both names, since one body serves the REST service and the mail
  // service.
  const body = JSON.stringify({ state_code: 0, state_text: '没有权限', errmsg: '没有权限' })
  basicinfo.servehost = basicinfo.servehost2 = await serve((request, response) =>
    response.writeHead(request.method === 'OPTIONS' ? 200 : 403, { 'content-type': 'application/json' }).end(body),
  )
  const toasts = () => document.body.textContent.split('没有权限').length - 1
  // The elements are evaluated in order, so the toasts are counted after the download has ended.
  // The refusal arrives as a Blob and is recognized by its JSON type.
  expect([await $http.download('offer/export'), toasts()]).toEqual([null, 1])
  expect(await $pyapi.post('del_mail')).toMatchObject({ kind: 'refused' })
})

// A 2 is the size of the body `<p`. HTML counts as a proxy's page unless the answer has a
// `content-disposition` or the address ends in .html, with or without a query.
test.each([
  ['offer.pdf', 'application/pdf', '', 2],
  ['offer.pdf', 'text/html', '', lost],
  ['page.html?v=1', 'text/html', '', 2],
  ['export', 'text/html', 'attachment; filename=page.html', 2],
])('the file %s that comes as %s (%j)', async (name, type, disposition, result) => {
  const address = await serve((_request, response) =>
    response.writeHead(200, { 'content-type': type, 'content-disposition': disposition }).end('<p'),
  )
  const size = await send<Blob>('GET', address + name, undefined, {}, 'blob').then(
    ({ data }) => data.size,
    (failure) => failure,
  )
  expect(size).toEqual(result)
})

// A 502 lies outside 400 to 499, so `maybeDone` depends on `readOnly` alone. The method doesn't
// settle it: `ask` is a POST that stores nothing, `do` a GET that may.
test.each([
  ['get', 'GET', false],
  ['ask', 'POST', false],
  ['do', 'GET', true],
  ['post', 'POST', true],
  ['delete', 'DELETE', true],
] as const)('$http.%s sends a %s; if it is lost, something may be stored: %j', async (way, method, maybeDone) => {
  const received: unknown[] = []
  basicinfo.servehost = await serve(({ method }, response) => {
    if (method !== 'OPTIONS') received.push(method)
    response.writeHead(method === 'OPTIONS' ? 200 : 502).end()
  })
  await expect($http[way]('offer/deloffer?id=1')).rejects.toMatchObject({ maybeDone })
  // Exactly one entry: a lost request isn't repeated by itself, not even a read.
  expect(received).toEqual([method])
})

test('a request ends when its signal is aborted, also if that was before it began', async () => {
  const stop = new AbortController()
  // Never answers: the arrival of the first request aborts the signal. The second `send` then
  // finds it aborted and fails before sending.
  const address = await serve(() => stop.abort())
  await expect(send('GET', address, undefined, { signal: stop.signal })).rejects.toEqual(lost)
  await expect(send('GET', address, undefined, { signal: stop.signal })).rejects.toEqual(lost)
})

test("a screen's reads are aborted when it closes, its writes are not", async () => {
  const gone = new AbortController()
  const address = await serve((_request, response) => setTimeout(() => response.end('"stored"'), 50))
  // `send` takes the default signal when it is called, and `withAbortSignal` restores the former
  // one on return. The write below escapes the abort because it is made outside, not because it is
  // a POST.
  const read = withAbortSignal(gone.signal, () => send('GET', address))
  const write = send('POST', address)
  gone.abort()
  await expect(read).rejects.toEqual(lost)
  expect((await write).data).toBe('stored')
})

test('three files are sent at once, the others in their turn; one that is removed while it waits is never sent', async () => {
  const arrived: (() => void)[] = []
  // Only forms sent to an address under `baseurl` wait in turn. An entry in `arrived` answers one
  // upload whose body has been read completely.
  basicinfo.baseurl = await serve((request, response) => {
    if (request.method === 'OPTIONS') response.end()
    else request.resume().on('end', () => arrived.push(() => response.end('{}')))
  })
  const removed = new AbortController()
  const files = Array.from({ length: 6 }, (_none, index) =>
    send('POST', basicinfo.baseurl, new FormData(), index === 3 ? { signal: removed.signal } : {}),
  )
  // File 3 is still waiting, so it fails at once, but its entry stays in the queue until its turn.
  removed.abort()
  await expect(files[3]).rejects.toEqual(lost)
  await vi.waitFor(() => expect(arrived).toHaveLength(3))
  // The first free place goes to file 3, which is aborted and passes it on to file 4; the second
  // goes to file 5. So two more arrive, not three.
  for (const answer of arrived.splice(0)) answer()
  await vi.waitFor(() => expect(arrived).toHaveLength(2))
  for (const answer of arrived.splice(0)) answer()
  await Promise.all(files.toSpliced(3, 1))
})
