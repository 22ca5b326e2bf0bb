import { $http, ensureLists } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { OfferCostRow, OfferDetail, OfferRow } from '@/sales'

export interface CostQuery extends PageQuery {
  state: '待确认' | '已确认'
}

/** What the merchandiser adds has no amount of the salesperson. */
export type CostLine = Partial<OfferCostRow>

export const getCostsToConfirm = (query: CostQuery) => $http.ask<Page<OfferRow>>('offer/getFreightList', query)
export const getOffer = (id: number) =>
  ensureLists($http.get<OfferDetail>(`offer/getOfferDetailbyid/${id}`), 'costlist')

/** The amounts of the salesperson. */
export const confirmAsEntered = (id: number) => $http.do(`offer/confirmCostAll/${id}`)
export const confirmCosts = (offerid: number, costlist: CostLine[]) =>
  $http.post('offer/confirmCost', { offerid, costlist })
