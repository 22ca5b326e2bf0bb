/*
 * Lists, searches, labels, moves and shows mails, and shapes them for the client: titleRow for
 * lists, detailOf for an opened mail. A title is one copy of a mail in one mailbox; its text and
 * files lie in a letter that other copies may share, so moving or flagging touches that copy
 * alone. Where a call names a mailbox or mails by id, visibleAccount decides on access, directly
 * or by way of visibleTitle or chosen.
 */
import dayjs from 'dayjs'
import MailComposer from 'nodemailer/lib/mail-composer'
import type { MailDetail, MailTitle, NamedAddress, SearchHits, TitleLabel } from '../../src/mail/mail.types'
import { actions, data, done, download, mailActions, refuse, type Call } from '../actions'
import { companies, contacts } from '../customers/records'
import { readStoredFile } from '../files'
import { dayOf, holds } from '../lists'
import { isAdmin, ownRecord } from '../people'
import { idList, pageOf } from '../records'
import { clockIn } from '../time'
import { boxRow } from './accounts'
import {
  accounts,
  boxes,
  boxNamed,
  emailOf,
  countsUnread,
  flagsOf,
  isDraft,
  isUnread,
  letters,
  mailLabels,
  mailText,
  openings,
  visibleAccount,
  setFlag,
  titleLabels,
  titles,
  type StoredTitle,
} from './records'

/** The addresses of the other side: the sender, or of a sent mail the recipients. */
export const peersOf = (title: StoredTitle) => {
  // Both sides are in lower case. If the account is gone, the mail counts as received and the
  // sender is the peer.
  const fromUs = accounts.get(title.account_id)?.account.toLowerCase() === emailOf(title.from)
  return (fromUs ? [...title.tolist, ...title.cclist] : [title.from]).map(emailOf)
}
/**
 * A sent mail or draft without recipients falls back to its own sender, so there is always an
 * address.
 */
export const peerOf = (title: StoredTitle) => peersOf(title)[0] ?? emailOf(title.from)

/**
 * The id is that of the link between mail and label, which email/delTitleLabel expects, not that
 * of the label. Links whose label no longer exists are skipped.
 */
const labelsOf = (title: StoredTitle): TitleLabel[] =>
  titleLabels.by('title_id', title.id).flatMap(({ id, title_id, label_id }) => {
    const label = mailLabels.get(label_id)
    return label ? [{ id, title_id, name: label.name, color: label.color }] : []
  })

/**
 * Gives JSON as text, or an empty text unless both the contact and its company are found. Only the
 * first peer of a mail to several people is looked up.
 */
function contactText(title: StoredTitle) {
  const peer = peerOf(title)
  const contact = contacts.find(({ email }) => email?.toLowerCase() === peer)
  const company = companies.get(contact?.company_id)
  if (!contact || !company) return ''
  return JSON.stringify({ name: contact.name, user_id: company.user_id || '', is_open: company.isOpen })
}

/**
 * The folder must exist, whereas a missing letter just counts as having no files. One logged
 * opening is enough for isOpen, and a mail without a trace_id is never open.
 */
export function titleRow(stored: StoredTitle): MailTitle {
  const { id, account_id, subject, from, tolist, cclist, mail_date, tag, replyto, size, letter, trace_id } = stored
  const { cn: box_cn, en: box_en } = boxes.get(stored.box_id)!
  return {
    ...{ id, account_id, subject, from, tolist, cclist, mail_date, tag, replyto, size },
    box_cn,
    box_en,
    has_atth: letters.get(letter)?.files.length ? 1 : 0,
    contact: contactText(stored),
    labels: labelsOf(stored),
    isOpen: !!trace_id && openings.by('message_id', trace_id).length > 0,
  }
}

/**
 * The id settles the order of mails from the same second, so that pages don't overlap.
 */
const newestFirst = (one: StoredTitle, other: StoredTitle) => other.mail_date - one.mail_date || other.id - one.id

/** The mails that a call names, from a mailbox in which the caller may work. */
function chosen(call: Call): StoredTitle[] {
  const { id } = visibleAccount(call, call.args.account_id)
  // Ids that are unknown or belong to another mailbox are passed over silently, not refused.
  return idList(call.args.title_ids)
    .flatMap((one) => titles.get(one) ?? [])
    .filter(({ account_id }) => account_id === id)
}

/**
 * Unlike chosen, this refuses a missing mail, and it takes the mailbox from the mail itself
 * instead of from the call.
 */
export function visibleTitle(call: Call, id: unknown): StoredTitle {
  const title = titles.get(id) ?? refuse('邮件不存在或已被删除')
  visibleAccount(call, title.account_id)
  return title
}

type Test = (title: StoredTitle, word: string) => boolean
/**
 * Compares whole addresses, so the caller must pass a bare one in lower case, as peerOf and
 * emailOf return it.
 */
const names: Test = ({ from, tolist, cclist }, address) =>
  [from, ...tolist, ...cclist].some((person) => emailOf(person) === address)
const has = (text: string, word: string) => holds(word, text)
const written = (person: string | NamedAddress) =>
  typeof person === 'string' ? person : `${person.name ?? ''}<${person.email}>`

/**
 * The keys are the values of type that email/selectFromAll accepts.
 */
const searches: Record<string, Test> = {
  发件人: ({ from }, word) => has(from, word),
  收件人: ({ tolist, cclist }, word) => [...tolist, ...cclist].some((person) => has(written(person), word)),
  主题: ({ subject }, word) => has(subject, word),
  // Searching the text without markup keeps a word such as "span" from matching tags. The subject
  // goes first, which spares the conversion when it already matches.
  全文: ({ subject, letter }, word) => has(subject, word) || has(mailText(letters.get(letter)!.html), word),
  附件名: ({ letter }, word) => letters.get(letter)!.files.some(({ name }) => has(name, word)),
  往来邮件: names,
}

actions({
  'email/getLocalMailList'(call) {
    const { id } = visibleAccount(call, call.args.account_id)
    const box = boxes.by('account_id', id).find(({ en }) => en === call.args.box_en)
    // Without an idlist the whole folder is wanted. Sorting comes before pageOf, or each page
    // would be sorted only within itself.
    const wanted = call.args.idlist && new Set(idList(call.args.idlist))
    const held = titles.by('box_id', box?.id ?? 0).filter((title) => !wanted || wanted.has(title.id))
    return data(pageOf(held.toSorted(newestFirst), call.args).list.map(titleRow))
  },

  'email/getLocalAllMailList'({ user, args }) {
    const { type, user_id } = args
    // The user_id of the call counts only for administrators; others get their own mails whatever
    // they send.
    const owner = isAdmin(user) ? Number(user_id) : user.id
    const mails = accounts.by('user_id', owner).flatMap(({ id }) => titles.by('account_id', id))
    const wanted = mails.filter((title) => {
      const box = boxes.get(title.box_id)!
      // Starred mails come from all folders, even the deleted ones; unread mails only from folders
      // of level 1 whose unread mails are counted.
      if (type === 'star') return flagsOf(title).includes('star')
      return isUnread(title) && box.level === 1 && countsUnread(box)
    })
    return data(pageOf(wanted.toSorted(newestFirst), args).list.map(titleRow))
  },

  'email/selectFromAll'(call) {
    const { type, keyword, start_date, end_date, timeZone } = call.args
    const { id } = visibleAccount(call, call.args.account_id)
    // For 往来邮件 the keyword is the id of a mail, whose peer is then looked for; for the other types
    // it is the text itself, trimmed and in lower case.
    const test = searches[type] ?? refuse('参数错误')
    const word =
      type === '往来邮件'
        ? peerOf(visibleTitle(call, keyword))
        : String(keyword ?? '')
            .trim()
            .toLowerCase()
    const { read } = clockIn(timeZone)
    // Days begin at midnight in the caller's time zone. A missing start or end leaves that side
    // open.
    const from = start_date ? read(start_date).unix() : 0
    // Not 24 hours later: when summer time begins or ends, a day is shorter or longer.
    const until = end_date ? read(dayjs(end_date).add(1, 'day').format('YYYY-MM-DD')).unix() : Infinity
    const hits: Record<string, SearchHits> = {}
    for (const title of titles.by('account_id', id)) {
      // The end is exclusive: with end_date 2024-03-31, until is the start of 2024-04-01, and a
      // mail of that very second is left out.
      if (title.mail_date < from || title.mail_date >= until || !test(title, word)) continue
      // Hits are grouped by the folder's en name; a folder without hits doesn't appear. The count
      // stays 0 until the loop is over.
      const { idlist } = (hits[boxes.get(title.box_id)!.en] ??= { count: 0, idlist: [] })
      idlist.push(title.id)
    }
    for (const hit of Object.values(hits)) hit.count = hit.idlist.length
    return data(hits)
  },

  'email/addTitleLabel'(call) {
    const label = ownRecord(call, mailLabels, call.args.label_id)
    // All mails are checked before the first label is attached, so a refusal leaves none of them
    // half done.
    const marked = idList(call.args.title_ids).map((id) => visibleTitle(call, id))
    for (const { id } of marked) {
      // Looked up anew for each mail, so an id that is named twice still gets the label once.
      const attached = titleLabels.by('title_id', id).some(({ label_id }) => label_id === label.id)
      if (!attached) titleLabels.add({ title_id: id, label_id: label.id })
    }
    return data(marked.flatMap(labelsOf))
  },

  'email/delTitleLabel'(call) {
    const attached = titleLabels.get(call.id)
    // A link that is already gone isn't refused, so removing twice does no harm.
    if (attached) visibleTitle(call, attached.title_id)
    titleLabels.remove(call.id)
    return done()
  },

  'email/translateHtml'({ args }) {
    // Works both ways: the original finds its translation, and the translation its original. A
    // text that is unknown or has no translation comes back unchanged.
    const letter = letters.find(({ html, translated }) => html === args.html || translated === args.html)
    return data((letter?.html === args.html ? letter?.translated : letter?.html) ?? args.html)
  },
})

/**
 * The id is renamed to title_id; letter, box_id and tag are taken out so that they don't reach the
 * client.
 */
export const detailOf = (title: StoredTitle): MailDetail => {
  const { html, files } = letters.get(title.letter)!
  const { id: title_id, letter: _, box_id: __, tag: ___, ...head } = title
  const content = { html, attachments: files, labels: labelsOf(title), box_cn: boxes.get(title.box_id)!.cn }
  return { title_id, ...head, ...content }
}

/** Name and address of a written person: as one text, names that hold an address or a quotation mark would be misread. */
function personOf(written: string) {
  const [, name, address] = /^(.*)<([^<>]*)>\s*$/s.exec(written) ?? ['', '', written]
  return { name: name.trim().replace(/^"(.*)"$/s, '$1'), address }
}

/**
 * Unread has no flag of its own: it is the absence of Seen.
 */
const flagChanges: Record<string, [flag: string, add: boolean]> = {
  seen: ['Seen', true],
  unseen: ['Seen', false],
  addstar: ['star', true],
  removestar: ['star', false],
}

mailActions({
  tag(call) {
    const change = flagChanges[call.args.op] ?? refuse('参数错误')
    for (const title of chosen(call)) setFlag(title, ...change)
    return done()
  },

  move_mail(call) {
    const moved = chosen(call)
    // The folder is looked up in the mailbox that chosen has just checked, so mails can't move
    // into another one.
    const box = boxNamed(Number(call.args.account_id), call.args.to_box) ?? refuse('文件夹不存在或已被删除')
    for (const { id } of moved) titles.save({ id, box_id: box.id })
    return done()
  },

  del_mail(call) {
    // Only the titles are removed here, because copies in other mailboxes may still use the
    // letter.
    titles.remove(chosen(call).map(({ id }) => id))
    return done()
  },

  archive_mail(call) {
    const archived = chosen(call)
    const account_id = Number(call.args.account_id)
    const archive = boxNamed(account_id, '已归档')
    // Level 1 is what email/getLocalAllMailList asks for, so unread mails in the new folder stay
    // in its list.
    const box = archive ?? boxes.add({ account_id, cn: '已归档', en: '已归档', level: 1 })
    for (const { id } of archived) titles.save({ id, box_id: box.id })
    // The client compares these words: untranslated.
    return data(archive ? { type: '归档' } : { type: '新建并归档', box: boxRow(box) })
  },

  get_mail_content(call) {
    const title = visibleTitle(call, call.args.title_id)
    // An administrator who opens a colleague's mail leaves it unread.
    const isOwn = accounts.get(title.account_id)!.user_id === call.user.id
    // Modes other than "click" fetch the content without marking the mail as read.
    if (isOwn && call.args.mode === 'click') setFlag(title, 'Seen', true)
    return data(detailOf(title))
  },

  async get_eml(call) {
    const { subject, from, tolist, cclist, mail_date, html, attachments } = detailOf(
      visibleTitle(call, call.args.title_id),
    )
    const people = (list: MailDetail['tolist']) =>
      list.map((person) =>
        typeof person === 'string' ? personOf(person) : { name: person.name ?? '', address: person.email },
      )
    const files = attachments.map(({ name, url }) => ({ filename: name, content: readStoredFile(url) }))
    // mail_date is in seconds, Date takes milliseconds: 1700000000 becomes 1700000000000.
    const date = new Date(mail_date * 1000)
    const mail = {
      subject,
      from: personOf(from),
      to: people(tolist),
      cc: people(cclist),
      date,
      html,
      attachments: files,
    }
    return download(`${subject || 'mail'}.eml`, await new MailComposer(mail).compile().build(), 'message/rfc822')
  },

  match_mail_title({ args, user }) {
    // Drafts don't count, and users who aren't administrators search only their own mailboxes. A
    // mail that names the address wins; failing that, the first one with the given letter is
    // taken, and without a letter the answer is null.
    const ofDay = titles.filter(
      (title) =>
        dayOf(title.mail_date) === args.date &&
        !isDraft(title) &&
        (isAdmin(user) || accounts.get(title.account_id)?.user_id === user.id),
    )
    // Follow-ups of earlier versions don't name the letter.
    const mails = args.letter ? ofDay.filter(({ letter }) => letter === Number(args.letter)) : ofDay
    // A mail doesn't name those who got a blind copy.
    const found = mails.find((title) => names(title, emailOf(String(args.email)))) ?? (args.letter && mails[0])
    return data(found ? titleRow(found) : null)
  },
})
