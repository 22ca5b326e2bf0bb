import { PassThrough } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { createTransport } from 'nodemailer'
import type { MailMessage, MailResult, MailServer } from './channels'
import { t } from './texts'

const leaving = new Set<Promise<MailResult>>()

/** Sends a message through the user's own mail server. Paths and web addresses in the message are never opened. */
export function sendMail(server: MailServer, message: MailMessage): Promise<MailResult> {
  const sending = deliver(server, message).finally(() => leaving.delete(sending))
  leaving.add(sending)
  return sending
}

/** Waits at most 10 seconds for letters that are being sent, and a moment for the page to report them. */
export async function waitForLetters() {
  if (!leaving.size) return
  await Promise.race([Promise.allSettled(leaving).then(() => pause(500)), pause(10_000)])
}

async function deliver(server: MailServer, message: MailMessage): Promise<MailResult> {
  const { host, port, secure, requireTLS, auth } = server
  const transport = createTransport({
    host,
    port,
    secure,
    requireTLS,
    auth: { user: auth.user, pass: auth.pass },
    disableFileAccess: true,
    disableUrlAccess: true,
  })
  let isWritten = false
  transport.use('stream', ({ message: mail }, done) => {
    mail.transform(() => new PassThrough({ flush: (end) => ((isWritten = true), end()) }))
    done()
  })
  const { from, to, subject, html, headers, replyTo } = message
  const trackId = headers?.['X-Mail-Track-Id']
  const domain = (typeof from === 'string' ? from : from.address).split('@').pop()
  try {
    const { messageId, response, accepted, rejected } = await transport.sendMail({
      from,
      to,
      subject,
      html,
      headers,
      replyTo,
      // With the same id, a letter that is sent twice appears only once in the mailbox.
      messageId: trackId && `<${trackId}@${domain}>`,
    })
    return { messageId, response, accepted: accepted.map(String), rejected: rejected.map(String) }
  } catch (failure) {
    throw new Error(explain(failure as MailFailure, isWritten), { cause: failure })
  }
}

type MailFailure = Error & { code?: string; responseCode?: number }

const noConnection = '无法连接发信服务器'
const causes = {
  EAUTH: '发信服务器拒绝登录',
  EENVELOPE: '发信服务器拒绝发件人或收件人',
  EMESSAGE: '发信服务器拒绝邮件内容',
  ETLS: '无法与发信服务器建立加密连接',
  EDNS: noConnection,
  ECONNECTION: noConnection,
  ESOCKET: noConnection,
  ETIMEDOUT: noConnection,
} as const

/**
 * The text for the user: the cause, then the server's answer. Without an answer to a complete letter, it may have
 * arrived.
 */
function explain({ code, responseCode, message }: MailFailure, isWritten: boolean) {
  if (isWritten && !responseCode) return t('可能已送达，重发前请先核对')
  const cause = causes[code as keyof typeof causes]
  return cause ? `${t(cause)}: ${message}` : message
}
