import { $http } from '@/foundation'
import type { ClaimRow, PaymentRequestRow } from '@/finance'
import type { DeliverySource, OfferRow } from '../../sales.types'

/**
 * An order line in the accounting. Amounts are per unit, in the base currency, and null if the user may not see them.
 */
export interface AccountedLine {
  id: number
  productCname: string
  materialCode: string
  productType: string
  specification: string
  amount: number
  beishu: number
  unitCname: string
  unitEname: string
  /** In the order's currency. */
  price: number
  /** The price in the base currency. */
  actual_price: number
  actual_purchase: number | null
  finishedCost: number | null
  /** The tax rebate for the whole line. */
  rebateMoney: number | null
  /** The export duty for the whole line. */
  actual_export_tax_rate: number | null
  /** The product's profit rate in percent. */
  basicProfit: number | null
  /** The actual profit in percent. */
  actual_profit: number | null
  /** Where the goods came from. */
  fahuomiaoshu: DeliverySource[]
}

export interface OrderAccounts {
  offer: OfferRow & {
    /** All in the base currency. */
    commission_RMB: number | null
    receiveMoneyRmb: number
    receiveNet: number
    /** By how many percent a cost is above its estimate, if that is more than the settings (核算设置) allow. */
    purchaseAbove?: number | null
    freightAbove?: number | null
  }
  productlist: AccountedLine[]
  payapplylist: (PaymentRequestRow & { payapplyid: number })[]
  receivelist: ClaimRow[]
}

export const getOrderAccounts = (id: number) => $http.get<OrderAccounts>(`offer/getCheckInfo?offer_id=${id}`)
export const setCostsComplete = (id: number, complete: 0 | 1) =>
  $http.do(`offer/setCostFinish?id=${id}&type=${complete}`)
export const setStatisticsDate = (id: number, accountingQueryDate: string) =>
  $http.post('offer/updateAccountingQueryDate', { id, accountingQueryDate })
/**
 * Closes the books. `receiving_money`: all receipts, `zongfeiyong`: all costs besides the goods, both in the base
 * currency.
 */
export const account = (id: number, receiving_money: number, zongfeiyong: number, productlist: AccountedLine[]) =>
  $http.post('offer/account', { id, receiving_money, zongfeiyong, productlist })
export const clearAccounts = (id: number) => $http.do(`offer/clearCheckInfo?id=${id}`)

export const getOtherCosts = (purchaseId: number) =>
  $http.getList<PaymentRequestRow>(`payapply/purchaseOther?id=${purchaseId}`)
