import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { Product } from '../../src/products/products.types'
import { actions, data, refuse, type Call } from '../actions'
import { divided } from '../flow/amounts'
import { changedFields } from '../flow/changes'
import { blank, labelsOf, parseForm } from '../flow/forms'
import { productRow } from '../flow/goods'
import {
  customFieldValues,
  productChanges,
  productDiscounts,
  products,
  productUnits,
  supplierProducts,
  type StoredProduct,
} from '../flow/records'
import { rateOf } from '../flow/terms'
import { may } from '../people'
import { now } from '../time'

export const productOf = (id: unknown) => products.get(id) ?? refuse('产品不存在或已被删除')

/** Fields that no form sends. */
type SetByService = 'id' | 'is_del' | 'lastEditPurchaseUserid' | 'lastEditPurchaseTime' | 'gmt_create'

/** The fields that the editor and spreadsheets may write. */
export const emptyProduct = {
  product_group_id: 0,
  ...blank(
    '',
    'cname ename productCode model_number unitCname unitEname market price_term supplierName attribute url standard',
    'defined_standard supplierDigest technical_description currency purchaseCurrency purchaseValidDate hs_code',
    'clearanceName clearanceType clearanceUnit originPlace originPlace2 sourcePlace originCountry clearanceOther',
    'clearanceInfo pack_name packinst',
  ),
  ...blank(
    null,
    'price_type delivery stockalert price purchase basic_profit production_cost allowShippingDeviation VAT_rate',
    'export_rebate_rate export_tax_rate minCount discount_low discount_medium discount_high cuConversion guarante_day',
    'packNum length width height weight netweight',
  ),
} satisfies Record<Exclude<keyof Product, SetByService>, unknown>

/** The names of fields in the change log. */
const loggedFields = labelsOf(
  emptyProduct,
  {
    price_term: '价格术语',
    url: '产品网址',
    currency: '销售币种',
    delivery: '标准交货期',
    price: '销售单价',
    purchase: '标准采购价',
    weight: '毛重(kg,每包装)',
    netweight: '净重(kg,每包装)',
  },
  { unlogged: ['product_group_id'] },
)

/** Picks and converts the product's fields from what the editor or a spreadsheet sent. */
export const readProduct = (sent: object) => parseForm(emptyProduct as unknown as Product, sent)

/** Suppliers' prices are kept in the product's purchase currency: converts them when it changes. */
function convertQuotations({ id, purchaseCurrency: from }: StoredProduct, to?: string) {
  if (!from || !to || from === to) return
  for (const { id: quotation, price } of supplierProducts.by('productid', id).slice())
    if (price) supplierProducts.save({ id: quotation, price: divided(price * rateOf(from), rateOf(to)) })
}

/** Stores some fields of a product, logs their old values and notes who set the purchase price. */
export function changeProduct(previous: StoredProduct, fields: Partial<Product>, { user }: Pick<Call, 'user'>) {
  convertQuotations(previous, fields.purchaseCurrency)
  const { id } = previous
  const former = products.asStored(id)
  const priced = 'purchase' in fields && fields.purchase !== previous.purchase
  const product = products.save({
    ...fields,
    id,
    ...(priced && { lastEditPurchaseUserid: user.id, lastEditPurchaseTime: now() }),
  })
  const changed = changedFields([former, products.asStored(id)], loggedFields)
  if (changed.length) productChanges.add({ productid: id, user_id: user.id, createTime: now(), fields: changed })
  return product
}

/** Refuses selling prices without a currency: they would count in the base currency. */
export function checkCurrency(...list: Pick<Product, 'cname' | 'productCode' | 'price' | 'currency'>[]) {
  const lacking = list.filter(({ price, currency }) => price && !currency)
  if (lacking.length) refuse('缺少销售币种：{}', lacking.map(nameWithCode).join(', '))
}

/** The code of a product for which nobody has typed one. */
export const generatedCode = (id: number) => `P${1000 + id}`

/** The code of the next product. If somebody has typed it for another one, "-1" is added. */
function nextCode() {
  let code = generatedCode(products.next)
  while (products.by('productCode', code).length) code += '-1'
  return code
}

/** Adds a product, and gives it a code if it has none. */
export function addProduct(fields: Omit<Product, 'id'>, is_del: 0 | 1, { user }: Pick<Call, 'user'>): StoredProduct {
  const priced = fields.purchase !== null
  return products.add({
    ...fields,
    productCode: fields.productCode || nextCode(),
    is_del,
    lastEditPurchaseUserid: priced ? user.id : 0,
    lastEditPurchaseTime: priced ? now() : '',
    gmt_create: now(),
  })
}

/** Another product with the same name, model, specification and market. */
const duplicateOf = (product: Pick<Product, 'cname' | 'model_number' | 'standard' | 'market'>, id?: number) =>
  products
    .by('cname', product.cname)
    .find(
      (other) =>
        other.id !== id &&
        other.model_number === product.model_number &&
        other.standard === product.standard &&
        other.market === product.market,
    )

/** A product's units need different names: documents find the unit by its name. */
export function checkUnits(names: string[]) {
  const duplicate = names.find((name, at) => name && names.indexOf(name) !== at)
  if (duplicate) refuse('此产品已有单位{}', duplicate)
}

/** Products need different codes: price sheets and stock-in find them by the code. */
const isCodeTaken = ({ productCode }: Pick<Product, 'productCode'>, id?: number) =>
  !!productCode && products.by('productCode', productCode).some((other) => other.id !== id)

function store(form: { id?: unknown }, units: { cname: string }[], discounts: object[], is_del: 0 | 1, { user }: Call) {
  const fields = readProduct(form)
  const previous = products.get(form.id)
  if (form.id && !previous) refuse('产品不存在或已被删除')
  checkUnits([
    fields.unitCname,
    ...(previous ? productUnits.by('productid', previous.id) : units).map(({ cname }) => cname),
  ])
  if (fields.productCode !== previous?.productCode && isCodeTaken(fields, previous?.id))
    refuse('物料编码{}已被使用', fields.productCode)
  const stored = previous ? changeProduct(previous, fields, { user }) : addProduct(fields, is_del, { user })
  if (!previous) {
    for (const unit of units) addUnit(stored.id, unit)
    for (const discount of discounts) addDiscount(stored.id, discount)
  }
  return stored
}

export const addUnit = (productid: number, unit: object) =>
  productUnits.add({
    ...parseForm({ cname: '', ename: '', beishu: 1, remark: '' }, unit),
    productid,
    createTime: now(),
  })

export const addDiscount = (productid: number, row: object) =>
  productDiscounts.add({ ...parseForm({ amount: 0, discount: 0, remark: '' }, row), productid, gmt_create: now() })

export function saveCustomValue(field: object, productid: number) {
  const { customFieldid, value } = parseForm({ customFieldid: 0, value: '' }, field)
  const stored = customFieldValues.by('productid', productid).find((entry) => entry.customFieldid === customFieldid)
  customFieldValues.save({ id: stored?.id, customFieldid, productid, value })
}

const savedAnswer = (product: StoredProduct, { user }: Call) => data({ code: 1, product: productRow(product, user) })

actions({
  'product/save'(call) {
    // Only the form of a new product has this button.
    if (!call.args.id && !may(call.user, 'manageProducts'))
      refuse('您没有权限新增上架产品。请点击“保存为下架产品”，再请有“产品管理”权限的同事上架')
    call.need('manageProducts')
    const { punits, discountlist, customfields, checkRepeat, ...form } = call.args
    const product = readProduct(form)
    if (!product.cname) refuse('请输入中文名')
    if (checkRepeat && duplicateOf(product, Number(form.id))) return data({ code: 2 })
    const stored = store(form, punits ?? [], discountlist ?? [], 0, call)
    for (const field of customfields ?? []) saveCustomValue(field, stored.id)
    return savedAnswer(stored, call)
  },

  /** Salespeople may add products for their quotations; changing one needs a right. */
  'product/addProduct2'(call) {
    const { punits = [], discountlist = [], form = {} } = call.args
    if (form.id) call.need('manageProducts')
    if (!form.cname) refuse('请输入中文名')
    return savedAnswer(store(form, punits, discountlist, 1, call), call)
  },
})
