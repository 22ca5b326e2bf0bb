/*
 * Drives the demo service through `ask` as users with different rights, then checks both the
 * answers and the record tables behind them. The tests rely on seeded products, groups, batches
 * and suppliers, and add rows straight to the tables where no request is under test. Inside a
 * test, the steps build on each other, so their order matters. The later tests upload generated
 * spreadsheets and compare the log that comes back, in which row 1 is the headings, so the first
 * product stands in row 2.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import writeSheet from 'write-excel-file/node'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import {
  productChanges,
  productGroups,
  products,
  purchases,
  stockMoves,
  supplierProducts,
  suppliers,
  type StoredOfferLine,
} from '../flow/records'
import { units } from '../flow/terms'
import { addOrder, addPurchase, linesOf } from '../seed/documents'
import { textIn } from '../texts'
import { now } from '../time'
import { useDemoService } from '../useDemoService'

/**
 * `ask` gives the answer's content, which for a refusal is the message itself, so refusals are
 * compared as strings. `send` gives the whole response, needed to read a file's bytes.
 */
const { ask, send } = useDemoService()

/**
 * User ids. In these tests 3 lacks the right to manage products, 6 has it, and 8 corrects the
 * prices of batches.
 */
const [sales, buyer, finance] = [3, 6, 8]

const valve = { cname: '阀门', model_number: 'V-1', market: '出口', price_type: 2, purchase: '10', checkRepeat: true }

test('a product is saved once under its name, with its units; a new purchase price tells who set it', async () => {
  const { product } = await ask(buyer, 'product/save', { ...valve, punits: [{ cname: '箱', beishu: '12' }] })
  expect(product).toMatchObject({ purchase: 10, is_del: 0, lastEditPurchaseUserName: '吴建国' })
  expect(product.productCode).toMatch(/^P\d{4}$/)
  // The same name, model, specification and market are stored already, so with `checkRepeat` the
  // save stops at code 2 and adds nothing.
  expect(await ask(buyer, 'product/save', valve)).toEqual({ code: 2 })
  // With its id in the form, the product doesn't count as its own duplicate, so `checkRepeat` may
  // stay on.
  const again = { ...product, purchase: 12, checkRepeat: true }
  expect(await ask(buyer, 'product/save', again)).toMatchObject({ code: 1, product: { id: product.id, purchase: 12 } })
  expect(productChanges.by('productid', product.id)[0].fields).toEqual([
    { label: '标准采购价', before: '10', after: '12' },
  ])
  const { unitlist } = await ask(buyer, `product/${product.id}/detail?include=unit`)
  expect(unitlist).toMatchObject([{ cname: '箱', beishu: 12 }])
  // Without an id, the refusal suggests a button by its label. The label must also match in the
  // English translation, or the message would name a button that the reader can't find.
  const [refusal, button] = [await ask(sales, 'product/save', valve), '保存为下架产品']
  expect(refusal).toContain(`“${button}”`)
  expect(textIn('en', refusal)).toContain(`“${textIn('en', button)}”`)
  // This form has an id, so the hint about the button is skipped and the general refusal comes
  // instead.
  expect(await ask(sales, 'product/save', again)).toBe('您没有权限执行此操作')
})

test('suppliers’ prices are the same again when a product is back in its former purchase currency', async () => {
  const { product } = await ask(buyer, 'product/save', { cname: '电阻', purchaseCurrency: 'CNY' })
  const prices = [0.0038, 0.1234, 18.2, 12345.67]
  // The id is left out, so that the copies become new quotations and the seeded one stays as it
  // is.
  const [{ id: _id, ...quotation }] = supplierProducts.rows
  for (const price of prices) supplierProducts.add({ ...quotation, productid: product.id, price })
  // Each save converts from the currency stored by the save before. The comparison below is exact:
  // if 0.0038 were rounded to two decimals on the way, it would come back as 0.
  for (const purchaseCurrency of ['USD', 'JPY', 'EUR', 'CNY'])
    await ask(buyer, 'product/save', { ...product, purchaseCurrency })
  expect(supplierProducts.by('productid', product.id).map(({ price }) => price)).toEqual(prices)
})

test('a product without a code gets one that nobody has typed for another', async () => {
  // Types the code that the product after this one would get. If `products.next` is 40, the first
  // product has id 40 and the typed code P1041; the second has id 41, finds P1041 taken and
  // becomes P1041-1.
  const [typed, given] = [{ productCode: `P${1001 + products.next}` }, {}].map((code) => ({ cname: '阀门', ...code }))
  await ask(buyer, 'product/addProduct2', { form: typed })
  const { product } = await ask(buyer, 'product/addProduct2', { form: given })
  expect(products.by('productCode', product.productCode)).toHaveLength(1)
})

test("salespeople add products off the shelf, with custom fields, but can't change them", async () => {
  const { product } = await ask(sales, 'product/addProduct2', { form: { cname: '样品阀门' } })
  expect(product).toMatchObject({ cname: '样品阀门', is_del: 1 })
  const field = { productid: product.id, customFieldid: 1, value: 'CE' }
  expect(await ask(sales, 'productGroup/updateCustomFiledValue', field)).toBe('done')
  // The same value again is refused, too: a salesperson may fill in an empty field, but not write
  // over a stored one.
  expect(await ask(sales, 'productGroup/updateCustomFiledValue', field)).toMatch(/权限/)
  expect(await ask(sales, 'product/addProduct2', { form: { ...product, cname: '阀门' } })).toMatch(/权限/)
})

test('a kit has the prices and sizes of its parts, as far as all have them', async () => {
  // Asks for a kit with two of each given product; nothing is stored.
  const figures = (...ids: number[]) =>
    ask(buyer, 'product/calculateCombination', { children: ids.map((product_id) => ({ product_id, quantity: 2 })) })
  expect(await figures(1, 3)).toMatchObject({ price: 21.2, currency: 'USD', purchase: 145.6, height: 184 })
  // A product's `weight` is that of a full carton.
  const weights = [1, 3].map((id) => products.get(id)!).map(({ weight, packNum }) => (2 * weight!) / packNum!)
  // Three digits allow a difference below 0.0005, which leaves room for rounding in the answer.
  expect((await figures(1, 3)).weight).toBeCloseTo(weights[0] + weights[1], 3)
  const unpriced = products.find(({ price }) => price === null)!
  // One part without a selling price leaves the kit without one, as a partial sum would look like
  // a real price. The purchase price is worked out separately and stays.
  const { price, purchase } = await figures(1, unpriced.id)
  expect([price, purchase]).toEqual([undefined, expect.any(Number)])
  expect(await ask(buyer, 'product/saveBom', { product_id: 2, bomlist: [{ child_product_id: 2, quantity: 1 }] })).toBe(
    '组装产品不能包含自己',
  )
})

test('orders follow the parts list of their product until parts are bought for them', async () => {
  // Two orders for 10 of product 2. They differ later, when `begun` gets an approved purchase of
  // parts and `waiting` just a draft.
  const [waiting, begun] = ['waiting', 'begun'].map(
    (key) => linesOf(addOrder(key, { company_id: 1, gmt_create: now() }, [{ product_id: 2, amount: 10 }]))[0],
  )
  // Replaces the parts list of product 2: the first quantity is for product 1, the second for
  // product 9. Without arguments the list becomes empty.
  const setParts = (...quantities: number[]) => {
    const bomlist = quantities.map((quantity, at) => ({ child_product_id: [1, 9][at], quantity, sort: at }))
    return ask(buyer, 'product/saveBom', { product_id: 2, bomlist })
  }
  // Gives `is_bom`, then what remains to be bought of each part. `[1, 20, 10]` means that parts
  // are to be bought, 20 of the first and 10 of the second; `[0]` means that the product has none.
  const toBuy = async ({ id, offer_id }: StoredOfferLine) => {
    const [{ is_bom }] = await ask(buyer, 'purchase/getWaitPurchaseProduct', { offerProductids: String(id) })
    const parts: { remaining_num: number }[] = await ask(buyer, `offers/${offer_id}/products/${id}/bomPurchaseProgress`)
    return [is_bom, ...parts.map(({ remaining_num }) => remaining_num)]
  }
  expect(await toBuy(begun)).toEqual([0])
  await setParts(2, 1)
  expect(await toBuy(begun)).toEqual([1, 20, 10])
  // The draft comes first, so that the approved purchase is the last row, where a later step looks
  // for it.
  for (const [approveState, { id: offerProductid }] of [
    [approvalStates.draft, waiting],
    [approvalStates.passed, begun],
  ] as const)
    addPurchase(`parts ${approveState}`, { supplierid: 1, created: now(), approveState }, [
      { product_id: 1, offerProductid, is_bom: 1, count: 5 },
    ])
  // The draft neither fixes the list nor counts as bought: `waiting` needs 3 × 10 = 30. `begun`
  // keeps the former list of 2 and 1, less the 5 bought: 20 - 5 = 15.
  await setParts(3, 1)
  expect([await toBuy(waiting), await toBuy(begun)]).toEqual([[1, 30, 10], [1, 15, 10]]) // prettier-ignore
  await setParts()
  // An emptied list turns `waiting` back into an order without parts, while `begun` still needs
  // the rest of those it started with.
  expect([await toBuy(waiting), await toBuy(begun)]).toEqual([[0], [1, 15, 10]])
  // When the approver refuses the parts, the order follows the present list, also once others are bought.
  await setParts(3, 2)
  const { id } = purchases.save({ id: purchases.rows.at(-1)!.id, approveState: approvalStates.refused })
  expect(await toBuy(begun)).toEqual([1, 30, 20])
  const purchase = await ask(buyer, `purchase/getPurchaseDetail?id=${id}`)
  // The detail answer calls the lines `productlist`, but saving expects them as `list`. Naming an
  // approver submits the purchase again, so its 5 pieces count once more: 30 - 5 = 25.
  await ask(buyer, 'purchase/save', { ...purchase, list: purchase.productlist, approveUserid: 9 })
  expect(await toBuy(begun)).toEqual([1, 25, 20])
})

test("a product with stock or documents, or a part of a kit, can't be deleted", async () => {
  const goods = (model: string) => products.by('model_number', model)[0]
  const remove = (model: string) => ask(buyer, `product/delProduct?ids=${goods(model).id}`)
  expect(await remove('SP-40')).toMatch(/有库存或单据/)
  expect(await remove('SA-01')).toMatch(/有库存或单据/)
  // Makes SW-15 a part of another product, so that the refusal below is about the kit and not
  // about stock or documents.
  await ask(buyer, 'product/saveBom', {
    product_id: goods('GT-150').id,
    bomlist: ['SW-15', 'PU-200L'].map((model, index) => ({
      child_product_id: goods(model).id,
      quantity: 1,
      sort: index + 1,
    })),
  })
  expect(await remove('SW-15')).toMatch(/子产品/)
  expect(await remove('SW-2')).toBe('done')
  expect(goods('SW-2')).toBeUndefined()
})

test('kits take all their parts out of stock, or none', async () => {
  const { product_id } = (await ask(buyer, 'ware/combinationProducts')).find(
    (kit: { model_number: string }) => kit.model_number === 'CA-6',
  )
  const preview = () => ask(buyer, `ware/combProductPreview?product_id=${product_id}`)
  const { children, max_num } = await preview()
  // Ids of the batches that the preview offers, by part: one for the chairs, two for the tables,
  // one for the mugs.
  const [[chairs], [tables, older], [mugs]] = children.map(({ batches }: { batches: { id: number }[] }) =>
    batches.map(({ id }) => id),
  )
  const assemble = (num: number, ...sources: [warebatch_id: number, num: number][]) =>
    ask(buyer, 'ware/combineProduct', {
      product_id,
      num,
      sources: sources.map(([warebatch_id, taken]) => ({ warebatch_id, num: taken })),
    })
  // Movements are only added at the end, so this length shows whether a refused assembly left any
  // behind, and is later the index of the first new one.
  const before = stockMoves.rows.length
  // The quantities fit 50 kits, at two chairs, one table and four mugs each, so it is the stock
  // that falls short.
  expect(await assemble(50, [chairs, 100], [older, 50], [mugs, 200])).toMatch('批次ZH-2的可用库存不足')
  expect(await assemble(3, [chairs, 6], [tables, 2], [mugs, 12])).toMatch(
    '折叠露营桌 (P1004)的批次使用数量与BOM用量不一致',
  )
  // 3 + 3 chairs would make the right total, but the same batch may not be listed twice.
  expect(await assemble(3, [chairs, 3], [chairs, 3], [tables, 3], [mugs, 12])).toBe('参数错误')
  expect(stockMoves.rows).toHaveLength(before)

  expect(await assemble(3, [chairs, 6], [tables, 1], [older, 2], [mugs, 12])).toBe('done')
  expect((await preview()).max_num).toBe(max_num - 3)
  // The first movement of the assembly belongs to the batch of finished kits, by which the
  // assembly is looked up.
  const { warebatchid } = stockMoves.rows[before]
  const order = (user: number) => ask(user, `ware/assemblyDetail?warebatchId=${warebatchid}`)
  const { output, sources } = await order(buyer)
  // Two chairs at 79, four mugs at 17.5, and a third of a table at 120 and two at 96.
  expect(output).toMatchObject({ num: 3, price: 332 })
  expect(sources.map(({ num }: { num: number }) => num)).toEqual([6, 1, 2, 12])
  // Salespeople may open the assembly but don't see its cost.
  expect((await order(sales)).output.price).toBeNull()
  // A corrected purchase price of a part changes the kits' cost, too.
  await ask(finance, 'ware/editPrice', { id: mugs, price: 20, vatrate: 13 })
  // Four mugs per kit, each dearer by 2.5, add 10 to 332.
  expect((await order(buyer)).output.price).toBe(342)
})

async function upload(action: string, rows: string[][], fields: Record<string, string> = {}): Promise<string[]> {
  // Posts the rows as an Excel file with the other fields beside it, as the import form does. The
  // cells are strings, so numbers arrive as text and codes keep their leading zeros.
  const form = new FormData()
  form.append('file', new File([new Uint8Array(await writeSheet(rows).toBuffer())], 'products.xlsx'))
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return ask(buyer, action, form)
}

test('products are imported with the template; prices are changed by material code', async () => {
  const template = await send(buyer, '/assets/' + encodeURIComponent('沃岚德产品导入模板.xlsx'))
  const titles = (await readSheet(Buffer.from(await template.arrayBuffer())))[0].map(String)
  // Places cells under the template's headings. A heading counts up to its first space, so keys
  // leave out what follows; columns without a cell stay empty.
  const row = (cells: Record<string, string>) => titles.map((title) => cells[title.split(' ')[0]] ?? '')
  const hinge = { 中文名: '铰链', 型号: 'H-1', 单位: 'Pair', 适用市场: '出口', 价格术语: 'FOB', 增值税率: '13' }
  const rows = [titles, row(hinge), row(hinge), row({ ...hinge, 型号: 'H-2', 单位: '捆' })]
  rows.push(row({ ...hinge, 型号: 'H-3', 销售单价: '12.5' }))
  const faults = [
    expect.stringMatching(/^第3行：铰链 .*已存在$/),
    '第4行：单位：“捆”不存在',
    '第5行：缺少销售币种：铰链',
  ]
  // Failures come before successes, whatever their order in the sheet. Row 3 repeats row 2 and
  // fails because row 2 has just been imported.
  const log = ['共4条，成功1条，失败3条', ...faults, expect.stringMatching(/^第2行：铰链 \(P\d+\)导入成功$/)]
  expect(await upload('product/importProduct', rows, { checkRepeat: 'true' })).toEqual(log)

  // "采购价" is the column's title in exported sheets.
  const changes = [['物料编码', '采购价', '销售单价'], ['P1003', '31.5', '4.3'], ['P1003', '31.5'], ['P9999', '1'], ['P1003', '', '5,90']] // prettier-ignore
  expect(await upload('product/modifyProductByExcel', changes)).toEqual([
    '共4条，成功2条，失败2条',
    '第4行：“P9999”不存在',
    '第5行：销售单价：“5,90”不是有效数字，写法如1250.5，不带千位分隔符',
    '第2行：不锈钢保温瓶 (P1003)已修改：销售单价 4.2 → 4.3, 标准采购价 28.8 → 31.5',
    '第3行：不锈钢保温瓶 (P1003)没有变化',
  ])
  // Both values come from row 2. Row 3 repeated the purchase price and counted as a success
  // without a change; row 5 was refused for its decimal comma.
  expect(products.get(3)).toMatchObject({ purchase: 31.5, price: 4.3 })

  // The imported hinge had no selling price: quotations take the new one.
  const { id, productCode, unitCname } = products.by('cname', '铰链')[0]
  // The sheet said "Pair"; the product stores the unit's Chinese name.
  expect(unitCname).toBe('双')
  const quoted = async () => {
    const offer = { offerCurrencyEname: 'USD', offerExchangeRate: 7 }
    return (await ask(sales, 'offer/getRecommendPrice', { productid: id, amount: 1, beishu: 1, ...offer })).price_high
  }
  const setPrice = (value: number) => ask(buyer, 'product/updateProductAttr', { ids: `3,${id}`, type: 'price', value })
  expect(await setPrice(9)).toMatch(/^缺少销售币种：铰链 /)
  // Product 3 comes first in the ids and has a currency, yet keeps its price: one product without
  // a currency stops the whole change.
  expect(products.get(3)!.price).toBe(4.3)
  await upload('product/modifyProductByExcel', [['物料编码', '销售单价', '销售币种'], [productCode, '12.5', 'USD']]) // prettier-ignore
  expect(await quoted()).toBe(12.5)
  await ask(buyer, 'product/addProductUnit', { productid: id, cname: '联', ename: 'STRIP', beishu: 12 })
  // Prices per strip are stored per pair: 168 / 12 = 14 and 84 / 12 = 7. The unit may be given by
  // either name or both, in any case; one that the product lacks is refused.
  const byUnit = [['物料编码', '销售单价', '标准采购价', '单位'], [productCode, '168', '', 'Strip'], [productCode, '', '84', '联 Strip'], [productCode, '9', '', '吨']] // prettier-ignore
  expect(await upload('product/modifyProductByExcel', byUnit)).toContain(
    `第4行：铰链 (${productCode})的单位是双 PAIR, 联 STRIP，不是“吨”`,
  )
  // "N/A" is no price, and a currency without a price must not be stored: the 14 USD would turn
  // into 14 EUR.
  const unpriced = [
    ['物料编码', '销售单价', '销售币种'],
    [productCode, 'N/A', 'EUR'],
  ]
  expect(await upload('product/modifyProductByExcel', unpriced)).toContain(`第2行：铰链 (${productCode})没有变化`)
  expect(products.get(id)).toMatchObject({ price: 14, currency: 'USD', purchase: 7 })
  // The price type is set directly in the table; a price set in bulk must reach quotations under
  // this type, too.
  products.save({ id, price_type: 2 })
  await setPrice(9)
  expect(await quoted()).toBe(9)
})

/** Imports lamps that have these cells besides the required ones. */
function importLamps(lamps: Partial<Record<string, string>>[], checkRepeat = 'true') {
  const lamp = { 中文名: '台灯', 型号: 'L-1', 单位: '个', 适用市场: '出口', 价格术语: 'FOB', 增值税率: '13' }
  // A column exists as soon as one lamp has it, and lamps without that cell get an empty one. The
  // import treats a missing column differently from an empty cell, so the keys passed here matter.
  const titles = Object.keys(Object.assign({}, lamp, ...lamps))
  const rows = lamps.map((cells) => titles.map((title) => ({ ...lamp, ...cells })[title] ?? ''))
  return upload('product/importProduct', [titles, ...rows], { checkRepeat })
}

test('a price list whose headings were corrected completes its products; what people have typed stays', async () => {
  const [maker] = suppliers.rows
  // Two names that differ only in case, so that "hua xin" below fits both and can't be linked to
  // either.
  for (const companyName of ['Hua Xin', 'HUA XIN']) suppliers.add({ ...maker, id: undefined, companyName })
  await importLamps([{ 净重: '0.4' }, { 型号: 'L-2' }, { 型号: 'L-3' }])
  const { id, netweight } = products.by('model_number', 'L-1')[0]
  expect(netweight).toBeNull()
  // Stands for what people typed after the first import. The tax rate of 0 is a value, not a gap,
  // so the sheet's 13 must not replace it.
  products.save({ id, hs_code: '9405210000', VAT_rate: 0 })

  const corrected = [
    {
      规格: '黑',
      物料编码: 'LAMP',
      HS编码: '94',
      销售币种: 'USD',
      销售单价: '9',
      '包装净重(kg)': '5',
      供应商: maker.companyName,
    },
    { 规格: '白' },
    { 型号: 'L-2', 报关品名: '台灯', 供应商: '无名厂' },
    { 型号: 'L-3', 报关品名: '台灯', 供应商: 'hua xin' },
  ]
  // Row 2 gives the stored L-1 its specification 黑. Row 3, with 白, then matches no stored lamp and
  // becomes a new product. Unknown or ambiguous suppliers give a notice but don't fail their rows.
  expect(await importLamps(corrected)).toEqual([
    '共4条，成功4条，失败0条',
    '第4行：供应商“无名厂”不存在，产品未关联供应商',
    '第5行：有多个供应商“hua xin”，产品未关联供应商',
    '第2行：台灯 (LAMP)已存在，补充：物料编码, 规格, 销售币种, 销售单价, 包装净重(kg), 供应商，已有其他内容，未改：增值税率, HS编码',
    expect.stringMatching(/^第3行：台灯 \(P\d+\)导入成功$/),
    expect.stringMatching(/^第4行：.*已存在，补充：报关品名$/),
    expect.stringMatching(/^第5行：.*已存在，补充：报关品名$/),
  ])
  const completed = { productCode: 'LAMP', price: 9, price_type: 1, netweight: 5, hs_code: '9405210000', VAT_rate: 0 }
  expect(products.get(id)).toMatchObject(completed)
  expect(supplierProducts.by('productid', id)).toMatchObject([{ supplierid: maker.id }])
  // The same sheet again has nothing left to add, so each row counts as a failure.
  expect((await importLamps(corrected))[0]).toBe('共4条，成功0条，失败4条')
  const secondMaker = suppliers.rows[1].companyName
  // A product may have several suppliers: another one is added beside the first and is not a
  // conflict.
  expect((await importLamps([{ 规格: '黑', 供应商: secondMaker }]))[1]).toBe(
    '第2行：台灯 (LAMP)已存在，补充：供应商，已有其他内容，未改：增值税率',
  )
  expect(supplierProducts.by('productid', id)).toHaveLength(2)
  // Without the check for repeats, the same lamp is simply added again.
  expect((await importLamps([{ 规格: '白' }], 'false'))[1]).toMatch(/^第2行：台灯 \(P\d+\)导入成功$/)
})

test('the log of an import says once that packages of goods by the thousand count thousands', async () => {
  units.add({ cname: '千件', ename: '1000 PCS', remark: '', updateTime: '' })
  const screws = { 单位: '千件', 包装内数量: '20000' }
  // Rows 4 and 5 would both earn the notice, but it appears once. Row 2 shows that 千 in a unit's
  // name isn't enough, and row 3 has no quantity to explain. Models differ by row, so none repeats
  // another.
  const sheet = [{ 单位: '千克', 包装内数量: '25' }, { 单位: '千件' }, screws, screws, { 包装内数量: '12' }]
  const log: string[] = await importLamps(sheet.map((cells, at) => ({ 型号: `M-${at}`, ...cells })))
  expect(log.filter((line) => !line.endsWith('导入成功'))).toEqual([
    '共5条，成功5条，失败0条',
    '第4行：包装内数量按产品单位计：每包装20000 千件',
  ])
})

// Each case holds the heading in conflict, the stored cells and the sent ones. In the first, the
// stored currency is blank, yet it isn't filled in: a price of 70 entered without a currency would
// become 70 USD.
test.each([
  ['采购币种', { 标准采购价: '70' }, { 标准采购价: '70', 采购币种: 'USD' }],
  ['销售币种', { 销售单价: '7', 销售币种: 'EUR' }, { 销售单价: '7', 销售币种: 'USD' }],
  ['单位', { 标准采购价: '2' }, { 单位: '打' }],
  ['包装内数量', { 包装内数量: '12' }, { 包装内数量: '24' }],
  ['物料编码', { 物料编码: 'RED' }, { 物料编码: 'BLUE' }],
  ['规格', { 物料编码: 'L-9-RED', 规格: '红' }, { 物料编码: 'L-9-RED', 规格: '蓝' }],
])('a product with another %s is not completed', async (title, stored, sent) => {
  const model = { 型号: `L-${title}` }
  await importLamps([{ ...model, ...stored }])
  expect(await importLamps([{ ...model, ...sent, 报关品名: '台灯' }])).toEqual([
    '共1条，成功0条，失败1条',
    expect.stringMatching(`^第2行：台灯 .*已存在，已有其他内容，未改：${title}$`),
  ])
  // The customs name is empty in the stored lamp and would be filled in if the row were accepted.
  // The single match also shows that no second lamp was added.
  expect(products.by('model_number', model.型号)).toMatchObject([{ clearanceName: '' }])
})

test('a row is about the product with its code, or else about the one on the shelf that it repeats', async () => {
  const lamp = (code: string) => products.by('productCode', code)[0]
  const stored = [
    { 型号: 'S-1', 物料编码: 'RETIRED', 规格: '' },
    { 型号: 'S-2', 物料编码: 'PLAIN', 规格: '' },
    { 型号: 'S-3', 物料编码: 'OTHER', 规格: '' },
  ]
  await importLamps(stored)
  products.save({ id: lamp('RETIRED').id, is_del: 1 })
  const price = { 销售币种: 'USD', 销售单价: '9' }
  // Row 2 repeats only a lamp that is off the shelf, so it becomes a new one, while row 3 names
  // that lamp by its code and is refused. Row 5 uses the code of another model; row 6 has the
  // right model and completes it.
  expect(
    await importLamps([
      { 型号: 'S-1', 规格: '', ...price },
      { 型号: 'S-1', 规格: '', ...price, 物料编码: 'RETIRED' },
      { 型号: 'S-2', 规格: '红', ...price },
      { 型号: 'S-4', 规格: '', ...price, 物料编码: 'OTHER' },
      { 型号: 'S-3', 规格: '蓝', ...price, 物料编码: 'OTHER' },
    ]),
  ).toEqual([
    '共5条，成功3条，失败2条',
    '第3行：台灯 (RETIRED)已下架，请先上架',
    '第5行：物料编码已用于台灯 (OTHER)',
    expect.stringMatching(/^第2行：台灯 \(P\d+\)导入成功$/),
    expect.stringMatching(/^第4行：台灯 \(P\d+\)导入成功$/),
    '第6行：台灯 (OTHER)已存在，补充：规格, 销售币种, 销售单价',
  ])
  expect(['RETIRED', 'PLAIN', 'OTHER'].map((code) => lamp(code).price)).toEqual([null, null, 9])
})

test('a sheet whose heading 规格 was wrong completes its products once it is corrected, unless prices or sizes differ', async () => {
  const price = (销售单价: string) => ({ 型号: 'C-1', 销售币种: 'USD', 销售单价 })
  // Three lamps alike except for their price, as a sheet leaves them when the column that tells
  // them apart isn't recognised. The check for repeats must be off, or the second and third would
  // fail.
  await importLamps([price('9'), price('8'), price('7')], 'false')
  const colours = [{ ...price('8'), 规格: '蓝' }, { ...price('9'), 规格: '红' }, { ...price('6'), 规格: '白' }, { 型号: 'C-2', 规格: '白' }] // prettier-ignore
  expect(await importLamps(colours)).toEqual([
    '共4条，成功3条，失败1条',
    expect.stringMatching(/^第4行：台灯 \(P\d+\)已存在，已有其他内容，未改：销售单价$/),
    expect.stringMatching(/^第2行：.*已存在，补充：规格$/),
    expect.stringMatching(/^第3行：.*已存在，补充：规格$/),
    expect.stringMatching(/^第5行：.*导入成功$/),
  ])
  const specifications = products.by('model_number', 'C-1').map(({ standard }) => standard)
  // Colours went to the lamps by price, not by order: 红 to the one at 9, 蓝 to the one at 8. The
  // lamp at 7 stays without, since 白 came at 6.
  expect(specifications).toEqual(['红', '蓝', ''])
  // The stored C-2 has a specification. Without that column the row can't tell whether it means
  // the same lamp, so it is refused.
  expect((await importLamps([{ 型号: 'C-2', 物料编码: 'C-2-BLUE' }]))[1]).toMatch(/已存在，表格缺少“规格”列$/)
  await importLamps([{ 型号: 'C-3', 物料编码: 'C-3-RED' }])
  const green = { 型号: 'C-3', 物料编码: 'C-3-GREEN', 规格: '绿' }
  expect((await importLamps([green]))[1]).toBe('第2行：台灯 (C-3-GREEN)导入成功')
  await importLamps([{ 型号: 'C-4', '包装毛重(kg)': '5' }])
  // L comes first but weighs 9, while the stored lamp weighs 5. It must not take the lamp that
  // belongs to S.
  const sizes = [{ 型号: 'C-4', 规格: 'L', '包装毛重(kg)': '9' }, { 型号: 'C-4', 规格: 'S', '包装毛重(kg)': '5' }] // prettier-ignore
  await importLamps(sizes)
  expect(products.by('model_number', 'C-4')).toMatchObject([{ standard: 'S', weight: 5 }])
})

test('codes and sizes that lost their leading zeros get them back, unless both are in use', async () => {
  const sizes = [{ 规格: '402', 物料编码: '603' }, { 规格: '5' }, { 规格: '05' }].map((size) => ({
    型号: 'Z-1',
    ...size,
  }))
  await importLamps(sizes)
  const again = [{ 规格: '0402', 物料编码: '0603' }, { 规格: '05' }].map((size) => ({ 型号: 'Z-1', ...size }))
  // The last line is the only success: 402 and 603 become 0402 and 0603. The row with 05 finds its
  // own product and has nothing to add, and 5 stays because 05 is a size of its own.
  expect((await importLamps(again)).at(-1)).toBe('第2行：台灯 (0603)已存在，补充：物料编码, 规格')
  expect(products.by('model_number', 'Z-1').map(({ standard }) => standard)).toEqual(['0402', '5', '05'])
})

// The row always sends 12 pieces, 5 kg and a length of 60. A stored width of 30 that the row
// doesn't confirm may belong to another package, so nothing is taken; a stored weight of 6
// contradicts the row, so the length stays empty.
test.each([
  ['none', {}, [12, 5, 60]],
  ['one that agrees', { 包装内数量: '12' }, [12, 5, 60]],
  ['one that the row lacks', { '包装宽(cm)': '30' }, [null, null, null]],
  ['one that differs', { '包装毛重(kg)': '6', 包装内数量: '12' }, [12, 6, null]],
])("a stored package gets a row's figures together or not at all: with %s", async (title, stored, figures) => {
  const model = { 型号: `B-${title}` }
  await importLamps([{ ...model, ...stored }])
  await importLamps([{ ...model, 包装内数量: '12', '包装毛重(kg)': '5', '包装长(cm)': '60' }])
  const [{ packNum, weight, length }] = products.by('model_number', model.型号)
  expect([packNum, weight, length]).toEqual(figures)
})

test("a group can't be put below itself; subgroups, products and fields of a deleted group move up", async () => {
  const [outdoor, lighting, solar] = ['户外花园', '户外照明', '太阳能灯'].map(
    (name) => productGroups.by('name', name)[0],
  )
  // Solar lies below lighting, and lighting below outdoor, so this move would close a circle.
  expect(await ask(buyer, 'ProductGroup/add', { ...outdoor, parentid: solar.id })).toMatch(/自己或其子产品组/)
  expect(await ask(sales, `ProductGroup/del?id=${lighting.id}&withconfirm=1`)).toMatch(/权限/)

  // With 0, the request only reports what the group contains and deletes nothing; with 1, it
  // deletes.
  const remove = (withconfirm: 0 | 1) => ask(buyer, `ProductGroup/del?id=${lighting.id}&withconfirm=${withconfirm}`)
  expect(await remove(0)).toMatch(/3个产品和2个子产品组/)
  expect(productGroups.get(lighting.id)).toBeDefined()
  expect(await remove(1)).toBe('done')
  // The product and the subgroup both move to the parent of the deleted group.
  expect([products.get(1)!.product_group_id, productGroups.get(solar.id)!.parentid]).toEqual([outdoor.id, outdoor.id])
  const fields: { name: string }[] = await ask(buyer, `product/getGroupCustomFieldList?group_id=${solar.id}`)
  expect(fields.map(({ name }) => name)).toContain('色温')
})

test('a product group can be restricted to departments; those above them still see its products', async () => {
  const [manager, otherSales] = [2, 4]
  const found = async (user: number) => (await ask(user, 'product/getProductList', { keyword: 'PU-200L' })).total
  // Shows that the product is found before the setting is on, so that the 0 below is the setting's
  // effect.
  expect(await found(sales)).toBe(1)
  await ask(buyer, 'setting/updateOrgset?key=productGroupDepControl&value=1')
  expect([await found(sales), await found(otherSales), await found(manager)]).toEqual([0, 1, 1])
})
