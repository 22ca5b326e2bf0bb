import { $http, queryText } from '@/foundation'

/** The letters of one user: relayed by the service, and sent from his own mailbox. */
export interface SendCount {
  cname: string
  ds: number
  df: number
  ss: number
  sf: number
}

export const getSendCounts = ([startdate, enddate]: string[]) =>
  $http.getList<SendCount>('email/getSendCount' + queryText({ startdate, enddate }))
