import type { Devlog } from '../../src/devletters/devletters.types'
import { recipientOf } from '../../src/devletters/variables'
import { actions, data, done, page, pages, type Call } from '../actions'
import { addSummary } from '../customers/timeline'
import { companies, contacts } from '../customers/records'
import { fileOrigin } from '../files'
import { putInMailbox, send } from '../mail/delivery'
import { accounts, emailOf, letters, mailText } from '../mail/records'
import { notify } from '../messages'
import { isActiveUser } from '../people'
import { accountsAt, atDesk, push } from '../push'
import { users } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { addressOf, recipients } from './recipients'
import { devlogs, tasks, type StoredDevlog, type StoredTask } from './records'
import { hasUnsubscribed, markMail, markBounced, unsubscribe } from './refusals'
import { recipientGone, secondsPerDay, unixNow, unsubscribed } from './tasks'

/** When a task last sent a letter. */
const lastClaim = ({ id }: StoredTask) =>
  devlogs.by('task_id', id).reduce((last, { claimed = 0 }) => Math.max(last, claimed), 0)

/**
 * Why a waiting letter may no longer leave, or '': its recipient has unsubscribed, was deleted, belongs to a colleague
 * by now, or has another address.
 */
export function hindrance({ to, extendinfo }: StoredDevlog, { user_id }: StoredTask): string {
  const recipient = recipients(users.get(user_id)!)(extendinfo, to)
  if (hasUnsubscribed(to)) return unsubscribed
  if (!recipient) return recipientGone
  return emailOf(addressOf(recipient)) === emailOf(to) ? '' : '收件人的邮箱已更改，请重建任务'
}

function isUnwanted(letter: StoredDevlog, task: StoredTask) {
  const reason = hindrance(letter, task)
  if (reason) devlogs.save({ id: letter.id, sent_status: '取消发送', reason })
  return !!reason
}

/** Pauses a mailing that was interrupted for too long; its user hears how many letters wait until he lets them go. */
function pauseInterrupted({ id, user_id, name, sence }: StoredTask, waiting: number) {
  tasks.save({ id, state: 1 })
  const keyword = name || sence.replaceAll('douhao', ',')
  const text = '开发信任务{}中断超过三天，已暂停，还有{}封待发。可在“发信记录”中继续发送'
  notify('mailingPaused', user_id, { text, values: [keyword, `${waiting}`], keyword, sourceid: id })
}

/**
 * The letter whose turn it is. After a break the letters keep their intervals, and don't leave all at once. Nothing
 * leaves for a user whose account is closed.
 */
function dueLetter(task: StoredTask): StoredDevlog | undefined {
  if (task.state || !isActiveUser(task.user_id)) return
  const waiting = devlogs.by('task_id', task.id).filter(({ sent_status }) => sent_status === '待发送')
  const next = waiting.find((letter) => !isUnwanted(letter, task))
  const last = lastClaim(task)
  if (next && unixNow() - Math.max(task.runsSince, last) > 3 * secondsPerDay)
    return void pauseInterrupted(task, waiting.filter((letter) => !isUnwanted(letter, task)).length)
  return next && (!last || last + next.intervaltime <= unixNow()) ? next : undefined
}

/** The letter as it leaves, with the link to unsubscribe and the tracking image if its task has them. */
export function outgoingHtml({ content, message_id }: StoredDevlog, { isTrace, isUnsubscribe }: StoredTask) {
  const trace = `<img src="${fileOrigin}/trace.gif?trace_id=${message_id}" width="1" height="1" alt="">`
  const wayOut = `<p><a href="${fileOrigin}/unsubscribe?letter=${message_id}">Unsubscribe</a></p>`
  return content + (isUnsubscribe ? wayOut : '') + (isTrace ? trace : '')
}

export const letterOf = (message_id: unknown) => devlogs.by('message_id', String(message_id))[0]

/**
 * Hands letters to their users' clients. While a user is away nothing is paused, either: the message about that shows
 * when he is back.
 */
function pushDue(userId?: number) {
  for (const task of tasks.filter(
    ({ type, state, user_id }) =>
      type === 'smtp' && !state && (!userId || user_id === userId) && accountsAt(user_id).size > 0,
  )) {
    const letter = dueLetter(task)
    if (!letter || !atDesk(task.user_id)) continue
    const leaving = { ...letter, content: outgoingHtml(letter, task), written: undefined, timeout: 0 }
    push(task.user_id, { kind: 'letters', data: [leaving] })
  }
}

/** Addresses that begin with "bounce@" play ones that don't exist. */
export const bounces = (address: string) => /^bounce@/i.test(address)

function succeed({ id, to }: StoredDevlog) {
  devlogs.save({ id, sent_status: '发送成功', gmt_send: now() })
  markMail(to, false, now())
}
const fail = (id: number, remark: string) => devlogs.save({ id, sent_status: '发送失败', remark })

/** Delivers a letter from its user's mailbox, where it then lies among the sent mails. */
export function deliver(message_id: string) {
  const letter = letterOf(message_id)
  const task = tasks.get(letter?.task_id)
  const account = accounts.by('user_id', task?.user_id ?? 0).find((mailbox) => mailbox.account === letter.from)
  if (!task || !account) return
  send(account, {
    mode: 'normal',
    parts: [{ type: 'text/html', content: outgoingHtml(letter, task) }],
    header: { subject: letter.subject, needreply: false, cmd: '', replyto: letter.replyto, message_id },
    receivers: { to: [{ email: letter.to, name: '', contactName: '' }] },
    written: letter.written,
  })
}

/** Sends a letter of a 代发 task, and notes it in the customer's timeline. */
function relay(letter: StoredDevlog, task: StoredTask) {
  devlogs.save({ id: letter.id, claimed: unixNow() })
  if (bounces(letter.to)) {
    markBounced(letter.to)
    return fail(letter.id, '邮箱不存在')
  }
  const html = outgoingHtml(letter, task)
  const title = { subject: letter.subject, from: letter.from, letter: letters.add({ html, files: [] }).id }
  putInMailbox(emailOf(letter.to), { ...title, tolist: [letter.to] })
  const { id, type } = recipientOf(letter.extendinfo)
  const contact = type === '已有客户' ? contacts.get(id) : undefined
  if (contact && companies.get(contact.company_id))
    addSummary({
      companyid: contact.company_id,
      type: 5,
      user_id: task.user_id,
      contact_name: contact.name,
      content: `${letter.subject}: ${mailText(letter.content).slice(0, 200)}`,
      email_date: now(),
      uniqueValue: `id=${letter.id}`,
    })
  succeed(letter)
}

function relayDue() {
  for (const task of tasks.filter(({ type, state }) => type === '代发' && !state)) {
    const letter = dueLetter(task)
    if (letter) relay(letter, task)
  }
}
setInterval(relayDue, 1000).unref()
setInterval(pushDue, 4000).unref()

/** The letter that a call is about, if it is the caller's own. */
function givenLetter({ user, id }: Call) {
  const letter = devlogs.get(id)
  const task = tasks.get(letter?.task_id)
  return letter && task?.user_id === user.id ? { letter, task } : undefined
}

actions({
  'emailTemplate/mailPushOnce'({ user }) {
    pushDue(user.id)
    return done()
  },

  /**
   * Clients claim a letter before they send it: only the first gets `goon`, and none if the task was paused meanwhile.
   */
  'emailTemplate/updateDevlogSentstatus'(call) {
    const { letter, task } = givenLetter(call) ?? {}
    const status: Devlog['sent_status'] = call.args.sent_status
    if (status === '已发送') {
      const goon = !!letter && dueLetter(task!)?.id === letter.id
      if (goon) devlogs.save({ id: letter.id, sent_status: status, claimed: unixNow() })
      return data({ goon })
    }
    if (letter?.sent_status === '已发送' && status === '发送成功') succeed(letter)
    return done()
  },
  'emailTemplate/setDevletterFail'(call) {
    const { letter } = givenLetter(call) ?? {}
    if (letter?.sent_status === '已发送') fail(letter.id, String(call.args.err ?? ''))
    return done()
  },
})

pages({
  unsubscribe({ args, language }) {
    const letter = letterOf(args.letter)
    if (letter) unsubscribe(letter.to)
    return page(`<!doctype html><meta charset="utf-8"><p>${textIn(language, '您已退订，不会再收到此类邮件。')}</p>`)
  },
})
