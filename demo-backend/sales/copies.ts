/*
 * Produces lines for the offer editor from other sources: an existing offer, an imported sheet, or
 * a file that shows or names products. Nothing is stored here; the results go back to the caller.
 * Sheet and file lines start from `newLine`, while a copied offer reuses its own lines. Copied and
 * sheet lines are then overlaid with `lastDeal` for the customer and product. For sheets, a price
 * column is checked for companions that would change its meaning, and each code must lead to
 * exactly one product.
 */
import { isUtf8 } from 'node:buffer'
import { setTimeout as pause } from 'node:timers/promises'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { progressStates } from '../../src/foundation/util/stateCodes'
import { lineOf } from '../../src/sales/editor/newLine'
import { actions, data, refuse, type Call } from '../actions'
import { saysNothing } from '../cells'
import { companyProducts } from '../customers/records'
import { productRow, unitNamed } from '../flow/goods'
import { listProducts } from '../flow/lists/products'
import { products, type StoredProduct } from '../flow/records'
import { push } from '../push'
import { parseForm } from '../flow/forms'
import { importRows, plainHeading, type ImportColumn, type SheetRow } from '../imports'
import { groupsOf, normalized } from '../lists'
import { ownOffer, companyOfSeller } from './editor'
import { offerDetail } from './lists'
import { lastDeal } from './prices'
import { emptyOffer } from './save'

const columns: ImportColumn[] = [
  { title: '物料编码', also: ['客户物料编码', 'code', 'sku'], required: true, holds: 'text' },
  { title: '单价', also: ['unit price', 'u/p'], holds: 'number' },
  { title: '数量', also: ['quantity', 'qty', 'amount'], holds: 'number', mayBeThousands: true },
  { title: '单位', also: ['unit'], required: true },
  { title: '备注', also: ['remark', 'remarks'] },
]

/**
 * After "discount", "折扣" or the like, only words for prices, rates, amounts or currencies and then
 * digits may follow, up to the end of the heading. So "discountprice" and "折扣率" match, but
 * "discountnote" doesn't.
 */
const discountHeadings =
  /(^disc|discount(s|ed)?|折[扣后])(price|rate|percent(age)?|am(oun)?t|usd?|eur|rmb|cny|单?价|率|比例|百分比|金?额|美?元)*\d*$/
/**
 * Matches "per", "per100" or "priceper100", but not longer words that begin with "per".
 */
const quantityHeadings = /^(price)?per\d*$/
/** Refuses a column of discounts, or of the quantities that the prices are for, such as 100. */
function checkPriceColumn(heading: string, texts: string[], rows: SheetRow[]) {
  const holdsQuantities = quantityHeadings.test(plainHeading(heading))
  // "1", "pcs" or "1 pcs" for goods that are ordered in pcs. "1,000" may be a thousand.
  const isOne = (text: string, row: number) =>
    /^1([.,]00?)?$/.test(text) || [text, text.replace(/^1 ?/, '')].includes(normalized(rows[row].cells.单位))
  // Cells that say nothing or amount to zero change no price: "0%" and "usd 0.00" pass, "5%"
  // doesn't. A one is accepted only under a quantity heading, because as a discount it would
  // matter.
  const isHarmless = (text: string, row: number) =>
    saysNothing(text) ||
    /^(us\$|usd|eur|rmb|cny|元|[\p{Pd}\p{Sc}.,%/() 0])*$/u.test(text) ||
    (holdsQuantities && isOne(text, row))
  // Columns with other headings aren't judged here. A suspicious one is still accepted as long as
  // all its cells are harmless.
  if ((holdsQuantities || discountHeadings.test(plainHeading(heading))) && !texts.every(isHarmless))
    refuse('“{}”列会改变价格，请将单价改为一个单位的净价，并删除此列', heading)
}

const newLine = (product: StoredProduct, { user }: Call) =>
  lineOf(productRow(product, user, { withunit: 1, withimglist: 1 }))

/**
 * A function that finds a product by its own code or by the customer's code for it, and refuses a code that several products share.
 * Capital and small letters differ only where both are in use: "1m" and "1M" are two parts.
 */
function productFinder(companyId: number) {
  const customerCodes = companyProducts.by('company_id', companyId)
  const codes = [
    ...products.rows.map((product) => ({ code: product.productCode, product })),
    ...customerCodes.map(({ customerProductCode: code, productid }) => ({ code, product: products.get(productid)! })),
  ]
  // Two indexes over the same codes: one by exact spelling, one by normalized spelling.
  const exact = groupsOf(codes, ({ code }) => code)
  const alike = groupsOf(codes, ({ code }) => normalized(code))
  return (code: string) => {
    // The normalized index is asked only if the exact spelling finds nothing, so where "1m" and
    // "1M" both exist, each finds its own part. The set counts a product once even if its own code
    // and the customer's are the same. An unknown code gives an empty set and is refused below.
    const found = new Set((exact.get(code) ?? alike.get(normalized(code)))?.map(({ product }) => product))
    if (found.size > 1) refuse('“{}”有多个产品：{}', code, [...found].map(nameWithCode).join(', '))
    return [...found][0] ?? refuse('“{}”不存在', code)
  }
}

actions({
  'offer/importOffer'(call) {
    // Checks the caller's claim to the offer before its details are read under the id returned
    // here.
    const { id } = ownOffer(call, call.id)
    const { offer, productlist, costlist } = offerDetail({ ...call, args: { id, withunit: 1, withimglist: 1 } })
    // The copy gets no number, and its lines no ids, so that they don't point to the stored
    // originals. `lastDeal` comes after the copied line and overrides the fields it shares with
    // it. Purchase progress starts again at `none`, except for lines that need no purchase. Of the
    // costs, only names, sales amount and sales remark are taken.
    return data({
      offer: { ...parseForm(emptyOffer, offer), offer_number: '', label: offer.label },
      productlist: productlist.map((line) => ({
        ...line,
        ...lastDeal(offer.company_id, line.product_id),
        id: undefined,
        purchaseState: line.purchaseState === progressStates.needless ? progressStates.needless : progressStates.none,
      })),
      costlist: costlist.map(({ cname, ename, salemoney, saleremark }) => ({ cname, ename, salemoney, saleremark })),
    })
  },

  async 'offer/importProduct'(call) {
    const lines: ReturnType<typeof newLine>[] = []
    // Without a usable company id, 0 stands for no customer; otherwise `companyOfSeller` looks the
    // customer up for this caller.
    const company = Number(call.args.companyid) ? companyOfSeller(call, call.args.companyid).id : 0
    const findProduct = productFinder(company)
    await importRows(call, { columns, whole: true, unlogged: true, checkOther: checkPriceColumn }, ({ cells }) => {
      // Everything that can refuse the row runs before the function below is returned. Only that
      // function adds to `lines`, so a refused row leaves no line behind.
      const { 物料编码: code, 单位: name, 数量: amount, 单价: price, 备注: remark = '' } = cells
      const product = findProduct(code)
      const { cname: unitCname, ename: unitEname, beishu } = unitNamed(name, product)
      const figures = parseForm({ amount: null as number | null, price: null as number | null }, { amount, price })
      return () => {
        // Later entries win: the last deal over the product's defaults, and the unit, figures and
        // remark of the sheet over both. `beishu` must come from the same unit as the names, or
        // amounts would convert wrongly.
        lines.push({
          ...newLine(product, call),
          ...lastDeal(company, product.id),
          unitCname,
          unitEname,
          beishu,
          ...figures,
          remark,
        })
        return ['{}导入成功', code]
      }
    })
    return data(lines)
  },

  /** Finds products that have this file as a picture, and products whose code occurs in the file. */
  async 'offer/importByImage'(call) {
    const [file] = call.files
    if (!file) refuse('请选择文件')
    const content = Buffer.from(await file.arrayBuffer())
    // The three progress messages follow a timer, not the work: the search begins after them,
    // about 1.8 seconds later.
    for (const step of [1, 2, 3]) {
      push(call.user.id, { kind: 'pictureImport', data: step })
      await pause(600)
    }
    const withPicture = listProducts({}, call, content).map(({ id }) => id)
    // In a photo, looking for thousands of codes would take seconds, and find none.
    const hasText = content.subarray(0, 1024).includes('%PDF') || isUtf8(content)
    // A product is listed once even if both picture and code match. The code is sought as bytes,
    // so letter case counts. Products without a code must be excluded, since a buffer is said to
    // include the empty string.
    const found = products.filter(
      ({ id, productCode }) => withPicture.includes(id) || (hasText && !!productCode && content.includes(productCode)),
    )
    return data({ productList: found.map((product) => newLine(product, call)) })
  },
})
