import type {
  Company,
  CompanyContact,
  CompanyLabel,
  SearchCollect,
  UnfamiliarContact,
} from '../../src/customers/customers.types'
import type { CustomerScale, PoolRules } from '../../src/settings/customers/customers.api'
import { collection, type Row } from '../records'

/** Names of the owner, the level and the country aren't kept: they follow the records they come from. */
export interface StoredCompany extends Company, Row {
  id: number
  name: string
  /** 0 in the public pool. */
  user_id: number
  isOpen: 0 | 1
  /** Who had it before it came into the pool. */
  formerUser?: number
  /** The department whose pool it is in. */
  poolDep?: number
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
  type: 1 | 2 | 3 | 4
  name: string
  /** 1: comes with the system and stays as it is. */
  isforbid: 0 | 1
  place: number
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
  /** When it happened; it may be written down much later. */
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

export const companies = collection<StoredCompany>('companies')
export const contacts = collection<StoredContact>('companyContacts')
export const labels = collection<CompanyLabel>('companyLabels')
export const dictionary = collection<DictEntry>('companyDict')
export const scales = collection<CustomerScale & Row>('companyScales')
export const areas = collection<StatArea>('statAreas')
export const summaries = collection<Summary>('companySummaries')
export const summaryFiles = collection<SummaryFile>('companySummaryFiles')
export const collects = collection<StoredCollect>('companySearchCollects')
export const leads = collection<Lead>('unfamiliarContacts')

/** The entries of one word list, or of all, in their order. */
export const wordList = (type?: number) =>
  dictionary.filter((entry) => !type || entry.type === type).sort((one, other) => one.place - other.place)

export const contactsOf = (companyId: number) =>
  contacts.by('company_id', companyId).toSorted((one, other) => one.place - other.place)

/** What happened to a customer's ownership; the kinds are those of the client's `companyLogTypeFormatter`. */
export interface CompanyLog extends Row {
  companyid: number
  type2: number
  content: string
  user_id: number
  gmt_create: string
}

/** One saved change of a customer's fields. */
export interface CompanyChange extends Row {
  companyid: number
  user_id: number
  createTime: string
  fields: { label: string; before: string; after: string }[]
}

/** A shipment amount that was entered by hand, in the base currency. */
export interface ManualShipment extends Row {
  company_id: number
  money: number
  /** A day. */
  createTime: string
  remark: string
}

export interface Consignee extends Row {
  companyid: number
  consignee: string
  address: string
  contacts: string
  phone: string
  /** Unix seconds. */
  updateTime: number
}

export interface CompanyComment extends Row {
  companyid: number
  content: string
  file: { name: string; url: string; size?: number } | null
  gmt_create: string
}

/** A product that a customer follows. */
export interface CompanyProduct extends Row {
  company_id: number
  productid: number
  customerProductCode: string
  /** Unix seconds. */
  createTime: number
}

export interface AddressContact extends Row {
  user_id: number
  name: string
  company: string
  email: string
  phone: string
  department: string
  type: string
  attr: '公开' | '私有'
  remark: string
}

export const companyLogs = collection<CompanyLog>('companyLogs')
export const companyChanges = collection<CompanyChange>('companyChanges')
export const manualShipments = collection<ManualShipment>('manualShipments')
export const consignees = collection<Consignee>('companyConsignees')
export const comments = collection<CompanyComment>('companyComments')
export const companyProducts = collection<CompanyProduct>('companyProducts')
export const addressContacts = collection<AddressContact>('addressContacts')

/** How the organisation shows customers of the pool, and which mail suffixes are nobody's own; one row. */
export type PoolSettings = PoolRules & { email_suffix: string }

export const poolSettings = collection<PoolSettings>('poolSettings')
