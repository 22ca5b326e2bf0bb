import dayjs from 'dayjs'
import { $http, queryText } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { OfferRow } from '@/sales'
import type {
  LatestSummary,
  LevelCounts,
  Measure,
  NewCustomerCounts,
  QueueCounts,
  ReceiptGoal,
  SalesRank,
  TeamResult,
} from './home.types'

/** Five entries, in this order: this week, this month, this quarter, this year, last month. */
export const getGoals = (of: 'department' | 'person') =>
  $http.getList<ReceiptGoal>(of === 'department' ? 'Report/getDepReceiveReports' : 'Report/getPersonalReceiveReports')
/** How many documents wait for the user. */
export const getQueueCounts = () => $http.get<QueueCounts>('user/getEventsCount')

/** The results of the departments right below the user's. */
export async function getTeamResults(measure: Measure) {
  const month = queryText({ year: dayjs().year(), month: dayjs().month() + 1 })
  if (measure === 'order') return $http.getList<TeamResult>('data/getReveiveComplationRate' + month)
  type Shipped = { id: number; name: string; waybillMoney: number; saleTarget: number }
  const reply = await $http.getList<Shipped>('report/getChuyuneWanchenglv' + month)
  if (!reply.data) return reply as typeof reply & { data?: undefined }
  const data = reply.data.map(({ id, name, waybillMoney, saleTarget }) => {
    return { id, name, money: waybillMoney, target: saleTarget }
  })
  return { ...reply, data }
}
/** The salespeople, the best one first. */
export const getRanking = (measure: Measure) =>
  $http.getList<SalesRank>(measure === 'order' ? 'report/getSubsalesRanking' : 'report/getSubsalesRanking2')

export async function getLevelCounts() {
  const reply = await $http.getList<LevelCounts>('report/getCompanyCountbyLevel')
  for (const user of reply.data ?? []) user.datas ??= []
  return reply
}
export const getLatestSummaries = () => $http.getList<LatestSummary>('company/getNewCompanySummary')
export const getNewCustomerCounts = () => $http.get<NewCustomerCounts>('report/getNewlyCustomer')

/** Offers whose costs wait for the merchandiser. */
export const getCostsToConfirm = (query: PageQuery & { state: '待确认' }) =>
  $http.ask<Page<OfferRow>>('offer/getFreightList', query)
