import { $http, queryText } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type {
  Company,
  CompanyColset,
  CompanyContact,
  CompanyLabel,
  CompanyQuery,
  CompanyRow,
  CompanyWithContacts,
  SearchCollect,
} from './customers.types'

export const getCompanyList = (query: CompanyQuery) => $http.post<Page<CompanyRow>>('company/getCompanyList', query)
export const getCompany = (id: number) => $http.get<Company>(`company/getCompany?id=${id}`)
export const getCompanyAndContactList = (id: number) =>
  $http.get<CompanyWithContacts>(`company/getCompanyAndContactList?id=${id}`)

export const followCompany = (id: number) => $http.post('company/fouceCompanys', { ids: String(id) })
export const unfollowCompany = (company: CompanyRow) =>
  $http.post<{ fouceids: string }>('company/unfouceCompany', company)

export const getShareDetail = (id: number) =>
  $http.get<{ id: number; cname: string }[]>(`company/getShareDetail?id=${id}`)
export const updateShare = (companyid: number, userids: number[]) =>
  $http.post('company/updateShare', { companyid, userids: userids.join(',') })

export const getColset = () => $http.get<CompanyColset>('setting/getCompanyColset')
export const updateColset = (colset: CompanyColset) => $http.post('setting/updateCompanyColSet', colset)

export const getSearchCollects = () => $http.get<SearchCollect[]>('user/getCompanySearchCollects')

export const getLabels = () => $http.get<CompanyLabel[]>('CompanyLabel/gets')

/** Claims a customer of the public pool for the current user. */
export const claimFromPool = (id: number) => $http.post('company/getCompanyFromOpensea', { id })

export const addAutoTask = (ids: string) => $http.post('CustomerDevelop/addCompanyAutoTask', { ids })

export type ContactRepeatQuery = { userid: number; email: string; company_id: number }
export const checkContactEmail = (query: ContactRepeatQuery) =>
  $http.get('company/ContactEmailRepeat' + queryText(query))

export interface CompanyBody {
  company: Company
  contacts: CompanyContact[]
}
