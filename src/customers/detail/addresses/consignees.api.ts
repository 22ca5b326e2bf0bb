import { $http } from '@/foundation'

/** A party and address that a customer's goods are shipped to. */
export interface Consignee {
  id?: number
  companyid?: number
  consignee: string
  address: string
  contacts?: string
  phone?: string
  /** Unix seconds. */
  updateTime?: number
}

export const getConsignees = (companyid: number) => $http.askList<Consignee>('CompanyConsignee/getList', { companyid })
/** Adds an address, or changes the one with this id. */
export const saveConsignee = (consignee: Consignee) => $http.post<Consignee>('CompanyConsignee/add', consignee)
export const deleteConsignee = (id: number) => $http.do(`CompanyConsignee/del?id=${id}`)
