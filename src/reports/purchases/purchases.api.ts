import { $http, queryText } from '@/foundation'

export interface PurchaseMonth {
  /** "1月" */
  month: string
  money: number
  count: number
}

export interface SupplierMonths {
  supplierName: string
  months: { money: number }[]
}

export const getPurchaseMonths = (year: number) =>
  $http.get<PurchaseMonth[]>('report/getPurchaseStatisticsbyYear' + queryText({ year }))
export const getSupplierMonths = (year: number) =>
  $http.get<SupplierMonths[]>('report/getSupplierPurchasebyYear' + queryText({ year }))
