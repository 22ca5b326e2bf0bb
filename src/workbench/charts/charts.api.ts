import { $http, queryText } from '@/foundation'

/** Customers added by a group. */
export interface NewCustomerStat {
  name: string
  count: number
}

/** How often somebody used each way of finding customers. */
export interface ProspectingUsageStat {
  name: string
  /** Searches in the customs data. */
  haiguanshuju: number
  /** Searches by product. */
  chanpinming: number
  /** Searches by industry. */
  hangye: number
  /** Searches by a company's name. */
  gongsiming: number
  /** Websites that were searched for contacts. */
  yuming: number
  /** Development letters. */
  kaifaxin: number
}

/** An entry for each department. `qua`: the quarter, 1 to 4, or "quannian" for the year. */
export const getNewCustomers = (year: number, qua: string) =>
  $http.getList<NewCustomerStat>('data/getNumberofNewcustomers' + queryText({ year, qua }))
/** `month`: 1 to 12, or "全年" for the year. */
export const getProspectingUses = (year: number, month: string) =>
  $http.getList<ProspectingUsageStat>('data/getNumberofWajue' + queryText({ year, month }))
