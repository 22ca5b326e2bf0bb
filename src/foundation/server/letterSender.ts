import { electronApi } from '../app/bridge'
import { addNotice } from '../frame/notices'
import { t } from '../i18n'
import { cloneWithNulls, queryText } from '../util/objects'
import { null2str } from '../util/texts'
import { $mMessage } from '../util/toast'
import { $http } from './http'
import { lettersUnderWay } from './lettersUnderWay'
import { LostRequest } from './send'

/** A letter of a mailing. The client sends it `timeout` seconds after the service has pushed it. */
export interface QueuedLetter {
  id: number
  from: string
  to: string
  subject: string | null
  content: string
  replyto?: string
  message_id: string
  timeout: number
  sent_status?: string
  remark?: string
}

/** The user's mailbox. The client passes the password only to the mailbox's own server. */
export interface MailAccount {
  account: string
  pwd: string
  name?: string
  smtp_host: string
  smtp_port: number
  smtp_ssl: number | string
  smtp_starttls?: number | string
}

const waiting = new Set<ReturnType<typeof setTimeout>>()

function later(seconds: number, action: () => unknown) {
  const timer = setTimeout(() => {
    waiting.delete(timer)
    action()
  }, seconds * 1000)
  waiting.add(timer)
  return timer
}

export function startSendMails(letters: QueuedLetter[]) {
  for (const letter of letters) later(letter.timeout, () => claimAndSend(letter))
}

/** Letters that the client hasn't claimed yet stay in the service's queue. */
export function stopSendMails() {
  for (const timer of waiting) clearTimeout(timer)
  waiting.clear()
}

const report = (letter: QueuedLetter, sent_status: string) =>
  $http.post<{ goon?: boolean } | null>('emailTemplate/updateDevlogSentstatus', {
    ...cloneWithNulls(letter),
    sent_status,
    content: '',
  })

const reportFailure = ({ id }: QueuedLetter, err: string) =>
  $http.do('emailTemplate/setDevletterFail' + queryText({ id, err }))

const unreachable = '服务暂时无法连接，请稍后重试'

async function claimAndSend(letter: QueuedLetter) {
  lettersUnderWay.add(letter)
  try {
    clearTimeout(unreported.get(letter.id))
    const claim = await report(letter, '已发送')
    if (claim.data?.goon) await sendEmail(letter)
  } catch (failure) {
    // The service may have noted this letter as sent, but it won't be.
    if (failure instanceof LostRequest && failure.maybeDone)
      reportLater(letter, () => reportFailure(letter, t(unreachable)))
  } finally {
    lettersUnderWay.delete(letter)
  }
}

/** Letters whose outcome the service doesn't know yet, with the timer of the next try. */
const unreported = new Map<number, ReturnType<typeof setTimeout>>()

/** Repeats a letter's report every ten seconds until it arrives, or until the service pushes the letter again. */
const reportUntilReceived = (letter: QueuedLetter, send: () => Promise<unknown>): Promise<unknown> =>
  send().catch(() => reportLater(letter, send))

function reportLater(letter: QueuedLetter, send: () => Promise<unknown>) {
  unreported.set(
    letter.id,
    later(10, () => reportUntilReceived(letter, send)),
  )
}

async function sendEmail(letter: QueuedLetter) {
  const [subject, to] = [letter.subject, letter.to].map((text) => null2str(text).trim())
  try {
    await sendThrough(await accountOf(letter.from), letter)
  } catch (failure) {
    const reason = failure instanceof LostRequest ? t(unreachable) : (failure as Error).message
    if (failure instanceof NoAccount) $mMessage(reason, 'error')
    else notify('warning', '邮件发送失败', t('{} 发送至 {} 失败：{}', subject, to, reason))
    return reportUntilReceived(letter, () => reportFailure(letter, reason))
  }
  notify('success', '邮件发送成功', t('{} 已发送至 {}', subject, to))
  await reportUntilReceived(letter, () => report(letter, '发送成功'))
}

class NoAccount extends Error {}

async function accountOf(address: string) {
  const reply = await $http.get<MailAccount | null>('email/getAccount' + queryText({ account: address }))
  if (!reply.data) throw new NoAccount('未找到邮箱，请先绑定')
  return reply.data
}

/** If the mailbox is set to both TLS and STARTTLS, STARTTLS is used. */
function smtpOptions({ smtp_host, smtp_port, smtp_ssl, smtp_starttls, account, pwd }: MailAccount) {
  const requireTLS = Number(smtp_starttls) === 1
  return {
    host: smtp_host,
    port: Number(smtp_port),
    secure: Number(smtp_ssl) === 1 && !requireTLS,
    requireTLS,
    auth: { user: account, pass: pwd },
  }
}

export const mailOf = ({ name, account }: MailAccount, letter: QueuedLetter) => ({
  from: name ? { name, address: account } : account,
  to: letter.to,
  subject: null2str(letter.subject),
  html: letter.content,
  headers: { 'X-Mail-Track-Id': letter.message_id },
  ...(letter.replyto && { replyTo: letter.replyto }),
})

function sendThrough(account: MailAccount, letter: QueuedLetter) {
  const { smtpClient } = electronApi.custom
  return smtpClient.createTransport(smtpOptions(account)).sendMail(mailOf(account, letter))
}

function notify(type: 'success' | 'warning', title: string, message: string) {
  addNotice(() => ({ type, title: t(title), message }))
}
