import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { PurchaseLineRow } from '../purchasing.types'

/** Which columns the organisation's exports have; all names are Chinese source texts. */
export interface PurchaseExportSet {
  id: number
  purchaseExportCols: string[]
  purchaseAllExportCols: string[]
  purchaseProductExportCols: string[]
  purchaseProductAllExportCols: string[]
  /** An order's own columns stand in the row of each of its products. */
  purchaseExportRepeat: 0 | 1
}

export const getExportSet = () => $http.get<PurchaseExportSet>('purchase/getExportset')
export const saveExportSet = (set: PurchaseExportSet) =>
  $http.post('setting/updatePurchaseSet', {
    id: set.id,
    purchaseExportCols: set.purchaseExportCols.join(','),
    purchaseProductExportCols: set.purchaseProductExportCols.join(','),
    purchaseExportRepeat: set.purchaseExportRepeat,
  })

export const setInspected = (ids: number[], date: string) =>
  $http.post('purchase/updateActQualitytestDate', { date, ids: ids.join(',') })
/** With the number of days ahead on which the list reminds of it. */
export const setExpectedInspection = (ids: number[], date: string, preQualitytestDateRemind: number) =>
  $http.post('purchase/updatePreQualitytestDate', { date, preQualitytestDateRemind, ids: ids.join(',') })

export const getBuyers = () =>
  $http.post<{ id: number; cname: string }[]>('user/getUserList', { includeRoles: 7, isSub: 0 })
/** The answer says how many have a new creator. */
export const transferPurchases = (ids: number[], activeuserid: number) =>
  $http.post<number>('purchase/transferCreateUsers', { targetids: ids.join(','), activeuserid })

export interface PurchaseLineQuery extends PageQuery {
  approveState: number
  keyword: string
  purchaseCode?: string
  offerCode?: string
  supplierCompanyName?: string
  /** Asks for those of which goods are still to come, which `fahuoState` says to the service. */
  notDelivered?: boolean
  fahuoState?: number[] | null
  showFahuoState: 1
  orderBy: string
  sortBy: 'ascending' | 'descending' | null | ''
  weiwancheng: boolean
}
export const getPurchaseLines = (query: PurchaseLineQuery) =>
  $http.post<Page<PurchaseLineRow>>('purchase/getPurchaseProductPageList', query)
