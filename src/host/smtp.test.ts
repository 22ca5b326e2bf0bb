import type { AddressInfo } from 'node:net'
import { SMTPServer } from 'smtp-server'
import { expect, test } from 'vitest'
import type { MailMessage } from './channels'
import { sendMail } from './smtp'

test('a letter goes out through the user’s server; the host’s files never go into one', async () => {
  const letters: string[] = []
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
          done()
        })
    },
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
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
  try {
    expect(await sendMail(account('right'), letter)).toMatchObject({ accepted: ['buyer@demo.example'] })
    expect(letters[0]).toMatch(/X-Mail-Track-Id: m-1[\s\S]*<p>Offer<\/p>/i)
    await expect(sendMail(account('wrong'), letter)).rejects.toThrow('Wrong password')
    const file = { path: 'package.json' } as unknown as string
    await expect(sendMail(account('right'), { ...letter, html: file })).rejects.toThrow()
    expect(letters).toHaveLength(1)
  } finally {
    server.close()
  }
})
