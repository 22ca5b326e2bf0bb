/** The receipts of a period, with texts and figures as the service writes them. */
export interface ReceiptGoal {
  name: string
  daterange: string
  money: number | string
  /** Empty or 0: none. */
  target: number | string | null
  /** Per cent. */
  rate: number | string | null
}

/** The numbers on the tiles. */
export interface QueueCounts {
  daifukuan: number
  xinshoukuan: number
  yichangdingdan: number
  yichangchuyundan: number
  daishenhebaojia: number
  daishenhepi: number
  daishenhedingdan: number
  daishenhefukuanshenqing: number
  daishenhecaigou: number
}

/** Sales are measured by the receipts for orders, or by the shipments that have been loaded. */
export type Measure = 'order' | 'waybill'

export interface TeamResult {
  id: number
  name: string
  money: number
  target: number
}

export interface SalesRank {
  id: number
  name: string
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

export interface NewCustomerCounts {
  lw_count: number
  w_count: number
  m_count: number
}
