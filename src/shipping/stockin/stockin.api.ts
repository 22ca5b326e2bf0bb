import { $http } from '@/foundation'
import type { Page } from '@/foundation/kit'
import type { Numeric } from '@/foundation/util'
import type { StockBatchRow } from '@/products'

/** Goods for a batch, in standard units; purchased goods in the unit of their purchase line. */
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
  /** The purchase decides price and VAT rate. */
  priceReadonly: boolean
  /** For purchased goods: the purchase line. */
  purchaseproductid?: number
  purchaseCode?: string
  /** The quantity of the purchase line, in its unit. */
  count?: number
  /** How much of the purchase line is still missing, in its unit. */
  shengyushuliang?: number
  /** Standard units in one unit of the purchase line. */
  beishu?: number
}

export const getBatches = (productid: number) => $http.ask<Page<StockBatchRow>>('product/getProStock', { productid })
/** Purchase price and rebate price by the id of the purchase line, in the purchase's currency; without prices if hidden. */
export type PurchasePrices = Record<number, { Item1?: number; Item2?: number }>
/**
 * The prices of purchase lines by their ids: `{"12": {"Item1": 8.5, "Item2": 8.5}}`. `Item1` is the purchase price,
 * `Item2` the rebate price, both in the currency and unit of the purchase; missing for users who may not see them.
 */
export const getPurchasePrices = (ids: number[]) =>
  $http.get<PurchasePrices>(`purchase/calProductPrice?ids=${ids.join()}&bcsu=0`)
/**
 * Takes the lines into stock one after the other, up to a refused one. If the refusal names the product with its code, as in
 * `Sweater (KN-26-L)`, the client knows which lines are in stock.
 */
export const stockIn = (list: StockInLine[]) => $http.post('ware/inProStock', { list })
