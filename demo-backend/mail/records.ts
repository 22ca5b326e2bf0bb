import type {
  BigFile,
  EmailLabel,
  EmailSign,
  MailAccount,
  MailBox,
  MailDetail,
  MailTitle,
  MailTraceLog,
  TextElement,
  TextElementType,
} from '../../src/mail/mail.types'
import { bareAddress } from '../../src/foundation/util/texts'
import { refuse, type Call } from '../actions'
import { isAdmin } from '../people'
import { collection, type Row } from '../records'

export interface StoredAccount extends Omit<MailAccount, 'boxs' | 'userName'>, Row {
  id: number
  pwd: string
  /** Ascending in the owner's order. */
  place: number
}

/** A folder without its numbers of mails, which are counted whenever it is read. */
export interface StoredBox extends Omit<MailBox, 'count' | 'unseen'>, Row {
  id: number
  /** Letters that still lie at the provider. */
  waiting?: number
}

/** The text and files of a mail. Its copies in several mailboxes share them. */
export interface Letter extends Row {
  html: string
  /** The text in the other language. */
  translated?: string
  files: { name: string; url: string; size?: number | string | null }[]
}

/** A sent letter with its variables, as far as some were filled in: 再次编辑 opens it like this. */
export type WrittenTexts = Pick<MailDetail, 'written_subject' | 'written_html'>

export interface StoredTitle
  extends
    Pick<MailTitle, 'account_id' | 'subject' | 'from' | 'tolist' | 'cclist' | 'mail_date' | 'tag' | 'replyto'>,
    Pick<MailDetail, 'sender' | 'trace_id' | 'cmd' | 'titleid'>,
    WrittenTexts,
    Row {
  box_id: number
  letter: number
  size: number
}

export interface StoredOpening extends MailTraceLog, Row {
  id: number
  message_id: string
}

export interface StoredDelay extends Row {
  user_id: number
  content: string
  sendTime: string
  status: 0 | 1 | 2
  createTime: string
}

type Owned<T> = T & Row & { user_id: number }

export const accounts = collection<StoredAccount>('mailAccounts')
export const boxes = collection<StoredBox>('mailBoxes')
export const letters = collection<Letter>('mailLetters')
export const titles = collection<StoredTitle>('mailTitles')
export const mailLabels = collection<Owned<EmailLabel & { place: number }>>('mailLabels')
export const titleLabels = collection<Row & { title_id: number; label_id: number }>('mailTitleLabels')
export const signatures = collection<Owned<Required<EmailSign>>>('mailSignatures')
export const delays = collection<StoredDelay>('delayedMails')
export const bigFiles = collection<Owned<Omit<BigFile, 'source_id'>>>('mailBigFiles')
export const openings = collection<StoredOpening>('mailOpenings')
export const excludedIps = collection<Row & { ip: string }>('mailExcludedIps')
export const phrases = collection<TextElement & Row>('phrases')
export const phraseTypes = collection<TextElementType & Row>('phraseTypes')

export const standardBoxes = ['收件箱', '已发送', '草稿箱', '垃圾邮件', '已删除', '已归档', '广告邮件']

/** A mailbox that the caller may work in. */
export function visibleAccount({ user }: Pick<Call, 'user'>, id: unknown): StoredAccount {
  const account = accounts.get(id)
  if (!account || (account.user_id !== user.id && !isAdmin(user))) refuse('您没有此邮箱的权限')
  return account
}

export const boxNamed = (accountId: number, cn: string) =>
  boxes.by('account_id', accountId).find((box) => box.cn === cn)

export const flagsOf = ({ tag }: Pick<StoredTitle, 'tag'>) => tag.split(',').filter(Boolean)

export function setFlag(title: StoredTitle, flag: string, add: boolean) {
  const others = flagsOf(title).filter((other) => other !== flag)
  return titles.save({ id: title.id, tag: [...others, ...(add ? [flag] : [])].join(',') })
}

export const isDraft = ({ box_id }: StoredTitle) => boxes.get(box_id)?.cn === '草稿箱'
export const isUnread = (title: StoredTitle) => !flagsOf(title).includes('Seen')
/** Unread mails among the deleted and the spam aren't counted. */
export const countsUnread = ({ cn }: StoredBox) => cn !== '已删除' && cn !== '垃圾邮件'

/** Markup that readers don't see: comments, styles, scripts, titles, and all tags, closed or not. */
const markup =
  /<!--[\s\S]*?(?:-->|$)|<(style|script|title)\b[\s\S]*?(?:<\/\1>|$)|<(?:[!?]|\/?[a-z][\w:-]*(?=[\s/>]))[^>]*(?:>|$)/gi
/** Tags within a line or a word; all others separate words. */
const inline = /^<\/?(a|abbr|b|big|code|del|em|font|i|ins|mark|s|small|span|strike|strong|sub|sup|tt|u|wbr)\b/i

const signs: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  szlig: 'ß',
  euro: '€',
  pound: '£',
  deg: '°',
  ndash: '–',
  mdash: '—',
  hellip: '…',
  lsquo: '‘',
  rsquo: '’',
  ldquo: '“',
  rdquo: '”',
  bull: '•',
  middot: '·',
}
const accents: Record<string, string> = {
  grave: '\u0300',
  acute: '\u0301',
  circ: '\u0302',
  tilde: '\u0303',
  uml: '\u0308',
  ring: '\u030a',
  cedil: '\u0327',
}

function sign(entity: string, name: string) {
  const code = name.startsWith('#') ? Number(name.replace(/^#(?=x)/i, '0').replace('#', '')) : 0
  if (code) return code <= 0x10ffff ? String.fromCodePoint(code) : entity
  const accent = accents[name.slice(1)]
  return accent ? (name[0] + accent).normalize() : (signs[name] ?? entity)
}

/** The text of a letter without its markup. */
export const mailText = (html: string) =>
  html
    .replace(markup, (tag) => (inline.test(tag) ? '' : ' '))
    .replace(/&(#x[\da-f]{1,6}|#\d{1,7}|[a-z]{2,8});/gi, sign)
    .replace(/\s+/g, ' ')
    .trim()

/** A sender may have written another address into his name: only the last brackets count. */
export const emailOf = (address: string | { email: string }) =>
  bareAddress((typeof address === 'string' ? address : address.email).replace(/^.*(?=<)/s, '')).toLowerCase()
