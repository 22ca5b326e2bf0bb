import { fillFor, wholeTokens, type Known } from '@/devletters'
import { canAnswerTo, sameAddress } from '../address'
import { addresseeOf } from '../addressee'
import { withBigFiles } from '../blocks'
import type { MailAddress, MailDraft, MailHeader, MailPart, MailReceivers, OutgoingMail } from '../mail.types'
import type { ComposeForm } from './composeForm'
import type { Recipients, Suggestion } from './recipients'

/** The people in a field whose address is valid. */
const valid = ({ chips }: Recipients) => chips.filter(({ isValid }) => isValid)

function receiversOf({ to, cc, ccShown, bcc, bccShown }: ComposeForm): MailReceivers {
  const fields = { to: valid(to), cc: ccShown ? valid(cc) : [], bcc: bccShown ? valid(bcc) : [] }
  return Object.fromEntries(Object.entries(fields).filter(([, people]) => people.length))
}

/** Why the mail can't leave, or can't be kept as a draft. */
export function faultOf(form: ComposeForm, account: number | undefined, draft: boolean): string | undefined {
  if (form.single && draft) return '使用群发单显功能时不可存为草稿'
  if (form.single && form.traceable) return '群发单显模式不可使用追踪功能'
  if (!draft && !valid(form.to).length) return '请至少输入一个收件人'
  if (!draft && !canAnswerTo(form.replyto)) return '“回复至”不是有效的邮箱'
  if (!account) return '没有发件人'
}

export function outgoing(form: ComposeForm, account_id: number, body: string, draft = false): OutgoingMail {
  const { subject, needreply, cmd, replyto, titleid } = form
  const header: MailHeader = { subject, needreply, cmd, ...(replyto && { replyto }), ...(titleid && { titleid }) }
  const files = form.attachments.map(({ url, name }): MailPart => ({ type: 'attachment', url, name }))
  return {
    account_id,
    mode: form.single ? 'single' : draft ? 'draft' : 'normal',
    parts: [{ type: 'text/html', content: wholeTokens(withBigFiles(body, form.bigFiles)) }, ...files],
    header,
    receivers: receiversOf(form),
  }
}

/** `replaced`: the draft in whose place it comes. */
export function draftOf(mail: OutgoingMail, replaced?: number): MailDraft {
  const [body, ...atthList] = mail.parts
  const { to = [], cc = [] } = mail.receivers
  return {
    title: {
      ...mail.header,
      ...(replaced && { id: replaced }),
      html: body.type === 'text/html' ? body.content : '',
      account_id: mail.account_id,
    },
    toccList: [
      ...to.map((person) => ({ ...person, type: 1 as const })),
      ...cc.map((person) => ({ ...person, type: 2 as const })),
    ],
    atthList,
  }
}

/** The variables that the service can fill in for a recipient: all for a customer's contact, the name for others. */
function knownOf({ email, name, contactName }: MailAddress, book: Suggestion[]): Known {
  const contact = book.find((entry) => entry.type === '联系客户' && sameAddress(entry.email, email))
  // Many programs write the address in the place of a name.
  const called = [contactName, name, contact?.name, contact?.companyName].find((text) => text && !text.includes('@'))
  const record = contact && { 公司名: '', 来源详情: '', 地区: '', 产品: '' }
  return { ...record, ...(called && { 客户名: called }) }
}

/** Tells whose an address is. */
function kindsIn(book: Suggestion[]) {
  const addresses = (wanted: Suggestion['type']) =>
    new Set(book.flatMap(({ type, email }) => (type === wanted && email ? email.trim().toLowerCase() : [])))
  const [colleagues, customers] = [addresses('同事'), addresses('联系客户')]
  return ({ email }: MailAddress) => {
    const address = email.trim().toLowerCase()
    return colleagues.has(address) ? 'colleague' : customers.has(address) ? 'customer' : undefined
  }
}

/** The variables that recipients would read in braces, and these recipients. Colleagues count only among themselves. */
export async function openTokens({ mode, parts: [body], header, receivers }: OutgoingMail, book: Suggestion[]) {
  // Without the quoted mail, which was sent like this before.
  const written = body.type === 'text/html' ? body.content.replace(/<blockquote[^>]*0\.5em[\s\S]*/, '') : ''
  const { to = [], cc = [], bcc = [] } = receivers
  const kindOf = kindsIn(book)
  const addressee = addresseeOf(receivers, kindOf)
  const everybody = [...to, ...cc, ...bcc]
  const outside = everybody.filter((person) => kindOf(person) !== 'colleague')
  const people = outside.length ? outside : everybody
  const texts = await Promise.all(
    people.map((person) => {
      const named = mode === 'single' ? person : addressee
      return fillFor(named ? knownOf(named, book) : {}, header.subject + ' ' + written)
    }),
  )
  return {
    tokens: [...new Set(texts.flatMap(({ open }) => open))],
    readers: people.filter((_, index) => texts[index].open.length).map(({ email }) => email),
  }
}
