import type { AddressInfo } from 'node:net'
import { SMTPServer } from 'smtp-server'
import { actions, data, done } from '../actions'
import { accounts } from '../mail/records'
import { markBounced } from './refusals'
import { bounces, deliver } from './sending'

let port = 0

/** The mail server for letters that the desktop client sends; nothing leaves this machine. */
export async function openMailServer() {
  const server = new SMTPServer({
    // No client would trust a certificate that is made here.
    hideSTARTTLS: true,
    disabledCommands: ['STARTTLS'],
    allowInsecureAuth: true,
    onAuth({ username, password }, _session, end) {
      const mailbox = accounts.find(({ account, pwd }) => account === username && pwd === password)
      if (mailbox) end(null, { user: username })
      else end(new Error('Wrong user name or password'))
    },
    onRcptTo({ address }, _session, end) {
      if (!bounces(address)) return end()
      markBounced(address)
      end(new Error(`No such user: ${address}`))
    },
    /** Takes the letter's id from its head; the text is stored here already. */
    onData(stream, _session, end) {
      const parts: Buffer[] = []
      stream.on('data', (part: Buffer) => parts.push(part))
      stream.on('end', () => {
        const [, id] = /^X-Mail-Track-Id: *(\w+)/im.exec(Buffer.concat(parts).toString()) ?? []
        if (id) deliver(id)
        end()
      })
    },
  })
  server.on('error', (failure) => console.error('mail server', failure))
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  port = (server.server.address() as AddressInfo).port
  return () => new Promise<void>((closed) => server.close(closed))
}

actions({
  /** The mailbox from which the desktop client sends letters: the only answer with a password. */
  'email/getAccount'({ user, args }) {
    const mailbox = accounts.by('user_id', user.id).find(({ account }) => account === args.account)
    return mailbox
      ? data({ ...mailbox, smtp_host: '127.0.0.1', smtp_port: port, smtp_ssl: 0, smtp_starttls: 0 })
      : done()
  },
})
