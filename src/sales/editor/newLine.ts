import dayjs from 'dayjs'
import type { Numeric } from '@/foundation/util'
import type { PickedProduct } from '@/products'
import type { OfferCost, OfferLineDetail } from '../sales.types'

type Typed = 'amount' | 'price' | 'purchase' | 'vatrate' | 'rebaterate' | 'exportrate'

/** A line that is being written: numbers may be missing, and a new one has neither id nor figures. */
export type EditorLine = Partial<Omit<OfferLineDetail, Typed>> & Partial<Record<Typed, Numeric>>
export type EditorCost = Partial<Omit<OfferCost, 'salemoney'>> & { salemoney?: Numeric }

/** The line on which a product begins. */
export function lineOf(product: PickedProduct): EditorLine {
  const { attribute, price_type, pack_name, packNum, length, width, height, netweight, weight } = product
  const { purchase, purchaseCurrency, purchaseVisible, basicProfitVisible, finishedCostVisible } = product
  const { unitlist, unitCname, unitEname, imglist, delivery } = product
  return {
    ...{ attribute, price_type, pack_name, purchase, purchaseCurrency, unitlist, unitCname, unitEname, imglist },
    ...{ purchaseVisible, basicProfitVisible, finishedCostVisible },
    product_id: product.id,
    productCname: product.cname,
    productEname: product.ename,
    productType: product.model_number,
    specification: product.standard,
    materialCode: product.productCode,
    priceTerms: product.price_term,
    img: product.firstimg,
    packNum: packNum ?? undefined,
    length: length ?? undefined,
    width: width ?? undefined,
    height: height ?? undefined,
    netweight: netweight ?? undefined,
    weight: weight ?? undefined,
    vatrate: product.VAT_rate ?? 0,
    rebaterate: product.export_rebate_rate ?? 0,
    exportrate: product.export_tax_rate ?? 0,
    basicProfit: product.basic_profit ?? 0,
    finishedCost: product.production_cost ?? 0,
    beishu: 1,
    deliveryDate: delivery ? dayjs().add(delivery, 'day').format('YYYY-MM-DD') : '',
  }
}
