import { $http } from '@/foundation'

/** Accounted orders and shipments of a department or a person. Some fields are spelled so on the wire. */
export interface AccountNode {
  rowkey: string
  name: string
  type: string
  typeid: number
  offerCount: number
  offerMoney: number
  receiveNet: number
  offerProfit: number
  /** "12.3%", as the other rate. */
  dingdanlirunlv: string
  waybillCount: number
  waybillMoney: number
  waybillReceiveNet: number
  waybillProfit: number
  chuyunlirunlv: string
  children?: AccountNode[]
}

export interface AccountQuery {
  /** Least and most days since the customers' first order; empty for any. */
  companyday: string
  companyday2: string
  daterange: string[]
}

export const getAccountTree = (query: AccountQuery) => $http.ask<AccountNode>('Report/getAccountTreeData', query)
