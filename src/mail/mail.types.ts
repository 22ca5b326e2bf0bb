import type { Page, PageQuery, StoredFile } from '@/foundation/kit'

/** A mailbox at an outside provider, into which the mail service logs for its user. */
export interface MailAccount {
  id: number
  user_id: number
  org_id?: number
  /** The address, also the login name at the provider. */
  account: string
  /** Sent when it changes; the service never gives it back in a list. */
  pwd?: string
  /** The sender's name, as recipients see it before the address. */
  name: string
  /** The owner's name, for administrators. */
  userName?: string
  /** 1: the service could not log in. */
  status: number
  imap_host: string
  imap_port: number
  smtp_host: string
  smtp_port: number
  /** 1: STARTTLS, whatever `smtp_ssl` says. */
  smtp_starttls: 0 | 1
  imap_ssl: 0 | 1
  smtp_ssl: 0 | 1
  /** 1: sends development letters; its mail is never fetched. */
  only_send: 0 | 1
  /** The folders in a flat list, subfolders too. */
  boxs: MailBox[]
}

/** A folder. */
export interface MailBox {
  id: number
  account_id: number
  /**
   * The folder's name; of a sub-folder the whole path. The client knows the standard folders by these names: 收件箱 inbox,
   * 已发送 sent, 草稿箱 drafts, 垃圾邮件 spam, 已删除 deleted, 已归档 archive, 广告邮件 advertising.
   */
  cn: string
  /** The folder's path at the provider, by which the mail service knows it. */
  en: string
  count: number
  unseen: number
  /** The depth of the folder: 1 for a top folder. */
  level: number
}

export type StandardBox = '收件箱' | '已发送' | '草稿箱' | '垃圾邮件' | '已删除' | '已归档' | '广告邮件'

export interface EmailLabel {
  id: number
  name: string
  /** "#" and six hexadecimal digits. */
  color: string
}

/** A label on a mail. `id` names this attachment, not the label. */
export interface TitleLabel extends EmailLabel {
  title_id: number
}

export interface NamedAddress {
  name?: string
  email: string
}

/** A mail as lists show it. */
export interface MailTitle {
  id: number
  account_id: number
  box_cn: string
  box_en: string
  subject: string
  /** "Ana Costa<ana@costa.example>" */
  from: string
  tolist: (string | NamedAddress)[]
  cclist: (string | NamedAddress)[]
  /** Unix seconds. */
  mail_date: number
  /** Flags joined by commas: "Seen", "Answered", "star" … */
  tag: string
  has_atth: 0 | 1
  replyto?: string
  /** The customer's contact who has sent or got the mail, as JSON of `{name user_id is_open}`; empty when unknown. */
  contact?: string
  /** Bytes. */
  size?: number
  labels: TitleLabel[]
  /** The recipient has opened it. */
  isOpen?: boolean
}

export interface TitleContact {
  name: string
  user_id?: number | ''
  /** 1: its customer is in the public pool. */
  is_open?: number
}

export interface FolderQuery {
  account_id: number
  box_en: string
  index: number
  size: number
  /** The ids of the wanted mails, joined by commas: "0" for none, null for all. */
  idlist: string | null
}

export interface OverviewQuery {
  type: 'unseen' | 'star'
  user_id: number
  index: number
  size: number
}

/** Tells whose clock the days and times of a request, and those of its answer, mean. */
export interface UserClock {
  /** The IANA name of the user's time zone, as "Europe/Berlin". Without it, or if the service doesn't know it, the service's clock counts. */
  timeZone?: string
}

export type SearchType = '发件人' | '收件人' | '主题' | '全文' | '附件名' | '往来邮件'

export interface MailSearch extends UserClock {
  account_id: number
  type: SearchType
  /** For "往来邮件" the id of a mail: all that was exchanged with the same person. */
  keyword: string | number
  /** "yyyy-MM-dd" */
  start_date?: string
  /** The last day. */
  end_date?: string
}

/** The hits in one folder; the answer names folders by their `en`. */
export interface SearchHits {
  count: number
  idlist: number[]
}

/** A mail with its content. */
export interface MailDetail {
  title_id: number
  account_id: number
  box_cn: string
  subject: string
  labels: TitleLabel[]
  from: string
  /** The mailbox that has sent the mail, if it isn't that of `from`. */
  sender?: string
  replyto?: string
  tolist: (string | NamedAddress)[]
  cclist: (string | NamedAddress)[]
  html: string
  attachments: StoredFile[]
  /** Unix seconds; for a draft the time it was saved. */
  mail_date: number
  size?: number
  /** The id in the tracking image, by which openings are counted. */
  trace_id?: string
  /** In a sent mail whose subject had variables that were filled in: the subject with its variables. */
  written_subject?: string
  /** In a sent mail whose text had variables that were filled in: the text with its variables. */
  written_html?: string
  /** In a draft: whether it is an answer. */
  cmd?: MailHeader['cmd']
  /** In a draft: the answered mail. */
  titleid?: number
}

/** An address with what is known of the person behind it. */
export interface MailAddress {
  /** The text that is shown: a name and the address in angle brackets, or the bare address. */
  label: string
  email: string
  name: string
  isValid: boolean
  /** 0 unknown, 1 a customer's contact, 2 a supplier's. */
  isContact: 0 | 1 | 2
  companyName?: string
  /** The id of the customer or supplier. */
  company_id: number
  contactid: number
  contactName: string
  /** 1: the customer is in the public pool. */
  is_open: number
  /** The customer's owner. */
  userName: string
}

export interface ContactRow {
  id: number
  email: string
  name: string
  companyName: string
  company_id: number
  is_open: number
  userName: string
}

export interface SupplierContactRow {
  id: number
  email: string
  name: string
  companyName: string
  supplierCompanyid: number
}

/** The openings of one sent mail, summed up. */
export interface MailTrace {
  id?: number
  openNum: number
  gmtLastOpen: string
  /** The place of the last opening. */
  address: string
  message_id?: string
  traceid?: number
}

/** One opening of a mail. */
export interface MailTraceLog {
  id?: number
  ip: string
  address: string
  create_time: string
  user_agent: string
  message_id?: string
}

/** An opened mail with the people in it. */
export interface OpenedMail {
  detail: MailDetail
  /** The people whom an answer goes to. */
  answerlist: MailAddress[]
  tolist: MailAddress[]
  cclist: MailAddress[]
}

// Writing

/** The parts of a `mailto:` link. */
export interface LinkedMail {
  to: string
  subject: string
  text: string
}

/** The ways in which a mail is begun, with what each brings along. */
export type ComposeRequest =
  | { cmd: 'writeemail'; from: 'emailindex' }
  | { cmd: 'writeemail'; from: 'companydetail'; name?: string; email?: string }
  | { cmd: 'writeemail2many'; from: 'companydetail'; tolist: NamedAddress[]; cclist: NamedAddress[] }
  | { cmd: 'writeemail'; from: 'emailcompanycard'; contactName: string; contactEmail: string }
  | { cmd: 'writeemail'; from: 'link'; link: LinkedMail }
  /** `query`: the `source_id` of big files, joined by commas. */
  | { cmd: 'writeemail'; from: 'bigfilelist'; query: string }
  | { cmd: 'writeemail'; from: 'aiEmail'; letter: WrittenMail }
  | { cmd: 'replyFromDetail' | 'replyAll' | 'forwardMail' | 'reeditMail'; detail: OpenedMail }
  /** `email`: addresses, joined by commas. */
  | { cmd: 'sendFileFromOffer'; files: StoredFile[]; name?: string; email: string }
  /** `entry`: the scheduled mail that it replaces, which may have failed. */
  | { cmd: 'editDelaySendMailContent'; id: number; mail: StoredMail; entry: DelayMail }

/** A suggestion in the address fields. */
export interface AddressBookEntry {
  id: number
  name: string
  email: string
  is_open?: number
  user_id?: number
  companyName?: string
  company_id?: number
  userName?: string
}

export interface EmailSign {
  id?: number
  name: string
  /** HTML. */
  content: string
  default?: 0 | 1
}

/** The lists that the compose screen needs. */
export interface ComposeLists {
  /** Contacts of customers. */
  item1: AddressBookEntry[]
  /** Contacts of suppliers. */
  item2: AddressBookEntry[]
  /** Colleagues. */
  item3: AddressBookEntry[]
  item4: EmailSign[]
  item5: MailAccount[]
}

export type MailPart = { type: 'text/html'; content: string } | { type: 'attachment'; url: string; name: string }

export interface MailHeader {
  subject: string
  needreply: boolean
  cmd: '' | '回复' | '回复全部'
  replyto?: string
  /** The mail that is answered or forwarded. */
  titleid?: number
  /** Given with the tracking image. */
  message_id?: string
  /** The draft that this one replaces. */
  id?: number
}

export interface MailReceivers {
  to?: MailAddress[]
  cc?: MailAddress[]
  bcc?: MailAddress[]
}

export interface OutgoingMail {
  account_id: number
  /**
   * "single": everybody gets a letter of his own, in which variables as `{客户名}` are filled in. Otherwise they are
   * filled in only for a single recipient in `to`, and not if `bcc` has customers or several other people from outside
   * the company. Drafts come with "email/addDraft".
   */
  mode: 'normal' | 'single' | 'draft'
  parts: MailPart[]
  header: MailHeader
  receivers: MailReceivers
}

export interface ScheduledMail extends OutgoingMail, UserClock {
  /** "yyyy-MM-dd HH:mm". */
  datetime: string
  /** The scheduled mail that this one replaces. */
  id?: number
}

export interface MailDraft {
  title: MailHeader & { html: string; account_id: number }
  /** 1 To, 2 Cc. */
  toccList: (MailAddress & { type: 1 | 2 })[]
  atthList: MailPart[]
}

/** A scheduled mail: waiting, sent or failed. */
export interface DelayMail {
  id: number
  /**
   * JSON of `header`, `receivers`, `parts` and `mode`, as in "email/sendDelay", and of the `mailaccount` with `id` and
   * `account`.
   */
  content: string
  /** "yyyy-MM-dd HH:mm:ss" */
  sendTime: string
  /** 0 waiting, 1 sent, anything else failed. */
  status: number
  createTime: string
}

export interface StoredMail extends Pick<OutgoingMail, 'header' | 'receivers' | 'parts'> {
  mailaccount: Pick<MailAccount, 'id' | 'account'>
  mode?: OutgoingMail['mode']
}

/** A file too large to travel with a mail: the mail carries a link. */
export interface BigFile {
  source_id: number
  name: string
  size: number
  url: string
  createTime: string
  expireTime: string
}

export interface BigFileQuery extends PageQuery {
  keyword?: string
  sortby?: 'createTime' | 'expireTime' | ''
  orderby?: 'ascending' | 'descending' | ''
  /** The ids of the wanted files, joined by commas. */
  sourceids?: string
}

// Helpers

export interface TextElement {
  id: number
  phase: string
  /** The name of its type. */
  type: string
  source: string
}

export interface TextElementType {
  id: number
  typeName: string
  createTime: string
  /** -1: the system's own, which stays. */
  userId: number
}

/** A group with a heading, or one variable. A label is what is inserted: text or HTML. */
export type VariableEntry = { label: string; children: { label: string }[] } | { title: string; label: string }

export interface MessageTemplate {
  product: string
  target: string
  senderName: string
  replyToEmail: string
  language: '中文' | '英文'
  formatter: 'html' | 'text'
  description: string
  productInfo: { productName: string; productTags: string[]; pics: string[]; tempTag: string; tempPic: string }[]
  textLength: number
}

export interface WrittenMail {
  subject: string
  content: string
}

export interface LetterTemplates {
  /** `subjectids`: joined by commas. */
  templatelist: { id: number; name: string; subjectids: string; content: string }[]
  subjectlist: { id: number; subject: string }[]
}

type Known = '是' | '否' | '未知' | ''

export interface ContactPageQuery extends PageQuery {
  keyword: string
  /** In the customer's name, products, industry and details of its source. */
  companyKeyword: string
  /** Ids of the customers' owners. */
  uidlist: number[]
  /** Whether the user follows the customer. */
  focus?: 'yes' | 'no' | ''
  labelid?: number | null
  /** Whether the customer has ordered. */
  isDeal?: '1' | '0' | ''
  /** "否" also finds contacts for which nothing is noted. */
  bounce?: Known
  /** "否" also finds contacts for which nothing is noted. */
  unsubscribe?: Known
  reply?: Known
  effect?: '有效' | '无效' | '高风险' | '未知' | '排除无效' | ''
  level?: number[]
  /** Only customers of these levels (选择级别), or all others (排除级别). */
  levelInvert: '选择级别' | '排除级别'
  jinzhan?: string
  type?: string
  source?: string
  industry?: string
  countryid?: number | ''
  /** The sorted field: `last_contact` or `last_sendmail`, with `ordertype` as the direction. */
  orderby?: string
  ordertype?: 'asc' | 'desc' | ''
}

export interface ContactPageRow {
  id: number
  name: string
  email: string
  position: string
  company_id: number
  company_name: string
  levelName: string
  country_cname: string
  userName: string
  jinzhan: string
  last_contact: string
  effect: string
  unsubscribe: string
  bounce: string
  last_sendmail: string
}

export type ContactPage = Page<ContactPageRow>
