import type { AddressContact } from '../../src/customers/addresses/addresses.api'
import type {
  Company,
  CompanyContact,
  CompanyLabel,
  SearchCollect,
  StoredLead,
  Summary,
  SummaryFile,
} from '../../src/customers/customers.types'
import type { Consignee } from '../../src/customers/detail/addresses/consignees.api'
import type { CompanyComment } from '../../src/customers/detail/files/files.api'
import type { CustomerScale, DictionaryEntry, PoolRules } from '../../src/settings/customers/customers.api'
import { collection, type Row } from '../records'

/** The names of owner, level and country aren't stored: they are read from their records. */
export interface StoredCompany extends Company, Row {
  id: number
  name: string
  /** 0 in the public pool. */
  user_id: number
  isOpen: 0 | 1
  /** The owner before the customer came into the pool. */
  formerUser?: number
  /** The department in whose pool the customer is. */
  poolDep?: number
  creditLimit: number
}

export interface StoredContact extends CompanyContact, Row {
  id: number
  company_id: number
  /** The order of a customer's contacts. The first one is the primary contact. */
  place: number
}

export interface StatArea extends Row {
  cname: string
  countryids: number[]
}

export type StoredSummary = Required<Omit<Summary, 'userName' | 'filelist'>> & { companyid: number; user_id: number }
export type StoredCollect = SearchCollect & { user_id: number; place: number }
export type Lead = StoredLead & { user_id: number }

export const companies = collection<StoredCompany>('companies')
export const contacts = collection<StoredContact>('companyContacts')
export const labels = collection<CompanyLabel>('companyLabels')
export const dictionary = collection<DictionaryEntry & Row & { place: number }>('companyDict')
export const scales = collection<CustomerScale & Row>('companyScales')
export const areas = collection<StatArea>('statAreas')
export const summaries = collection<StoredSummary>('companySummaries')
export const summaryFiles = collection<SummaryFile & { summary_id: number }>('companySummaryFiles')
export const collects = collection<StoredCollect>('companySearchCollects')
export const leads = collection<Lead>('unfamiliarContacts')

/** The customer's field that holds the entries of a dictionary, by the dictionary's `type`. */
export const dictionaryFields = { 1: 'industry', 2: 'jinzhan', 3: 'type', 4: 'source' } as const
export type DictionaryField = (typeof dictionaryFields)[keyof typeof dictionaryFields]
/** The entries for a customer's field; without one, those of all dictionaries. */
export const dictionaryEntries = (field?: DictionaryField) =>
  dictionary
    .filter(({ type }) => !field || dictionaryFields[type] === field)
    .sort((one, other) => one.place - other.place)

export const contactsOf = (companyId: number) =>
  contacts.by('company_id', companyId).toSorted((one, other) => one.place - other.place)

/** A change of a customer's owner. The kinds are those of the client's `companyLogTypeFormatter`. */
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
  /** "yyyy-MM-dd" */
  createTime: string
  remark: string
}

/** A product that a customer follows. */
export interface CompanyProduct extends Row {
  company_id: number
  productid: number
  customerProductCode: string
  /** Unix seconds. */
  createTime: number
}

export type StoredComment = CompanyComment & { companyid: number }
export type StoredAddress = AddressContact & Row & { user_id: number }

export const companyLogs = collection<CompanyLog>('companyLogs')
export const companyChanges = collection<CompanyChange>('companyChanges')
export const manualShipments = collection<ManualShipment>('manualShipments')
export const consignees = collection<Required<Consignee>>('companyConsignees')
export const comments = collection<StoredComment>('companyComments')
export const companyProducts = collection<CompanyProduct>('companyProducts')
export const addressContacts = collection<StoredAddress>('addressContacts')

/** The settings of the pool, and further domains of public mail providers. There is a single row. */
export type PoolSettings = PoolRules & { email_suffix: string }

export const poolSettings = collection<PoolSettings>('poolSettings')
