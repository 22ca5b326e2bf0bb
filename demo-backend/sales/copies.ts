import { setTimeout as pause } from 'node:timers/promises'
import { lineOf } from '../../src/sales/editor/newLine'
import { actions, data, refuse, type Call } from '../actions'
import { companyProducts } from '../customers/records'
import { productRow, unitsOf } from '../flow/goods'
import { listProducts } from '../flow/lists/products'
import { products, type StoredProduct } from '../flow/records'
import { push } from '../push'
import { formOf } from '../flow/forms'
import { readRows } from '../sheets'
import { textIn } from '../texts'
import { ownOffer } from './editor'
import { offerDetail } from './lists'
import { emptyOffer } from './save'

const headings = {
  code: '物料编码,客户物料编码,code,sku',
  price: '单价,unit price,u/p',
  amount: '数量,quantity,qty,amount',
  unit: '单位,unit',
  remark: '备注,remark,remarks',
}

const line = (product: StoredProduct, { user }: Call) =>
  lineOf(productRow(product, user, { withunit: 1, withimglist: 1 }))

/** Products by their own code or by the one that the customer uses. */
function productOf(code: string, companyId: unknown) {
  const own = companyProducts.by('company_id', Number(companyId)).find((one) => one.customerProductCode === code)
  return products.find(({ productCode }) => productCode === code) ?? (own && products.get(own.productid))
}

actions({
  'offer/importOffer'(call) {
    const { id } = ownOffer(call, call.id)
    const { offer, productlist, costlist } = offerDetail({ ...call, args: { id, withunit: 1, withimglist: 1 } })
    return data({
      offer: { ...formOf(emptyOffer, offer), offer_number: '', offerCode2: '', label: offer.label },
      productlist: productlist.map((one) => ({
        ...one,
        id: undefined,
        purchaseState: one.purchaseState === 3 ? 3 : 0,
      })),
      costlist: costlist.map(({ cname, ename, salemoney, saleremark }) => ({ cname, ename, salemoney, saleremark })),
    })
  },

  async 'offer/importProduct'(call) {
    const rows = await readRows(call.files, [])
    const faults: string[] = []
    const lines = rows.flatMap(({ number, cells }) => {
      const cell = (field: keyof typeof headings) =>
        Object.entries(cells).find(([title]) => headings[field].split(',').includes(title.toLowerCase()))?.[1] ?? ''
      const lacks = (text: string, value: string) => {
        faults.push(textIn(call.language, text, number, value))
        return []
      }
      const [code, name, written] = [cell('code'), cell('unit'), { amount: cell('amount'), price: cell('price') }]
      const product = productOf(code, call.args.companyid)
      if (!product) return lacks('第{}行：“{}”不存在', code)
      const unit = unitsOf(product).find(({ cname, ename }) => [cname, ename].some((one) => one.toLowerCase() === name.toLowerCase())) // prettier-ignore
      if (!unit) return lacks('第{}行：“{}”不存在', name)
      const wrong = Object.values(written).find((value) => isNaN(Number(value)))
      if (wrong) return lacks('第{}行：“{}”不是数字', wrong)
      const { cname: unitCname, ename: unitEname, beishu } = unit
      const figures = formOf({ amount: null as number | null, price: null as number | null }, written)
      return [{ ...line(product, call), unitCname, unitEname, beishu, ...figures, remark: cell('remark') }]
    })
    // Nobody would notice what is missing among many.
    if (faults.length) refuse('表格有误，未读取任何产品。{}', faults.slice(0, 5).join('; '))
    return data(lines)
  },

  /** Finds the products whose picture the file is, or whose codes can be read in it. */
  async 'offer/importByImage'(call) {
    const [file] = call.files
    if (!file) refuse('请选择文件')
    const content = Buffer.from(await file.arrayBuffer())
    for (const step of [1, 2, 3]) {
      push(call.user.id, { code: 71, data: step })
      await pause(600)
    }
    const pictured = listProducts({}, call, content).map(({ id }) => id)
    const found = products.filter(({ id, productCode }) => pictured.includes(id) || content.includes(productCode))
    return data({ productList: found.map((product) => line(product, call)) })
  },
})
