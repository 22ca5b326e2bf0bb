/*
 * Reads, stores and removes tax rebates through the service, each function being a single request.
 */
import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { Rebate, RebateRow } from '../finance.types'

export interface RebateQuery extends PageQuery {
  keyword?: string
  money?: number | null
  waybillCode?: string
  status?: 0 | 1 | ''
  datestart?: string | null
  dateend?: string | null
}

export const getRebates = (query: RebateQuery) => $http.ask<Page<RebateRow>>('RebateTax/getPageList', query)
/**
 * The shipments go beside the rebate as objects, not as bare ids: [4, 9] is sent as [{ waybillid:
 * 4 }, { waybillid: 9 }].
 */
export const saveRebate = (rebate: Partial<Rebate> & { money: number }, waybillIds: number[]) =>
  $http.post('rebateTax/add2', { rebate, rebatewaybills: waybillIds.map((waybillid) => ({ waybillid })) })
export const removeRebate = (id: number) => $http.do(`RebateTax/del?id=${id}`)
