import { $http, queryText } from '@/foundation'

export interface PurchaseMonth {
  /** "1月" */
  month: string
  /** In the base currency. */
  money: number
  count: number
}

export interface SupplierMonths {
  supplierName: string
  /** Twelve entries, January first, in the base currency. */
  months: { money: number }[]
}

export const getPurchaseMonths = (year: number) =>
  $http.getList<PurchaseMonth>('report/getPurchaseStatisticsbyYear' + queryText({ year }))
export const getSupplierMonths = (year: number) =>
  $http.getList<SupplierMonths>('report/getSupplierPurchasebyYear' + queryText({ year }))
