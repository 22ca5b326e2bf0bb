import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { OfferCostRow, OfferDetail, OfferRow } from '@/sales'

export interface CostQuery extends PageQuery {
  state: '待确认' | '已确认'
}

/** A cost line; lines that the merchandiser adds have no amount from the salesperson. */
export type CostLine = Partial<OfferCostRow>

export const getCostsToConfirm = (query: CostQuery) => $http.ask<Page<OfferRow>>('offer/getFreightList', query)
export const getOffer = (id: number) => $http.get<OfferDetail>(`offer/getOfferDetailbyid/${id}`)

/** Confirms the salesperson's amounts. */
export const confirmAsEntered = (id: number) => $http.do(`offer/confirmCostAll/${id}`)
export const confirmCosts = (offerid: number, costlist: CostLine[]) =>
  $http.post('offer/confirmCost', { offerid, costlist })
