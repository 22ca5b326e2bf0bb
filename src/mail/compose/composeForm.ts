import type { StoredFile } from '@/foundation/kit'
import { isAddress } from '@/foundation/util'
import { bracketed, mailAddress, splitAddresses } from '../address'
import { forOthers, phraseBlock, quoteBlock, signatureBlock, withoutTracker } from '../blocks'
import type {
  BigFile,
  ComposeRequest,
  MailAddress,
  MailHeader,
  MailTitle,
  NamedAddress,
  OpenedMail,
  StoredMail,
} from '../mail.types'
import { recipients, type Recipients } from './recipients'

/** A mail that is being written; its text stands in the editor. */
export interface ComposeForm {
  to: Recipients
  cc: Recipients
  bcc: Recipients
  /** A field that is hidden keeps its people, but the mail doesn't go to them. */
  ccShown: boolean
  bccShown: boolean
  subject: string
  attachments: StoredFile[]
  bigFiles: BigFile[]
  replyto: string
  needreply: boolean
  /** Everybody gets a letter of his own. */
  single: boolean
  traceable: boolean
  cmd: MailHeader['cmd']
  /** The mail that is answered or forwarded. */
  titleid?: number
}

export type KeptDraft = Pick<MailTitle, 'id' | 'account_id'>

interface Beginning extends Partial<ComposeForm> {
  /** The text above the signature. */
  text?: string
  body?: string
  /** The body is complete: no signature is added. */
  signed?: boolean
  /** The account that the mail belongs to. */
  account?: number
  /** The draft that it replaces when it is saved. */
  draft?: KeptDraft
}

const emptyForm = (): ComposeForm => ({
  to: recipients(),
  cc: recipients(),
  bcc: recipients(),
  ccShown: false,
  bccShown: false,
  subject: '',
  attachments: [],
  bigFiles: [],
  replyto: '',
  needreply: false,
  single: false,
  traceable: localStorage.getItem('traceable') !== 'false',
  cmd: '',
})

const named = ({ name, email }: NamedAddress) => mailAddress({ name, email })
const listed = (text = '') => recipients(splitAddresses(text).map((text) => mailAddress(text)))
const labels = (people: MailAddress[]) => people.map(({ label }) => label)
const quoteOf = ({ detail, tolist, cclist }: OpenedMail) =>
  quoteBlock({ ...detail, to: labels(tolist), cc: labels(cclist) })

function answer(mail: OpenedMail, cmd: '回复' | '回复全部'): Beginning {
  const { detail, answerlist, tolist, cclist } = mail
  // A mail that the user has sent is followed up with the people it went to.
  const sent = detail.box_cn === '已发送'
  const copied = sent ? cclist : cmd === '回复全部' ? [...tolist, ...cclist] : []
  return {
    cmd,
    titleid: detail.title_id,
    account: detail.account_id,
    to: recipients(sent ? tolist : answerlist),
    cc: recipients(copied),
    ccShown: copied.length > 0,
    subject: 'Re:' + (detail.subject ?? ''),
    body: quoteOf(mail),
  }
}

const forwarded = (mail: OpenedMail): Beginning => ({
  subject: 'Fw:' + (mail.detail.subject ?? ''),
  attachments: mail.detail.attachments,
  titleid: mail.detail.title_id,
  account: mail.detail.account_id,
  body: quoteOf(mail),
})

function reedited({ detail, tolist, cclist }: OpenedMail): Beginning {
  const isDraft = detail.box_cn === '草稿箱'
  return {
    account: detail.account_id,
    to: recipients(tolist),
    cc: recipients(cclist),
    ccShown: true,
    subject: detail.written_subject || detail.subject,
    attachments: detail.attachments,
    ...(isDraft && { replyto: detail.replyto || '', cmd: detail.cmd || '', titleid: detail.titleid || undefined }),
    body: forOthers({ ...detail, html: detail.written_html || detail.html }),
    signed: true,
    draft: isDraft ? { id: detail.title_id, account_id: detail.account_id } : undefined,
  }
}

function rescheduled({ mailaccount, mode, header, receivers, parts }: StoredMail): Beginning {
  const people = (list: MailAddress[] = []) =>
    recipients(list.map((person) => ({ ...named(person), label: person.label })))
  const { subject, needreply, cmd, replyto = '', titleid, message_id } = header
  return {
    subject,
    needreply,
    cmd,
    replyto,
    titleid,
    to: people(receivers.to),
    cc: people(receivers.cc),
    bcc: people(receivers.bcc),
    ccShown: !!receivers.cc?.length,
    bccShown: !!receivers.bcc?.length,
    single: mode === 'single',
    traceable: !!message_id,
    attachments: parts.filter((part) => part.type === 'attachment'),
    body: withoutTracker(parts.find((part) => part.type === 'text/html')?.content ?? ''),
    signed: true,
    account: mailaccount.id,
  }
}

const aboutMail = {
  replyFromDetail: (mail: OpenedMail) => answer(mail, '回复'),
  replyAll: (mail: OpenedMail) => answer(mail, '回复全部'),
  forwardMail: forwarded,
  reeditMail: reedited,
}

/** The mail that a request asks for. After a reload of the page, the request's records are gone: the mail begins empty. */
function asked(request: Partial<ComposeRequest>): Beginning {
  if ('detail' in request && request.detail) return aboutMail[request.cmd!](request.detail)
  if ('mail' in request && request.mail) return rescheduled(request.mail)
  if ('letter' in request && request.letter)
    return { subject: request.letter.subject, body: request.letter.content, signed: true }
  if ('files' in request && request.files) {
    const { files: attachments, name, email = '' } = request
    // `name` belongs to a single address, but `email` may have several.
    return { attachments, to: listed(isAddress(email) ? bracketed(name, email) : email) }
  }
  if ('link' in request && request.link) {
    const { to, subject, text } = request.link
    return { to: listed(to), subject, text }
  }
  if ('tolist' in request && request.tolist)
    return { to: recipients(request.tolist.map(named)), cc: recipients(request.cclist?.map(named)), ccShown: true }
  if ('contactEmail' in request && request.contactEmail)
    return { to: recipients([named({ name: request.contactName, email: request.contactEmail })]) }
  if ('email' in request && request.email) return { to: recipients([named({ ...request, email: request.email })]) }
  return {}
}

/** The form and the text with which a request begins. */
export function beginning(request: Partial<ComposeRequest>) {
  const { subject = '', text = '', body = '', signed = false, account, draft, ...fields } = asked(request)
  const form: ComposeForm = { ...emptyForm(), ...fields, subject }
  // An empty signature: its text comes with the user's lists.
  return {
    form,
    body: signed ? body : (text && `<div>${phraseBlock(text)}</div>`) + signatureBlock('') + body,
    signed,
    account,
    draft,
  }
}
