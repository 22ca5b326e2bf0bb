import { $http, queryText } from '@/foundation'

/**
 * The orders of a department or a person. Each figure has the same figure a year earlier (name + "2") and the growth in
 * percent ("r" + name).
 */
export interface GrowthNode {
  rowKey: string
  name: string
  /** The number of orders; all amounts are in the base currency. */
  count: number
  count2: number
  rcount: number | null
  money: number
  money2: number
  rmoney: number | null
  receiveMoney: number
  receiveMoney2: number
  rreceiveMoney: number | null
  /** The expected profit; missing if the user may not see profits. */
  preProfit?: number
  preProfit2?: number
  rpreProfit?: number | null
  children?: GrowthNode[]
}

/**
 * The orders and receipts of a month, and those of new customers among them. Some field names are misspelled in the
 * interface.
 */
export interface SalesMonth {
  /** "1月" to "12月". */
  month: string
  orderCount: number
  orderMoney: number
  reveiveCount: number
  receiveMoney: number
  /** Of customers whose first order was in this year. */
  newCompanyorderCount: number
  newCompanyorderMoney: number
  newCompanyreceiveCount: number
  newCompanyreceiveMoney: number
}

interface GroupSales {
  name: string
  offerReceiveMoney: number
}
/** A month's receipts. */
export interface GroupedMonth {
  /** By department. */
  bumen: GroupSales[]
  /** By industry. */
  hangye: GroupSales[]
  /** By region. */
  quyu: GroupSales[]
}

export interface CountrySales {
  name: string
  /** In the base currency. */
  value: number
}

/** A year, or one of its months. */
export interface TargetPeriod {
  year: number
  month: number | 'quannian'
}
export interface SalesTarget {
  /** Of the department; amounts are in the base currency. */
  name: string
  money: number
  target: number
}

/** How many of a department's opportunities (quotations and PIs) became orders. */
export interface Conversion {
  department_name: string
  offer_count: number
  order_count: number
  /** The conversion rate, from 0 to 1. */
  zhuanhualv: number
}

export const getOrderGrowth = (daterange: string[]) => $http.ask<GrowthNode>('Report/getOfferTreeData', { daterange })
/** The sales of everybody whom the user leads (`type` 1), or only his own (2). */
export const getSalesMonths = (year: number, type: 1 | 2) =>
  $http.getList<SalesMonth>('report/getOrdersReveiveDatabyYear' + queryText({ year, type }))
/** Twelve entries, January first. `age`: the year. `type` is the grouping that is shown, and may be ignored. */
export const getGroupedMonths = (age: number, type: string) =>
  $http.getList<GroupedMonth>('data/compareSalesMoney' + queryText({ age, type }))
/** The amounts of quotations (`type` 1), PIs (2) or orders (3). */
export const getCountrySales = ([startDate, endDate]: string[], type: number) =>
  $http.askList<CountrySales>('Report/getOfferAmountByCountry', { startDate, endDate, type })
/** The results of the departments right below the user's. */
export const getReceiptTargets = (period: TargetPeriod) =>
  $http.getList<SalesTarget>('data/getReveiveComplationRate' + queryText({ ...period }))
export const getOrderTargets = (period: TargetPeriod) =>
  $http.getList<SalesTarget>('data/getSaleComplationRate' + queryText({ ...period }))
export const getConversions = (user_id: number, period: TargetPeriod) =>
  $http.getList<Conversion>('data/getzhuanhualv' + queryText({ user_id, ...period }))
