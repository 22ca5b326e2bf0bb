import { $http } from '@/foundation'

/** The accounted orders and shipments of a department or a person. Some field names are misspelled in the interface. */
export interface AccountNode {
  rowkey: string
  name: string
  type: string
  typeid: number
  offerCount: number
  offerMoney: number
  /** The receipts of these orders; amounts are in the base currency. */
  receiveNet: number
  offerProfit: number
  /** The profit rate of the orders, such as "12.3%"; `chuyunlirunlv` is that of the shipments. */
  dingdanlirunlv: string
  waybillCount: number
  waybillMoney: number
  waybillReceiveNet: number
  waybillProfit: number
  chuyunlirunlv: string
  children?: AccountNode[]
}

export interface AccountQuery {
  /** The least and the most days since the customer's first order; empty for no limit. */
  companyday: string
  companyday2: string
  daterange: string[]
}

export const getAccountTree = (query: AccountQuery) => $http.ask<AccountNode>('Report/getAccountTreeData', query)
