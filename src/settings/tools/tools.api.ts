import { $http, queryText } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { DayRate, HsCode } from '../settings.types'

export interface YearRates {
  ename: string
  list: { gmt_create: string; buying_rate: number }[]
}
export const getDayRates = () => $http.getList<DayRate>('tool/getExchangeRateAdjustment')
/** The list is empty for currencies of which the bank has no former rates. */
export async function getYearRates(ename: string) {
  const reply = await $http.get<YearRates>('tool/getExchangeRateofYear' + queryText({ currency: ename }))
  return reply.ok ? { ok: true, data: { ename, list: reply.data?.list ?? [] } } : reply
}

export interface HsQuery extends PageQuery {
  keyword: string
  /** The name or code of a section, chapter or heading. */
  type: string
}
export const getHsCodes = (query: HsQuery) => $http.get<Page<HsCode>>('tool/gethscode' + queryText(query))
