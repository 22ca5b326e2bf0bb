import { $http, queryText } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'
import type { ContactPageRow } from '@/mail'
import type { Devlog, SendingType, WrittenLetter } from '../devletters.types'

export interface TaskRow {
  id: number
  name: string
  from: string
  /** 1: paused. */
  state: 0 | 1
  /** 1 queued, 2 sending, 3 finished, otherwise paused. */
  progress: number
  sence: string
  type: SendingType
  isValid: 0 | 1
  isTrace: 0 | 1
  isUnsubscribe: 0 | 1
  allCount: number
  successCount: number
  cancelCount: number
  /** Unix seconds. */
  createTime: number
}

export interface TaskQuery extends PageQuery {
  name: string
  /** A recipient. */
  to: string
  daterange: string[] | null
  from: ''
  isopen: 0
}

export interface LetterCounts {
  successCount: number
  cancelCount: number
  failCount: number
  waitCount: number
  openCount: number
  /** A percentage. */
  openRate: number
}

export interface TaskDetail extends LetterCounts {
  list: Devlog[]
}

export interface MailingStatistics extends LetterCounts {
  /** Tasks that are still being made. */
  buildCount: number
  allCount: number
}

export const getTasks = (query: TaskQuery) => $http.ask<Page<TaskRow>>('emailTemplate/getDevLetterTaskPageList', query)
export const changeTask = (id: number, op: 'suspend' | 'start' | 'delall') =>
  $http.do('email/opLetterTask' + queryText({ id, op }))
export const getTaskDetail = (task: TaskRow) => $http.ask<TaskDetail>('emailTemplate/getDevLetterTaskDetail', task)
export const getStatistics = (days: string[]) =>
  $http.ask<MailingStatistics>('emailTemplate/getMailTaskStatistics', days)

/** Puts a letter back into the queue. */
export const sendAgain = (id: number) =>
  $http.do<Pick<Devlog, 'sent_status' | 'reason' | 'remark'>>('email/restartTask' + queryText({ id }))
export const deleteLetter = (id: number) => $http.post('emailTemplate/delEmailTask', { ids: String(id) })
export const getLetter = (id: number) =>
  $http.get<WrittenLetter>('emailTemplate/getDevletterDetail' + queryText({ id }))

/** Letters that somebody has opened within 90 days. */
export const getOpenedLetters = () => $http.getList<Devlog>('emailTemplate/getRecentOpenMail')

/** The page is empty once the customer is deleted or in the public pool. */
export const getContact = (id: number) => $http.ask<Page<ContactPageRow>>('company/getContactPageList', { id })
