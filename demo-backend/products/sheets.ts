import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { Product, ProductGroup } from '../../src/products/products.types'
import { actions, pages, refuse, type Call } from '../actions'
import { withoutZeros } from '../cells'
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

const hasLostZeros = (stored: unknown, sent: unknown) => stored !== sent && stored === withoutZeros(String(sent))

/** The contents of both. A stored code or size that has lost its leading zeros counts as missing. */
function compared(stored: StoredProduct, sent: Product) {
  const [known, given] = [contentsOf(stored), contentsOf({ ...sent, id: stored.id })]
  for (const field of ['productCode', 'standard']) if (hasLostZeros(known[field], given[field])) known[field] = ''
  return [known, given]
}

/** The columns in which a stored product and a row have different contents. */
function differing(stored: StoredProduct, sent: Product, among = columns) {
  const [known, given] = compared(stored, sent)
  return among.filter(({ field }) => known[field] && given[field] && known[field] !== given[field])
}

const columnsOf = (fields: string) => columns.filter(({ field }) => fields.split(' ').includes(field))
/** If these differ, the row's prices and sizes are for another currency, unit or package, or for another product. */
const decisive = columnsOf('standard market productCode unitCname currency purchaseCurrency packNum')
const packageFigures = columnsOf('packNum weight netweight length width height')
/** These may differ between the colours or sizes of a model. */
const variable = [...columnsOf('ename price purchase'), ...packageFigures]

/** Whether a row has figures of the stored package, and may complete them: all that both have are the same, or none is stored. */
function isSamePackage([known, given]: Contents[]) {
  const stored = packageFigures.filter(({ field }) => known[field])
  const common = stored.filter(({ field }) => given[field])
  return common.length ? common.every(({ field }) => known[field] === given[field]) : !stored.length
}

type SentProduct = Product & Pick<StoredProduct, 'standardUnknown'>
const lacksStandard = ({ standard, standardUnknown }: SentProduct) => !!standardUnknown && !standard

/**
 * The stored product that a row is about: the one with its code or, with `checkRepeat`, the one on the shelf with its name, model,
 * specification and market. `done` has the products of earlier rows: no two rows are about the same one.
 */
function findStored(sent: SentProduct, done: Set<number>, { args, language }: Call): StoredProduct | undefined {
  const isNamesake = ({ cname, model_number }: Product) => cname === sent.cname && model_number === sent.model_number
  const [coded] = sent.productCode ? products.by('productCode', sent.productCode) : []
  if (coded && !isNamesake(coded)) refuse('物料编码已用于{}', nameWithCode(coded))
  if (coded?.is_del) refuse('{}已下架，请先上架', nameWithCode(coded))

  const isFree = ({ id }: StoredProduct) => !done.has(id)
  const isRepeated = (stored: StoredProduct) =>
    args.checkRepeat === 'true' && !stored.is_del && isNamesake(stored) && stored.market === sent.market
  const repeated = products.by('cname', sent.cname).filter(isRepeated)
  const equal = repeated.filter(({ standard }) => standard.trim() === sent.standard.trim())
  const isMended = (stored: StoredProduct) => isFree(stored) && hasLostZeros(stored.standard, sent.standard)
  const same = coded ? [coded] : equal.length ? equal : repeated.filter(isMended)
  // Another code is that of another colour or size.
  const mayBeSent = ({ id, productCode }: StoredProduct) => !sent.productCode || productCode === generatedCode(id)
  const others = same.length ? [] : repeated.filter(mayBeSent)
  const [unclear] = coded || same.some(isFree) ? [] : [...same, ...others]
  if (unclear && lacksStandard(sent)) refuse('{}已存在，表格缺少“规格”列', nameWithCode(unclear))
  const free = [...same, ...others.filter(lacksStandard)].filter(isFree)
  const columnsToAgree = same.length ? decisive : [...decisive, ...variable]
  const findAgreeing = (among: Column[]) => free.find((stored) => !differing(stored, sent, among).length)
  const found = findAgreeing(columns) ?? findAgreeing(columnsToAgree)
  if (found || !(same.length || free.length)) return found
  const titles = free.length ? differing(free[0], sent, columnsToAgree).map(({ title }) => textIn(language, title)) : []
  const reason = titles.length ? textIn(language, '，已有其他内容，未改：{}', titles.join(', ')) : ''
  refuse('{}已存在{}', nameWithCode(free[0] ?? same[0]), reason)
}

/** Gives a stored product what it lacks, and returns the message for the log. */
function complete(stored: StoredProduct, sent: Product, supplierid: number | undefined, call: Call) {
  const { missingFields, summary } = completion(call)
  const [known, given] = compared(stored, sent)
  // Several factories may make a product.
  known.supplierid = supplierProducts
    .by('productid', stored.id)
    .find((link) => link.supplierid === supplierid)?.supplierid
  // What the stored package lacks isn't taken from another one.
  if (!isSamePackage([known, given])) for (const { field } of packageFigures) known[field] ||= '-'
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

/** A unit of many pieces, such as 百个, 千件 or "1000 PCS"; 千克 is none. */
const isOfMany = (unit: string) => /^(?!千克)[\d百千万]/.test(unit)

/** A function that says in the log, once for each unit of many pieces, that packages are counted in it, too. */
function packageRemark({ language }: Call) {
  const told = new Set<string>()
  return ({ packNum, unitCname, unitEname }: Product, warn: (...said: [string, ...unknown[]]) => void) => {
    if (!packNum || !isOfMany(unitCname) || told.has(unitCname)) return
    told.add(unitCname)
    warn('包装内数量按产品单位计：每包装{} {}', packNum, (language === 'en' && unitEname) || unitCname)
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
    const remarkPackage = packageRemark(call)
    return importRows(call, { columns: importColumns, ...log }, ({ cells }, _further, warn) => {
      const { ename: unitEname } = units.find(({ cname }) => cname === cells.单位)!
      const product = readProduct({
        purchaseCurrency: orgset().basicCurrency,
        ...recordOf(columns, cells),
        unitEname,
        price_type: Number(cells.销售单价) ? 1 : 2,
        product_group_id: productGroups.find((productGroup) => groupTitle(productGroup) === cells.产品组)?.id,
      })
      const sent: SentProduct = { ...product, ...(cells.规格 === undefined && { standardUnknown: true }) }
      checkCurrency(sent)
      const stored = findStored(sent, done, call)
      return () => {
        const supplierid = findSupplier(cells.供应商, warn)
        remarkPackage(sent, warn)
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
      for (const [field, currency] of [
        ['price', 'currency'],
        ['purchase', 'purchaseCurrency'],
      ]) {
        if (changes[field]) changes[field] = roundFloat(Number(changes[field]) / beishu)
        // Beside an empty price, it would turn the stored USD 118 into EUR 118.
        else delete changes[currency]
      }
      const next = readProduct({ ...product, ...changes })
      if (next.price && next.price !== product.price) {
        checkCurrency(next)
        // Replaces a price that was calculated from the costs.
        next.price_type = 1
      }
      return () => {
        const changed = priceColumns.flatMap(({ title, field }) => {
          const [before, after] = [product, next].map((version) => String(version[field] ?? '') || '–')
          return before === after ? [] : `${textIn(call.language, title)} ${before} → ${after}`
        })
        if (!changed.length) return ['{}没有变化', nameWithCode(product)]
        changeProduct(product, next, call)
        return ['{}已修改：{}', nameWithCode(product), changed.join(', ')]
      }
    })
  },
})

pages({ [`assets/${template}`]: () => templateFile(template, importColumns) })
