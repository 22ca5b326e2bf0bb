// @vitest-environment happy-dom
import { SMTPServer, type SMTPServerOptions } from 'smtp-server'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendMail } from '@/host/smtp'
import { $http } from './http'
import { LostRequest } from './send'
import { startSendMails, stopSendMails, type QueuedLetter } from './letterSender'

vi.mock('../util/toast', () => ({ $mMessage: vi.fn(), $tmMessage: vi.fn() }))
// Hands letters to the host's own `sendMail`, so that they really travel by SMTP to the server
// that `listen` starts.
vi.mock('../app/bridge', () => ({
  isDesktop: true,
  electronApi: {
    custom: {
      smtpClient: { createTransport: (server: never) => ({ sendMail: (message: never) => sendMail(server, message) }) },
    },
  },
}))

const letter: QueuedLetter = {
  id: 7,
  from: 'li@velmora.example',
  to: 'buyer@acme.example',
  subject: 'New lamps',
  content: '<p>Dear buyer</p>',
  message_id: 'track-7',
  timeout: 0,
}
const account = { account: letter.from, pwd: 'right', name: 'Li Wei', smtp_host: '127.0.0.1', smtp_ssl: 0 }

let server: SMTPServer | undefined
let received = ''
/**
 * What the service was told, in order: a claim or a success as its status, a failure as its path
 * with the query.
 */
let reports: string[]
let answers: { claim: unknown; account: unknown }

function listen(options: SMTPServerOptions = { hideSTARTTLS: true }) {
  server = new SMTPServer({
    ...options,
    authOptional: true,
    // The `&` and `#` would cut off the reason in the address of the failure report if `err`
    // weren't encoded.
    onAuth: ({ username, password }, _session, done) =>
      password === 'right' ? done(null, { user: username }) : done(new Error('Wrong password & user #1')),
    onRcptTo: ({ address }, _session, done) => done(address.startsWith('nobody') ? new Error('No such user') : null),
    onData(stream, _session, done) {
      stream.on('data', (part) => (received += part))
      stream.on('end', () => done())
    },
  })
  // Node throws an emitted `error` that has no listener, so a broken connection could end the test
  // run.
  server.on('error', () => {})
  return new Promise<number>((ready) => {
    const { server: socket } = server!
    server!.listen(0, '127.0.0.1', () => ready((socket.address() as { port: number }).port))
  })
}

beforeEach(() => {
  received = ''
  reports = []
  answers = { claim: { goon: true }, account: null }
  vi.spyOn($http, 'post').mockImplementation(async (_path, body) => {
    const { sent_status, content } = body as QueuedLetter
    // `report` has to empty the content: with the letter's text still in it, the entry would be
    // longer than '已发送' and the comparisons below would fail.
    reports.push(sent_status + content)
    return { kind: 'data', ok: true, data: answers.claim as never }
  })
  vi.spyOn($http, 'get').mockImplementation(async (path) => {
    // `$http.do` calls `$http.get`, so failure reports arrive here as well; the question for the
    // mailbox isn't noted.
    if (!path.startsWith('email/getAccount')) reports.push(path)
    else if (answers.account instanceof Error) throw answers.account
    return { kind: 'data', ok: true, data: answers.account as never }
  })
})

afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
  stopSendMails()
  server?.close()
})

// After the server's options come `smtp_ssl` and `smtp_starttls`. In the third row both are 1,
// from which `smtpOptions` makes `secure: false` and `requireTLS: true`: the connection begins in
// plain text and is then upgraded.
test.each([
  ['without TLS', { hideSTARTTLS: true }, 0],
  ['with TLS', { secure: true }, '1'],
  ['with STARTTLS, though TLS is ticked as well', {}, 1, 1],
])("a letter is sent through the user's mailbox, %s", async (_name, options, smtp_ssl, smtp_starttls = 0) => {
  // Lets Node accept the test server's self-signed certificate.
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0')
  answers.account = { ...account, smtp_ssl, smtp_starttls, smtp_port: await listen(options) }
  startSendMails([{ ...letter, subject: null, replyto: 'sales@velmora.example' }])
  await vi.waitFor(() => expect(reports).toEqual(['已发送', '发送成功']))
  expect(received).toContain('From: Li Wei <li@velmora.example>')
  expect(received).toMatch(/^X-Mail-Track-Id: track-7/im)
  expect(received).toContain('Reply-To: sales@velmora.example')
  expect(received).toContain('<p>Dear buyer</p>')
})

// Each row changes the mailbox, then the letter. Null means that no mailbox is found; an error is
// thrown by the request for it.
test.each([
  ['a wrong password', { pwd: 'wrong' }, {}, /Wrong password & user #1/],
  ['a refused recipient', {}, { to: 'nobody@acme.example' }, /No such user/],
  ['an unreachable server', { smtp_port: 1 }, {}, /^无法连接发信服务器.*ECONNREFUSED/],
  ["a server that doesn't offer the STARTTLS that is set", { smtp_starttls: 1 }, {}, /certificate/],
  ['no such mailbox', null, {}, /^未找到邮箱，请先绑定$/],
  [
    "a mailbox that can't be asked for",
    new LostRequest('email/getAccount', 0, { readOnly: true }),
    {},
    /^服务暂时无法连接/,
  ],
])('%s is reported with its reason', async (_name, changes, other, reason) => {
  const port = await listen()
  // `changes` comes last, so that its port 1 replaces the port of the running server.
  answers.account = changes === null || changes instanceof Error ? changes : { ...account, smtp_port: port, ...changes }
  startSendMails([{ ...letter, ...other }])
  await vi.waitFor(() => expect(reports).toHaveLength(2))
  const report = new URL(reports[1], 'http://service/')
  expect(report.pathname).toBe('/emailTemplate/setDevletterFail')
  expect(report.searchParams.get('id')).toBe('7')
  expect(report.searchParams.get('err')).toMatch(reason)
  expect(received).toBe('')
})

test('a letter whose claim gets no answer is reported as failed, unless the service pushes it again', async () => {
  vi.useFakeTimers()
  const lost = new LostRequest('emailTemplate/updateDevlogSentstatus', 0)
  // Both claims are lost, so neither is in `reports`, and each letter has a failure report due
  // after 10 seconds. At 5 seconds letter 8 is pushed again, which cancels its report; that of
  // letter 7 still goes out.
  vi.mocked($http.post).mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  startSendMails([letter, { ...letter, id: 8 }])
  await vi.advanceTimersByTimeAsync(5000)
  answers.claim = { goon: false }
  startSendMails([{ ...letter, id: 8 }])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reports).toEqual(['已发送', expect.stringMatching(/setDevletterFail\?id=7&/)])
})

test('a letter that failed while the service was unreachable is reported as soon as the service answers', async () => {
  vi.useFakeTimers()
  const lost = new LostRequest('email/getAccount', 0, { readOnly: true })
  // The first loss hits the request for the mailbox, the second the failure report that follows.
  // Its repetition is due 10 seconds later, so at 5 seconds only the claim is there.
  vi.mocked($http.get).mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  startSendMails([letter])
  await vi.advanceTimersByTimeAsync(5000)
  expect(reports).toEqual(['已发送'])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reports).toEqual(['已发送', expect.stringMatching(/setDevletterFail\?id=7&/)])
})

test('each letter waits for its own time; after a logout, the others stay in the queue', async () => {
  vi.useFakeTimers()
  answers.claim = { goon: false }
  startSendMails([5, 60, 120].map((timeout, id) => ({ ...letter, id, timeout })))
  const claimed: number[] = []
  // The clock stands at 4, 5 and 60 seconds: no letter is due, then the one of 5, then the one of
  // 60. With `goon: false`, each leaves just its claim.
  for (const seconds of [4, 1, 55]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    claimed.push(reports.length)
  }
  expect(claimed).toEqual([0, 1, 2])
  stopSendMails()
  await vi.advanceTimersByTimeAsync(200_000)
  expect(reports).toHaveLength(2)
})
