import { $http, queryText } from '@/foundation'

/** Customers added by a group. */
export interface NewCustomerStat {
  name: string
  count: number
}

/** How often somebody used each way of finding customers. */
export interface ProspectingUsageStat {
  name: string
  haiguanshuju: number
  chanpinming: number
  hangye: number
  gongsiming: number
  yuming: number
  kaifaxin: number
}

export const getNewCustomers = (year: number, qua: string) =>
  $http.getList<NewCustomerStat>('data/getNumberofNewcustomers' + queryText({ year, qua }))
export const getProspectingUses = (year: number, month: string) =>
  $http.getList<ProspectingUsageStat>('data/getNumberofWajue' + queryText({ year, month }))
