/** The receipts of a period, with texts and figures as the service writes them. */
export interface ReceiptGoal {
  /** The name of the period. */
  name: string
  /** As it is shown, such as "12-01 ~ 12-30". */
  daterange: string
  /** In the base currency. */
  money: number | string
  /** Empty or 0: none. */
  target: number | string | null
  /** Per cent. */
  rate: number | string | null
}

/** The numbers on the tiles. */
export interface QueueCounts {
  /** Payment requests to be paid. */
  daifukuan: number
  /** Receipts that wait to be claimed. */
  xinshoukuan: number
  /** Orders with a label that contains 异常 ("trouble"), such as 收款异常 for an overdue payment. */
  yichangdingdan: number
  /** Shipments with a label that contains 异常. */
  yichangchuyundan: number
  /** Quotations on which the user has to decide. */
  daishenhebaojia: number
  /** PIs on which the user has to decide. */
  daishenhepi: number
  /** Orders on which the user has to decide. */
  daishenhedingdan: number
  /** Payment requests on which the user has to decide. */
  daishenhefukuanshenqing: number
  /** Purchase orders on which the user has to decide. */
  daishenhecaigou: number
}

/** Sales are measured by the receipts for orders, or by the shipments that have been loaded. */
export type Measure = 'order' | 'waybill'

export interface TeamResult {
  id: number
  name: string
  /** In the base currency. */
  money: number
  target: number
}

export interface SalesRank {
  id: number
  name: string
  /** This month's receipts, or in `getSubsalesRanking2` the shipped amount, in the base currency. */
  receiveMoney: number | string
}

/** A user's customers of one level. */
export interface LevelCount {
  id: number
  name: string
  /** Days after which a customer of this level should be contacted. */
  contact2Remind: number | string | null
  allcount: number
  contactCount: number
  /** The days that `contactCount` looks back. */
  day: number
}

export interface LevelCounts {
  userid: number
  cname: string
  /** The same levels in the same order for everybody. */
  datas: LevelCount[]
  /** Customers with an order within 90 days. */
  orderCount: number
}

export interface LatestSummary {
  company_id: number
  company_name: string
  /** Markup. */
  content: string
  /** 1 mail received, 2 mail sent, 3 written by hand, 4 made by the service, 5 letter sent by the service. */
  type: number
  email_date: string
}

/** The numbers of customers who were added. */
export interface NewCustomerCounts {
  /** Last week. */
  lw_count: number
  /** This week. */
  w_count: number
  /** This month. */
  m_count: number
}
