import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { StockBatchRow } from '@/products'

/** Goods that are to enter a batch: of any product in standard units, or from a purchase line in its own. */
export interface StockInLine {
  type: '直接入库' | '采购单入库' | '导入入库'
  productid: number
  cname: string
  model_number: string
  standard: string
  productCode?: string
  unitCname: string
  unitEname: string
  num: Numeric
  /** Empty: no batch. */
  batch: string
  batchdesc?: string
  /** Per unit of `num`, in the base currency. */
  price: Numeric
  rebatePrice: Numeric
  /** Percent. */
  vatrate: Numeric
  shelfNum: string
  remark: string
  supplierCompanyName?: string
  /** Price and VAT are those of the purchase. */
  priceReadonly: boolean
  /** Of a purchase line: what was bought and is left of it, in its unit, and that unit's standard units. */
  purchaseproductid?: number
  purchaseCode?: string
  count?: number
  shengyushuliang?: number
  beishu?: number
}

export const getBatches = (productid: number) => $http.ask<Page<StockBatchRow>>('product/getProStock', { productid })
/** Purchase price and rebate price, in the order's currency, by the line's id; without them for whoever may not see them. */
export type PurchasePrices = Record<number, { Item1?: number; Item2?: number }>
export const getPurchasePrices = (ids: number[]) =>
  $http.get<PurchasePrices>(`purchase/calProductPrice?ids=${ids.join()}&bcsu=0`)
export const stockIn = (list: StockInLine[]) => $http.post('ware/inProStock', { list })
