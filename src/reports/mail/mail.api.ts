import { $http } from '@/foundation'

/** Mails received (r) and sent (s) through a mailbox in the last days, today included. */
export interface MailCounts {
  user_id: number
  cname: string
  account: string
  d1r: number
  d1s: number
  /** Today and yesterday. */
  d2r: number
  d2s: number
  d7r: number
  d7s: number
  d30r: number
  d30s: number
}

export const getMailCounts = () => $http.getList<MailCounts>('email/getRSNum')
