import type {
  Company,
  CompanyContact,
  CompanyLabel,
  SearchCollect,
  UnfamiliarContact,
} from '../../src/customers/customers.types'
import { collection, type Row } from '../records'

/** Names of the owner, the level and the country aren't kept: they follow the records they come from. */
export interface StoredCompany extends Company, Row {
  id: number
  name: string
  /** 0 in the public pool. */
  user_id: number
  isOpen: 0 | 1
  creditLimit: number
}

export interface StoredContact extends CompanyContact, Row {
  id: number
  company_id: number
  /** Ascending within the customer; the lowest one is its primary contact. */
  place: number
}

export interface DictEntry extends Row {
  /** 1 industry, 2 progress, 3 customer type, 4 source. */
  type: number
  name: string
}

export interface StatArea extends Row {
  cname: string
  countryids: number[]
}

export interface SummaryFile extends Row {
  summary_id: number
  name: string
  url: string
  size: number
}

/** A follow-up: 1 mail received, 2 mail sent, 3 written by hand, 4 by the system, 5 letter relayed by the service. */
export interface Summary extends Row {
  companyid: number
  type: 1 | 2 | 3 | 4 | 5
  user_id: number
  contact_name: string
  content: string
  email_date: string
  gmt_create: string
  isOpen: 0 | 1
  /** Query text that finds the source mail. */
  uniqueValue: string
}

export interface StoredCollect extends SearchCollect, Row {
  id: number
  user_id: number
  place: number
}

export interface Lead extends UnfamiliarContact, Row {
  id: number
  user_id: number
}

/** A quotation (1), PI (2) or order (3). */
export interface Offer extends Row {
  type: 1 | 2 | 3
  offer_number: string
  company_id: number
  user_id: number
  currencyEname: string
  /** Units of the base currency for one of this currency. */
  rate: number
  total_money: number
  receiveMoney: number
  approve_state: number
  gmt_create: string
  /** Days of credit; 0: paid before shipping. */
  payday: number
  paymentCname: string
  /** Days from the order to the delivery. */
  delivery: number
  products: OfferProduct[]
}

export interface OfferProduct {
  product_id: number
  name: string
  model: string
  spec: string
  quantity: number
  unit: string
  price: number
}

export interface Waybill extends Row {
  waybillCode: string
  offer_id: number
  company_id: number
  user_id: number
  sysLabel: string
  currency: string
  rate: number
  totalPrice: number
  receiveMoney: number
  /** 0 nothing, 1 a part, 2 all. */
  receiveState: 0 | 1 | 2
  step: number
  /** Planned and actual shipping date. */
  deliveryDate: string
  sjzyDate: string
  /** Unix seconds. */
  createTime: number
  payday: number
  paymentCname: string
  /** In the base currency. */
  lirun: number
}

/** A part of a receipt that a user claimed for a shipment. */
export interface WaybillReceive extends Row {
  waybill_id: number
  company_id: number
  waybillCode: string
  currencyEname: string
  collectMoney: number
  money: number
  collectCode: string
  user_id: number
  /** Unix seconds. */
  createTime: number
  remark: string
}

export const companies = collection<StoredCompany>('companies')
export const contacts = collection<StoredContact>('companyContacts')
export const labels = collection<CompanyLabel>('companyLabels')
export const dictionary = collection<DictEntry>('companyDict')
export const scales = collection<Row & { name: string }>('companyScales')
export const areas = collection<StatArea>('statAreas')
export const summaries = collection<Summary>('companySummaries')
export const summaryFiles = collection<SummaryFile>('companySummaryFiles')
export const collects = collection<StoredCollect>('companySearchCollects')
export const leads = collection<Lead>('unfamiliarContacts')
export const offers = collection<Offer>('offers')
export const waybills = collection<Waybill>('waybills')
export const waybillReceives = collection<WaybillReceive>('waybillReceives')

export const contactsOf = (companyId: number) =>
  contacts.filter((contact) => contact.company_id === companyId).sort((one, other) => one.place - other.place)
