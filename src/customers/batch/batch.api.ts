import { $http, queryText } from '@/foundation'
import type { Company } from '../customers.types'

/** `companyids`: joined by ",". The answer is a text for the user. */
export const transferCompanies = (companyids: string, receiveuserid: number) =>
  $http.post<string>('company/transferCompanys', { companyids, receiveuserid })
/** `companyids`: joined by ",". The answer is a text for the user. */
export const shareCompanies = (companyids: string, receiveuserid: number) =>
  $http.post<string>('company/shareCompanys', { companyids, receiveuserid })
/** `ids`: joined by ",". The answer is a text for the user. */
export const moveToPool = (ids: string, remark: string) => $http.post<string>('company/movetoOpenseas', { ids, remark })
/** `ids`: joined by ",". The answer is a text for the user. */
export const deleteCompanies = (ids: string) => $http.do<string>('company/DelCompanys' + queryText({ ids }))

export interface Option {
  id: number
  name: string
}

/** Fields that can be changed for many customers at once: the call that lists the choices, and the one that stores. */
export const changes = {
  level: ['setting/getCompanyLevelSetList', 'company/updateCompanysLevel'],
  industry: ['setting/getIndustry', 'company/updateCompanysIndustry'],
  source: ['setting/getCompanySource', 'company/updateCompanysSource'],
  type: ['setting/getCompanyType', 'company/updateCompanysType'],
} as const
export type ChangeKind = keyof typeof changes

export const getChoices = (kind: ChangeKind) => $http.getList<Option>(changes[kind][0])
/** `id`: that of the new level, industry, source or type. */
export const changeCompanies = (kind: ChangeKind, companyids: string, id: number) =>
  $http.post(changes[kind][1], { companyids, id })

export interface CompanyHistory {
  /** An entry for each change. */
  v2: { targetid: number; content: string; createTime: string; userName: string }[]
  /** Entries of an older kind, if the service has some: several changes in one text, separated by ";". */
  v1: { list: { digest: string; createTime: number; userName: string }[] }
}
export const getHistory = (id: number) => $http.get<CompanyHistory>(`company/getCompanyHistory?id=${id}`)

export interface ShippedEntry {
  money: number | string
  createTime: string | number
  remark: string
}
export interface Shipped {
  id: number
  name: string
  list: ShippedEntry[]
}
/** Amounts that were entered by hand, for shipments made outside the system. */
export const getShipped = (ids: string) => $http.getList<Shipped>('company/getComapnyWaybill' + queryText({ ids }))

export interface ShippedAmount {
  id: number
  money: string
  createTime: string
  remark: string
}
/** Answers with the customer's new total. */
export const addShipped = (amount: ShippedAmount) => $http.post<number>('company/updateCompanySalemoney', amount)

export const mergeCompanies = (id1: number, id2: number, data: { [key in keyof Company]?: unknown }) =>
  $http.post('company/mergeCompany', { id1, id2, data: data as Partial<Company> })
