import { randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { addresseeOf } from '../../src/mail/addressee'
import type { DelayMail, MailAddress, MailDraft, StoredMail } from '../../src/mail/mail.types'
import { actions, data, done, mailActions, rawBody, refuse } from '../actions'
import { companies, contacts } from '../customers/records'
import { addSummary } from '../customers/timeline'
import { contactsAt } from '../customers/validity'
import { detailsOf } from '../devletters/recipients'
import { markMail } from '../devletters/refusals'
import { fillLetter, type Recipient } from '../devletters/writing'
import { storeFile } from '../files'
import { dayOf, groupsOf } from '../lists'
import { dismissMessages, notify } from '../messages'
import { isActiveUser, ownRecord, responsibleFor } from '../people'
import { push } from '../push'
import { pageOf } from '../records'
import { users } from '../seed/organisation'
import { clockIn, now, today } from '../time'
import { readFor } from '../wording'
import { seenContacts } from './contacts'
import {
  accounts,
  boxes,
  boxNamed,
  delays,
  emailOf,
  letters,
  mailText,
  visibleAccount,
  setFlag,
  titles,
  type StoredAccount,
  type StoredBox,
  type StoredTitle,
  type WrittenTexts,
} from './records'
import { titleRow, visibleTitle } from './titles'

type NewTitle = Pick<StoredTitle, 'subject' | 'from' | 'letter'> & Partial<StoredTitle>

export function addTitle(account_id: number, box_id: number, fields: NewTitle): StoredTitle {
  const { html, files } = letters.get(fields.letter)!
  const size = html.length + files.reduce((sum, file) => sum + (Number(file.size) || 0), 900)
  return titles.add({ account_id, box_id, tolist: [], cclist: [], mail_date: dayjs().unix(), tag: '', size, ...fields })
}

/** The query text that finds the mail of a follow-up again. */
export const sourceOf = (email: string, { mail_date, letter }: Pick<StoredTitle, 'mail_date' | 'letter'>) =>
  `&email=${email.toLowerCase().replace(/[+&#%]/g, encodeURIComponent)}&date=${dayOf(mail_date)}&letter=${letter}`

const domainOf = (address: string) => address.slice(address.lastIndexOf('@') + 1).toLowerCase()

/**
 * The customer with whom a mailbox exchanges mails under this address: that of the contact who has it or, for a new buyer who
 * is no contact yet, that of the domain. If several customers share the domain, the one of the mailbox's user counts.
 */
export function customerAt({ account, user_id }: StoredAccount, address: string) {
  const contact = contacts.find(({ email }) => email?.toLowerCase() === address)
  if (contact) return { customer: companies.get(contact.company_id), contact }
  // Colleagues have the domain of the mailbox.
  const ids = domainOf(address) === domainOf(account) ? [] : contactsAt(address).map(({ company_id }) => company_id)
  const found = [...new Set(ids)].flatMap((id) => companies.get(id) ?? [])
  const own = found.filter((company) => company.user_id === user_id)
  const [customer, ...others] = own.length ? own : found
  return { customer: others.length ? undefined : customer }
}

/**
 * Stores a mail to or from customers as their follow-ups: one for each contact. If a customer has the mail only under addresses
 * that belong to no contact, they share one.
 */
export function followUp(account: StoredAccount, type: 1 | 2, addresses: string[], title: StoredTitle) {
  const { subject, letter, mail_date } = title
  const time = dayjs.unix(mail_date).format('YYYY-MM-DD HH:mm:ss')
  for (const address of addresses) markMail(address, type === 1, time)
  const people = addresses.map((address) => ({ address, ...customerAt(account, address) }))
  const contactsFirst = [...people.filter(({ contact }) => contact), ...people.filter(({ contact }) => !contact)]
  const withFollowUp = new Set<number>()
  for (const { address, customer, contact } of contactsFirst) {
    if (!customer || (!contact && withFollowUp.has(customer.id))) continue
    withFollowUp.add(customer.id)
    addSummary({
      companyid: customer.id,
      type,
      user_id: account.user_id,
      contact_name: contact ? contact.name : address,
      content: `${subject}: ${mailText(letters.get(letter)!.html).slice(0, 200)}`,
      email_date: time,
      uniqueValue: sourceOf(address, title),
    })
  }
}

/** Puts a mail into a mailbox, and tells its user. */
function receive(account: StoredAccount, title: NewTitle) {
  const box = boxNamed(account.id, '收件箱')!
  const received = addTitle(account.id, box.id, title)
  followUp(account, 1, [emailOf(title.from)], received)
  push(account.user_id, { kind: 'newMail', data: `${title.from}: ${title.subject}` })
}

const waitingMails = [
  ['Sample order for the spring range', 'Please send two samples of each lantern to our showroom. We pay the courier.'],
  ['Container booking', 'Our forwarder has space on the vessel of next Friday. Can the goods be ready?'],
  ['Colour card', 'We have chosen sand and olive. Please confirm the lead time for both.'],
]
const batch = 5

/** Fetches the next mails that wait at the provider; gives their number. */
export function receiveWaiting(account: StoredAccount, box: StoredBox): number {
  const count = Math.min(batch, box.waiting ?? 0)
  for (let index = 0; index < count; index++) {
    const [subject, text] = waitingMails[index % waitingMails.length]
    const contact = contacts.rows[(box.id * 7 + index * 3) % contacts.rows.length]
    const letter = letters.add({ html: `<p>${text}</p><p>${contact.name}</p>`, files: [] }).id
    const from = `${contact.name}<${contact.email}>`
    const title = addTitle(account.id, box.id, { subject, from, letter, tolist: [account.account] })
    followUp(account, 1, [emailOf(from)], title)
  }
  if (count) boxes.save({ id: box.id, waiting: box.waiting! - count })
  return count
}

const plain = (list: Pick<MailAddress, 'name' | 'email'>[] = []) => list.map(({ name, email }) => ({ name, email }))

/** Delivers a mail if the address belongs to a mailbox here. */
export function putInMailbox(address: string, title: NewTitle) {
  const mailbox = accounts.find((account) => account.account.toLowerCase() === address && !account.only_send)
  if (mailbox) receive(mailbox, title)
}

type Receiver = Pick<MailAddress, 'name' | 'email' | 'contactName'>
/** The customer's variables for a recipient: all for a customer's contact, the name for others. */
function knownDetails(receiver: Receiver): Partial<Recipient> {
  const contact = contacts.find(({ email }) => email?.toLowerCase() === emailOf(receiver))
  const company = companies.get(contact?.company_id)
  // Many programs write the address in the place of a name.
  const name = [receiver.contactName, receiver.name].find((text) => text && !text.includes('@'))
  return { ...(contact && company && detailsOf({ contact, company })), ...(name && { 客户名: name }) }
}

/** Makes a function that tells whether an address in the sender's address book is a colleague's or a customer's. */
function kindsFor(userId: number) {
  const colleagues = new Set(users.filter(({ id }) => isActiveUser(id)).map(emailOf))
  const customers = new Set(seenContacts({ user: users.get(userId)! }).map(({ contact }) => emailOf(contact.email!)))
  return (receiver: Receiver) => {
    const email = emailOf(receiver)
    return colleagues.has(email) ? 'colleague' : customers.has(email) ? 'customer' : undefined
  }
}

interface LeavingMail extends Omit<StoredMail, 'mailaccount' | 'receivers'> {
  receivers: Partial<Record<'to' | 'cc' | 'bcc', Receiver[]>>
  /** Of a letter whose variables were filled in before. */
  written?: WrittenTexts
}

/** Sends a mail. Returns "success", or the reason for which it can't be sent. */
export function send(account: StoredAccount, { mode, parts, header, receivers, written }: LeavingMail): string {
  if (account.status === 1) return '邮箱登录失败'
  const { to = [], cc = [], bcc = [] } = receivers
  const everybody = [...groupsOf([...to, ...cc, ...bcc], emailOf).values()].map(([person]) => person)
  if (!everybody.length) return '请至少输入一个收件人'
  if (mode === 'single' && everybody.length > 1) {
    for (const person of everybody) send(account, { mode, parts, header, receivers: { to: [person] } })
    return 'success'
  }
  const content = parts.flatMap((part) => (part.type === 'text/html' ? part.content : [])).join('')
  const addressee = addresseeOf({ to, bcc }, bcc.length ? kindsFor(account.user_id) : () => undefined)
  const details = addressee ? knownDetails(addressee) : {}
  const letter = fillLetter({ subject: header.subject, content }, details)
  const files = parts.flatMap((part) => (part.type === 'attachment' ? { name: part.name, url: part.url } : []))
  const title = {
    subject: letter.subject,
    from: account.name ? `${account.name}<${account.account}>` : account.account,
    replyto: header.replyto,
    tolist: plain(to),
    cclist: plain(cc),
    letter: letters.add({ html: letter.content, files }).id,
  }
  const sent = boxNamed(account.id, '已发送')!.id
  // Recipients don't get the texts as they were written.
  const own = { ...letter.written, ...written, tag: 'Seen', trace_id: header.message_id }
  const kept = addTitle(account.id, sent, { ...title, ...own })
  followUp(account, 2, everybody.map(emailOf), kept)
  for (const person of everybody) putInMailbox(emailOf(person), title)
  const answered = header.cmd && titles.get(header.titleid)
  if (answered && answered.account_id === account.id) setFlag(answered, 'Answered', true)
  return 'success'
}

/** Sends a scheduled mail with its writer's name in the language that he reads. */
const sendFor = (userId: number, accountId: number, mail: StoredMail) =>
  readFor(userId, () => send(accounts.get(accountId)!, mail))

/**
 * Scheduled mails leave when their time has come, unless their writer's account was closed meanwhile. If the service was off
 * until the next day, they stay, as their text may be outdated. The writer is told and can send them again; if he has left, the
 * user who is responsible for his customers gets the mail and the message.
 */
export function sendDue() {
  const someMinutesAgo = dayjs().subtract(10, 'minute').format('YYYY-MM-DD HH:mm:ss')
  for (const { id, user_id, content, sendTime } of delays.filter((mail) => !mail.status && mail.sendTime <= now())) {
    const mail: StoredMail = JSON.parse(content)
    const { mailaccount, header } = mail
    // A mailbox may have been deleted and added anew.
    const renewed = accounts.by('user_id', user_id).find(({ account }) => account === mailaccount.account)
    const account = accounts.get(mailaccount.id) ?? renewed
    // A mail of 23:59 may leave shortly after midnight.
    const isInTime = sendTime >= today() || sendTime > someMinutesAgo
    const sent = isInTime && isActiveUser(user_id) && !!account && sendFor(user_id, account.id, mail) === 'success'
    const receiver = responsibleFor(user_id)
    // A mail that this one answers lies in the writer's mailbox, which the receiver can't open.
    const unlinked = { ...mail, header: { ...header, cmd: '', titleid: undefined } }
    const handedOver = receiver !== user_id && { user_id: receiver, content: JSON.stringify(unlinked) }
    delays.save({ id, status: sent ? 1 : 2, ...handedOver })
    if (sent) continue
    const subject = header.subject || mailaccount.account
    notify('mailFailed', receiver, { text: '延时邮件{}发送失败', values: [subject], keyword: subject, sourceid: id })
  }
}
setInterval(sendDue, 5000).unref()

/** Reads a sending time by the user's clock, and returns it as the service's clock shows it. */
function future(time: unknown, timeZone: unknown) {
  const moment = clockIn(timeZone).read(String(time))
  if (!moment.isAfter(dayjs())) refuse('发送时间不能早于现在')
  return dayjs(moment.valueOf()).format('YYYY-MM-DD HH:mm:ss')
}

/** A scheduled mail with its times as the user's clock shows them. */
function shownMail(mail: DelayMail, timeZone: unknown): DelayMail {
  const { write } = clockIn(timeZone)
  return { ...mail, sendTime: write(mail.sendTime), createTime: write(mail.createTime) }
}

mailActions({
  send_mail(call) {
    const { account_id, mode, parts, header, receivers } = call.args
    const mail = { mode, parts: JSON.parse(parts), header: JSON.parse(header), receivers: JSON.parse(receivers) }
    return rawBody({ status: 3, errmsg: send(visibleAccount(call, account_id), mail), data: null })
  },

  async upload({ files: [file] }) {
    if (!file) refuse('请选择文件')
    return data({ url: storeFile(file.name, Buffer.from(await file.arrayBuffer())) })
  },
})

actions({
  'email/sendDelay'(call) {
    const { account_id, datetime, timeZone, mode, parts, header, receivers } = call.args
    const { id, account } = visibleAccount(call, account_id)
    const sendTime = future(datetime, timeZone)
    const content = JSON.stringify({ mailaccount: { id, account }, mode, header, receivers, parts })
    const replaced = call.id ? ownRecord(call, delays, call.id) : undefined
    if (replaced?.status) refuse('邮件已发送，不能修改')
    delays.save({ id: replaced?.id, user_id: call.user.id, content, sendTime, status: 0, createTime: now() })
    return done()
  },

  'email/getDelayList'({ args, user }) {
    const { list, ...page } = pageOf(delays.by('user_id', user.id).toReversed(), args)
    return data({ ...page, list: list.map((mail) => shownMail(mail, args.timeZone)) })
  },

  'email/editDelayTime'(call) {
    const { id, status } = ownRecord(call, delays, call.id)
    if (status) refuse('邮件已发送，不能修改')
    const { sendTime, timeZone } = call.args
    return data(shownMail(delays.save({ id, sendTime: future(sendTime, timeZone) }), timeZone))
  },

  'email/delDelay'(call) {
    const { id } = ownRecord(call, delays, call.id)
    delays.remove(id)
    dismissMessages('mailFailed', id)
    return done()
  },

  'email/addDraft'(call) {
    const { title, toccList, atthList } = call.args as MailDraft
    const { id, account, name } = visibleAccount(call, title.account_id)
    const people = (type: 1 | 2) => plain(toccList.filter((person) => person.type === type))
    const files = atthList.flatMap((part) => (part.type === 'attachment' ? { name: part.name, url: part.url } : []))
    const drafts = boxNamed(id, '草稿箱')!.id
    const fields = {
      subject: title.subject,
      from: name ? `${name}<${account}>` : account,
      replyto: title.replyto,
      tolist: people(1),
      cclist: people(2),
      letter: letters.add({ html: title.html, files }).id,
      tag: 'Seen',
      cmd: title.cmd,
      titleid: title.titleid,
    }
    // With another sender, a draft moves to that mailbox. A draft that was deleted meanwhile is stored anew.
    const before = titles.get(title.id) && visibleTitle(call, title.id)
    const replaced = boxes.get(before?.box_id)?.cn === '草稿箱' ? before!.id : undefined
    titles.remove(replaced)
    return data(titleRow(addTitle(id, drafts, { ...fields, id: replaced })))
  },
})

export const newTraceId = () => randomBytes(12).toString('hex')
