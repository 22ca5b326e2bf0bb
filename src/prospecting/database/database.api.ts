import { $http } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type { Page, PageQuery } from '@/foundation/kit'
import type { KnownCustomer, UnfamiliarContact } from '@/customers'
import type { DatabaseQuery } from '../prospecting.types'

/** A stored search of the global company database, with one page of companies. */
export interface DatabaseSearch {
  id: number
  /** By keyword, by industry, by goods. */
  type: 1 | 2 | 3
  param: Partial<DatabaseQuery>
  datas: DatabaseCompany[]
}

export interface DatabaseCompany {
  /** The company's id in the database. */
  pid: string
  company_name: string
  company_local_name: string
  country_iso_code: string
  city: string
  /** Codes of industries, with the names that the database has for them. */
  ussic_core_code: Record<string, string>
  company?: KnownCustomer | null
  unfamiliar?: UnfamiliarContact | null
  /** The company's details have been read, or its contacts searched for. */
  existDetail: boolean
}

/** A company's contact details. */
export interface CompanyDetail {
  company_name: string
  company_local_name?: string
  /** The country's English name. */
  country?: string
  city?: string
  address?: string
  website?: string
  phone?: string
  email?: string
  facebook?: string
  instagram?: string
  linkedin?: string
  twitter?: string
  youtube?: string
  fax?: string[]
}

const searches = {
  1: 'CustomerDevelop/getQuarnCompanySearch',
  2: 'QuarnRequest/searchCompanyByParameter',
  3: 'QuarnRequest/searchCompanyByGoodsName',
} as const
/** Goods are only searched for by their name (`keyword`) and country. */
export const searchDatabase = (type: DatabaseSearch['type'], query: DatabaseQuery) => {
  const { keyword, country, current } = query
  return $http.ask<DatabaseSearch>(searches[type], type === 3 ? { keyword, country, current } : query)
}
export const getSearches = (query: PageQuery & { type: 1 | 2 }) =>
  $http.ask<Page<DatabaseSearch>>('QuarnRequest/getQuarnCompanySearchList', query)

/** `id`: the search that has found the company. */
export const getDetail = (pid: string, id: number) =>
  $http.ask<{ data: CompanyDetail; existCompany: boolean }>('CustomerDevelop/getQuarnCompanyDetail', { pid, id })
/** Looks for the contacts of all companies of a search, in the background. */
export const mineAll = (search: DatabaseSearch) =>
  $http.post('CustomerDevelop/addInduistryCompanyNameTask', cloneWithNulls(search))
