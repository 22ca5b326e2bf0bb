import { $http, queryText } from '@/foundation'

interface Sales {
  count: number
  money: number
  price: number
}

/** The sales of a product in a year. */
export interface ProductSales {
  productCname: string
  yearCount: number
  /** In the base currency. */
  yearMoney: number
  yearPrice: number
  /** Twelve entries, January first. */
  months: Sales[]
}

export interface ProductProfit {
  productCname: string
  /** The profit, in the base currency. */
  lirun: number
  /** The profit rate in percent. */
  lirunlv: number
  count: number
  unitCname: string
  unitEname: string
}

/** The sales by product name (`getProductSalebyYear`), or of each single product (`getProductSalebyYear2`). */
export const getProductSales = (merged: boolean, year: number, groupid: number) =>
  $http.getList<ProductSales>(`report/getProductSalebyYear${merged ? '' : '2'}` + queryText({ year, groupid }))
export const getProductProfits = (merged: boolean, year: number, groupid: number) =>
  $http.getList<ProductProfit>('report/getProductLirunbyYear' + queryText({ year, mergename: merged ? 1 : 0, groupid }))
