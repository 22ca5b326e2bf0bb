import type { TemplateType } from '@/foundation/util'

/** The organisation's own names, addresses and stamps, as documents show them. */
export interface Letterhead {
  id: number
  name: string
  is_default: 0 | 1
  cname: string
  ename: string
  /** A variable of document numbers. */
  sname: string
  icode: string
  tel: string
  c_address: string
  e_address: string
  /** The phone number on invoices. */
  itel: string
  /** The address on invoices. */
  iaddress: string
  /** The bank on invoices. */
  ibankname: string
  /** The bank account on invoices. */
  ibankaccount: string
  logo: string
  /** The English stamp. */
  stamp: string
  /** The stamp for contracts. */
  stamp2: string
}

export interface Bank {
  id: number
  name: string
  account_no: string
  account_holder: string
  swift_code: string
  address: string
  beneficiary_address: string
  other: string
}

export interface OrgShipper {
  id: number
  shipper: string
  address: string
  contacts: string
  phone: string
  /** Unix seconds. */
  updateTime: number
}

/** A kind of additional cost of orders, purchases or freight. */
export interface OrgCost {
  id: number
  cname: string
  ename: string
}

export interface PaymentTerm {
  id: number
  cname: string
  ename: string
  desc: string
  needApprove: 0 | 1
  /** Days of credit. */
  payday: number
  /** Percent paid in advance. */
  propay: number
  /** Of the last change, in unix seconds. */
  createTime: number
}

/** How orders are accounted. */
export interface AccountingConfig {
  id: number
  /** Percent by which actual costs may differ from the expected ones. */
  purchase_allow: number
  freight_allow: number
  /** 1: receipts count as settled once less is missing than `balance` or `balance_percent`. */
  is_autoclearing: 0 | 1
  /** In the base currency. */
  balance: number
  /** Percent of the total. */
  balance_percent: number
}

/** A type of payment requests, which store its name. */
export interface PayType {
  id: number
  name: string
}

/** A workbook from which documents are made. */
export interface DocTemplate {
  /** -1: comes with the system. */
  id: number
  type: TemplateType
  name: string
  remark: string
  target: 'excel' | 'pdf'
  url: string
}

/** The bank's rates of the day, in CNY. */
export interface DayRate {
  ename: string
  buying_rate: number
  selling_rate: number
  buying_price_of_banknote: number
  china_bank_discount_price: number
  createTime: string
}

/** For quotations: `balance` is added to the currency's rate, `fixValue` takes its place. */
export interface RateAdjustment extends Omit<DayRate, 'createTime'> {
  id: number
  balance: number | ''
  fixValue: number | ''
}

/** An entry of the customs tariff; rates are texts such as "13%". */
export interface HsCode {
  code: string
  name: string
  state: string
  unit: string
  /** Export rebate. */
  chukoutuishui: string
  /** VAT. */
  zengzhi: string
  /** Export duty. */
  chukou: string
  /** Provisional export duty. */
  chukouzanding: string
  /** Import duty for most favoured nations. */
  zuihuiguo: string
  /** Ordinary import duty. */
  jinkouputong: string
  /** Provisional import duty. */
  jinkouzanding: string
  /** Conditions of supervision. */
  jianguantiaojian: string
  /** Kinds of inspection and quarantine. */
  jianyanjianyileibie: string
  /** Section. */
  lei: string
  /** The section's code. */
  leima: string
  /** Chapter. */
  zhang: string
  /** The chapter's code. */
  zhangma: string
  /** Heading. */
  mu: string
  /** The heading's code. */
  muma: string
  updateDate: string
  /** The details that a declaration must have. */
  shenbaoyaosu: string
  /** Duties by trade agreements. */
  xiedingshuilv: string
}

/** A type of messages: whether they are made, and where they pop up. */
export interface MessageType {
  /** `messageCodes` */
  type: number
  name: string
  desc: string
  p1: 0 | 1
  /** A notice in the window; null for messages that are never pushed. */
  p2: 0 | 1 | null
  /** A notice on the desktop. */
  p3: 0 | 1 | null
}
