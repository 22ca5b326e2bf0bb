/*
 * Checks that records can be read in English while their Chinese texts stay as stored. One test
 * looks for names without a translation, one sends edits through the running service as two users
 * with different languages, and one calls the translating functions directly. The recurring risk
 * is that an English text sent back by a form replaces the Chinese one it came from.
 */
import { expect, test } from 'vitest'
import type { ProductRow } from '../src/products/products.types'
import type { PurchaseDetail, SupplierDetail } from '../src/purchasing/purchasing.types'
import { products, suppliers } from './flow/records'
import { departments, users } from './seed/organisation'
import { useDemoService } from './useDemoService'
import { asWritten, inEnglish, readIn } from './wording'

/**
 * User ids. Only the chief is in `english`, so the same request gives him English texts and the
 * buyer Chinese ones.
 */
const [buyer, chief] = [6, 9]
const { ask } = useDemoService({ english: [chief] })

test('all names in the examples have an English translation', () => {
  // Functions rather than lists, so that the names are read inside `readIn`.
  const named = () => [...users.rows, ...products.rows].map(({ cname }) => cname)
  const others = () => [...departments.rows.map(({ name }) => name), ...suppliers.rows.map((one) => one.companyName)]
  // Any Chinese character left marks a missing translation, and comparing with an empty list makes
  // a failure show the names.
  expect(readIn('en', () => [...named(), ...others()]).filter((name) => /\p{Script=Han}/u.test(name))).toEqual([])
})

test('two colleagues read the same records in Chinese and English, and each stores only what he has typed', async () => {
  const supplierFor = (reader: number): Promise<SupplierDetail> => ask(reader, 'supplier/getDetailbyid?id=3')
  const before = await supplierFor(buyer)
  const { supplier, contactlist } = await supplierFor(chief)
  expect([before.supplier.companyName, supplier.companyName]).toEqual(['永康恒沃杯业有限公司', 'Yongkang Hengwo Cups'])
  // Sends the whole supplier back as the chief sees it, with English names, though only the phone
  // number is new.
  await ask(chief, 'supplier/editSupplier', { supplier: { ...supplier, companyPhone: '0579 1' }, contactlist })
  const after = await supplierFor(buyer)
  // Saving sets these itself, so they are taken from the answer; everything else must equal the
  // state before.
  const { updateTime, updateUserid, updateUser } = after.supplier
  const changed = { companyPhone: '0579 1', updateTime, updateUserid, updateUser }
  expect(after).toEqual({ ...before, supplier: { ...before.supplier, ...changed } })
  const [{ content }] = await ask(buyer, 'supplier/getChangeRecord?id=3')
  // The pattern allows no semicolon and ends after the number, so a second changed field would
  // fail it.
  expect(content).toMatch(/^公司电话: [^;]* → 0579 1$/)

  const found: { list: ProductRow[] } = await ask(chief, 'product/getProductList', { keyword: 'hammock' })
  const { id: product_id, cname, ename } = found.list.find((product) => product.ename === 'Hammock')!
  // The first part is the translation of a known label, the second is free text. Only the first
  // may turn into Chinese: '大额采购,urgent'.
  const label = 'Large purchase,urgent'
  const { id } = await ask(chief, 'purchase/save', {
    purchase: { supplierid: 3, supplierCompanyName: supplier.companyName, currency: 'CNY', exchangeRate: 1, label },
    list: [{ product_id, productCname: cname, productEname: ename, count: 1, beishu: 1, price: 9, remark: 'Hammock' }],
    isDraft: true,
  })
  const orderFor = (reader: number): Promise<PurchaseDetail> => ask(reader, `purchase/getPurchaseDetail?id=${id}`)
  // The same word was sent as the Chinese name, the English name and the remark. Only the Chinese
  // name goes back to '吊床'.
  const names = { productEname: 'Hammock', remark: 'Hammock' }
  expect((await orderFor(chief)).productlist).toMatchObject([{ productCname: 'Hammock', ...names }])
  const order = await orderFor(buyer)
  expect(order.purchase).toMatchObject({ supplierCompanyName: '永康恒沃杯业有限公司', label: '大额采购,urgent' })
  expect(order.productlist).toMatchObject([{ productCname: '吊床', ...names }])
})

test('a copy that is made in English keeps its Chinese names, also the one for customs', () => {
  // `supplierDigest` has the name within a longer text, and the last two fields hold English that
  // must not become Chinese on the way back.
  const product = { clearanceName: '吊床', supplierDigest: '吊床 HM-2', productEname: 'Hammock', unit_ename: 'Hammock' }
  expect(readIn('en', () => asWritten(inEnglish(product)))).toEqual(product)
})
