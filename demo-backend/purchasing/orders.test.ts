/*
 * Tests what happens to purchase orders after they are made: changes, closed books, delays,
 * approval, delivery notices, inspections, transfers and contracts. The seed functions put sales
 * orders, purchases, shipments and stock straight into the records, and the requests then go
 * through the service as a certain user. The answers are judged by state_code, where 0 is a
 * refusal, 1 and 2 are successes and 3 is a success with a warning. Side effects are read from the
 * records and messages. Many tests build on the state left by their earlier steps, so the order of
 * the requests within a test matters.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import { approvalsOf } from '../flow/approvals'
import {
  deliveryNoticeProducts,
  offerNotes,
  offers,
  purchaseCosts,
  purchaseNotes,
  purchaseProducts,
  purchases,
  warebatches,
  waybills,
} from '../flow/records'
import { offerFigures, purchaseLineFigures } from '../flow/sums'
import { defaultHead, templateList } from '../flow/terms'
import { readStoredFile } from '../files'
import { messages } from '../messages'
import {
  addApproval,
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
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { daysAgo } from '../time'

const { call: send } = useDemoService()

/**
 * Ids of seeded users. The tests depend on the rights that the seed gives to each of them.
 */
const [admin, sales, merchandiser, buyer, inspector, finance, manager, colleague] = [1, 3, 5, 6, 7, 8, 9, 11]
const created = daysAgo(3)
/**
 * A purchase of ten pieces of product 1 that belongs to no sales order. The approveState is 0 for
 * a draft, 1 for waiting and 2 for approved.
 */
const buy = (key: string, approveState: number) =>
  addPurchase(key, { supplierid: 1, created, approveState }, [{ product_id: 1, count: 10 }])

test('costs keep their ids, goods in stock get a corrected price, and their supplier can’t be changed', async () => {
  const order = addPurchase('corrected', { supplierid: 1, created }, [{ product_id: 1, count: 10, price: 20 }])
  const [line] = boughtOf(order)
  // Four of the ten pieces are in stock, which gives the purchase a batch whose price has to
  // follow the line.
  const batch = addStock(line, created, 4)
  const { id: cost } = purchaseCosts.add({ purchaseid: order.id, cname: '运费', ename: '', money: 100, remark: '' })
  // Sends the cost with its id and a new amount, so that the test can tell an updated row from one
  // that was deleted and added again.
  const save = (changes: object) =>
    send(buyer, 'purchase/save', {
      purchase: { ...order, ...changes },
      list: [{ ...line, price: 22 }],
      costlist: [{ id: cost, money: 150 }],
      approveUserid: manager,
    })
  // Both refusals come before the valid save, so the exact list of costs below also shows that
  // they left no extra rows.
  expect((await save({ supplierid: 2 })).state_code).toBe(0)
  expect((await save({ exchangeRate: 0 })).state_code).toBe(0)
  await save({})
  expect(purchaseCosts.by('purchaseid', order.id)).toMatchObject([{ id: cost, money: 150 }])
  // The batch was stored at 20 and takes the corrected 22 from the purchase line.
  expect(warebatches.get(batch.id)).toMatchObject({ price: 22, rebatePrice: 22 })
})

// The cases differ in how the goods are tied to the closed books: by the sales order itself, by a
// dispatch straight from the supplier, by a dispatch out of stock, or just by a shipment that is
// planned and has no dispatch yet.
test.each(['order', 'shipment', 'shipment from stock', 'planned shipment'])(
  'once the books of its %s are closed, a purchase keeps its prices, but not its quantities, dates and costs',
  async (closed) => {
    const order = addOrder(`in ${closed}`, { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
    // The first line is bought for the sales order at 20 each. The second has no sales order, so
    // its price must stay free whatever is closed.
    const bought = { ...neededFor(linesOf(order)[0]), price: 20 }
    const purchase = addPurchase(`in ${closed}`, { supplierid: 1, created }, [bought, { product_id: 2, count: 9 }])
    const [line, other] = boughtOf(purchase)
    const shipment = addWaybill(`in ${closed}`, { created }, [{ line: linesOf(order)[0] }])
    // Is false in the other three cases, and the conditions below use it both as a flag and as the
    // source of the goods.
    const batch = closed === 'shipment from stock' && addStock(line, created)
    if (batch || closed === 'shipment')
      addDispatch(`in ${closed}`, { createTime: created }, [{ line: shippedOf(shipment)[0], from: batch || line }])
    // Every save also sends a discount of 3 as a cost, so the harmless saves show that costs can
    // still change in closed books.
    const save = (changes: object, head = {}, list = [{ ...line, ...changes }, other]) =>
      send(buyer, 'purchase/save', {
        purchase: { ...purchase, ...head },
        list,
        costlist: [{ cname: '折扣', money: -3 }],
        approveUserid: manager,
      })
    // Three ways to alter what the goods cost: the price of the line, the currency with its rate,
    // and the price of the batch in stock. Without a batch the third one is another line price, 22
    // instead of 21, so that it is still a change when the first has succeeded.
    const prices = [
      () => save({ price: 21 }),
      () => save({}, { currency: 'USD', exchangeRate: 7 }),
      () => (batch ? send(finance, 'ware/editPrice', { ...batch, price: 22 }) : save({ price: 22 })),
    ]
    // None of these changes the cost of one piece of the sold goods. In the second, 100 for a unit
    // of five is still 100 / 5 = 20 apiece, and one such unit is still five pieces.
    const harmless = [
      () => save({ count: 6, remark: '轻放', deliveryDate: '2031-01-05', huohaoDate: '2031-01-04' }),
      () => save({ price: 100, beishu: 5, count: 1 }),
      () => save({}, {}, [line, { ...other, price: 3 }]),
    ]
    // Runs the requests one after the other, because they all change the same purchase and each
    // must find the result of the one before.
    const states = async (acts: typeof prices) => {
      const codes: number[] = []
      for (const act of acts) codes.push((await act()).state_code)
      return codes
    }

    // An order is closed by its check_date, a shipment by its accountDate. Just one of the two is
    // set, so each case shows that its own date is enough.
    if (closed === 'order') offers.save({ id: order.id, check_date: created })
    else waybills.save({ id: shipment.id, accountDate: created })
    expect(await states(prices)).toEqual([0, 0, 0])
    expect(purchaseProducts.get(line.id)).toMatchObject({ price: 20 })
    expect(await states(harmless)).toEqual([1, 1, 1])
    // Clears both dates, whichever was set, after which the same three requests succeed. This
    // proves that the closed books were the reason for the refusals.
    offers.save({ id: order.id, check_date: '' })
    waybills.save({ id: shipment.id, accountDate: '' })
    expect(await states(prices)).toEqual([1, 1, 1])
  },
)

test('goods of an order in closed books can neither be bought nor cancelled', async () => {
  const order = addOrder('closed', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
  const [needed] = linesOf(order).map(neededFor)
  // Three purchases of the same goods in the states 2, 1 and 0, made while the order is still
  // open.
  const [approved, waiting, draft] = [2, 1, 0].map((approveState) =>
    addPurchase(`closed ${approveState}`, { supplierid: 1, created, approveState }, [needed]),
  )
  const { id } = addApproval('purchase', waiting.id, [buyer, manager], created, 'waits')
  const submit = (purchase: object, list: object[]) =>
    send(buyer, 'purchase/save', { purchase, list, approveUserid: manager })
  // Without its id and number the copy counts as a new purchase, which buys the same goods once
  // more.
  const { id: _, ...unsaved } = approved
  // The first request drops the ordered goods by putting another product in their place. The next
  // two would buy goods, by submitting a draft and by a new order. The last two would cancel them,
  // by refusing the approval and by deleting.
  const acts = [
    () => submit(approved, [{ product_id: 2, count: 1, price: 1 }]),
    () => submit(draft, boughtOf(draft)),
    () => submit({ ...unsaved, purchaseCode: '' }, [{ ...boughtOf(approved)[0], id: undefined }]),
    () => send(manager, 'purchase/refusePurchaseApprove', { id }),
    () => send(buyer, `purchase/delPurchase?id=${approved.id}`),
  ]
  // The books are closed after the purchases and the approval exist, so that the requests fail for
  // this reason, with the same text each time.
  offers.save({ id: order.id, check_date: created })
  const text = `${order.offer_number}已经核算，请先清空其核算数据`
  for (const act of acts) expect(await act()).toMatchObject({ state_code: 0, state_text: text })
  // A draft has bought nothing yet, so deleting it cancels no goods and is allowed.
  expect((await send(buyer, `purchase/delPurchase?id=${draft.id}`)).state_code).toBe(2)
})

// The date can be changed in four ways: for one line, for the whole purchase, and in the editor by
// either of two date fields. All must lead to the same messages.
test.each(['one line', 'all lines', 'editor', 'delivery date'])(
  'merchandisers are told of a delay only if their shipment leaves before the goods are ready: %s',
  async (place) => {
    const key = `delayed in ${place}`
    // A second merchandiser with the same rights. The id is left undefined so that the copy gets
    // its own.
    const other = users.add({ ...users.get(merchandiser)!, id: undefined }).id
    const order = addOrder(key, { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 12 }])
    const [sold] = linesOf(order)
    const purchase = addPurchase(key, { supplierid: 1, created }, [neededFor(sold), { product_id: 2, count: 9 }])
    const [line, forStock] = boughtOf(purchase)
    // Each shipment takes 4 of the 12 pieces, so the three together use up the order.
    const ship = (deliveryDate: string, user_id: number) =>
      addWaybill(`${key} ${deliveryDate}`, { created, deliveryDate, user_id, mers: `${user_id}` }, [
        { line: sold, count: 4 },
      ])
    const early = ship('2031-01-10', merchandiser)
    ship('2031-02-10', other)
    // A shipment without a date can't be missed, so it must not cause a message by itself.
    ship('', other)
    const save = (dates: object) =>
      send(buyer, 'purchase/save', { purchase, list: [{ ...line, ...dates }, forStock], approveUserid: manager })
    // Changes the date in the way under test, then returns who has an unread message about the
    // delay of this order.
    const toldOf = async (date: string) => {
      if (place === 'one line') await send(buyer, 'purchase/updateHuohaoDate', { id: line.id, date })
      if (place === 'all lines') await send(buyer, 'purchase/updateAllHuohaoDate', { id: purchase.id, date })
      if (place === 'editor') await save({ huohaoDate: date })
      if (place === 'delivery date') await save({ deliveryDate: date })
      return messages
        .by('sourceid', order.id)
        .flatMap(({ text, isSeen, userId }) => (text.includes('供应商交货期') && !isSeen ? userId : []))
    }
    // Goods that are ready on the day the first shipment leaves are in time; one day later they
    // are late for that shipment, but not for the one in February.
    expect(await toldOf('2031-01-10')).toEqual([])
    expect(await toldOf('2031-01-11')).toEqual([merchandiser])
    expect(await toldOf('2031-02-20')).toEqual([merchandiser, other])
    // Corrected within the hour, before anybody has read it.
    expect(await toldOf('2031-01-20')).toEqual([merchandiser])
    // A date before both shipments takes back the last unread message as well.
    expect(await toldOf('2031-01-09')).toEqual([])
    // Once the goods of the early shipment have been dispatched, 20 January is late for nobody,
    // because the next shipment leaves on 10 February.
    addDispatch(key, { createTime: created }, [{ line: shippedOf(early)[0], from: line }])
    expect(await toldOf('2031-01-20')).toEqual([])
  },
)

test('a part of the goods that comes late for the first shipment, but in time for the second one, is no delay', async () => {
  const order = addOrder('two ships', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 140 }])
  const [sold] = linesOf(order)
  // Gives a shipment of 100 on 10 January and one of 40 on 10 February, with a purchase for each
  // quantity. Only the line of the second purchase, the 40 pieces, is kept.
  const [, rest] = [100, 40].map((count, index) => {
    const deliveryDate = `2031-0${index + 1}-10`
    addWaybill(`two ships ${index}`, { created, deliveryDate }, [{ line: sold, count }])
    const needed = { ...neededFor(sold), count }
    return boughtOf(addPurchase(`two ships ${index}`, { supplierid: 1, created }, [needed]))[0]
  })
  const toldOf = async (date: string) => {
    await send(buyer, 'purchase/updateHuohaoDate', { id: rest.id, date })
    return messages.by('sourceid', order.id).filter(({ text, isSeen }) => text.includes('供应商交货期') && !isSeen)
      .length
  }
  // The array is filled from left to right, so each date replaces the one before. The 40 pieces
  // miss the January shipment on all three dates, but the first 100 are bought separately, so just
  // 11 February is a delay. The last date takes its message back.
  expect([await toldOf('2031-02-10'), await toldOf('2031-02-11'), await toldOf('2031-02-09')]).toEqual([0, 1, 0])
})

test('who has bought goods of an order is told of a note that buyers may read, whenever it is new to them', async () => {
  const order = addOrder('new logo', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 140 }])
  // Adds a note, or changes it if an id is given, and returns who was told. The messages are
  // removed after reading, so that each call reports its own ones.
  const toldOf = async (note: object) => {
    const { Data } = await send(sales, 'offer/addOfferComment2', { offer_id: order.id, ...note })
    const told = messages.by('sourceid', order.id).filter(({ text }) => text.includes('批注'))
    messages.remove(told.map(({ id }) => id))
    return { id: Data.id, told: told.map(({ userId }) => userId) }
  }
  // Nobody has bought goods of this order yet, so even a note that buyers may read has no
  // receiver.
  expect((await toldOf({ content: 'logo', allow2p: 1 })).told).toEqual([])
  // The same buyer splits the 140 pieces into two purchases, yet must get one message per note and
  // not two.
  for (const part of ['one', 'two'])
    addPurchase(part, { supplierid: 1, created }, [{ ...neededFor(linesOf(order)[0]), count: 70 }])
  const { id, told } = await toldOf({ content: 'margin', allow2p: 0 })
  expect(told).toEqual([])
  // All four change the same note, which is hidden at first. It is news when it becomes readable
  // and when its text changes while readable, but not when it is saved unchanged or hidden again.
  const changes = [
    { content: 'logo', allow2p: 1 },
    { content: 'logo', allow2p: 1 },
    { content: 'logo in blue', allow2p: 1 },
    { content: 'logo in red', allow2p: 0 },
  ]
  const heard: number[][] = []
  for (const change of changes) heard.push((await toldOf({ id, ...change })).told)
  expect(heard).toEqual([[buyer], [], [buyer], []])
})

test('decisions, payments, inspectors, notices and documents need a right, and some of them an approved order', async () => {
  const [approved, waiting] = [buy('approved', 2), buy('waiting', 1)]
  const { id } = addApproval('purchase', waiting.id, [buyer, manager], created, 'waits')
  const [[line], [early]] = [boughtOf(approved), boughtOf(waiting)]
  // Gives the line of the approved purchase a delivery notice with a passed inspection, which the
  // inspector case, the deletion case and the last check need.
  addArrival('checked', [line], created, { result: 1 })
  const [{ id: checked }] = deliveryNoticeProducts.by('purchaseproductid', line.id)
  const notice = (purchaseproductid: number) => ({ data: {}, productlist: [{ purchaseproductid, qualityRequired: 1 }] })
  const documents = (id: number) => ({ id, head: { cname: '' }, templist: [] })
  // Each action is tried with a request that must be refused and then with one that must succeed.
  // Mostly the user differs, but the export and the deletion have the same buyer and differ in the
  // purchase: a draft against an approved one, and one with announced goods against an unused one.
  const cases: [action: string, refused: [user: number, body: object], allowed: [user: number, body: object]][] = [
    ['purchase/passPurchaseApprove', [admin, { id }], [manager, { id }]],
    ['purchase/setPaymentFinish', [buyer, approved], [finance, approved]],
    ['setting/updatePurchaseSet', [manager, {}], [admin, {}]],
    [
      'purchase/AppointInspector',
      [buyer, { deliverynoticeproductidlist: [checked], targetid: inspector }],
      [inspector, { deliverynoticeproductidlist: [checked], targetid: inspector }],
    ],
    ['purchase/addDeliveryNotice', [sales, notice(line.id)], [buyer, notice(line.id)]],
    ['purchase/exportPurchse', [buyer, documents(buy('draft', 0).id)], [buyer, documents(approved.id)]],
    ['purchase/delPurchase', [buyer, approved], [buyer, buy('unused', 2)]],
  ]
  // Goods of a purchase that still waits can't be announced. This has to run before the first case
  // below, which approves that purchase.
  await expect(send(buyer, 'purchase/addDeliveryNotice', notice(early.id))).resolves.toMatchObject({ state_code: 0 })
  for (const [action, refused, allowed] of cases) {
    // The action is part of the compared value so that a failure shows which case it was.
    expect([action, (await send(refused[0], action, refused[1])).state_code]).toEqual([action, 0])
    expect([action, (await send(allowed[0], action, allowed[1])).state_code]).toEqual([action, 2])
  }
  // A notice line that has its inspection result can't be deleted, and the row must still be there
  // after the refusal.
  const answer = await send(buyer, 'purchase/delDeliveryNotice', { productlist: [{ id: checked }] })
  expect([answer.state_code, deliveryNoticeProducts.get(checked)]).toEqual([0, expect.anything()])
})

// The sales order of the second case needs 1487.9 × 0.9144 = 1360.53576 metres. Buying 1360.54 is
// over by rounding alone and gives no warning, while 6 pieces for 5 do.
test.each([
  ['6 pieces for 5', { amount: 5 }, 6, 3],
  ['1360.54 metres for 1487.9 yards', { amount: 1487.9, beishu: 0.9144 }, 1360.54, 2],
])('an order for more than its sales order needs is approved with a warning: %s', async (key, sold, count, code) => {
  const order = addOrder(key, { company_id: 1, gmt_create: created }, [{ product_id: 1, ...sold }])
  const [needed] = linesOf(order).map(neededFor)
  // The unit is set to 1 after the needed line is spread, so count is in the base unit, metres in
  // the second case, although the goods are sold in yards.
  const purchase = addPurchase(key, { supplierid: 1, created, approveState: 1 }, [{ ...needed, beishu: 1, count }])
  const { id } = addApproval('purchase', purchase.id, [buyer, manager], created, 'waits')
  const { state_code } = await send(manager, 'purchase/passPurchaseApprove', { id, remark: '备货' })
  // The warning doesn't stop the approval: in both cases the purchase ends in state 2 and the
  // remark is kept with the decision.
  expect([
    state_code,
    purchases.get(purchase.id)!.approveState,
    approvalsOf('purchase', purchase.id)[0].remark,
  ]).toEqual([code, 2, '备货'])
})

test('a quantity can’t be lower than what is in stock', async () => {
  const order = addOrder('came', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
  const purchase = addPurchase('came', { supplierid: 1, created }, linesOf(order).map(neededFor))
  const [line] = boughtOf(purchase)
  addStock(line, created, 4)
  // The limit applies to count times beishu, not to count alone. 1.3333 × 3 = 3.9999 is accepted
  // for the 4 pieces in stock, so the comparison has to leave room for rounding.
  const save = async (count: number, beishu = 1) =>
    (await send(buyer, 'purchase/save', { purchase, list: [{ ...line, count, beishu }], approveUserid: manager }))
      .state_code
  // 4 pieces are 1.3333 sets of three.
  expect([await save(3), await save(4), await save(1.3333, 3)]).toEqual([0, 1, 1])
})

test('a new remark needs no approval, and a refused change doesn’t undo the purchase', async () => {
  const order = addOrder('again', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
  const purchase = addPurchase('again', { supplierid: 1, created }, linesOf(order).map(neededFor))
  const list = boughtOf(purchase)
  const save = (more: object, price = list[0].price) =>
    send(buyer, 'purchase/save', {
      purchase: { ...purchase, ...more },
      list: [{ ...list[0], price }],
      approveUserid: manager,
    })
  // The state of the purchase itself, and how far the sales order counts as purchased.
  const state = () => [purchases.get(purchase.id)!.approveState, offerFigures(order).purchaseState]
  await save({ remark: '轻放' })
  expect([purchases.get(purchase.id)!.remark, ...state()]).toEqual(['轻放', 2, 2])
  // Unlike the remark, a new price needs a decision, so there is now a request that the manager
  // can refuse.
  await save({}, 99)
  await send(manager, 'purchase/refusePurchaseApprove', { id: approvalsOf('purchase', purchase.id)[0].id })
  // The purchase shows the refusal as 3, but the sales order stays at 2, because the goods had
  // been ordered before the change.
  expect(state()).toEqual([3, 2])
})

test('goods need a passed inspection; its report is copied to the sales order, and the buyer is told of a failure', async () => {
  const order = addOrder('report', { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
  const [line] = boughtOf(addPurchase('report', { supplierid: 1, created }, linesOf(order).map(neededFor)))
  const productlist = [{ purchaseproductid: line.id, qualityRequired: 1, remark: '' }]
  await send(buyer, 'purchase/addDeliveryNotice', { data: { code: '', deliveryDate: '', remark: '' }, productlist })
  // Announced goods that need an inspection are blocked until there is a result, not just after a
  // bad one.
  expect(purchaseLineFigures(line).allowDelivery).toBe(false)
  const [{ id: deliverynoticeproductid }] = deliveryNoticeProducts.by('purchaseproductid', line.id)
  const file = { name: 'report.txt', url: 'x', size: 1 }
  // Id 0 makes a new report and an existing id changes that one. A state of 0 means failed and 1
  // means passed.
  const check = (id: number, state: number, filelist: object[]) =>
    send(inspector, 'purchase/addQualityCheck', {
      data: { id, code: 'ZJ-1', remark: '' },
      productlist: [{ deliverynoticeproductid, state, remark: '' }],
      filelist,
    })
  const failures = () => messages.filter(({ userId, text }) => userId === buyer && text.includes('质检不合格'))
  // One of the two files is marked for sharing, so exactly one note reaches the sales order.
  await check(0, 0, [{ ...file, share2order: true }, file])
  expect(failures()).toMatchObject([{ sourceType: 34, isSeen: 0 }])
  expect(purchaseLineFigures(line)).toMatchObject({ allowDelivery: false, qualityCheckState: 0 })
  expect(offerNotes.by('offer_id', order.id)).toHaveLength(1)
  // Reads the report back as the editor would, so that the second save sends the stored files and
  // the real id.
  const { Data } = await send(buyer, 'purchase/getQualityCheckProductList', { purchaseid: line.purchaseid })
  const [{ qualitycheckid, filelist }] = (Data as { list: { qualitycheckid: number; filelist: object[] }[] }).list
  await check(qualitycheckid, 1, filelist)
  expect(purchaseLineFigures(line)).toMatchObject({ allowDelivery: true, qualityCheckState: 1 })
  // The pass doesn't delete the message about the failure but marks it as seen, so the buyer has
  // nothing left to deal with.
  expect(failures()).toMatchObject([{ isSeen: 1 }])
})

test('when one of two results is deleted, the report disappears from its sales order only', async () => {
  // Two sales orders, each with its own purchase and a notice line that needs an inspection.
  const reported = ['one', 'other'].map((key) => {
    const order = addOrder(key, { company_id: 1, gmt_create: created }, [{ product_id: 1, amount: 5 }])
    const lines = boughtOf(addPurchase(key, { supplierid: 1, created }, linesOf(order).map(neededFor)))
    addArrival(key, lines, created, { required: 1 })
    return { order, id: deliveryNoticeProducts.by('purchaseproductid', lines[0].id)[0].id }
  })
  const productlist = reported.map(({ id }) => ({ deliverynoticeproductid: id, state: 1, remark: '' }))
  const filelist = [{ name: 'report.txt', url: 'x', size: 1, share2order: true }]
  const notes = () => reported.map(({ order }) => offerNotes.by('offer_id', order.id).length)
  // One report covers both results, so its shared file is copied to each of the two orders.
  await send(inspector, 'purchase/addQualityCheck', { data: {}, productlist, filelist })
  expect(notes()).toEqual([1, 1])
  // Deletes the second result alone. The report still holds the first one, whose order has to keep
  // its copy.
  await send(inspector, 'purchase/delQualityCheck', { productlist: productlist.slice(1) })
  expect(notes()).toEqual([1, 0])
})

test('only the appointed inspector is asked, and messages about other goods stay', async () => {
  const sold = [1, 2].map((product_id) => ({ product_id, amount: 5 }))
  const order = addOrder('shared', { company_id: 1, gmt_create: created }, sold)
  const lines = boughtOf(addPurchase('shared', { supplierid: 1, created }, linesOf(order).map(neededFor)))
  const productlist = lines.map(({ id }) => ({ purchaseproductid: id, qualityRequired: 1 }))
  await send(buyer, 'purchase/addDeliveryNotice', { data: { code: 'DH-SHARED' }, productlist })
  const [first, second] = lines.map(({ id }) => deliveryNoticeProducts.by('purchaseproductid', id)[0].id)
  // Who has an unread message about this notice, found by its code, which the messages carry as
  // their keyword.
  const receivers = () =>
    messages.filter(({ isSeen, keyword }) => !isSeen && keyword === 'DH-SHARED').map(({ userId }) => userId)
  const check = (user: number, deliverynoticeproductid: number, state: number) =>
    send(user, 'purchase/addQualityCheck', {
      data: {},
      productlist: [{ deliverynoticeproductid, state }],
      filelist: [],
    })
  // Both inspectors are asked, once each, although the notice has two lines.
  expect(receivers()).toEqual([inspector, colleague])
  await send(inspector, 'purchase/AppointInspector', { deliverynoticeproductidlist: [second], targetid: colleague })
  await check(inspector, first, 0)
  // The second line is now the colleague's, and the first has its result, so the inspector has
  // nothing open. The buyer is told that the first line failed.
  expect(receivers()).toEqual([colleague, buyer])
  await check(colleague, second, 1)
  // The result for the second line settles the colleague's message, but must not touch the
  // buyer's, which is about the first line.
  expect(receivers()).toEqual([buyer])
})

test('a buyer who gets a colleague’s orders is told which', async () => {
  const [{ id, purchaseCode }, other] = [buy('given', 2), buy('given too', 2)]
  await send(buyer, 'purchase/transferCreateUsers', { targetids: `${id},${other.id}`, activeuserid: manager })
  // The values fill the gaps in the message text: a name, the number of orders as text, and their
  // codes. There is one message for both orders, stored under the id of the first.
  const values = ['吴建国', '2', `${purchaseCode}, ${other.purchaseCode}`]
  expect(messages.by('sourceid', id).at(-1)).toMatchObject({ userId: manager, sourceType: 23, values })
})

test('each template gives a contract that both sides can sign; changing a note’s text keeps its file', async () => {
  const order = buy('documents', 2)
  const { id } = order
  // The remark and the cost are added so that the contract has one of each to print, which the
  // sheet is checked for below.
  purchaseProducts.save({ id: boughtOf(order)[0].id, remark: '每个单独装盒' })
  purchaseCosts.add({ purchaseid: id, cname: '运费', ename: '', money: 100, remark: '' })
  const templist = templateList(3)
  await send(buyer, 'purchase/exportPurchse', { id, head: defaultHead(), templist })
  const notes = purchaseNotes.by('purchaseid', id)
  // Compares the first four bytes of each file: a PDF starts with %PDF, and an xlsx is a zip
  // archive, which starts with PK and the bytes 3 and 4. Reading as latin1 turns each byte into
  // one character.
  const starts = notes.map(({ file }) => readStoredFile(file!.url)!.toString('latin1', 0, 4))
  expect(starts).toEqual(templist.map(({ target }) => (target === 'pdf' ? '%PDF' : 'PK\x03\x04')))
  const sheet = notes.find(({ file }) => file!.name.endsWith('xlsx'))!
  const cells = (await readSheet(readStoredFile(sheet.file!.url)!)).flat()
  const { cname, c_address } = defaultHead()!
  const { contactName, contactPhone, supplierCompanyName } = order
  // The tax rate is expected as the number 0.13, so a cell that holds it as text would fail.
  const texts = [
    `联系人: ${contactName}, ${contactPhone}`,
    `需方: ${cname}, ${c_address}`,
    '每个单独装盒',
    0.13,
    '运费',
  ]
  // Both parties need a line to sign on, their name followed by underscores. The names become
  // patterns, because more text may follow in the cell.
  const places = [supplierCompanyName, cname].map((name) => expect.stringMatching(`${name}: ___`))
  expect(cells).toEqual(expect.arrayContaining([...texts, ...places]))
  const names = ['采购合同.xlsx', '采购合同.pdf', '采购合同（含质检条款）.pdf']
  expect(notes.map(({ file }) => file!.name)).toEqual(names.map((name) => `${order.purchaseCode} ${name}`))

  const [{ id: noteId, file }] = notes
  // The file is sent as null on purpose: changing the text must keep the stored one.
  await send(buyer, 'purchase/addComment', { id: noteId, purchaseid: id, content: '已盖章', file: null })
  expect(purchaseNotes.get(noteId)).toMatchObject({ content: '已盖章', file })
})
