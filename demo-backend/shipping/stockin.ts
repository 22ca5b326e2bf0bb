import { toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { PurchaseLineRow } from '../../src/purchasing/purchasing.types'
import type { StockInLine } from '../../src/shipping/stockin/stockin.api'
import { actions, data, done, pages, refuse, type Call } from '../actions'
import { withoutZeros } from '../cells'
import { roundFloat } from '../flow/amounts'
import { isPurchaseInForce } from '../flow/approvals'
import { parseForm } from '../flow/forms'
import { redactCosts, seesFigure, unitNamed } from '../flow/goods'
import { purchaseLineRow } from '../flow/lists/purchases'
import { findBatch, moveStock, type Goods } from '../flow/moves'
import { products, purchaseProducts, purchases, warebatches } from '../flow/records'
import { importRows, templateFile, type ImportColumn } from '../imports'
import { basePrice } from '../purchasing/costs'
import { collection, idList, type Row } from '../records'
import type { User } from '../seed/organisation'
import { purchaseInBase } from '../sales/prices'
import { textIn } from '../texts'

const mayStockIn = ({ need }: Call) => need('manageProducts', 'followOrders', 'buy', 'addDispatches')

const emptyStockIn = {
  productid: 0,
  num: 0,
  batch: '',
  batchdesc: '',
  price: null as number | null,
  rebatePrice: 0,
  vatrate: 0,
  shelfNum: '',
  remark: '',
  supplierCompanyName: '',
  purchaseproductid: 0,
  purchaseCode: '',
}

/**
 * Price and rebate price for each standard unit. Goods without a price cost what their purchase order says, else as much as
 * their batch, which may be one of `batches`, else the product's standard purchase price. Users who may not see purchase prices
 * send 0 for them.
 */
function costOf(
  line: typeof emptyStockIn,
  bought: PurchaseLineRow | undefined,
  user: User,
  batches: readonly Goods[] = warebatches.by('productid', line.productid),
): Pick<Goods, 'price' | 'rebatePrice'> {
  const price = seesFigure(user, '采购价') ? line.price : bought ? null : line.price || null
  if (price !== null) {
    const each = (one: number) => roundFloat(one / (bought?.beishu ?? 1))
    return { price: each(price), rebatePrice: each(line.rebatePrice) }
  }
  const batch = batches.find((other) => other.productid === line.productid && other.batch === line.batch.trim())
  if (batch && !bought) return { price: batch.price, rebatePrice: batch.rebatePrice }
  const usual = bought ? basePrice(bought, bought) : (purchaseInBase(products.get(line.productid)!) ?? 0)
  return { price: usual, rebatePrice: usual }
}

/** Books a line into stock. Quantity and prices of purchased goods are in the unit of the purchase line. */
function store(sent: Partial<StockInLine>, { user }: Call) {
  const line = parseForm(emptyStockIn, sent)
  const product = products.get(line.productid) ?? refuse('参数错误')
  if (!(line.num > 0) || !isFinite(line.num)) refuse('{}：数量必须大于0', nameWithCode(product))
  if (!((line.price ?? 0) >= 0) || !(line.vatrate >= 0)) refuse('{}：价格和增值税不能小于0', nameWithCode(product))
  const stored = purchaseProducts.get(line.purchaseproductid)
  const bought = stored && purchaseLineRow(stored)
  if (line.purchaseproductid && bought?.product_id !== product.id) refuse('参数错误')
  if (bought && !(isPurchaseInForce(purchases.get(bought.purchaseid)!) && bought.allowDelivery))
    refuse('只能将质检通过的采购产品入库')
  const num = toStandardUnits(line.num, bought?.beishu ?? 1)
  if (bought && num > toStandardUnits(bought.shengyushuliang, bought.beishu)) {
    refuse('{}：采购单{}的剩余数量不足，请先修改采购单的数量', nameWithCode(product), bought.purchaseCode)
  }
  const { batchdesc, shelfNum, remark, supplierCompanyName, purchaseproductid, purchaseCode, vatrate } = line
  const { price, rebatePrice } = costOf(line, bought, user)
  const batch = line.batch.trim()
  moveStock({ productid: product.id, batch, batchdesc, price, rebatePrice, vatrate }, num, {
    shelfNum,
    remark,
    supplierCompanyName,
    purchaseproductid,
    purchaseCode,
    user_id: user.id,
  })
}

interface Column extends ImportColumn {
  field: keyof StockInLine
}
const columns: Column[] = [
  { title: '物料编码', field: 'productCode', required: true, holds: 'text' },
  { title: '入库数量', field: 'num', required: true, holds: 'number' },
  { title: '单位', field: 'unitCname' },
  { title: '批次', field: 'batch' },
  { title: '批次说明', field: 'batchdesc', width: 30 },
  { title: '采购单价', field: 'price', holds: 'number' },
  { title: '增值税', field: 'vatrate', holds: 'rate' },
  { title: '货架号', field: 'shelfNum', holds: 'text' },
  { title: '供应商', field: 'supplierCompanyName', width: 30 },
  { title: '备注', field: 'remark', width: 30 },
]
const template = '沃岚德入库模板.xlsx'

/**
 * Rows of spreadsheets that are already in stock, so that none is booked twice: after a lost answer or a double click, or when
 * the sheet is imported again with further rows.
 */
const stockedRows = collection<Row & { text: string }>('stockedRows')
const formerText = ({ text }: { text: string }) => text.split('|').map(withoutZeros).join('|')

/** Turns a row of the spreadsheet into a line of the screen, which has standard units. */
function readLine(cells: Record<string, string>): StockInLine {
  const product = products.by('productCode', cells.物料编码)[0] ?? refuse('“{}”不存在', cells.物料编码)
  const given = Object.fromEntries(columns.map(({ title, field }) => [field, cells[title] ?? '']))
  const { id: productid, cname, model_number, standard, unitCname, unitEname } = product
  const { num, price, ...line } = parseForm({ ...emptyStockIn, vatrate: product.VAT_rate ?? 0 }, given)
  if (!(num > 0)) refuse('{}：数量必须大于0', nameWithCode(product))
  const { beishu } = unitNamed(cells.单位 || unitCname, product)
  const priceEach = price === null ? null : roundFloat(price / beishu)
  return {
    ...line,
    type: '导入入库',
    productid,
    productCode: cells.物料编码,
    cname,
    model_number,
    standard,
    unitCname,
    unitEname,
    num: toStandardUnits(num, beishu),
    price: priceEach,
    rebatePrice: priceEach,
    purchaseproductid: undefined,
    priceReadonly: false,
  }
}

actions({
  /** Purchase price (`Item1`) and rebate price (`Item2`) of purchase lines, in the currency and unit of the purchase. */
  'purchase/calProductPrice': ({ args, user }) =>
    data(
      Object.fromEntries(
        idList(args.ids).map((id) => {
          const [{ price }] = redactCosts(user, [purchaseProducts.get(id) ?? refuse('参数错误')])
          return [id, { Item1: price, Item2: price }]
        }),
      ),
    ),

  /** Books the lines one after the other. A refused line ends this; the lines above it stay in stock. */
  'ware/inProStock'(call) {
    mayStockIn(call)
    for (const line of (call.args.list ?? []) as StockInLine[]) store(line, call)
    return done()
  },

  async 'ware/importProStock'(call) {
    mayStockIn(call)
    const [isStored, isShown] = ['2', '3'].map((op) => call.args.op === op)
    const read: StockInLine[] = []
    const batches: Goods[] = []
    const rules = {
      columns,
      kind: 'otherImport' as const,
      wrap: (remark: string) => ({ remark }),
      whole: true,
      unlogged: isShown,
    }
    const log = await importRows(call, rules, ({ cells }) => {
      const line = readLine(cells)
      const text = columns.map(({ title }) => cells[title] ?? '').join('|')
      if (stockedRows.by(formerText, formerText({ text })).length)
        refuse('{}：此行已入库；如又到了同样的货物，请在备注中注明', nameWithCode(line))
      const form = parseForm(emptyStockIn, line)
      // The lines above aren't in stock yet, but may name the same batch.
      const known = [...warebatches.by('productid', line.productid), ...batches]
      const goods = { ...form, ...costOf(form, undefined, call.user, known) }
      const batch = isShown ? undefined : findBatch(goods, known)
      batches.push(goods)
      return () => {
        if (isStored) {
          store(line, call)
          stockedRows.add({ text })
        }
        read.push(line)
        const message = isStored ? '{}已入库：{} {}，单价{}' : '{}可以入库：{} {}，单价{}'
        const unit = call.language === 'en' ? line.unitEname : line.unitCname
        const source = batch ? '按批次' : goods.price ? '按标准采购价' : '未填'
        const price = goods.price === line.price ? line.price : textIn(call.language, source)
        return [message, nameWithCode(line), line.num, unit, price]
      }
    })
    return isShown ? data(read) : log
  },
})

pages({ [`assets/${template}`]: () => templateFile(template, columns) })
