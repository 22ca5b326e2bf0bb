import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { Product, ProductGroup } from '../../src/products/products.types'
import { actions, pages, refuse, type Call } from '../actions'
import { completion } from '../completing'
import { roundFloat } from '../flow/amounts'
import { seesFigure, unitNamed } from '../flow/goods'
import { listProducts } from '../flow/lists/products'
import { productGroups, products, supplierProducts, type StoredProduct } from '../flow/records'
import { currencyList, units } from '../flow/terms'
import { importRows, templateFile, type ImportColumn } from '../imports'
import { normalized } from '../lists'
import { linkSupplier, suppliersNamed } from '../purchasing/suppliers'
import { orgset } from '../seed/organisation'
import { exportSheet } from '../sheets'
import { textIn } from '../texts'
import { addProduct, changeProduct, checkCurrency, generatedCode, readProduct } from './save'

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
  { title: '报关品名', field: 'clearanceName' },
  // Sheets without these very titles may have the figures of an article, not of its package.
  { title: '包装内数量', field: 'packNum', holds: 'number' },
  { title: '包装毛重(kg)', field: 'weight', holds: 'number' },
  { title: '包装净重(kg)', field: 'netweight', holds: 'number' },
  { title: '包装长(cm)', field: 'length', holds: 'number' },
  { title: '包装宽(cm)', field: 'width', holds: 'number' },
  { title: '包装高(cm)', field: 'height', holds: 'number' },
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
const group: Column = {
  title: '产品组',
  field: 'product_group_id',
  values: () => productGroups.rows.map(groupTitle),
}
const supplierColumn = { title: '供应商', also: ['工厂'], field: 'supplierid', width: 30 }
const importColumns = [...columns, group, supplierColumn]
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

const log = { kind: 'productImport' as const, wrap: (remark: string) => ({ remark }) }
const recordOf = (fields: Column[], cells: Record<string, string>): Record<string, string | number> =>
  Object.fromEntries(fields.filter(({ title }) => cells[title]).map(({ title, field }) => [field, cells[title]]))

type Contents = Record<string, string | number | undefined>

/**
 * What a product says in the columns of a sheet, as texts. These count as missing: the currency of a missing price, the code that
 * the service has given, and figures of 0, except rates.
 */
function contentsOf(product: StoredProduct): Contents {
  const { id, productCode, price, currency, purchase, purchaseCurrency } = product
  const { basicCurrency } = orgset()
  const known = {
    ...product,
    productCode: productCode === generatedCode(id) ? '' : productCode,
    currency: price ? currency || basicCurrency : '',
    purchaseCurrency: purchase ? purchaseCurrency || basicCurrency : '',
  }
  const textOf = ({ field, holds }: Column) =>
    String((holds === 'rate' ? known[field] : known[field] || '') ?? '').trim()
  return Object.fromEntries([...columns, group].map((column) => [column.field, textOf(column)]))
}
const compared = (stored: StoredProduct, sent: Product) => [contentsOf(stored), contentsOf({ ...sent, id: stored.id })]

/** The columns in which a stored product and a row have different contents. */
function differing(stored: StoredProduct, sent: Product, among = columns) {
  const [known, given] = compared(stored, sent)
  return among.filter(({ field }) => known[field] && given[field] && known[field] !== given[field])
}

/** If these differ, it is another product, or the row's prices and sizes are for another currency, unit or package. */
const decisiveFields = 'cname model_number standard market productCode unitCname currency purchaseCurrency packNum'
const decisive = columns.filter(({ field }) => decisiveFields.split(' ').includes(field))

/**
 * The stored product that a row is about: the one with its code or, with `checkRepeat`, with its name, model, market and
 * specification, which one of both may lack. `done` has the products of earlier rows: no two rows are about the same one.
 */
function findStored(sent: Product, done: Set<number>, { args, language }: Call): StoredProduct | undefined {
  const coded = sent.productCode ? products.by('productCode', sent.productCode) : []
  const namesakes = products
    .by('cname', args.checkRepeat === 'true' && !coded.length ? sent.cname : '')
    .filter(({ model_number, market }) => model_number === sent.model_number && market === sent.market)
  const repeated = [...coded, ...namesakes.filter(({ standard }) => standard.trim() === sent.standard.trim())]
  const alike = repeated.length ? repeated : namesakes.filter(({ standard }) => !standard || !sent.standard)
  const free = alike.filter(({ id }) => !done.has(id))
  const equal = free.find((stored) => !differing(stored, sent).length)
  if (equal) return equal
  const fitting = free.filter((stored) => !differing(stored, sent, decisive).length)
  if (fitting.length === 1 || (fitting.length && repeated.length)) return fitting[0]
  if (!repeated.length) return
  const titles = free.length ? differing(free[0], sent, decisive).map(({ title }) => textIn(language, title)) : []
  const reason = titles.length ? textIn(language, '，已有其他内容，未改：{}', titles.join(', ')) : ''
  refuse('{}已存在{}', nameWithCode(repeated[0]), reason)
}

/** Gives a stored product what it lacks, and returns the message for the log. */
function complete(stored: StoredProduct, sent: Product, supplierid: number | undefined, call: Call) {
  const { missingFields, summary } = completion(call)
  const [known, given] = compared(stored, sent)
  const linked = supplierProducts.by('productid', stored.id).map((quotation) => quotation.supplierid)
  known.supplierid = linked.find((id) => id === supplierid) ?? linked[0]
  const { supplierid: added, ...fields } = missingFields<Contents>(known, { ...given, supplierid }, importColumns)
  if (added) linkSupplier(Number(added), stored.id)
  if (Object.keys(fields).length) {
    // A profit rate that somebody has typed stays in use: the selling price is calculated with it.
    const isFixed = fields.price && (!known.basic_profit || known.basic_profit === given.basic_profit)
    const price_type = isFixed ? 1 : stored.price_type
    const unitEname = fields.unitCname ? sent.unitEname : stored.unitEname
    changeProduct(stored, readProduct({ ...stored, ...fields, unitEname, price_type }), call)
  } else if (!added) refuse('{}已存在{}', nameWithCode(stored), summary())
  return ['{}已存在{}', nameWithCode(products.get(stored.id)!), summary()] as [string, string, string]
}

/** A function that finds the supplier with a name. If there is none, or several, the log says so once. */
function supplierFinder() {
  const found = new Map<string, number | undefined>()
  return (name: string, warn: (...said: [text: string, name: string]) => void) => {
    if (name && !found.has(name)) {
      const [supplier, other] = suppliersNamed(name)
      if (!supplier) warn('供应商“{}”不存在，产品未关联供应商', name)
      if (other) warn('有多个供应商“{}”，产品未关联供应商', name)
      found.set(name, other ? undefined : supplier?.id)
    }
    return found.get(name)
  }
}

actions({
  'product/exportProductList'(call) {
    const shown = columns.map(({ title }) => seesFigure(call.user, title))
    const rows = listProducts(call.args, call).map((product) => [
      ...columns.map(({ field }, at) => (shown[at] ? (product[field] as string | number | null) : null)),
      groupTitleOf(product),
    ])
    return exportSheet(call, '产品', [...columns, group], rows)
  },

  /** Stored products get what they lack. */
  'product/importProduct'(call) {
    call.need('manageProducts')
    const done = new Set<number>()
    const findSupplier = supplierFinder()
    return importRows(call, { columns: importColumns, ...log }, ({ cells }, _further, warn) => {
      const { ename: unitEname } = units.find(({ cname }) => cname === cells.单位)!
      const sent = readProduct({
        purchaseCurrency: orgset().basicCurrency,
        ...recordOf(columns, cells),
        unitEname,
        price_type: Number(cells.销售单价) ? 1 : 2,
        product_group_id: productGroups.find((productGroup) => groupTitle(productGroup) === cells.产品组)?.id,
      })
      checkCurrency(sent)
      const stored = findStored(sent, done, call)
      return () => {
        const supplierid = findSupplier(cells.供应商, warn)
        if (!stored) {
          const added = addProduct(sent, 0, call)
          done.add(added.id)
          if (supplierid) linkSupplier(supplierid, added.id)
          return ['{}导入成功', nameWithCode(added)]
        }
        done.add(stored.id)
        return complete(stored, sent, supplierid, call)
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

pages({ [`assets/${template}`]: () => templateFile(template, importColumns) })
