import { expect, test } from 'vitest'
import { faultOf, offShelf, onShelf, rateOf, type ProductForm } from './productForm'

const fixed: ProductForm = { price_type: 1, price: 3, VAT_rate: 13, market: '内销' }
const variable: ProductForm = { ...fixed, price_type: 2, price: null, basic_profit: 20, purchase: 10, purchaseCurrency: 'CNY' } // prettier-ignore

test.each<[ProductForm, string | undefined]>([
  [fixed, undefined],
  [{ ...fixed, price: null }, '请输入正确的单价'],
  [variable, undefined],
  [{ ...variable, basic_profit: null }, '请输入正确的基本利润率'],
  [{ ...variable, purchase: null }, '请输入正确的标准采购价'],
  [{ ...variable, purchase: null, purchaseVisible: false }, undefined],
  [{ ...variable, purchaseCurrency: '' }, '采购币种为必填'],
  [{ ...fixed, VAT_rate: rateOf('3元/千克') }, '请将增值税率修改为数值，现阶段只支持按比例征收的税率'],
  [{ ...fixed, market: '出口内销' }, undefined],
  [{ ...fixed, market: '出口' }, '请将出口退税率修改为数值，现阶段只支持按比例征收的税率'],
  [{ ...fixed, market: '出口', export_rebate_rate: 0 }, '请将出口关税修改为数值，现阶段只支持按比例征收的税率'],
  [{ ...fixed, discount_high: 100 }, undefined],
  [{ ...fixed, discount_high: 100.5 }, '折扣百分比太高'],
  [{ ...fixed, discount_low: 5 }, '低级权限不可高于高级权限'],
  [{ ...fixed, discount_low: 5, discount_medium: 10, discount_high: 9 }, '低级权限不可高于高级权限'],
  [{ ...fixed, discount_low: 5, discount_medium: 10, discount_high: 15 }, undefined],
])('%o: %s', (product, fault) => expect(faultOf({ ...product })).toBe(fault))

test('discounts of 0 are left out on the shelf, but not off it; a missing group is sent as 0', () => {
  const row = { productid: 0, amount: 10, remark: '', gmt_create: '' }
  const content = { product: fixed, units: [], fields: [], discounts: [{ ...row, discount: 0 }, { ...row, discount: 2 }] } // prettier-ignore
  expect(onShelf(content, true)).toMatchObject({
    product_group_id: 0,
    discountlist: [{ discount: 2 }],
    checkRepeat: true,
  })
  expect(offShelf(content)).toMatchObject({
    form: { product_group_id: 0 },
    discountlist: [{ discount: 0 }, { discount: 2 }],
  })
})
