import { $http, queryText } from '@/foundation'

/** Orders of a department or a person, each figure beside that of a year before ("2") and its growth in percent ("r"). */
export interface GrowthNode {
  rowKey: string
  name: string
  count: number
  count2: number
  rcount: number | null
  money: number
  money2: number
  rmoney: number | null
  receiveMoney: number
  receiveMoney2: number
  rreceiveMoney: number | null
  /** Profits come only to those who may see them. */
  preProfit?: number
  preProfit2?: number
  rpreProfit?: number | null
  children?: GrowthNode[]
}

/** Orders and receipts of a month, and what of them new customers brought. Some fields are spelled so on the wire. */
export interface SalesMonth {
  month: string
  orderCount: number
  orderMoney: number
  reveiveCount: number
  receiveMoney: number
  newCompanyorderCount: number
  newCompanyorderMoney: number
  newCompanyreceiveCount: number
  newCompanyreceiveMoney: number
}

interface GroupSales {
  name: string
  offerReceiveMoney: number
}
/** A month's receipts by department, industry and region. */
export interface GroupedMonth {
  bumen: GroupSales[]
  hangye: GroupSales[]
  quyu: GroupSales[]
}

export interface CountrySales {
  name: string
  value: number
}

/** A year, or one of its months. */
export interface TargetPeriod {
  year: number
  month: number | 'quannian'
}
export interface SalesTarget {
  name: string
  money: number
  target: number
}

/** How many of a department's opportunities became orders. */
export interface Conversion {
  department_name: string
  offer_count: number
  order_count: number
  /** 0.25 for a quarter. */
  zhuanhualv: number
}

export const getOrderGrowth = (daterange: string[]) => $http.ask<GrowthNode>('Report/getOfferTreeData', { daterange })
/** Of all whom the user leads (1), or his own (2). */
export const getSalesMonths = (year: number, type: 1 | 2) =>
  $http.getList<SalesMonth>('report/getOrdersReveiveDatabyYear' + queryText({ year, type }))
export const getGroupedMonths = (age: number, type: string) =>
  $http.getList<GroupedMonth>('data/compareSalesMoney' + queryText({ age, type }))
/** Of quotations (1), PIs (2) or orders (3). */
export const getCountrySales = ([startDate, endDate]: string[], type: number) =>
  $http.askList<CountrySales>('Report/getOfferAmountByCountry', { startDate, endDate, type })
export const getReceiptTargets = (period: TargetPeriod) =>
  $http.getList<SalesTarget>('data/getReveiveComplationRate' + queryText({ ...period }))
export const getOrderTargets = (period: TargetPeriod) =>
  $http.getList<SalesTarget>('data/getSaleComplationRate' + queryText({ ...period }))
export const getConversions = (user_id: number, period: TargetPeriod) =>
  $http.getList<Conversion>('data/getzhuanhualv' + queryText({ user_id, ...period }))
