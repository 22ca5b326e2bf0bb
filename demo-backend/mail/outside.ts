/*
 * Plays the people outside the company: they write to its mailboxes, read the newest mails that
 * left it, and answer them. The section registered under 邮件 renders the forms and links, whose
 * addresses match the page handlers above it. Writing and answering both end in deliver, which
 * stores the text as a letter and then puts a mail that refers to it in a mailbox. receiversOf
 * decides which mails are listed, whom a mail page names, and who can be picked as the writer of
 * an answer.
 */
import { isAddress } from '../../src/foundation/util/texts'
import type { NamedAddress } from '../../src/mail/mail.types'
import { pages, refuse } from '../actions'
import { companies, contacts } from '../customers/records'
import { devlogs } from '../devletters/records'
import { withFileAddresses } from '../files'
import { backOutside, html, letterPage, outside } from '../outside'
import { userName } from '../people'
import { textIn } from '../texts'
import { putInMailbox } from './delivery'
import { accounts, boxes, emailOf, letters, mailText, titles, type StoredTitle } from './records'

const shownMails = 4

const written = (person: string | NamedAddress) =>
  typeof person === 'string' || !person.name ? emailOf(person) : `${person.name}<${person.email}>`

/** The people who got a mail outside the company, as they write themselves: "Ann Oak<ann@oak.example>". */
function receiversOf({ tolist, cclist }: StoredTitle) {
  // emailOf returns lower case, so the accounts must be lowered too, or a colleague would pass for
  // an outsider. A mail among colleagues gives an empty list, by which newestMails drops it.
  const ownAddresses = new Set(accounts.rows.map(({ account }) => account.toLowerCase()))
  return [...tolist, ...cclist].filter((person) => !ownAddresses.has(emailOf(person))).map(written)
}

/** The newest mails that left the company. Development letters have a section of their own. */
const newestMails = () =>
  titles
    .filter(({ box_id, trace_id }) => {
      // A mail without a trace_id can't be a development letter, so the log isn't asked. The mails
      // without outside receivers go before the cut to shownMails; otherwise internal mails could
      // use up the places.
      const isLetter = !!trace_id && devlogs.by('message_id', trace_id).length > 0
      return boxes.get(box_id)!.cn === '已发送' && !isLetter
    })
    .toSorted((one, other) => other.mail_date - one.mail_date || other.id - one.id)
    .filter((title) => receiversOf(title).length)
    .slice(0, shownMails)

/**
 * The letter is added first because the mail needs its id. The mailbox is found by the bare
 * address, while tolist keeps the recipient as given.
 */
function deliver(from: string, to: string, subject: string, text: string) {
  // An empty line becomes an empty paragraph: "Hi\n\nBye" gives three.
  const lines = text.split('\n').map((line) => html`<p>${line}</p>`)
  const letter = letters.add({ html: html`${lines}`.text, files: [] }).id
  putInMailbox(emailOf(to), { subject, from, letter, tolist: [to] })
}

/**
 * Callers use the result unchecked, so refuse must end the call.
 */
const mailOf = (id: unknown) => titles.get(id) ?? refuse('邮件不存在或已被删除')

pages({
  'outside/mail'({ args, origin }) {
    const title = mailOf(args.id)
    return letterPage(
      title.subject,
      title.from,
      receiversOf(title),
      withFileAddresses(letters.get(title.letter)!.html, origin),
    )
  },

  'outside/mail/write'({ args: { email, name, to, subject, text } }) {
    // A typed name wins over that of the contact. If neither exists, written leaves the bare
    // address as the sender.
    const known = contacts.find((contact) => contact.email === email)?.name
    // With an invalid address or no text nothing is delivered, and the caller is still led back
    // without a message.
    if (isAddress(email) && text) deliver(written({ email, name: name || known }), to, subject, text)
    return backOutside()
  },

  'outside/mail/answer'({ args: { id, from, text } }) {
    const title = mailOf(id)
    // The group may match several times or not at all, so exactly one prefix remains: "RE:
    // re:Offer" and "Offer" both become "Re: Offer".
    const subject = title.subject.replace(/^(re: ?)*/i, 'Re: ')
    // The answer goes to the reply address if the mail has one, and to no other receiver of the
    // mail.
    if (text) deliver(from, emailOf(title.replyto || title.from), subject, text)
    return backOutside()
  },
})

outside('邮件', ({ language, origin }) => {
  const t = (text: string) => textIn(language, text)
  const mailboxes = accounts.filter(({ only_send, status }) => !only_send && !status)
  // These are suggestions for the address field; a datalist still lets other addresses be typed.
  const known = contacts.filter(({ place, email }) => !place && !!email)
  // The placeholder disappears once something is typed; the aria-label keeps naming the field.
  const labelled = (text: string) => html`placeholder="${t(text)}" aria-label="${t(text)}"`
  // An answer needs one writer: a single receiver goes along in a hidden field, several are
  // offered in a select, whose options submit their text as they have no value. receivers[0]
  // exists because newestMails leaves out mails without receivers.
  return html`<form method="post" action="/outside/mail/write">
      <input name="email" type="email" list="customers" ${labelled('发件人邮箱')} required />
      <datalist id="customers">
        ${known.map(({ email, name, company_id }) => html`<option value="${email}">${name}, ${companies.get(company_id)?.name}</option>`)}
      </datalist>
      <input name="name" ${labelled('姓名')} />
      <select name="to" aria-label="${t('收件人')}">
        ${mailboxes.map(({ account, user_id }) => html`<option value="${account}">${userName(user_id)} · ${account}</option>`)}
      </select>
      <input name="subject" ${labelled('主题')} required />
      <textarea name="text" rows="3" ${labelled('正文')} required></textarea>
      <button>${t('发送')}</button>
    </form>
    ${newestMails().map((title) => {
      const { html: content, files } = letters.get(title.letter)!
      const receivers = receiversOf(title)
      return html`<h3><a href="/outside/mail?id=${title.id}" target="_blank">${title.subject}</a></h3>
        <small>${title.from} → ${receivers.join(', ')}</small>
        <p>${mailText(content).slice(0, 200)}</p>
        ${files.map(({ name, url }) => html`<p><a href="${withFileAddresses(url, origin)}" target="_blank">${name}</a></p>`)}
        <form method="post" action="/outside/mail/answer">
          <input type="hidden" name="id" value="${title.id}" />
          ${
            receivers.length > 1
              ? html`<select name="from" aria-label="${t('谁来写')}">
                  ${receivers.map((receiver) => html`<option>${receiver}</option>`)}
                </select>`
              : html`<input type="hidden" name="from" value="${receivers[0]}" />`
          }
          <input name="text" ${labelled('写什么')} autocomplete="off" required />
          <button>${t('回复')}</button>
        </form>`
    })}`
})
