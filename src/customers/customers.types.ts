import type { PageQuery } from '@/foundation/kit'

/**
 * The fields of a customer's form. Label ids, social links, web addresses and the city in China are stored as texts.
 */
export interface CompanyFields {
  name: string
  brand?: string
  companyCode?: string
  country_id?: number
  /** In China: the first and second level of the area, joined by "|". */
  city?: string
  /** Outside China: the city as typed. */
  firstArea?: string
  levelid?: number
  /** The name of an entry of the dictionary for progress. */
  jinzhan?: string
  /** The name of an entry of the dictionary for customer types. */
  type?: string
  /** The name of an entry of the dictionary for sources. */
  source?: string
  source_detail?: string
  /** The name of an entry of the dictionary for industries. */
  industry?: string
  /** Joined by ";"; the first one is opened. */
  url?: string
  product?: string
  /** Joined by ",". */
  labelids?: string
  /** JSON of an object from network to address. */
  socials?: string
  phone?: string
  other?: string
  allowDebt?: 0 | 1
  payName?: string
  address?: string
  remark?: string
  bgInfo?: string
  billCode?: string
  billName?: string
  billAddress?: string
  billPhone?: string
  billBankname?: string
  billAccount?: string
}

export interface Company extends CompanyFields {
  /** Above 0 for a stored customer. */
  id?: number
  countryName?: string
  levelName?: string
  scale?: string
  gmt_create?: string
  /** The last mail, call, visit or WhatsApp chat. */
  last_contact?: string
  first_deal_time?: string
  user_id?: number
  userName?: string
  /** The users with whom the customer is shared; ids joined by ",". */
  shareids?: string
  /** The users who follow the customer; ids joined by ",". */
  fouceids?: string
  /** This and the next three fields are only in a new customer that is created from leads. */
  unfamiliar_id?: number
  unfamiliarid?: number
  label?: string
  last_sendmail?: string
  /** The first contact, in records without a list of contacts. */
  contactName?: string
  contactPhone?: string
  contactEmail?: string
}

export type Effect = '有效' | '无效' | '高风险' | '未知' | ''
export type YesNo = '是' | '否' | ''

/** A contact person. The first one of a customer is its primary contact. */
export interface CompanyContact {
  id?: number
  name?: string
  sex?: '未设置' | '男' | '女'
  email?: string
  effect?: Effect
  position?: string
  phone?: string
  other?: string
  whatsapp?: string
  twitter?: string
  skype?: string
  facebook?: string
  linkedin?: string
  instagram?: string
  qq?: string
  wechat?: string
  unsubscribe?: YesNo
  bounce?: YesNo
  reply?: string
  /** "yyyy-MM-dd"; only month and day matter. */
  festival?: string
  remindme?: 0 | 1
  last_sendmail?: string
  /** The lead from which a new contact is created. */
  unfamiliar_id?: number
}

export interface CompanyWithContacts {
  company: Company
  customerList: CompanyContact[]
}

export interface CompanyLabel {
  id: number
  name: string
  color: LabelColor
}

/** Blue, green, grey, yellow, red. */
export type LabelColor = '' | 'success' | 'info' | 'warning' | 'danger'

/** A customer as the lists show it. */
export interface CompanyRow extends Company {
  id: number
  /** With whom the customer is shared, as a text; only if the query has `getShareInfo`. */
  shareInfo?: string
  /** The text of the last follow-up; only if the query has `getSummary`. */
  summary?: string
  /** Name and e-mail of the first contact. */
  customer_name?: string
  email?: string
  creditLimit?: string | number
  /** Shipped in the last twelve months, in the base currency. */
  totalOrderMoney?: string | number
  /** In the public pool: the department of the last owner. */
  depname?: string
}

/** Conditions, paging and order of customer lists; an absent or empty field doesn't filter. */
export interface CompanyQuery extends PageQuery {
  /** In any text of the customer and its contacts. */
  keyword?: string
  /** In brand, phone, website, address and remark. */
  companyInfo?: string
  /** In any text of a contact. */
  contactInfo?: string
  companyCode?: string
  /** Customers contacted within this number of days. */
  recent_contact?: string
  /** "1" finds all others; also in the other fields that end in `Invert`. */
  recentContactInvert?: '0' | '1'
  level?: number[]
  levelInvert?: '0' | '1'
  /** The customers' owners; user ids joined by ",". */
  uids?: string
  jinzhan?: string
  type?: string
  source?: string[] | ''
  source_detail?: string
  area_id?: number | ''
  country_id?: number | ''
  countryInvert?: '0' | '1'
  industry?: string
  scale?: string
  /**
   * A day, "yyyy-MM-dd", or its midnight where the user is: "2026-12-21T16:00:00.000Z" means 22 December if the user is
   * in China.
   */
  startdate?: Date | string | null
  /** The last day, in the same forms. */
  enddate?: Date | string | null
  /**
   * The date that `startdate` and `enddate` are compared with: when the customer was added ("xinzeng", also without
   * this field), followed up ("lianxi") or ordered first ("xinchengdan"). With the others, these two fields don't
   * filter.
   */
  customertype?: 'xinzeng' | 'lianxi' | 'xinchengdan' | 'name' | 'allcount'
  /** Customers of a person ("个人"), or of a department with all below it. */
  belongtype?: string
  belongid?: number | string
  product?: string
  domain?: string
  /** One label id. */
  label?: number | string
  /** Only customers that the user follows. */
  guanzhu?: boolean
  /** All customers that the user may see, or only his own. */
  owner?: 'suoyou' | 'wode'
  /** 1: the public pool instead of owned customers. */
  isOpen?: 1
  /** Asks for `summary` in each row. */
  getSummary?: boolean
  /** Asks for `shareInfo` in each row. */
  getShareInfo?: boolean
  /**
   * The sorted column: one of `companyAllColsorts`, or the field that it shows (`name`, `last_contact`, `levelName`,
   * `userName`, `totalOrderMoney`). Empty, or without `order_type`: the newest customers come first.
   */
  order_col?: string
  /** The direction: "asc" and "ascending" mean the same. */
  order_type?: 'desc' | 'asc' | 'descending' | 'ascending' | null
}

/** A saved set of conditions of the user. */
export interface SearchCollect {
  id: number
  name: string
  /** JSON of a `CompanyQuery`. */
  querys: string
  /** Unix seconds. */
  createTime: number
}

/** The customer list's columns, besides the company's name and the last contact. */
export type CustomerColumn =
  | '客户编码'
  | '级别'
  | '第一联系人'
  | '标签'
  | '地区'
  | '进展'
  | '负责人'
  | '规模'
  | '类型'
  | '来源'
  | '信用额度'
  | '行业'
  | '近12月出运额'
  | '产品'
  | '备注'
export type CustomerOrder = '最后联系' | '添加时间' | '公司名' | '级别' | '负责人' | '近12月出运额'

/** The columns of the customer list, and how it is sorted at first. */
export interface CompanyColset {
  /** All that the user can choose from. */
  companyAllColshows: CustomerColumn[]
  companyColshows: CustomerColumn[]
  companyAllColsorts: CustomerOrder[]
  sortCol: CustomerOrder
  sortDir: 'desc' | 'asc'
}

/** A lead: one company name and at most one contact person. */
export interface UnfamiliarContact {
  id?: number
  company_name?: string
  web?: string
  email?: string
  effect?: Effect
  contact_person?: string
  phone?: string
  position?: string
  label?: string
  engine?: string
  source_type?: string
  country?: string
  product?: string
  back_email?: YesNo
  unsubscribe?: YesNo
  linkedin?: string
  facebook?: string
  whatsapp?: string
  instagram?: string
  /** 0 to 5 in halves, as text. */
  star?: string
  remark?: string
  last_sendmail?: string
  gmt_create?: string
}

export interface StoredLead extends UnfamiliarContact {
  id: number
  /** The lead's owner. Managers also see the leads of their staff. */
  user_id?: number
}

/** The customer whose data match a company that a search has found. */
export interface KnownCustomer {
  id: number
  name: string
  /** 1 in the public pool. */
  is_open: 0 | 1
  user_id: number
}

/** Conditions, paging and order of the leads; an absent or empty field doesn't filter. */
export interface LeadQuery extends PageQuery {
  keyword?: string
  /** A Chinese country name. */
  country?: string
  countryInvert?: '0' | '1'
  star?: string[]
  label?: string
  engine?: string
  /** Several joined by "，". */
  position?: string
  effect?: Effect | '排除无效'
  /** "否" also finds leads for which nothing is noted. */
  back_email?: YesNo | '未知'
  /** "否" also finds leads for which nothing is noted. */
  unsubscribe?: YesNo | '未知'
  /** "yyyy-MM-dd" */
  startdate?: string
  enddate?: string
  /** At most so many contacts of one company name. */
  limit?: number
  /** The sorted field; `sortBy` is the direction. Without both, the newest leads come first. */
  orderBy?: 'star' | 'gmt_create'
  /** Replaces `orderBy`. */
  orderby?: 'last_sendmail'
  /** The direction: "asc" and "ascending" mean the same. */
  sortBy?: 'ascending' | 'descending' | 'asc' | 'desc' | null
  /** All contacts of exactly this company name. */
  companyName?: string
}

/** An entry of a customer's timeline: a follow-up, a quotation, PI or order, or a WhatsApp message. */
export type CompanyDynamic =
  | { type: 1; dateTime: string; data: Summary }
  | { type: 2; dateTime: string; data: OfferDynamic }
  | { type: 3; dateTime: string; data: WhatsappDynamic }

/**
 * A follow-up: 1 mail received, 2 mail sent, 3 written by hand, 4 made by the service, 5 letter sent by the service.
 */
export interface Summary {
  id: number
  type: 1 | 2 | 3 | 4 | 5
  userName: string
  contact_name?: string
  content: string
  /** The time of the mail or meeting. The follow-up may be written much later. */
  email_date: string
  /** "yyyy-MM-dd HH:mm:ss" */
  gmt_create: string
  /** The recipient has opened the mail. */
  isOpen?: 0 | 1 | boolean
  /** A query that finds the mail or, for type 5, the letter. */
  uniqueValue?: string
  filelist?: SummaryFile[]
}

export interface SummaryFile {
  id: number
  name: string
  url: string
  size: number
}

export interface OfferDynamic {
  id: number
  /** 1 quotation, 2 PI, 3 order. */
  type: 1 | 2 | 3
  offer_number: string
  currencyEname: string
  total_money: number | string
  /** `offerStates` */
  approve_state: number
  gmt_create: string
}

export interface WhatsappDynamic {
  name?: string
  /** Unix seconds. */
  timestamp: number
  body: string
  waContactid: number | string
}

export type DynamicSpan = 'year' | 'month' | 'week'

/** Counts of one period. The first entry of an answer has the sums of all periods. */
export interface DynamicDigest {
  /** A month from 1, a year, or the number of a week. */
  num: number
  ordercount: number
  summarycount: number
}

export interface DynamicQuery {
  companyid: number
  year: number
  /** The length of the periods of which `num` names one. */
  showType: DynamicSpan
  /** "all": the whole year, or with `showType` "year" all years. "item": only the period `num`. */
  range: 'all' | 'item'
  num: number
  keyword: string
}

/** A follow-up written by hand. With an id, an existing one is changed. */
export interface DynamicNote {
  id?: number
  companyid: number
  content: string
  /** The time of the call or meeting, "yyyy-MM-dd HH:mm"; empty: now. */
  gmt_create?: string
}

/** How the organisation shows customers of the public pool. */
export interface PoolSettings {
  /** 0: only administrators get beyond the first tab of the detail. */
  showtab?: 0 | 1
  showcontact?: 0 | 1
}

/** A customer of the pool with as many of its contacts as may be seen. */
export interface PoolCustomer {
  company: Company
  contactlist: CompanyContact[]
  contactsummary: string
}

/** How a customer came to its owner or into the pool. */
export interface PoolLogEntry {
  id: number
  /**
   * 1 the department was deleted, 9 its pool was closed, 10 nobody claimed the customer in time: moved to the pool of
   * the department above. 2 added, 3 transferred, 4 shared, 5 claimed from the pool, 6 moved to the pool, 8 imported.
   * Fell into the pool: 7, 12 and 14 without contact, 11 and 13 without an order; 11 and 12 had ordered before.
   */
  type2: number
  content: string
  user_name: string
  gmt_create: string
}

/** A node of the area tree; a choice is the path of values from the root. */
export type AreaNode = {
  value: string
  label: string
  children?: AreaNode[]
}

export interface CustomerFormLists {
  /** `type` 1: industries, 2: progress, 3: customer types, 4: sources. */
  companydictlist: { id: number; type: 1 | 2 | 3 | 4; name: string }[]
  labellist: CompanyLabel[]
  levellist: { id: number; name: string; desc?: string }[]
  areaCascader: AreaNode[]
}

/** The answer to a save. For a stored customer only `customerList` counts. */
export interface SaveAnswer {
  /** 1 all contacts refused; 2, 4, 5, 6 refused for `msg`; 3 the name is in the public pool; 7 created. */
  code?: number
  msg?: string
  contactfials: string[]
  digest?: string
  company: Company
  customerList: CompanyContact[]
}

/** The data with which the form of a new customer starts. */
export interface NewCustomer {
  company?: Partial<Company>
  /** An existing customer, if something is only added to him, such as a contact. */
  stored?: CompanyWithContacts
  contacts?: CompanyContact[]
  /** The customer is saved in the public pool. */
  toPool?: boolean
  /** The leads from which the customer is created. They are deleted when he is stored. */
  leads?: UnfamiliarContact[]
  /** The same customer with what is known of him as a lead. If this comes after the user has typed, it is left out. */
  withLead?: Promise<NewCustomer | undefined>
}
