import { $http } from '@/foundation'
import type { ClaimRow, PaymentRequestRow } from '@/finance'
import type { DeliverySource } from '@/sales'
import type { WaybillRow } from '../../shipping.types'

/** Amounts are in the base currency unless noted. Figures that the user may not see are null. */
export interface AccountedLine {
  id: number
  productCname: string
  productType: string
  specification: string
  count: number
  beishu: number
  unitCname: string
  unitEname: string
  /** In the shipment's currency. */
  price: number
  /** The purchase price of one unit of the line. */
  actPurchaseMoney: number | null
  /** The sales price of one unit of the line. */
  actSellMoney: number
  finishedCost: number | null
  /** The tax rebate for the whole line. */
  rebateMoney: number | null
  /** The duty for the whole line. */
  tariffMoney: number | null
  /** The product's profit rate in percent. */
  basicProfit: number | null
  /** The actual profit in percent. */
  profitRate: number | null
  /** Where the goods came from. */
  fahuomiaoshu: DeliverySource[]
}

export interface WaybillAccounts {
  waybill: Omit<WaybillRow, 'profit'> & {
    /** Receipts less costs, and the profit, both in the base currency. */
    receiveNet: number
    profit: number | null
  }
  productlist: AccountedLine[]
  payapplylist: (PaymentRequestRow & { payapplyid: number })[]
  receivelist: ClaimRow[]
}

/** The accounting as if the customer had paid the whole shipment. */
export interface Forecast {
  waybill: Pick<
    WaybillRow,
    'waybillCode' | 'companyName' | 'deliveryDate' | 'currencyEname' | 'totalPrice' | 'exchangeRate' | 'profit'
  > & { profitRate: number | null }
  productlist: (Omit<AccountedLine, 'productCname' | 'fahuomiaoshu'> & { productName: string; materialCode: string })[]
}

export const getWaybillAccounts = (id: number) => $http.get<WaybillAccounts>(`waybill/getCheckInfo?id=${id}`)
export const setReceiptsSettled = (id: number, settled: boolean) =>
  $http.do(`waybill/${settled ? 'setReceiveFinish' : 'setReceiveUnfinish'}?id=${id}`)
export const setCostsComplete = (id: number, complete: 0 | 1) =>
  $http.do(`waybill/setCostFinish?id=${id}&type=${complete}`)
export const setStatisticsDate = (id: number, accountingQueryDate: string) =>
  $http.post('waybill/updateAccountingQueryDate', { id, accountingQueryDate })

/** `qitafeiyong`: all costs, in the base currency. */
export const account = (id: number, qitafeiyong: number, productlist: AccountedLine[]) =>
  $http.post('waybill/account', { id, qitafeiyong, productlist })
/** The profit if the customer had paid everything; stores nothing. `qitafeiyong`: all costs, in the base currency. */
export const forecast = (id: number, qitafeiyong: number, productlist: AccountedLine[]) =>
  $http.ask<Forecast>('waybill/accountWaybill2', { id, qitafeiyong, productlist, serviceMoneyTotal: 0 })
export const clearAccounts = (id: number) => $http.do(`Waybill/clearCheckInfo?id=${id}`)
