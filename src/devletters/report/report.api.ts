import { $http, queryText } from '@/foundation'

/**
 * The numbers of a user's letters: sent by the service (d) or from his own mailbox (s), with success (s) or without (f).
 */
export interface SendCount {
  cname: string
  ds: number
  df: number
  ss: number
  sf: number
}

export const getSendCounts = ([startdate, enddate]: string[]) =>
  $http.getList<SendCount>('email/getSendCount' + queryText({ startdate, enddate }))
