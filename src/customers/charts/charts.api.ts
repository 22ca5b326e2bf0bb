/*
 * Requests two customer statistics, both filtered by the query type of the customer list: counts
 * with percentages for four groups, and the two counts behind an order rate.
 */
import { $http } from '@/foundation'
import type { CompanyQuery } from '../customers.types'

export interface FunnelCounts {
  all_count: number
  all_percent: number
  offer_count: number
  offer_percent: number
  order_count: number
  order_percent: number
  stable_count: number
  stable_percent: number
}

export const getFunnel = (query: CompanyQuery) => $http.ask<FunnelCounts>('report/getCompanyTypeCount', query)
export const getOrderRate = (query: CompanyQuery) =>
  $http.ask<{ all_count: number; order_count: number }>('report/getCompany2OrderRate', query)
