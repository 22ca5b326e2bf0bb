import { utils } from '@/foundation/util'
import type { CustomFieldValue, ProductDiscount, ProductRow, ProductUnit } from '../products.types'

/** Untouched fields are missing; typed numbers may be texts. */
export type ProductForm = Partial<ProductRow>

const levels = ['discount_low', 'discount_medium', 'discount_high'] as const
const isNumber = utils.isValidNumber

/** Why the product can't go on the shelf, apart from empty required fields. Turns empty discounts into 0. */
export function faultOf(product: ProductForm): string | undefined {
  const { price_type, price, basic_profit, purchase, purchaseCurrency, VAT_rate, market } = product
  if (price_type === 1 && !isNumber(price)) return '请输入正确的单价'
  if (price_type === 2) {
    // Figures that the user may not see aren't checked.
    if (product.basicProfitVisible !== false && !isNumber(basic_profit)) return '请输入正确的基本利润率'
    if (product.purchaseVisible !== false && !isNumber(purchase)) return '请输入正确的标准采购价'
    if (!purchaseCurrency) return '采购币种为必填'
  }
  if (!isNumber(VAT_rate)) return '请将增值税率修改为数值，现阶段只支持按比例征收的税率'
  if (market === '出口') {
    if (!isNumber(product.export_rebate_rate)) return '请将出口退税率修改为数值，现阶段只支持按比例征收的税率'
    if (!isNumber(product.export_tax_rate)) return '请将出口关税修改为数值，现阶段只支持按比例征收的税率'
  }
  if (Number(product.discount_high) > 100) return '折扣百分比太高'
  for (const level of levels) product[level] ||= 0
  const [low, medium, high] = levels.map((level) => Number(product[level]))
  if (low > medium || medium > high) return '低级权限不可高于高级权限'
}

/** "13%" → 13. A rate that is no percentage, such as "3元/千克", stays a text, so that the user sees it. */
export function rateOf(text: string | null): number {
  const rate = (text ?? '').replace('%', '').trim()
  return isNumber(rate) ? Number(rate) : (text as unknown as number)
}

export interface ProductContent {
  product: ProductForm
  units: ProductUnit[]
  discounts: ProductDiscount[]
  fields: CustomFieldValue[]
}

const storedForm = (product: ProductForm) => ({ ...product, product_group_id: product.product_group_id || 0 })

export const onShelf = ({ product, units, discounts, fields }: ProductContent, checkRepeat: boolean) => ({
  ...storedForm(product),
  punits: units,
  discountlist: discounts.filter(({ discount }) => Number(discount)),
  customfields: fields,
  checkRepeat,
})

/** Without the custom fields: this call doesn't store them. */
export const offShelf = ({ product, units, discounts }: ProductContent) => ({
  punits: units,
  discountlist: discounts,
  form: storedForm(product),
  checkRepeat: false,
})
