import { createTransport } from 'nodemailer'
import type { MailMessage, MailResult, MailServer } from './channels'

/** Sends one message through the user's own mail server. Files and addresses named in a message are never read. */
export async function sendMail(server: MailServer, message: MailMessage): Promise<MailResult> {
  const { host, port, secure, auth } = server
  const transport = createTransport({
    host,
    port,
    secure,
    auth: { user: auth.user, pass: auth.pass },
    disableFileAccess: true,
    disableUrlAccess: true,
  })
  const { from, to, subject, html, headers, replyTo } = message
  const { messageId, response, accepted, rejected } = await transport.sendMail({
    from,
    to,
    subject,
    html,
    headers,
    replyTo,
  })
  return { messageId, response, accepted: accepted.map(String), rejected: rejected.map(String) }
}
