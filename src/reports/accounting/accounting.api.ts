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
  /** The profit rate of the orders, such as "12.3%". */
  dingdanlirunlv: string
  waybillCount: number
  waybillMoney: number
  waybillReceiveNet: number
  waybillProfit: number
  /** The profit rate of the shipments. */
  chuyunlirunlv: string
  children?: AccountNode[]
}

export interface AccountQuery {
  /** The least number of days since the customer's first order. */
  companyday: string
  /** The largest number of days since the customer's first order. */
  companyday2: string
  daterange: string[]
}

export const getAccountTree = (query: AccountQuery) => $http.ask<AccountNode>('Report/getAccountTreeData', query)
