/*
 * Follows goods through the demo service: costs are confirmed, purchases stocked, shipments
 * dispatched and returned, and customs documents and notices written. Each test seeds its orders,
 * purchases and shipments directly with the helpers of the seed, acts through requests made as a
 * certain user, and then compares the answers with the stored records and the figures derived from
 * them. Many expectations depend on conversions between sets, boxes and pieces, and on a refused
 * request leaving the records as they were. Exported sheets are read back and searched for their
 * cells.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import writeSheet from 'write-excel-file/node'
import { companies } from '../customers/records'
import { approvalsOf } from '../flow/approvals'
import { waybillLineFigures } from '../flow/boughtAndSent'
import { factsOfPurchases } from '../flow/facts'
import { inStock, usableStock } from '../flow/goods'
import {
  dispatches,
  dispatchProducts,
  offerCosts,
  offers,
  products,
  productUnits,
  warebatches,
  waybillNotes,
  waybillProducts,
  waybills,
} from '../flow/records'
import { purchaseFigures, purchaseLineFigures } from '../flow/sums'
import { defaultHead, templateList } from '../flow/terms'
import { readStoredFile } from '../files'
import {
  addArrival,
  addDispatch,
  addOrder,
  addPurchase,
  addStock,
  addWaybill,
  boughtOf,
  linesOf,
  neededFor,
  shippedOf,
} from '../seed/documents'
import { useDemoService } from '../useDemoService'

/**
 * Both take the user's id first. `ask` gives the decoded answer, which for a refused request is
 * its message; so refusals are compared as text and don't throw. `send` gives the response itself,
 * for its headers and file content.
 */
const { ask, send } = useDemoService()

const [sales, merchandiser, buyer, chief] = [3, 5, 6, 9]

const created = '2026-05-04 10:00:00'
const customer = () => companies.find(({ user_id }) => user_id === sales)!.id

test('only merchandisers can confirm costs, as entered or with other amounts, also 0', async () => {
  // An order in approve_state 1 with two costs, 300 and 50, whose mermoney is still null.
  const wait = (key: string) =>
    addOrder(
      key,
      { company_id: customer(), gmt_create: created, approve_state: 1 },
      [{ product_id: 1, amount: 10 }],
      [{ salemoney: 300 }, { salemoney: 50 }],
    )
  const amounts = (id: number) => offerCosts.by('offer_id', id).map(({ mermoney }) => mermoney)

  const { id } = wait('kept')
  // The request of the sales user must change nothing: both amounts stay null.
  await ask(sales, `offer/confirmCostAll/${id}`)
  expect(amounts(id)).toEqual([null, null])
  await ask(merchandiser, `offer/confirmCostAll/${id}`)
  // Confirming all at once takes over the amounts of the sales side and moves the order on to
  // state 2.
  expect([amounts(id), offers.get(id)!.approve_state]).toEqual([[300, 50], 2])

  const other = wait('changed')
  const [first, second] = offerCosts.by('offer_id', other.id)
  const confirm = (...costlist: object[]) => ask(merchandiser, 'offer/confirmCost', { offerid: other.id, costlist })
  // The second cost is sent back with its mermoney still null. That is refused as a whole: the
  // order stays in state 1, though the first amount was valid.
  expect(await confirm({ ...first, mermoney: '320' }, second)).toBe('请输入费用')
  expect(offers.get(other.id)!.approve_state).toBe(1)
  // A typed '320' is stored as a number, and 0 counts as an amount, unlike null. The third cost
  // has no id and is added to the order, hence three amounts afterwards.
  await confirm({ ...first, mermoney: '320' }, { ...second, mermoney: 0 }, { cname: '报关费', mermoney: 0 })
  expect([amounts(other.id), offers.get(other.id)!.approve_state]).toEqual([[320, 0, 0], 2])
})

test('goods are dispatched from stock or a purchase, all lines of a note or none, and returned to where they came from', async () => {
  const order = addOrder('sent', { company_id: customer(), gmt_create: created }, [
    { product_id: 1, amount: 30 },
    { product_id: 4, amount: 50 },
  ])
  // Two purchase lines cover the two order lines. The goods of the first go into a batch, those of
  // the second are sent straight from the purchase.
  const [stocked, direct] = boughtOf(addPurchase('sent', { supplierid: 1, created }, linesOf(order).map(neededFor)))
  const batch = addStock(stocked, created)
  addArrival('sent', [direct], created)
  const lines = shippedOf(addWaybill('sent', { created }, linesOf(order).map((line) => ({ line })))) // prettier-ignore
  const counts = () => lines.map((line) => waybillLineFigures(line).dispatchCount)

  // Hides the outer `send` within this test. It dispatches both lines in one note, with the
  // quantity for the batch first and that for the purchase line second.
  const send = (...taken: number[]) =>
    ask(merchandiser, 'dispatch/addDispatch', {
      form: { deliveryDate: '2026-06-01' },
      list: [
        { waybillProductid: lines[0].id, type: '库存', purchaselist: [{ id: batch.id, willbindcount: taken[0] }] },
        { waybillProductid: lines[1].id, type: '采购', purchaselist: [{ id: direct.id, willbindcount: taken[1] }] },
      ],
    })
  const outcome = async (...taken: number[]) =>
    (await send(...taken)).map(({ success }: { success: boolean }) => success)
  // The second line is refused because its purchase line may not be delivered yet. The first
  // result is true, yet it isn't sent either.
  expect(await outcome(30, 50)).toEqual([true, false])
  // This arrival has required set to 0, after which the purchase line can be delivered.
  addArrival('sent again', [direct], created, { required: 0 })
  // Now the other line fails, as 31 are more than the 30 in the batch.
  expect(await outcome(31, 50)).toEqual([false, true])
  // After two failed attempts nothing may be dispatched and the batch must still be full.
  expect([counts(), inStock(batch.id)]).toEqual([[0, 0], 30])
  expect(await outcome(30, 50)).toEqual([true, true])
  expect([counts(), inStock(batch.id)]).toEqual([[30, 50], 0])

  const [first, second] = lines.map(({ id }) => dispatchProducts.by('waybillProductid', id)[0].id)
  const back = (...productlist: object[]) => ask(merchandiser, 'ReturnGoods/add', { data: {}, productlist })
  // 51 are more than the 50 that were sent. The valid return of 3 in the same request must not be
  // booked either, which the next line checks.
  expect(await back({ dispatchProductid: first, count: 3 }, { dispatchProductid: second, count: 51 })).toContain('超过')
  expect(counts()).toEqual([30, 50])
  await back({ dispatchProductid: first, count: '3' }, { dispatchProductid: second, count: 20 })
  // Each return goes back to its source: 30 - 3 = 27 stay sent and the batch has 3 again; 50 - 20
  // = 30 stay sent and the purchase line, which was used up, has 20 left.
  expect([counts(), inStock(batch.id), purchaseLineFigures(direct).shengyushuliang]).toEqual([[27, 30], 3, 20])
  const returned = await ask(merchandiser, 'returngoods/getReturnGoodsProductList', { dispatchProductid: first })
  expect(returned.list).toMatchObject([{ count: 3, productCname: lines[0].productCname }])

  // A dispatched line with a return can't be deleted, because the return refers to it.
  expect(await ask(merchandiser, `Dispatch/delDispatchProduct?id=${first}`)).toContain('不能删除')
})

test('approved purchases can be dispatched while a corrected price waits for approval, but not after its refusal', async () => {
  const order = addOrder('corrected', { company_id: customer(), gmt_create: created }, [{ product_id: 1, amount: 30 }])
  const { id } = addPurchase('corrected', { supplierid: 1, created }, linesOf(order).map(neededFor))
  const [line] = shippedOf(addWaybill('corrected', { created }, [{ line: linesOf(order)[0] }]))
  // Gives the quantity that can be sent straight from purchases and checks at each stage that the
  // reports agree: the purchase is among their facts exactly while that quantity is above 0.
  async function waiting() {
    const [{ keyongcaigou }] = await ask(merchandiser, 'dispatch/getWaitDispatchProduct', { waybillid: line.waybillid })
    // Reports count the purchase as long as its goods can be dispatched.
    expect(factsOfPurchases().some((fact) => fact.id === id)).toBe(keyongcaigou > 0)
    return keyongcaigou
  }
  // Reads the purchase as the buyer's screen would and saves it with another price and an
  // approver, which starts a new approval.
  async function correct(price: number) {
    const { purchase, productlist } = await ask(buyer, `purchase/getPurchaseDetail?withunit=1&id=${id}`)
    await ask(buyer, 'purchase/save', { purchase, list: [{ ...productlist[0], price }], approveUserid: chief })
  }
  const decide = (verdict: string) =>
    ask(chief, `purchase/${verdict}PurchaseApprove`, { id: approvalsOf('purchase', id)[0].id })
  await correct(93)
  const sent = [await waiting()]
  await decide('refuse')
  sent.push(await waiting())
  await correct(92)
  sent.push(await waiting())
  await decide('pass')
  // The four stages in order: 30 while the first correction waits, 0 after its refusal, still 0
  // while the second correction waits, and 30 once that one is passed. So a new correction doesn't
  // bring a refused purchase back by itself.
  expect([...sent, await waiting()]).toEqual([30, 0, 0, 30])
})

test('goods are booked into stock line by line, in standard units, up to the first refused line', async () => {
  const [inBoxes] = boughtOf(
    addPurchase('stocked', { supplierid: 1, created }, [{ product_id: 1, count: 10, beishu: 12, price: 60 }]),
  )
  const stock = (...list: object[]) => ask(merchandiser, 'ware/inProStock', { list })
  const direct = { productid: 2, num: '5', batch: 'A-1', price: 9, vatrate: 13 }
  // The price of 0 isn't used: goods booked from a purchase line get the price of that line.
  const bought = { productid: 1, num: 4, batch: 'BOXES', price: 0, vatrate: 13, purchaseproductid: inBoxes.id }
  // The third line gives batch A-1 another price and is refused. The fourth would be valid by
  // itself but comes after it.
  expect(await stock(bought, direct, { ...direct, price: 10 }, direct)).toContain('A-1')
  const batchOf = (batch: string) => warebatches.by('batch', batch).map(({ id, price }) => [inStock(id), price])
  // 4 boxes of 12 are 48 pieces, at 60 / 12 = 5 each. A-1 has 5 and not 10, so the lines before
  // the refused one stay booked and the one after it isn't.
  expect([batchOf('BOXES'), batchOf('A-1')]).toEqual([[[48, 5]], [[5, 9]]])

  // Of the 10 boxes 4 are in stock, so 6 are left and 7 are too many.
  expect(await stock({ ...bought, num: 7 })).toContain('剩余数量不足')
  addArrival('stocked', [inBoxes], created, { result: 0 })
  // 4 boxes would fit into the 6 that are left; the arrival with result 0 is what stops them.
  expect(await stock(bought)).toBe('只能将质检通过的采购产品入库')
})

test('goods bought in boxes and sold in pieces: what is sent, invoiced, stocked and returned are whole pieces', async () => {
  const order = addOrder('boxes', { company_id: customer(), gmt_create: created }, [{ product_id: 1, amount: 100 }])
  const [{ id: offerProductid }] = linesOf(order)
  // 8.3333 boxes of 12 are the 100 pieces of the order.
  const purchase = addPurchase('boxes', { supplierid: 1, created, exchangeRate: 1 }, [
    { product_id: 1, offerProductid, count: 8.3333, beishu: 12, price: 1200 },
  ])
  const [bought] = boughtOf(purchase)
  const [line] = shippedOf(addWaybill('boxes', { created }, [{ line: linesOf(order)[0], count: 40 }]))
  // A third of a box can't be written exactly: 40 / 12 is 3.3333…, which has to come out as 40
  // whole pieces.
  const purchaselist = [{ id: bought.id, willbindcount: 40 / 12 }]
  const list = [{ waybillProductid: line.id, type: '采购', purchaselist }]
  await ask(merchandiser, 'dispatch/addDispatch', { form: {}, list })
  const [sent] = dispatchProducts.by('waybillProductid', line.id)
  expect([sent.dispatchProductCount, waybillLineFigures(line).dispatchState]).toEqual([40, 2])
  // 40 pieces at 1200 / 12 = 100 each. Counting 3.3333 boxes at 1200 would give 3999.96.
  expect(purchaseFigures(purchase).comeMoney).toBe(4000)
  const productlist = [{ dispatchProductid: sent.id, count: 40 }]
  const notice = { data: { id: 0, code: '', remark: '' }, productlist, header: defaultHead() }
  expect(await ask(buyer, 'invoice/addInvoiceNotice', notice)).toMatchObject({ data: { remark: '' } })

  const { shengyushuliang: num } = purchaseLineFigures(bought)
  const goods = { productid: 1, num, batch: 'PIECES', price: 1200, vatrate: 13, purchaseproductid: bought.id }
  // 100 pieces bought less 40 sent are 60, which is exactly 5 boxes, although 8.3333 boxes were
  // ordered.
  expect([num, await ask(merchandiser, 'ware/inProStock', { list: [goods] })]).toEqual([5, 'done'])
  const [batch] = warebatches.by('batch', 'PIECES')
  expect([inStock(batch.id), purchaseLineFigures(bought).dispatchState]).toEqual([60, 2])
  // The count is in pieces here: 60 leave the batch, and the purchase line has its 5 boxes left
  // again.
  const back = { batchid: batch.id, purchaseProductid: bought.id, count: 60 }
  expect(await ask(merchandiser, 'ware/return2PurchaseProduct', back)).toBe('done')
  expect([inStock(batch.id), purchaseLineFigures(bought).shengyushuliang]).toEqual([0, 5])
})

test('a sheet is booked into stock once and as a whole: a refused one can be mended and sent again', async () => {
  // Makes a sheet with a heading row and a first row of 7 pieces in batch TWICE at price 5;
  // further rows follow it.
  const sheet = (code: string, ...rows: (string | number)[][]) =>
    writeSheet([['物料编码', '入库数量', '批次', '采购单价'], [code, 7, 'TWICE', 5], ...rows]).toBuffer() // prettier-ignore
  const send = async (op: string, content: Buffer) => {
    const form = new FormData()
    form.append('file', new File([new Uint8Array(content)], 'stock.xlsx'))
    form.append('op', op)
    // The answer can be a list with a text for each row. As a string its parts are joined by
    // commas, which the patterns below rely on.
    return String(await ask(merchandiser, 'ware/importProStock', form))
  }
  const wrong = await sheet('none')
  // Sent twice on purpose: the second answer must name the unknown product again and not claim
  // that the row is already booked.
  for (const answer of [await send('2', wrong), await send('2', wrong)]) expect(answer).toContain('不存在')
  const { productCode } = products.get(1)!
  const conflict = await sheet(productCode, [productCode, 3, 'TWICE', 6])
  // Rows 2 and 3 give the same batch the prices 5 and 6. `[^,]*` keeps the match within the text
  // for row 3. Op 1 only checks and op 2 books, and both have to find the conflict.
  for (const op of ['1', '2']) expect(await send(op, conflict)).toMatch(/第3行：[^,]*批次号TWICE已用于其他价格/)
  expect(warebatches.by('batch', 'TWICE')).toEqual([])
  const goods = await sheet(productCode)
  expect(await send('1', goods)).toContain('可以入库')
  expect(await send('2', goods)).toContain('成功1条')
  // The same sheet again is recognised by its row, so the 7 pieces aren't booked twice.
  expect(await send('2', goods)).toContain('此行已入库')
  const grown = await sheet(productCode, [productCode, 3, 'NEW', 5])
  // A sheet with one booked row and one new row is refused as a whole; the new row isn't booked
  // alone.
  expect(await send('2', grown)).toMatch(/未导入任何内容.*第2行：[^,]*此行已入库/)
  expect(warebatches.by('batch', 'TWICE').map(({ id }) => inStock(id))).toEqual([7])
  // Earlier versions lost the leading zeros.
  const dated = (batch: string) => writeSheet([['物料编码', '入库数量', '批次'], [productCode, 1, batch]]).toBuffer() // prettier-ignore
  expect(await send('2', await dated('612'))).toContain('成功1条')
  // Batch 0612 is taken for the row that was booked as 612, so a sheet that was imported without
  // its zeros can't be booked a second time.
  expect(await send('2', await dated('0612'))).toContain('此行已入库')

  productUnits.add({ productid: 1, cname: '托盘', ename: 'PALLET', beishu: 40, remark: '', createTime: '' })
  const inUnits = (unit: string) => writeSheet([['物料编码', '入库数量', '单位', '批次', '采购单价'], [productCode, 2, unit, 'UNITS', 200]]).toBuffer() // prettier-ignore
  expect(await send('2', await inUnits('托'))).toContain('不是“托”')
  // The unit is found by its English name in lower case, while the shortened Chinese name above is
  // refused. 2 pallets of 40 are 80 pieces, at 200 / 40 = 5 each.
  await send('2', await inUnits('pallet'))
  expect(warebatches.by('batch', 'UNITS').map(({ id, price }) => [inStock(id), price])).toEqual([[80, 5]])
})

test('a stock list without prices: goods cost what their batch does, else their standard purchase price; 0 is a free sample', async () => {
  const [known, other] = [1, 2].map((id) => products.get(id)!)
  const stocked = { productid: 1, num: 1, batch: 'KNOWN', price: 7, vatrate: 6 }
  await ask(chief, 'ware/inProStock', { list: [stocked] })
  // The empty cells in the price column below are null, which differs from a typed 0.
  const heads = ['物料编码', '入库数量', '批次', '采购单价', '增值税']
  const send = async (op: string, ...rows: (string | number | null)[][]) => {
    const form = new FormData()
    const content = await writeSheet([heads, ...rows]).toBuffer()
    form.append('file', new File([new Uint8Array(content)], 'opening.xlsx'))
    form.append('op', op)
    return String(await ask(chief, 'ware/importProStock', form))
  }
  // Only the price comes from the batch: the preview refuses another VAT rate as storing does.
  for (const op of ['1', '2'])
    expect(await send(op, [known.productCode, 5, 'KNOWN', null, 13])).toContain('其他价格或增值税率')
  // The second and third rows are equal on purpose: the second opens batch OPENING at the standard
  // price, and the third then finds the price in that batch, even in the preview, where nothing is
  // stored.
  const goods = [
    [known.productCode, 5, 'KNOWN', null, 6],
    [other.productCode, 5, 'OPENING', null, 13],
    [other.productCode, 5, 'OPENING', null, 13],
    [other.productCode, 1, 'SAMPLE', 0, 13],
  ]
  const prices = /单价按批次.*单价按标准采购价.*单价按批次.*单价0/
  for (const op of ['1', '2']) expect(await send(op, ...goods)).toMatch(prices)
  const priceOf = (batch: string) => warebatches.by('batch', batch).map(({ id, price }) => [inStock(id), price])
  // KNOWN has 1 + 5 = 6 at its old price of 7, OPENING has 5 + 5 = 10 at the standard purchase
  // price, and SAMPLE keeps its price of 0 instead of getting the standard one.
  expect(['KNOWN', 'OPENING', 'SAMPLE'].map(priceOf)).toEqual([[[6, 7]], [[10, other.purchase]], [[1, 0]]])
})

test('stock that is locked for a shipment line is dispatched first; a shipment can be deleted once all is returned', async () => {
  const order = addOrder('held', { company_id: customer(), gmt_create: created }, [{ product_id: 1, amount: 10 }])
  const waybill = addWaybill('held', { created }, [{ line: linesOf(order)[0] }])
  const [line] = shippedOf(waybill)
  const [bought] = boughtOf(addPurchase('held', { supplierid: 1, created }, [{ product_id: 1, count: 10 }]))
  const batch = addStock(bought, created)
  const lockedCount = () => waybillLineFigures(line).lockCount
  // All 10 pieces of the batch are locked for the shipment line, so nothing is left for other
  // lines.
  await ask(merchandiser, 'waybill/lockBatch', { id: line.id, locaklist: [{ id: batch.id, bindCount: 10 }] })
  const purchaselist = [{ id: batch.id, willbindcount: 4 }]
  const list = [{ waybillProductid: line.id, type: '库存', purchaselist }]
  const dispatch = () => ask(merchandiser, 'dispatch/addDispatch', { form: {}, list })
  // As if the order had been changed after its approval, and then refused.
  offers.save({ id: order.id, approve_state: 6 })
  expect(await dispatch()).toMatchObject([{ success: false, remark: expect.stringContaining('未通过审核') }])
  offers.save({ id: order.id, approve_state: 5 })
  await dispatch()
  // The 4 sent pieces come out of the lock, which falls to 6. Those 6 are usable for this line and
  // 0 for others.
  expect([lockedCount(), usableStock(batch.id), usableStock(batch.id, line.id)]).toEqual([6, 0, 6])
  const [undone] = dispatchProducts.by('waybillProductid', line.id)
  await ask(merchandiser, `dispatch/delDispatchProduct?id=${undone.id}`)
  // Deleting the dispatch brings back the goods and also their lock; otherwise the 4 pieces would
  // be free for other shipments.
  expect([lockedCount(), usableStock(batch.id)]).toEqual([10, 0])
  await dispatch()

  const save = (count: number, beishu = 1) =>
    ask(merchandiser, 'waybill/editWaybill', {
      form: { ...waybill, deliveryDate: '2026-06-01' },
      list: [{ ...line, count, beishu }],
    })
  // 4 pieces are sent again by now, so the shipment line can't go down to 3.
  expect(await save(3)).toBe(`产品${line.productCname} (${line.materialCode})已发货4，出运数量不能更少`)
  await save(7)
  // 7 to ship less 4 sent leave 3 to come, so the rest of the lock is released.
  expect(lockedCount()).toBe(3)
  // 4 pieces are 1.3333 sets of three.
  expect(await save(1.3333, 3)).toBe('done')

  const remove = () => ask(merchandiser, 'waybill/delWaybill', { id: waybill.id })
  // Refused as long as the 4 sent pieces are out; after their return the shipment can go.
  expect(await remove()).toMatch('不能删除')
  const [sent] = dispatchProducts.by('waybillProductid', line.id)
  await ask(merchandiser, 'ReturnGoods/add', { data: {}, productlist: [{ dispatchProductid: sent.id, count: 4 }] })
  await remove()
  // The dispatched line disappears with its shipment, and the batch is back at its full 10.
  expect([waybills.get(waybill.id), dispatchProducts.get(sent.id), inStock(batch.id)]).toEqual([
    undefined,
    undefined,
    10,
  ])
})

test('the booking document has the consignee, the notify party, the goods and their packing', async () => {
  const order = addOrder(
    'booked',
    { company_id: customer(), gmt_create: created },
    [{ product_id: 1, amount: 4, beishu: 12 }],
    [{ salemoney: 90 }],
  )
  // As imported products are: without a unit of their own for customs.
  products.save({ id: 1, clearanceUnit: '' })
  const { id } = addWaybill('booked', { created }, [{ line: linesOf(order)[0] }])
  const { data, productList: productlist } = await ask(merchandiser, `waybill/getClearanceProduct?id=${id}`)
  const typed = {
    收货人: 'Harbour Depot',
    收货地址: 'Pier 4\nPorto',
    提单通知人: 'Iberia Forwarding',
    货物总描述: 'Lamps',
  }
  // The result is read as a sheet below, so the PDF templates are left out.
  const templist = templateList(2).filter(({ target }) => target !== 'pdf')
  await ask(merchandiser, 'waybill/exportClearanceInfo', {
    data: { ...data, ...typed },
    productlist,
    templist,
    head: {},
  })
  // The export leaves its file in a note of the shipment, from where it is read back.
  const [{ file }] = waybillNotes.by('waybillInfoid', id)
  const texts = (await readSheet(readStoredFile(file!.url)!)).flat()
  // Cells are compared without their positions. The line breaks of the typed address become
  // commas, and 4 sets of 12 appear as 48 pieces.
  expect(texts).toEqual(
    expect.arrayContaining([
      '收货人: Harbour Depot, Pier 4, Porto',
      '提单通知人: Iberia Forwarding',
      '货物总描述: Lamps',
      ...['太阳能花园灯', 48, '个', 24, 27, 0.221, 90, 397.2],
    ]),
  )
})

test('goods that are declared by weight: the invoice adds up its cents', async () => {
  products.save({ id: 1, clearanceUnit: '千克', cuConversion: 2.8571 })
  const order = addOrder('weighed', { company_id: customer(), gmt_create: created }, [
    { product_id: 1, amount: 120, price: 0.0667 },
    { product_id: 2, amount: 120, price: 0.0667 },
  ])
  const { id } = addWaybill('weighed', { created }, linesOf(order).map((line) => ({ line }))) // prettier-ignore
  const { data, productList: productlist } = await ask(merchandiser, `waybill/getClearanceProduct?id=${id}`)
  // 2.8571 is the rounded form of 1 / 0.35 and is treated as that: 120 × 0.35 is exactly 42, where
  // 120 / 2.8571 would give 42.0006. The line total is 120 × 0.0667 = 8.004.
  expect(productlist[0]).toMatchObject({ 报关数量: 42, 报关单位换算关系: 1 / 0.35, 分项总价: 8.004 })
  const templist = templateList(2).filter(({ target }) => target !== 'pdf')
  await ask(merchandiser, 'waybill/exportClearanceInfo', { data, productlist, templist, head: {} })
  const [{ file }] = waybillNotes.by('waybillInfoid', id)
  const cells = (await readSheet(readStoredFile(file!.url)!)).flat()
  // Each line shows 8.00, so the total has to be 16. Adding the unrounded 8.004 twice gives
  // 16.008, which would appear as 16.01; the filter lets that value through so that it would be
  // noticed.
  expect(cells.filter((cell) => cell === 8 || cell === 16 || cell === 16.01)).toEqual([8, 8, 16])
})

test('a dispatch notice has the sender and the marks for the cartons', async () => {
  const mark = 'PINE\nC/NO. 1-UP'
  const order = addOrder('noticed', { company_id: customer(), gmt_create: created, mark }, [
    { product_id: 1, amount: 30 },
  ])
  const [from] = boughtOf(addPurchase('noticed', { supplierid: 1, created }, linesOf(order).map(neededFor)))
  const [line] = shippedOf(addWaybill('noticed', { created }, [{ line: linesOf(order)[0] }]))
  const [{ id: dispatchProductid, dispatchid }] = addDispatch(
    'noticed',
    { createTime: created, remark: '仓库17点关门' },
    [{ line, from }],
  )
  // Asked for with `send`, since the answer is a file: its name is in an encoded header and its
  // content is a sheet.
  const file = await send(merchandiser, 'dispatch/exportDispachNotice', { data: [{ dispatchProductid }] })
  expect(decodeURI(file.headers.get('content-disposition')!)).toContain(dispatches.get(dispatchid)!.dispatchCode)
  const cells = (await readSheet(Buffer.from(await file.arrayBuffer()))).flat()
  // The mark has to arrive in one cell with its line break.
  expect(cells).toEqual(
    expect.arrayContaining([defaultHead()!.cname, '联系人: 周雨桐, 13800000005', '备注: 仓库17点关门', 30, mark]),
  )
})

test('typed customs data stay with their product when another one is moved or removed', async () => {
  // Two lines have the same product and differ in quantity, so the typed data can't be matched by
  // product alone.
  const amounts = [{ product_id: 1, amount: 20 }, { product_id: 1, amount: 30 }, { product_id: 4, amount: 5 }] // prettier-ignore
  const order = addOrder('sealed', { company_id: customer(), gmt_create: created, headid: 2 }, amounts)
  const { id } = addWaybill('sealed', { created, freight: 10 }, linesOf(order).map((line) => ({ line }))) // prettier-ignore
  const { data, productList } = await ask(merchandiser, `waybill/getClearanceProduct?id=${id}`)
  // Gives each product its own seal number and weight, S0 and 7, S1 and 8, S2 and 9, so that a
  // mix-up shows.
  const productlist = productList.map((product: object, at: number) => ({
    ...product,
    箱号铅封号: `S${at}`,
    净重: 7 + at,
  }))
  await ask(merchandiser, 'waybill/saveClearanceInfo', { data, productlist })
  const [first] = waybillProducts.by('waybillid', id)
  waybillProducts.remove(first.id)
  // Removing the line and adding it again moves it to the end of the shipment.
  waybillProducts.add(first)
  // The new order alone doesn't make the data outdated: toEqual would fail on such a flag.
  expect(await ask(merchandiser, `waybill/getClearanceProduct?id=${id}`)).toEqual({
    data,
    productList: [...productlist.slice(1), productlist[0]],
    headid: 2,
  })
  waybillProducts.remove(first.id)
  // With the first line gone, the others keep S1 and S2 instead of moving up to S0 and S1, and the
  // data are now marked as outdated.
  expect(await ask(merchandiser, `waybill/getClearanceProduct?id=${id}`)).toMatchObject({
    productList: [
      { 数量: 30, 箱号铅封号: 'S1', 净重: 8 },
      { 数量: 5, 箱号铅封号: 'S2', 净重: 9 },
    ],
    outdated: true,
  })
})

test('saved customs data are read again, also fields that no screen has; products can be split by supplier', async () => {
  const order = addOrder('declared', { company_id: customer(), gmt_create: created }, [{ product_id: 1, amount: 20 }])
  const [line] = shippedOf(addWaybill('declared', { created, freight: 10 }, [{ line: linesOf(order)[0] }]))
  const read = () => ask(merchandiser, `waybill/getClearanceProduct?id=${line.waybillid}`)
  const split = () => ask(merchandiser, `waybill/getClearanceProduct3?id=${line.waybillid}`)
  const { data, productList: productlist } = await read()
  // The freight of 10 is spread over 20 pieces, which adds 0.5 to each price.
  expect(productlist).toMatchObject([
    { 数量: 20, 含费用单价: expect.closeTo(line.price + 0.5, 3), 境内货源地: '(33909)浙江其他' },
  ])
  const saved = { ...data, 发货人: 'Volanda', 备案号: 'C1', 提单号: 'BL1' }
  Object.assign(productlist[0], { 箱号铅封号: 'A1', 包装内数量: 5, 包装数量: 4 })
  await ask(merchandiser, 'waybill/saveClearanceInfo', { data: saved, productlist })
  waybills.save({ id: line.waybillid, tidanhao: 'BL1' })
  // The shipment now has the same bill number as the saved data, and everything is read back as it
  // was typed, without an outdated mark.
  expect(await read()).toEqual({ data: saved, productList: productlist, headid: 1 })
  waybillProducts.save({ id: line.id, count: 11 })
  // With 5 in a package, 11 pieces need 3 packages, the last one not full. The total follows,
  // while the typed consignor stays.
  expect(await read()).toMatchObject({
    data: { 发货人: 'Volanda', 产品包装总数量: 3 },
    productList: [{ 数量: 11, 包装数量: 3 }],
    outdated: true,
  })
  waybills.save({ id: line.waybillid, endPlace: 'Antwerp' })
  products.save({ id: 1, hs_code: '9405500000' })
  // Fields that nobody typed follow the shipment and the product, here the destination and the
  // customs code; typed ones such as the seal number stay.
  const now = {
    data: { 发货人: 'Volanda', 目的地: 'Antwerp' },
    productList: [{ HS编码: '9405500000', 箱号铅封号: 'A1' }],
  }
  expect(await read()).toMatchObject(now)

  expect(await split()).toBe('此出运单还没有发货')
  const from = [1, 6].map((supplierid) =>
    boughtOf(addPurchase(`declared ${supplierid}`, { supplierid, created }, [{ product_id: 1, count: 10 }])),
  )
  // Seeds a dispatch of 8 from the first supplier and 9 from the second, so that each part can be
  // told by its quantity.
  const [{ id: dispatchProductid }] = addDispatch('declared', { createTime: created }, from.map(([bought], at) => ({ line, from: bought, count: 8 + at }))) // prettier-ignore
  expect(await split()).toMatchObject([{ 数量: 8 }, { 数量: 9 }])
  await ask(merchandiser, 'ReturnGoods/add', { data: {}, productlist: [{ dispatchProductid, count: 8 }] })
  // All 8 from the first supplier are back, so its part disappears instead of staying with 0.
  expect(await split()).toMatchObject([{ 数量: 9 }])
})
