/*
 * Stores and deletes a company's letterheads, banks, shippers and costs. A save accepts a partial
 * record and types the answer as a whole one. The deletes aren't uniform: a bank goes through
 * $http.delete with bank_id, the others through $http.do with id.
 */
import { $http } from '@/foundation'
import type { Bank, Letterhead, OrgCost, OrgShipper } from '../settings.types'

export const saveLetterhead = (head: Partial<Letterhead>) => $http.post<Letterhead>('config/addOrganizationHead', head)
export const deleteLetterhead = (id: number) => $http.do(`config/deleteHead?id=${id}`)

export const saveBank = (bank: Partial<Bank>) => $http.post<Bank>('setting/addBank', bank)
export const deleteBank = (id: number) => $http.delete(`config/deletebank?bank_id=${id}`)

export const saveShipper = (shipper: Partial<OrgShipper>) => $http.post<OrgShipper>('Orgshipper/add', shipper)
export const deleteShipper = (id: number) => $http.do(`Orgshipper/del?id=${id}`)

export const saveCost = (cost: Partial<OrgCost>) => $http.post<OrgCost>('setting/addOrgCost', cost)
export const deleteCost = (id: number) => $http.do(`setting/delOrgCost?id=${id}`)
