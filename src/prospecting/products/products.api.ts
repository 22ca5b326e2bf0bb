import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { FoundSite } from '../prospecting.types'

export interface ProductQuery {
  q: string
  /** Leaves out yellow pages and marketplaces. */
  filterWeb: boolean
  /** The page of the web's results. */
  index: number
  /** The country's code, or empty for all. */
  gl: string
}

export interface ProductResult extends FoundSite {
  /** How many contacts its mining has found; null before. */
  emailcount: number | null
}

export interface ProductSearch {
  id: number
  /** The search, without any encoding: "q=tent&gl=DE&index=1&filterWeb=True". */
  keyword: string
  items: ProductResult[]
  /** How many websites were found. */
  webcount: number
  /** How many of the websites have been mined. */
  domaincount: number
  /** Unix seconds. */
  createTime: number
}

/** A competitor's website, which searches leave out. */
export interface Rival {
  id: number
  /** JSON of the result. */
  rival: string
  createTime: string
}

export const searchProduct = (query: ProductQuery) =>
  $http.ask<ProductSearch>('CustomerDevelop/getProductNameSearch', query)
export const getProductSearch = (id: number) =>
  $http.get<ProductSearch>(`CustomerDevelop/getProductNameSearchDetail?id=${id}`)
export const getProductSearches = (query: PageQuery & { keyword: string }) =>
  $http.ask<Page<ProductSearch>>('CustomerDevelop/getProductNameSearchList', query)
export const deleteProductSearch = (id: number) => $http.do(`CustomerDevelop/delProductNameSearchRecord?id=${id}`)

export const addRival = (id: number, data: ProductResult) => $http.post('CustomerDevelop/set2rival', { id, data })
export const getRivals = () => $http.askList<Rival>('CustomerDevelop/getRivalList')
export const deleteRival = (id: number) => $http.post('CustomerDevelop/delRival', { id })
