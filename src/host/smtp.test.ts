import type { AddressInfo, Socket } from 'node:net'
import { SMTPServer } from 'smtp-server'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { MailMessage } from './channels'
import { waitForLetters, sendMail } from './smtp'

let letters: string[]
/** Whether the server breaks the connection after it has received the letter, without an answer. */
let silent: boolean

const server = new SMTPServer({
  disabledCommands: ['STARTTLS'],
  allowInsecureAuth: true,
  onAuth: ({ username, password }, _session, done) =>
    password === 'right' ? done(null, { user: username }) : done(new Error('Wrong password')),
  onData(stream, _session, done) {
    let text = ''
    stream
      .on('data', (chunk) => (text += chunk))
      .on('end', () => {
        letters.push(text)
        if (silent) closeConnections()
        else done()
      })
  },
})
const closeConnections = () => {
  for (const { _socket } of server.connections as unknown as Set<{ _socket: Socket }>) _socket.destroy()
}
server.on('error', () => {})

beforeAll(() => new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve)))
afterAll(() => new Promise<void>((resolve) => server.close(resolve)))
beforeEach(() => {
  letters = []
  silent = false
})

const account = (pass: string) => ({
  host: '127.0.0.1',
  port: (server.server.address() as AddressInfo).port,
  secure: false,
  auth: { user: 'amy', pass },
})
const letter: MailMessage = {
  from: { name: 'Amy', address: 'amy@demo.example' },
  to: 'buyer@demo.example',
  subject: 'Hello',
  html: '<p>Offer</p>',
  headers: { 'X-Mail-Track-Id': 'm-1' },
}

test('a letter goes out through the user’s server; the host’s files never go into one', async () => {
  const sending = sendMail(account('right'), letter)
  await waitForLetters()
  expect(letters[0]).toMatch(/X-Mail-Track-Id: m-1[\s\S]*<p>Offer<\/p>/i)
  expect(await sending).toMatchObject({ accepted: ['buyer@demo.example'] })
  await expect(sendMail(account('wrong'), letter)).rejects.toThrow(/^发信服务器拒绝登录.*Wrong password/)
  const file = { path: 'package.json' } as unknown as string
  await expect(sendMail(account('right'), { ...letter, html: file })).rejects.toThrow()
  expect(letters).toHaveLength(1)
})

test('a letter that may have arrived is none that failed, and is known again when it comes twice', async () => {
  silent = true
  await expect(sendMail(account('right'), letter)).rejects.toThrow('可能已送达')
  silent = false
  await sendMail(account('right'), letter)
  expect(letters.map((text) => /^Message-ID: (.*)/im.exec(text)?.[1])).toEqual(Array(2).fill('<m-1@demo.example>'))
})
