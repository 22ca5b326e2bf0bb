import dayjs from 'dayjs'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { Product, ProductGroup } from '../../src/products/products.types'
import { actions, data, done, pages, refuse, type Call } from '../actions'
import { roundFloat } from '../flow/amounts'
import { seesFigure, unitNamed } from '../flow/goods'
import { listProducts } from '../flow/lists/products'
import {
  bomLines,
  customFieldValues,
  inquiryProducts,
  offerProducts,
  productDiscounts,
  productFiles,
  productGroups,
  products,
  productUnits,
  purchaseProducts,
  supplierProducts,
  suppliers,
  warebatches,
  waybillProducts,
} from '../flow/records'
import { currencyList, units } from '../flow/terms'
import { companyProducts } from '../customers/records'
import { normalized } from '../lists'
import { idList } from '../records'
import { orgset } from '../seed/organisation'
import { importRows, templateFile, type ImportColumn } from '../imports'
import { exportSheet } from '../sheets'
import { textIn } from '../texts'
import { addProduct, changeProduct, duplicateOf, isCodeTaken, readProduct } from './save'

const chosenProducts = ({ args, need }: Call) => {
  need('manageProducts')
  return idList(args.ids).map((id) => products.get(id) ?? refuse('产品不存在或已被删除'))
}

const shelve = (is_del: 0 | 1, text: string) => (call: Call) => {
  const rows = chosenProducts(call)
  for (const { id } of rows) products.save({ id, is_del })
  return data({ msg: textIn(call.language, text, rows.length) })
}

interface Column extends ImportColumn {
  field: keyof Product
}
const currencies = () => currencyList().map(({ ename }) => ename)
const columns: Column[] = [
  { title: '中文名', field: 'cname', required: true, width: 26 },
  { title: '型号', field: 'model_number', required: true, holds: 'text' },
  {
    title: '单位',
    field: 'unitCname',
    required: true,
    values: () => units.rows.map(({ cname }) => cname),
    find: (text) => units.find(({ ename }) => normalized(ename) === normalized(text))?.cname,
  },
  { title: '适用市场', field: 'market', required: true, values: () => ['出口', '内销', '出口内销'] },
  { title: '价格术语', field: 'price_term', required: true },
  { title: '增值税率', field: 'VAT_rate', required: true, holds: 'rate' },
  { title: '英文名', field: 'ename', width: 26 },
  { title: '物料编码', field: 'productCode', holds: 'text' },
  { title: '规格', field: 'standard', width: 30, holds: 'text' },
  { title: '销售币种', field: 'currency', values: currencies },
  { title: '销售单价', field: 'price', holds: 'number' },
  { title: '采购币种', field: 'purchaseCurrency', values: currencies },
  { title: '标准采购价', field: 'purchase', holds: 'number' },
  { title: '基本利润率%', field: 'basic_profit', holds: 'rate' },
  { title: 'HS编码', field: 'hs_code' },
  { title: '退税率', field: 'export_rebate_rate', holds: 'rate' },
  { title: '出口关税', field: 'export_tax_rate', holds: 'rate' },
]
/** Two groups may share a name: then the name of the group above stands before it. */
const groupTitle = ({ name, parentid }: ProductGroup) => {
  const above = productGroups.by('name', name).length > 1 && productGroups.get(parentid)
  return above ? `${above.name} / ${name}` : name
}
function groupTitleOf({ product_group_id }: Pick<Product, 'product_group_id'>) {
  const group = productGroups.get(product_group_id)
  return group ? groupTitle(group) : ''
}
const group = { title: '产品组', values: () => productGroups.rows.map(groupTitle) }
const template = '沃岚德产品导入模板.xlsx'

/** The columns of a price sheet; `also` are the titles that they have in exported sheets. */
const priceColumns: Column[] = [
  { title: '物料编码', field: 'productCode', required: true, holds: 'text' },
  { title: '销售币种', field: 'currency', values: currencies },
  { title: '销售单价', also: ['单价'], field: 'price', holds: 'number' },
  { title: '采购币种', field: 'purchaseCurrency', values: currencies },
  { title: '标准采购价', also: ['采购价'], field: 'purchase', holds: 'number' },
  { title: '标准采购价有效期', also: ['采购价有效期'], field: 'purchaseValidDate', holds: 'day' },
]
/** The unit that the prices of a price sheet are for; without one, the product's own. */
const priceUnit = { title: '单位' }

/** Refuses selling prices without a currency: they would count in the base currency. */
function checkCurrency(...list: Pick<Product, 'cname' | 'productCode' | 'price' | 'currency'>[]) {
  const lacking = list.filter(({ price, currency }) => price && !currency)
  if (lacking.length) refuse('{}：缺少销售币种', lacking.map(nameWithCode).join(', '))
}

const log = { kind: 'productImport' as const, wrap: (remark: string) => ({ remark }) }
const recordOf = (fields: Column[], cells: Record<string, string>): Record<string, string | number> =>
  Object.fromEntries(fields.filter(({ title }) => cells[title]).map(({ title, field }) => [field, cells[title]]))

actions({
  'product/deleteProduct': shelve(1, '已下架{}个产品'),
  'product/undeleteProduct': shelve(0, '已上架{}个产品'),

  'product/delProduct'(call) {
    const rows = chosenProducts(call)
    const namesOf = (group: typeof rows) => group.map(nameWithCode).join(', ')
    const used = rows.filter(
      ({ id }) =>
        [offerProducts, purchaseProducts, waybillProducts].some(
          (lines) => (lines as typeof offerProducts).by('product_id', id).length,
        ) ||
        inquiryProducts.by('productid', id).length ||
        warebatches.by('productid', id).length,
    )
    if (used.length) refuse('{}已有库存或单据，不能删除', namesOf(used))
    const parts = rows.filter(({ id }) => bomLines.by('child_product_id', id).length)
    if (parts.length) refuse('{}是组装产品的子产品，不能删除', namesOf(parts))
    for (const { id } of rows) {
      for (const related of [productUnits, productDiscounts, customFieldValues, supplierProducts, companyProducts]) {
        related.remove((related as typeof productUnits).by('productid', id).map((row) => row.id))
      }
      productFiles.remove(productFiles.by('source_id', id).map((row) => row.id))
      bomLines.remove(bomLines.by('product_id', id).map((row) => row.id))
      products.remove(id)
    }
    return done()
  },

  'product/updateProductAttr'(call) {
    const value = Number(call.args.value)
    if (!(value >= 0)) refuse('请输入正确的单价')
    const chosen = chosenProducts(call)
    const changes: Partial<Product> = call.args.type === 'purchase' ? { purchase: value } : { price: value }
    if (changes.price) {
      checkCurrency(...chosen.map((product) => ({ ...product, ...changes })))
      // Replaces a price that was calculated from the costs.
      changes.price_type = 1
    }
    for (const product of chosen) changeProduct(product, changes, call)
    return done()
  },

  'SupplierProduct/adds'({ id, args, need }) {
    need('manageProducts', 'buy')
    const supplier = suppliers.get(id) ?? refuse('参数错误')
    const linked = supplierProducts.by('supplierid', supplier.id).map(({ productid }) => productid)
    const added = idList(args.productidlist).filter((productid) => !linked.includes(productid))
    for (const productid of added) {
      supplierProducts.add({
        supplierid: supplier.id,
        productid,
        price: null,
        deliveryDay: null,
        remark: '',
        priceUpdateTime: '',
        createTime: dayjs().unix(),
      })
    }
    return data(added.length)
  },

  'product/exportProductList'(call) {
    const shown = columns.map(({ title }) => seesFigure(call.user, title))
    const rows = listProducts(call.args, call).map((product) => [
      ...columns.map(({ field }, at) => (shown[at] ? (product[field] as string | number | null) : null)),
      groupTitleOf(product),
    ])
    return exportSheet(call, '产品', [...columns, group], rows)
  },

  'product/importProduct'(call) {
    call.need('manageProducts')
    return importRows(call, { columns: [...columns, group], ...log }, ({ cells }) => {
      const { ename: unitEname } = units.find(({ cname }) => cname === cells.单位)!
      const product = readProduct({
        purchaseCurrency: orgset().basicCurrency,
        ...recordOf(columns, cells),
        unitEname,
        price_type: Number(cells.销售单价) ? 1 : 2,
        product_group_id: productGroups.find((productGroup) => groupTitle(productGroup) === cells.产品组)?.id,
      })
      checkCurrency(product)
      if (call.args.checkRepeat === 'true' && duplicateOf(product)) refuse('{}已存在', nameWithCode(product))
      if (isCodeTaken(product)) refuse('{}已存在', product.productCode)
      return () => {
        addProduct(product, 0, call)
        return ['{}导入成功', nameWithCode(product)]
      }
    })
  },

  'product/modifyProductByExcel'(call) {
    call.need('manageProducts')
    return importRows(call, { columns: [...priceColumns, priceUnit], ...log }, ({ cells }) => {
      const [product] = products.by('productCode', cells.物料编码)
      if (!product) refuse('“{}”不存在', cells.物料编码)
      const { productCode: _, ...changes } = recordOf(priceColumns, cells)
      const { beishu } = unitNamed(cells.单位 || product.unitCname, product)
      for (const field of ['price', 'purchase']) {
        if (changes[field]) changes[field] = roundFloat(Number(changes[field]) / beishu)
      }
      const next = readProduct({ ...product, ...changes })
      if (next.price && next.price !== product.price) {
        checkCurrency(next)
        // Replaces a price that was calculated from the costs.
        next.price_type = 1
      }
      return () => {
        const isChanged = priceColumns.some(({ field }) => String(next[field] ?? '') !== String(product[field] ?? ''))
        if (isChanged) changeProduct(product, next, call)
        return [isChanged ? '{}已修改' : '{}没有变化', nameWithCode(product)]
      }
    })
  },
})

pages({ [`assets/${template}`]: () => templateFile(template, [...columns, group]) })
