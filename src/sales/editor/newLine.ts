import dayjs from 'dayjs'
import type { Numeric } from '@/foundation/util'
import type { PickedProduct } from '@/products'
import type { OfferCost, OfferLineDetail } from '../sales.types'

type Typed = 'amount' | 'price' | 'purchase' | 'vatrate' | 'rebaterate' | 'exportrate'

/** A line in the editor: typed numbers may be missing, and a new line has neither id nor figures. */
export type EditorLine = Partial<Omit<OfferLineDetail, Typed>> & Partial<Record<Typed, Numeric>>
export type EditorCost = Partial<Omit<OfferCost, 'salemoney'>> & { salemoney?: Numeric }

/** The fields that a new line of an offer or purchase copies from its product, in the product's standard unit. */
export const goodsOf = (product: PickedProduct) => ({
  product_id: product.id,
  productCname: product.cname,
  productEname: product.ename,
  productType: product.model_number,
  specification: product.standard,
  attribute: product.attribute,
  materialCode: product.productCode,
  unitlist: product.unitlist,
  unitCname: product.unitCname,
  unitEname: product.unitEname,
  beishu: 1,
  purchase: product.purchase,
  purchaseCurrency: product.purchaseCurrency,
  vatrate: product.VAT_rate ?? 0,
  pack_name: product.pack_name,
  packNum: product.packNum ?? undefined,
  length: product.length ?? undefined,
  width: product.width ?? undefined,
  height: product.height ?? undefined,
  netweight: product.netweight ?? undefined,
  weight: product.weight ?? undefined,
})

/** A new line for a product. */
export function lineOf(product: PickedProduct): EditorLine {
  const { price_type, purchaseVisible, basicProfitVisible, finishedCostVisible, imglist, delivery } = product
  return {
    ...goodsOf(product),
    price_type,
    purchaseVisible,
    basicProfitVisible,
    finishedCostVisible,
    imglist,
    priceTerms: product.price_term,
    img: product.firstimg,
    rebaterate: product.export_rebate_rate ?? 0,
    exportrate: product.export_tax_rate ?? 0,
    basicProfit: product.basic_profit ?? 0,
    finishedCost: product.production_cost ?? 0,
    deliveryDate: delivery ? dayjs().add(delivery, 'day').format('YYYY-MM-DD') : '',
  }
}
