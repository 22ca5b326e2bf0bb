/*
 * Turns a request for a mailing into one stored task and a stored letter for each entry of its
 * list. The sender, templates and list are checked first, and a refusal there ends the call before
 * anything is stored. Each entry then passes the recipient, validity, duplicate and domain limit
 * checks, which decide whether its letter waits as 待发送 or is kept as 取消发送 with a reason. Nothing
 * is sent here: the timers and client calls in the sending code pick up waiting letters later.
 */
import dayjs from 'dayjs'
import type { SendingTask } from '../../src/devletters/sending/sending.api'
import { isEmail } from '../../src/foundation/util/texts'
import { actions, done, refuse, type Call } from '../actions'
import { publicSuffixes, validity } from '../customers/validity'
import { newTraceId } from '../mail/delivery'
import { accounts, emailOf } from '../mail/records'
import { randomItem } from '../random'
import { idList } from '../records'
import { orgset } from '../seed/organisation'
import { templatesOf } from './content'
import { addressOf, detailsOf, recipients } from './recipients'
import { devlogs, tasks, type StoredTask } from './records'
import { hasUnsubscribed } from './refusals'
import { fillLetter, needWordings, writeLetter } from './writing'

export const unixNow = () => dayjs().unix()
export const secondsPerDay = 24 * 3600

const domainOf = (address: string) => address.split('@')[1]?.toLowerCase() ?? ''

/** Counts the letters to each mail domain within three days. Domains of public providers are never full. */
function domainCounter() {
  const open = publicSuffixes()
  // A limit that is missing, zero or not a number becomes 10.
  const most = Number(orgset().devletterMaxSend) || 10
  const counts = new Map<string, number>()
  const count = (to: string) => counts.set(domainOf(to), (counts.get(domainOf(to)) ?? 0) + 1)
  const since = unixNow() - 3 * secondsPerDay
  for (const { to, sent_status, claimed, task_id } of devlogs.rows) {
    const gone = sent_status === '取消发送' || sent_status === '发送失败'
    // A letter nobody has claimed counts from the creation of its task; if that task is gone too,
    // the time is 0 and the letter isn't counted.
    if (!gone && (claimed ?? tasks.get(task_id)?.createTime ?? 0) > since) count(to)
  }
  return { count, isFull: (to: string) => !open.has(domainOf(to)) && (counts.get(domainOf(to)) ?? 0) >= most }
}

export const unsubscribed = '收件人已退订'
export const recipientGone = '收件人已被删除，或已不属于您'

type Checks = Pick<StoredTask, 'type' | 'isValid' | 'ignoreRisky'>

/** Whether an address is valid, and why it gets no letter. */
function check(to: string, { type, isValid, ignoreRisky }: Checks) {
  // 代发 addresses are checked whatever `isValid` says. Without a check the status stays empty, so
  // only an unsubscription can refuse the address.
  const checked = isValid || type === '代发'
  const { status, reason } = checked ? validity(to) : { status: '', reason: '' }
  const refused = status === '无效' || (status === '高风险' && !!ignoreRisky)
  if (!refused && hasUnsubscribed(to)) return { valid_status: status, reason: unsubscribed, refused: true }
  return { valid_status: status, reason, refused }
}

/**
 * The templates of a task by their ids, else by their names. Within a name a comma is written "douhao"; if a
 * colleague's template has the same name, the caller's own is taken.
 */
function chosenTemplates(
  { user }: Pick<Call, 'user'>,
  { sence, templateids }: Pick<SendingTask, 'sence' | 'templateids'>,
) {
  const seen = templatesOf(user)
  const ids = idList(templateids)
  if (ids.length) return seen.filter(({ id }) => ids.includes(id))
  const ownFirst = [...seen.filter(({ user_id }) => user_id === user.id), ...seen]
  // The set keeps a repeated name from raising a template's odds in the random choice; names that
  // match nothing drop out.
  return [...new Set(sence.split(','))].flatMap(
    (wanted) => ownFirst.find(({ name }) => name.replaceAll(',', 'douhao') === wanted) ?? [],
  )
}

export function createTask(call: Pick<Call, 'user'>, { list = [], ...task }: SendingTask): StoredTask {
  const { user } = call
  if (task.type === 'smtp') {
    const mailbox = accounts.by('user_id', user.id).find(({ account }) => account === task.from)
    if (!mailbox) refuse('未找到邮箱，请先绑定')
    // The provider refuses the login: every letter would fail.
    if (mailbox.status === 1) refuse('邮箱登录失败')
  }
  if (task.type === '代发' && !isEmail(task.from)) refuse('邮箱格式不正确')
  const chosen = chosenTemplates(call, task)
  if (!chosen.length) refuse('请选择模板')
  chosen.forEach(needWordings)
  if (!list.length) refuse('请选择客户')

  const findRecipient = recipients(user)
  const written = new Set<string>()
  // Reads the stored letters once, before the loop adds new ones, so each accepted letter has to
  // be counted by hand below.
  const counter = domainCounter()
  const stored = tasks.add({
    ...fieldsOf(task),
    user_id: user.id,
    state: 0,
    createTime: unixNow(),
    runsSince: unixNow(),
  })
  for (const { extendinfo, to: address, intervaltime } of list) {
    const recipient = findRecipient(extendinfo, address)
    const to = recipient ? addressOf(recipient) : address
    const { refused, ...result } = check(to, task)
    // The first reason that applies wins. With a limit of 10 and 8 letters counted for a company's
    // domain, two more pass (8, then 9) and the third finds 10 and is cancelled.
    const reason =
      (!(recipient && to) && recipientGone) ||
      (refused && result.reason) ||
      (written.has(emailOf(to)) && '邮箱重复') ||
      (counter.isFull(to) && '此企业邮箱三天内的发信已达上限')
    // Only accepted letters count, so a cancelled one neither uses up the limit nor makes a later
    // entry a duplicate.
    if (!reason) {
      written.add(emailOf(to))
      counter.count(to)
    }
    // The order of the spreads matters: `result` may bring a remark from the validity check even
    // for an accepted letter, and the reason for cancelling replaces it.
    devlogs.add({
      ...(recipient ? fillLetter(writeLetter(randomItem(chosen)), detailsOf(recipient)) : { subject: '', content: '' }),
      ...result,
      ...(reason && { reason }),
      task_id: stored.id,
      from: task.from,
      to,
      replyto: task.replyto,
      message_id: newTraceId(),
      sent_status: reason ? '取消发送' : '待发送',
      remark: '',
      extendinfo,
      gmt_send: '',
      intervaltime,
    })
  }
  return stored
}

/**
 * Picks the fields by name, so that others in the request, such as `templateids`, don't end up in
 * the stored task.
 */
const fieldsOf = (task: Omit<SendingTask, 'list'>) => {
  const { name, type, from, replyto, sence, isValid, ignoreRisky, isUnsubscribe, isTrace } = task
  return { name, type, from, replyto, sence, isValid, ignoreRisky, isUnsubscribe, isTrace }
}

actions({
  'emailTemplate/sentRandomEmail2'(call) {
    createTask(call, call.args as SendingTask)
    return done()
  },
})
