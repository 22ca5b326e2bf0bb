import { $http, type Userset } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { CompanyMatches, CompanyNameSearch, MinedCompany } from '../prospecting.types'

/** Days are "yyyy-MM-dd"; the keyword filters by name, or by domain. */
export interface RecordQuery extends PageQuery {
  keyword: string
  timestart: string
  timeend: string
}
export const freshQuery = (size: number): RecordQuery => ({
  keyword: '',
  timestart: '',
  timeend: '',
  index: 1,
  size,
  total: 0,
})

export interface NameSearchRow extends CompanyNameSearch {
  /** Whether the confirmed website has been mined. */
  searched: boolean
  /** The number of addresses found on the confirmed website. */
  emailcount: number
  /** Unix seconds. */
  createTime: number
}

export interface MinedSiteRow extends CompanyMatches {
  id: number
  domain: string
  data: MinedCompany
  /** Unix seconds. */
  createTime: number
}

export const getNameSearches = (query: RecordQuery) =>
  $http.ask<Page<NameSearchRow>>('CustomerDevelop/getCompanyNameSearchList', query)
export const deleteNameSearch = (id: number) => $http.do(`CustomerDevelop/delCompanyNameSearchRecord?id=${id}`)

export const getMinedSites = (query: RecordQuery) =>
  $http.ask<Page<MinedSiteRow>>('CustomerDevelop/getDomainSearchList', query)
export const deleteMinedSite = (id: number) => $http.do(`CustomerDevelop/delDomainSearchRecord?id=${id}`)
/** Answers how many leads were added. Without an `engine` their source is the service itself. */
export const saveAsLeads = (ids: number[], more: { product: string; label: string; engine: string }) =>
  $http.post<number>('CustomerDevelop/save2uUnfam', { ids: ids.join(), ...more })

export const getUserset = () => $http.get<Userset>('setting/getDefaultUserset')
