import { $http, queryText, roleCodes } from '@/foundation'

/** The number of follow-ups of a department or a person. A department's includes those below it. */
export interface FollowUpNode {
  name: string
  summaryCount: number
  type: string
  typeid: number
  children?: FollowUpNode[]
}

export interface FollowUpQuery {
  start: string
  end: string
  /** Kinds of follow-ups; empty for all. */
  summaryType: number[]
}

export interface FollowUpRow {
  userName: string
  company_id: number
  company_name: string
  levelName: string
  countryName: string
  /** Received mail, sent mail, written by hand, written by the system, letter. */
  type: 1 | 2 | 3 | 4 | 5
  content: string
  email_date: string
  /** Query text that finds the mail or letter from which the follow-up was made. */
  uniqueValue: string
}

export type FollowUpsOf = FollowUpQuery & Pick<FollowUpNode, 'type' | 'typeid'>

export const getFollowUpTree = (query: FollowUpQuery) => $http.ask<FollowUpNode>('report/getDepSummaryCount', query)
export const getFollowUps = (query: FollowUpsOf) => $http.askList<FollowUpRow>('report/getDepSummaryList', query)

/** Customers and leads of a period, for a department or a person. */
export interface NewCustomerNode {
  name: string
  /** "个人" for a person, "部门" for a department; also in the other reports by department. */
  type: string
  /** The id of the person or department. */
  typeid: number
  rowkey: string
  /** Added customers. */
  xinzeng: number
  /** Added leads. */
  xinzengmosheng: number
  /** Customers who were followed up. */
  lianxi: number
  /** Customers with their first order. */
  xinchengdan: number
  children?: NewCustomerNode[]
}

export const getNewCustomerTree = ([start, end]: string[]) =>
  $http.get<NewCustomerNode>('data/getMuitCustomerCountByUser' + queryText({ start, end }))
/** How many customers the user added in each quarter. */
export const getOwnNewCustomers = (year: number) =>
  $http.getList<number>('report/getUserCustomerCreateData' + queryText({ year }))

export interface LevelCounts {
  /** The names of the salespeople. */
  m_Item1: string[]
  /** For each level of customers, by its name, a count for every salesperson. */
  m_Item2: Record<string, number[]>
}
export const getLevelCounts = (startTime = '', endTime = '') =>
  $http.get<LevelCounts>('company/levelCount' + queryText({ startTime, endTime }))

/** A person's number of customers, and how many of them had no follow-up for 30, 60 and 90 days. */
export interface ContactGaps {
  userid: number
  cname: string
  allcount: number
  day30: number
  day60: number
  day90: number
}
export const getContactGaps = () => $http.getList<ContactGaps>('report/getCompanyCount')

/** The messages and contacts of a WhatsApp number. */
export interface MessageCounts {
  userName: string
  number: string
  /** All contacts. */
  cac: number
  /** Contacts who were sent messages. */
  scc: number
  /** Contacts who sent messages. */
  rcc: number
  /** Messages sent. */
  smc: number
  /** Messages received. */
  rmc: number
}
export const getMessageCounts = ([startDate, endDate]: string[]) =>
  $http.askList<MessageCounts>('wa/getMessageCount', { startDate, endDate })

export interface ScaleStat {
  scaleName: string
  /** Shipped to them in the last twelve months, in the base currency. */
  waybillMoney: number
  companyCount: number
}
/** `uid`: of a salesperson, or "all". An entry for each size of customers. */
export const getScaleStats = (uid: string) =>
  $http.getList<ScaleStat>('report/getCompanyScaleStat' + queryText({ uid }))
/** The salespeople whose figures the user sees. */
export const getOwnSalespeople = () =>
  $http.askList<{ id: number; name: string }>('user/getUserList', { includeRoles: `${roleCodes.sales}`, isSub: 1 })

export interface CustomerMonths {
  companyName: string
  /** The orders of twelve months, January first, in the base currency. */
  months: { money: number }[]
}
export const getCustomerMonths = (year: number) =>
  $http.getList<CustomerMonths>('report/getCompanySalebyYear' + queryText({ year }))
