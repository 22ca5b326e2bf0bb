/*
 * Plays orders through purchase, inspection, stock, shipment, invoice and payment, and checks the
 * figures that the backend derives from the stored records. The seed helpers add documents and
 * hand back their rows, which the next helpers take as input, so each scenario depends on the
 * order of its steps. Figures are asked for again after a step, because they follow from all the
 * records linked to a line or document. Numbers are chosen so that a wrong unit, a lost rounding
 * or a document counted twice changes the result. The last tests look at the example data as a
 * whole and at texts in two languages.
 */
import { expect, test } from 'vitest'
import { fromStandardUnits, numAddArr } from '../../src/foundation/util/decimals'
import * as customers from '../customers/records'
import { messages, readable } from '../messages'
import { Collection, emptyRecords } from '../records'
import { assemble } from '../products/assembly'
import { seed } from '../seed'
import { seedCustomers } from '../seed/customers'
import {
  addArrival,
  addDispatch,
  addOrder,
  addPayment,
  addPurchase,
  addReceipt,
  addStock,
  addWaybill,
  boughtOf,
  linesOf,
  neededFor,
  shippedOf,
} from '../seed/documents'
import { playOrder, seedFlow } from '../seed/flow'
import { seedOrganisation, users } from '../seed/organisation'
import { seedProducts } from '../seed/products'
import { seedSuppliers } from '../seed/suppliers'
import { seedTerms } from '../seed/terms'
import { useDemoService } from '../useDemoService'
import { daysAgo, today } from '../time'
import { doneOf } from './amounts'
import { decide, notifySeller, openApprovalsOf, submit } from './approvals'
import { waybillLineFigures } from './boughtAndSent'
import { receiptFigures } from './cash'
import { changesOf, logChanges } from './changes'
import { claim } from './claims'
import { listReceipts } from './lists/finance'
import { listOffers } from './lists/offers'
import { listGoodsToBuy, listPurchaseLines, listPurchases } from './lists/purchases'
import { listWaybills } from './lists/waybills'
import { moveStock, takeBack } from './moves'
import * as flow from './records'
import { bomLines, dispatchProducts, invoiceProducts, offers, waybillProducts } from './records'
import { waybillFigures, waybillRow } from './shipments'
import { leftToBuy, partsToBuy } from './goodsToBuy'
import { offerFigures, offerLineFigures, offerRow, purchaseFigures, purchaseLineFigures } from './sums'
import { declaredUnitOf, usableStock } from './goods'

useDemoService()

/**
 * The acting user and language, as actions expect them. The user is taken from the seeded
 * organisation without a check, so the ids below have to exist there with the rights that the
 * tests rely on.
 */
const as = (id: number) => ({ user: users.get(id)!, language: 'zh' as const })
const [admin, manager, sales, merchandiser, buyer, finance] = [1, 2, 3, 5, 6, 8]
const gmt_create = daysAgo(30, '10:00')

test('the figures of an order, from its purchase to its receipt', () => {
  const order = addOrder(
    'story',
    { company_id: 1, gmt_create, currencyEname: 'USD' },
    [
      { product_id: 1, amount: 100, price: 2.5 },
      { product_id: 3, amount: 20, beishu: 12, price: 30 },
    ],
    [{ salemoney: 100 }],
  )
  const [pieces, dozens] = linesOf(order)
  // The price belongs to the unit of the line, not to the piece: 100 × 2.5 is 250, 20 dozens at 30
  // are 600, and the extra cost of 100 makes 950.
  expect(offerFigures(order)).toMatchObject({ total_money: 950, saleTotalCost: 100, purchaseState: 0 })

  // 5 boxes of 12 and 30 pieces are 90 of 100; a draft doesn't count.
  const line = { product_id: 1, offerProductid: pieces.id }
  const from = (key: string, approveState: number, lines: Parameters<typeof addPurchase>[2]) =>
    addPurchase(key, { supplierid: 1, created: gmt_create, approveState, exchangeRate: 1 }, lines)
  const bought = from('story 1', 2, [
    { ...line, count: 5, beishu: 12, price: 120 },
    { ...line, count: 30, price: 12 },
    neededFor(dozens),
  ])
  // If this draft counted, its 10 pieces would close the gap: the line would be at 100 of 100 and
  // vanish from the goods to buy.
  from('story 2', 0, [{ ...line, count: 10 }])
  expect(offerLineFigures(pieces)).toMatchObject({ purchaseCount: 90, purchaseState: 1 })
  const waits = listGoodsToBuy({ offerProductids: `${pieces.id},${dozens.id}` })
  // Both lines are asked for, but only one comes back: the dozens have been bought in full, and
  // complete lines aren't listed.
  expect(waits.map(({ offerProductid, amount, purchaseCount }) => [offerProductid, amount - purchaseCount])).toEqual([
    [pieces.id, 10],
  ])

  // Goods that need an inspection are released by its newest result.
  const [boxes, loose, dozen] = boughtOf(bought)
  const released = () => purchaseLineFigures(boxes).allowDelivery
  // A line without any result yet is released. Then a 0 blocks it and a later 1 frees it again.
  // Both arrivals are given the same time, so the order in which they are added has to settle
  // which is the newest.
  expect(released()).toBe(true)
  addArrival('story', [boxes], gmt_create, { result: 0 })
  expect(released()).toBe(false)
  addArrival('story again', [boxes], gmt_create, { result: 1 })
  expect(released()).toBe(true)

  const shipment = addWaybill('story', { created: gmt_create }, [{ line: pieces, count: 40 }, { line: dozens }])
  expect(offerLineFigures(pieces).waybillCount).toBe(40)
  expect(offerFigures(order).useTotalCost).toBe(100)
  // 40 pieces at 2.5 are 100 and the dozens 600. The extra cost of the order goes with this first
  // shipment in full, though 60 pieces stay behind, which makes 800.
  expect(waybillFigures(shipment)).toMatchObject({ totalPrice: 800, dispatchState: 0, step: 0 })

  // Of 30 pieces, 10 leave and 10 go into stock: 10 are left. Dozens leave whole.
  const [shippedPieces, shippedDozens] = shippedOf(shipment)
  const batch = addStock(loose, gmt_create, 10)
  const [ten] = addDispatch('story', { createTime: gmt_create }, [
    { line: shippedPieces, from: loose, count: 10 },
    { line: shippedDozens, from: dozen },
  ])
  expect(purchaseLineFigures(loose)).toMatchObject({ dispatchCount: 10, batchCount: 10, shengyushuliang: 10 })
  // Sent goods are counted in the unit of the line: 20 dozens, not 240 pieces. One complete line
  // doesn't complete the shipment, as only 10 of its 40 pieces have left, so the shipment stays at
  // 1.
  expect(waybillLineFigures(shippedDozens)).toMatchObject({ dispatchCount: 20, dispatchState: 2 })
  expect(waybillFigures(shipment).dispatchState).toBe(1)
  // The batch holds 10, so taking 11 must fail. The next line makes sure that the refused move has
  // left the stock as it was.
  expect(() => moveStock(batch, -11, { user_id: buyer })).toThrow()
  expect(usableStock(batch.id)).toBe(10)

  // 8 of 10 are invoiced, 3 come back: 8 and -1.
  invoiceProducts.add({ invoiceid: 1, dispatchProductid: ten.id, invoiceCount: 8 })
  takeBack(dispatchProducts.get(ten.id)!, 3, { id: buyer })
  const counts = dispatchProducts.by('waybillProductid', shippedPieces.id).map((line) => line.dispatchProductCount)
  // An invoiced amount can't be taken off its line. Of the 3 that come back, the 2 without an
  // invoice reduce the line from 10 to 8, and the third becomes a line of its own with -1. The net
  // amount is 7, so another 8 can't come back.
  expect(counts).toEqual([8, -1])
  expect(() => takeBack(dispatchProducts.get(ten.id)!, 8, { id: buyer })).toThrow()

  // Orders can claim the whole receipt, and so can shipments.
  const receipt = addReceipt('story', { money: 1000.1, registrationDate: today() })
  const take = (type: 1 | 3, targetid: number, money: number, confirmed = false) =>
    claim(receipt.id, [{ type, targetid, money, serviceMoney: null, remark: '' }], as(sales), confirmed)
  expect([take(1, order.id, 300.05), take(3, shipment.id, 212.5)]).toEqual([true, true])
  expect(receiptFigures(receipt)).toMatchObject({ offerReceiveMoney: 300.05, waybillReceiveMoney: 212.5 })
  // 300.05 and 650 are 950.05, slightly more than the order's 950. Without confirmation the claim
  // answers false and books nothing, or the sum at the end would be higher.
  expect(take(1, order.id, 650)).toBe(false)
  expect(take(1, order.id, 650, true)).toBe(true)
  // Confirming helps against the total of the order, not against that of the receipt: 1,050.05 for
  // orders is more than the 1,000.10 that came in. The 212.50 of the shipment isn't part of this
  // sum; with it, the claim of 650 would have failed already.
  expect(() => take(1, order.id, 100, true)).toThrow()
  expect(offerFigures(order)).toMatchObject({ receiveMoney: 950.05, receiving_state: 2 })
})

test('the profit of an order is the one calculated by hand', () => {
  // 20 dozens at 30 dollars are 600, or 4,200 yuan at a rate of 7. Duty is 5% of that, and
  // processing is 0.5 for each of 240 pieces. The tax comes back on the price without VAT: 552 /
  // 1.13 × 9% = 43.96. The margin is 3,361.96 / 4,200.
  const order = addOrder('earned', { company_id: 1, gmt_create, currencyEname: 'USD', exchange_rate: 7 }, [
    ...[{ product_id: 1, amount: 20, beishu: 12, price: 30, finishedCost: 0.5, vatrate: 13, rebaterate: 9, exportrate: 5 }], // prettier-ignore
  ])
  const line = { product_id: 1, offerProductid: linesOf(order)[0].id, deliveryDate: '2026-03-31' }
  const purchaseFields = { supplierid: 1, created: gmt_create, payday: 45 }
  // 120 pieces at 2 and 120 at 2.6 yuan are 240 at 2.3.
  const bought = addPurchase('earned', purchaseFields, [
    { ...line, count: 5, beishu: 24, price: 48 },
    { ...line, count: 120, price: 2.6, deliveryDate: '2026-03-01' },
  ])
  // The price of 99 makes a mistake obvious: with these 100 pieces the average cost would jump
  // from 2.3 to about 30.74 yuan.
  addPurchase('earned, a draft', { ...purchaseFields, approveState: 0 }, [{ ...line, count: 100, price: 99 }])
  // Sold for 4,200; 552 for the goods, 43.96 of them come back as tax; 210 duty and 120 for processing.
  expect(offerFigures(order)).toMatchObject({ total_profit_order: 3361.96, profit_margin_order: 80.05 })
  // Freight that the customer pays at cost adds no profit.
  const texts = { cname: '运费', ename: 'Freight', saleremark: '', merremark: '', confirmTime: '' }
  flow.offerCosts.add({ offer_id: order.id, merid: 5, salemoney: 100, mermoney: 100, ...texts })
  expect(offerFigures(order).total_profit_order).toBe(3361.96)
  // The 45 days run from the latest delivery, 31 March, although that line comes first. The
  // delivery of 1 March would give 15 April.
  expect(purchaseFigures(bought).payDate).toBe('2026-05-15')
})

test('after an order line has changed its unit, earlier shipments still count', () => {
  const order = addOrder('units', { company_id: 1, gmt_create }, [{ product_id: 1, amount: 240, price: 2 }])
  const [line] = linesOf(order)
  const shipment = addWaybill('units', { created: gmt_create }, [{ line }])
  const earned = waybillFigures(shipment).profit
  flow.offerProducts.save({ id: line.id, amount: 21, beishu: 12, price: 24 })
  // The shipment took 240 pieces, which are 20 of the new units of 12. That is one short of 21, so
  // the order is shipped in part only. Its profit stays the same, as 24 for a dozen is still 2 for
  // a piece.
  expect(offerLineFigures(linesOf(order)[0]).waybillCount).toBe(20)
  expect([offerFigures(order).waybillState, waybillFigures(shipment).profit]).toEqual([1, earned])
})

test('goods bought in cartons are complete, though cartons have four decimals only', () => {
  const order = addOrder('cartons', { company_id: 1, gmt_create }, [{ product_id: 1, amount: 100 }])
  const [line] = linesOf(order)
  const purchase = addPurchase('cartons', { supplierid: 1, created: gmt_create }, [
    { product_id: 1, offerProductid: line.id, count: 8.3333, beishu: 12, price: 120 },
  ])
  const shipment = addWaybill('cartons', { created: gmt_create }, [{ line }])
  const [shipped] = shippedOf(shipment)
  const [bought] = boughtOf(purchase)
  // 8.3333 cartons of 12 are 99.9996 pieces, so this is everything that was bought. The missing
  // 0.0004 come from rounding, and must not leave the order, the shipment or the purchase open.
  addDispatch('cartons', { createTime: gmt_create }, [{ line: shipped, from: bought, count: 99.9996 }])
  expect(offerLineFigures(line)).toMatchObject({ purchaseCount: 100, purchaseState: 2 })
  expect(waybillFigures(shipment)).toMatchObject({ dispatchState: 2 })
  expect(purchaseLineFigures(bought)).toMatchObject({ shengyushuliang: 0, dispatchState: 2 })
  expect(waybillRow(shipment).sysLabel).toBe('全部发货')
  // The total keeps its decimals, 8.3333 × 120 = 999.996, while the value of the delivered goods
  // is rounded to the cent. A payment of 1,000 therefore settles the purchase.
  expect(purchaseFigures(purchase)).toMatchObject({ totalPrice: 999.996, comeMoney: 1000 })
  const charge = { type: '采购单', id: purchase.id, code: purchase.purchaseCode, money: 1000 } as const
  addPayment('cartons', { supplierid: 1, money: 1000, created: gmt_create }, [charge])
  expect(purchaseFigures(purchase).payState).toBe(2)
})

test('goods that have left from stock needn’t be bought; the other goods of their shipment wait for their dispatch', () => {
  const order = addOrder('from stock', { company_id: 1, gmt_create }, [
    { product_id: 1, amount: 10 },
    { product_id: 2, amount: 10 },
  ])
  const [line, other] = linesOf(order)
  // The first purchase brings 20 pieces that belong to no order, the second 3 pieces for this very
  // line. That is why 7 of 10 are still to be bought at first.
  const [more, own] = [{}, { offerProductid: line.id }].map((fields, index) => {
    const about = { supplierid: 1, created: gmt_create }
    return boughtOf(addPurchase(`from stock ${index}`, about, [{ product_id: 1, count: index ? 3 : 20, ...fields }]))[0]
  })
  const batch = addStock(more, gmt_create)
  const shipment = addWaybill('from stock', { created: gmt_create }, [{ line }, { line: other }])
  const [shipped] = shippedOf(shipment)
  const send = (from: Parameters<typeof addDispatch>[2][number]['from'], count: number) =>
    addDispatch('from stock', { createTime: gmt_create }, [{ line: shipped, from, count }])
  const toBuy = () => listGoodsToBuy({ offerProductids: `${line.id}` }).map((row) => row.amount - row.purchaseCount)

  expect(toBuy()).toEqual([7])
  send(batch, 5)
  expect(toBuy()).toEqual([2])
  // Goods that were bought for the order count once, also if they go through the stock.
  send(addStock(own, gmt_create), 3)
  expect(toBuy()).toEqual([2])
  const [last] = send(batch, 2.1)
  // 3 own pieces and 7.1 free ones exceed the 10 ordered, so nothing is left to buy. Goods from
  // free stock shorten the list without counting as purchased: the purchased amount stays at 3.
  // The second product hasn't left, so the shipment is dispatched in part and has no label yet.
  expect([toBuy(), offerLineFigures(line).purchaseCount]).toEqual([[], 3])
  expect([waybillFigures(shipment).dispatchState, waybillRow(shipment).sysLabel]).toEqual([1, ''])
  // The way back has to work as well: when the 2.1 pieces return, 5 free and 3 own ones remain,
  // and 2 are missing again.
  takeBack(last, 2.1, { id: buyer })
  expect(toBuy()).toEqual([2])
})

test('goods that leave with another order than they were bought for have to be bought again, unless no order needs them', () => {
  const about = { supplierid: 1, created: gmt_create }
  const order = (amount: number) => {
    const [line] = linesOf(addOrder('exchanged', { company_id: 1, gmt_create }, [{ product_id: 1, amount }]))
    return line
  }
  const stock = (count: number, line?: flow.StoredOfferLine) => {
    const bought = { product_id: 1, count, offerProductid: line?.id ?? 0 }
    return addStock(boughtOf(addPurchase('exchanged', about, [bought]))[0], gmt_create)
  }
  const send = (line: flow.StoredOfferLine, from: flow.StoredBatch, count: number) => {
    const [shipped] = shippedOf(addWaybill('exchanged', { created: gmt_create }, [{ line }]))
    addDispatch('exchanged', { createTime: gmt_create }, [{ line: shipped, from, count }])
  }
  const [owner, small, large, late] = [100, 20, 50, 30].map(order)
  const toBuy = () => [owner, small, large, late].map((line) => leftToBuy(flow.offerProducts.get(line.id)!))

  // 120 were bought where 100 are needed: 20 are free, and 50 aren't.
  const batch = stock(120, owner)
  send(small, batch, 20)
  // The shortage is charged to the order that took the goods, not to the one that they were bought
  // for: the owner stays at 0, and the large order still has to buy 50.
  expect(toBuy()).toEqual([0, 0, 50, 30])
  send(large, batch, 50)
  expect(toBuy()).toEqual([0, 0, 50, 30])
  // The order that lacks these goods leaves with others, which were bought for none.
  const spare = stock(80)
  expect(toBuy()).toEqual([0, 0, 50, 30])
  send(owner, spare, 50)
  // The owner left with 50 others, so it needs only 50 of its own goods any more. The 50 that the
  // large order took are free now, and its shortage disappears without a purchase of its own.
  expect(toBuy()).toEqual([0, 0, 0, 30])
  send(late, spare, 30)
  expect(toBuy()).toEqual([0, 0, 0, 0])
  // An order that was reduced later needs fewer of the goods that were bought for it.
  const [reduced, other] = [60, 40].map(order)
  send(other, stock(60, reduced), 40)
  expect(leftToBuy(other)).toBe(40)
  flow.offerProducts.save({ id: reduced.id, amount: 25 })
  // Of the 60 pieces bought for the reduced order, it now needs 25. 35 are free, so 5 of the 40
  // taken remain to be bought.
  expect(leftToBuy(other)).toBe(5)
  stock(5, other)
  // What stays behind when an order is complete, or its books are closed, is free for others.
  flow.products.save({ id: 1, allowShippingDeviation: 5 })
  const [shipped, closed, sample] = [100, 100, 60].map(order)
  const [rest, remainder] = [stock(100, shipped), stock(100, closed)]
  // With an allowed deviation of 5%, 96 of 100 complete this order, and the other 4 are free. The
  // closed order has sent only 50, so before its books are closed it still needs the 50 that the
  // sample takes. The sample lacks 60 - 4 = 56 first, and 60 - 54 = 6 afterwards.
  send(shipped, rest, 96)
  send(closed, remainder, 50)
  send(sample, rest, 4)
  send(sample, remainder, 50)
  expect(leftToBuy(sample)).toBe(56)
  flow.offers.save({ id: closed.offer_id, check_date: gmt_create })
  expect(leftToBuy(sample)).toBe(6)
  // Goods that needn't be bought, as there are some in stock, may be those of another order.
  const [needed, needless] = [50, 80].map(order)
  flow.offerProducts.save({ id: needless.id, noPurchase: 1 })
  const listed = () =>
    listGoodsToBuy({ offerProductids: `${needless.id}` }).map((row) => row.amount - row.purchaseCount)
  expect(listed()).toEqual([])
  send(needless, stock(50, needed), 50)
  send(needless, stock(30), 30)
  // The mark keeps the line off the list only as long as it takes nothing that others need. The 50
  // pieces belong to an order that now lacks them; the 30 from free stock cost nobody anything.
  expect(listed()).toEqual([50])
})

test('cloth bought in rolls of 50 metres and sold in yards is counted in whole yards, and paid to the cent', () => {
  const order = addOrder('yards', { company_id: 1, gmt_create }, [{ product_id: 1, amount: 121, beishu: 0.9144 }])
  const [line] = linesOf(order)
  // 101 yards: the customer ordered 20 more later.
  const purchase = addPurchase('yards', { supplierid: 1, created: gmt_create }, [
    { product_id: 1, offerProductid: line.id, count: 1.8471, beishu: 50, price: 400 },
  ])
  const [bought] = boughtOf(purchase)
  const [shipped] = shippedOf(addWaybill('yards', { created: gmt_create }, [{ line }]))
  // 1.8471 rolls are 92.355 metres, or 101.0007 yards, and the 92.354 metres sent are 100.9996
  // yards. Both have to count as 101, and the purchase as fully delivered. The price follows from
  // the rolls: 1.8471 × 400 = 738.84.
  addDispatch('yards', { createTime: gmt_create }, [{ line: shipped, from: bought, count: 92.354 }])
  expect([offerLineFigures(line).purchaseCount, waybillLineFigures(shipped).dispatchCount]).toEqual([101, 101])
  expect(purchaseFigures(purchase)).toMatchObject({ totalPrice: 738.84, comeMoney: 738.84, fahuoState: 2 })
})

test.each([
  [1487.9, 0.9144, 1360.5, 1487.9],
  [1487.8, 0.9144, 1360.4, 1487.8],
  [1487.9, 0.9144, 1359.5, 1486.7673],
  [10, 24, 239, 9.9583],
  [1, 0.9144, 1, 1.0936],
  [52910.94, 0.4536, 24000, 52910.94],
  [52910.94, 0.4536, 23980, 52865.9612],
])('of %d units of %d, %d standard units are %d', (count, beishu, pieces, done) => {
  // Where the difference is only rounding, the count itself comes back: 1,487.9 yards are 1,360.54
  // metres, noted as 1,360.5, and dividing again would give 1,487.86. A real shortage must stay
  // visible, as with 239 of 240 pieces: 239 / 24 = 9.9583. Amounts above the count aren't cut off
  // either.
  expect(doneOf(count, beishu, pieces)).toBeCloseTo(done, 4)
})

test.each([
  ['千克', 2.8571, 42],
  ['千克', 333.3333, 0.36],
  ['包', 0.3, 400],
  ['卷', 1.05, 114.2857],
  ['件', 0.0833, 1440],
  ['个', 0.1667, 720],
  ['片', 0.0455, 2637.3626],
  ['打', 12, 10],
  ['个', null, 120],
  ['', 12, 120],
])('120 pieces are declared in “%s” of %s pieces as %d', (clearanceUnit, cuConversion, count) => {
  // The product is copied and not saved, so the stored one keeps its units. A size of 0.0833 is
  // read as a twelfth, which gives 1,440 instead of 1,440.58. Without a size the unit counts as
  // one piece, and without a unit the size is ignored.
  const { beishu } = declaredUnitOf({ ...flow.products.get(1)!, clearanceUnit, cuConversion })
  expect(fromStandardUnits(120, beishu)).toBe(count)
})

test.each([
  [100, 1, 99.9999, 0],
  [14.2857, 7, 99.9996, 0],
  [100, 1, 60, 39.9999],
  [10, 3, 10, 10],
])(
  'of %d × %d bought pieces, %d are sent and %d in stock: screens find the right rest',
  (count, beishu, sent, stocked) => {
    const key = `rest of ${[count, beishu, sent]}`
    const order = addOrder(key, { company_id: 1, gmt_create }, [{ product_id: 1, amount: 34 }])
    const [line] = linesOf(order)
    const [bought] = boughtOf(
      addPurchase(key, { supplierid: 1, created: gmt_create }, [
        { product_id: 1, offerProductid: line.id, count, beishu },
      ]),
    )
    const [shipped] = shippedOf(addWaybill(key, { created: gmt_create }, [{ line }]))
    // The shipment line gets a unit of its own, so the sent goods don't simply share the unit of
    // the purchase.
    waybillProducts.save({ id: shipped.id, beishu: 3 })
    addDispatch(key, { createTime: gmt_create }, [{ line: shipped, from: bought, count: sent }])
    if (stocked) addStock(bought, gmt_create, stocked)
    const { dispatchCount, batchCount, shengyushuliang } = purchaseLineFigures(bought)
    // The rounded figures have to add up to the bought count exactly. 10 of 30 pieces are 3.3333
    // units of 3, both sent and in stock; a rest rounded on its own would be 3.3333 too, and
    // 0.0001 would be lost.
    expect(numAddArr([count, -dispatchCount, -batchCount])).toBe(shengyushuliang)
  },
)

test('bank charges count as paid by the customer', () => {
  const order = addOrder('kept', { company_id: 1, gmt_create }, [{ product_id: 1, amount: 100, price: 20 }])
  const receipt = addReceipt('kept', { money: 1950, registrationDate: today() })
  claim(receipt.id, [{ type: 1, targetid: order.id, money: 1950, serviceMoney: 50, remark: '' }], as(finance), true)
  // The charge of 50 closes the gap between 1,950 and the 2,000 of the order, but isn't added to
  // the money received.
  expect(offerFigures(order)).toMatchObject({ receiveMoney: 1950, receiving_state: 2 })
})

test('a refund is taken off what an order has received, and is never more than that', () => {
  const order = addOrder('back', { company_id: 1, gmt_create }, [{ product_id: 1, amount: 100, price: 20 }])
  addReceipt('back', { money: 1800, registrationDate: today() }, [{ offer: order }])
  const refund = addReceipt('refund', { money: -1800, registrationDate: today() })
  expect(listReceipts({ role: 'sale' }, as(sales)).map(({ id }) => id)).toContain(refund.id)
  const give = (money: number) =>
    claim(refund.id, [{ type: 1, targetid: order.id, money, serviceMoney: null, remark: '' }], as(finance), true)
  // The first amount is more than the order has received, the second has the wrong sign for a
  // refund.
  for (const wrong of [-1801, 1800]) expect(() => give(wrong)).toThrow()
  expect(give(-1800)).toBe(true)
  expect(offerFigures(order)).toMatchObject({ receiveMoney: 0, receiving_state: 0 })
})

test('figures of a purchase order: delivered goods and requested payments', () => {
  const purchase = addPurchase('proposal', { supplierid: 2, created: gmt_create, propay: 30 }, [
    { product_id: 2, count: 100, price: 100 },
  ])
  addStock(boughtOf(purchase)[0], gmt_create, 40)
  const charge = { type: '采购单', id: purchase.id, code: purchase.purchaseCode } as const
  const pay = (key: string, money: number, fields: object) =>
    addPayment(key, { supplierid: 2, money, created: gmt_create, ...fields }, [{ ...charge, money }])
  pay('asked', 2000, { payState: 1 })
  pay('refused', 500, { payState: 1, approveState: 3 })
  const { totalPrice, comeMoney, payMoney, payState } = purchaseFigures(purchase)
  // Only the 40 pieces in stock have arrived, worth 4,000. The request for 2,000 counts as asked
  // for, the refused 500 doesn't. Nothing has been paid yet, so the state stays 0.
  expect({ totalPrice, comeMoney, payMoney, payState }).toEqual({
    totalPrice: 10000,
    comeMoney: 4000,
    payMoney: 2000,
    payState: 0,
  })
})

test('parts count as the whole kits that they make, and kits bought whole need none', () => {
  const [kit] = linesOf(addOrder('kits', { company_id: 1, gmt_create }, [{ product_id: 9, amount: 10 }]))
  const part = { offerProductid: kit.id, is_bom: 1 as const }
  addPurchase('kits', { supplierid: 1, created: gmt_create }, [
    { product_id: 9, offerProductid: kit.id, count: 4 },
    { ...part, product_id: 1, count: 7 },
    { ...part, product_id: 5, count: 5 },
  ])
  // The numbers below rest on this recipe: a kit takes 2 of the first part and 1 of the second.
  expect(bomLines.by('product_id', 9).map(({ quantity }) => quantity)).toEqual([2, 1])
  expect(offerLineFigures(kit)).toMatchObject({ purchaseCount: 7, purchaseState: 1 })
  // 7 and 5 parts make 3 kits, as the first part runs out; with the 4 whole ones that is 7 of 10.
  // The other 6 kits need 12 and 6 parts, so 5 and 1 are missing.
  expect(partsToBuy(kit).map(({ remaining_num }) => remaining_num)).toEqual([5, 1])
})

test('kits that leave with another order than their parts were bought for have to be bought again', () => {
  const orders = ['owner', 'other'].map((key) =>
    addOrder(key, { company_id: 1, gmt_create }, [{ product_id: 9, amount: 5 }]),
  )
  const [owner, other] = orders.flatMap(linesOf)
  const part = { offerProductid: owner.id, is_bom: 1 as const }
  const parts = addPurchase('assembled', { supplierid: 1, created: gmt_create }, [
    { ...part, product_id: 1, count: 10 },
    { ...part, product_id: 5, count: 5 },
  ])
  const sources = boughtOf(parts).map((line) => ({ warebatch_id: addStock(line, gmt_create).id, num: line.count }))
  assemble({ product_id: 9, num: 5, sources }, users.get(merchandiser)!)
  const [shipped] = shippedOf(addWaybill('assembled', { created: gmt_create }, [{ line: other }]))
  // The last batch is the one that the assembly has just put into stock. Nothing else may add a
  // batch in between, or other goods would be sent.
  addDispatch('assembled', { createTime: gmt_create }, [{ line: shipped, from: flow.warebatches.rows.at(-1)! }])
  expect([leftToBuy(owner), leftToBuy(other)]).toEqual([0, 5])
})

test('only the approver decides, only once, and only while he has the right', () => {
  const order = addOrder('approval', { company_id: 1, gmt_create, approve_state: 7 }, [{ product_id: 1, amount: 1 }])
  const approval = submit('offer', order.id, manager, as(sales))
  const state = () => offerRow(offers.get(order.id)!).approve_state
  expect(state()).toBe(3)
  expect(() => decide('offer', approval.id, 'passed', '', as(sales))).toThrow()
  // The copy takes the rights away for this call only; the stored manager needs them for the
  // decision that follows. Both refused attempts must also leave the approval open, or that
  // decision would fail.
  const withoutRights = { ...as(manager), user: { ...users.get(manager)!, auths: [] } }
  expect(() => decide('offer', approval.id, 'passed', '', withoutRights)).toThrow()
  decide('offer', approval.id, 'passed', 'ok', as(manager))
  expect(state()).toBe(5)
  expect(() => decide('offer', approval.id, 'refused', '', as(manager))).toThrow()
})

/** Fresh records, as they are after a first start. */
const fresh = (fill = seed) => {
  emptyRecords()
  fill()
}

test('the examples have work for everybody, and the numbers that other tests expect', () => {
  fresh()
  const abnormal = (user: number) => listOffers({ type: 3, label: '异常' }, as(user)).length
  expect({
    receipts: listReceipts({ role: 'sale' }, as(manager)).length,
    orders: openApprovalsOf(users.get(manager)!, 'offer').map(({ targetid }) => offers.get(targetid)!.type),
    abnormal: [abnormal(admin), abnormal(manager), abnormal(sales)],
  }).toEqual({ receipts: 12, orders: [3, 3, 3], abnormal: [1, 0, 0] })

  const work = {
    costs: listOffers({ approveState: [1] }, as(merchandiser)),
    purchases: listGoodsToBuy({}),
    approvals: [9, 10].flatMap((id) => [
      ...openApprovalsOf(users.get(id)!, 'purchase'),
      ...openApprovalsOf(users.get(id)!, 'payapply'),
    ]),
    checks: listPurchaseLines({ hasDeliveryNotice: '1' }, as(buyer)).filter(({ allowDelivery }) => !allowDelivery),
    dispatches: listWaybills({ dispatchState: 0 }, as(merchandiser)),
    payments: listPurchases({ payStates: [0, 1] }, as(buyer)),
    invoices: listPurchases({ invoiceState: 0, fahuoState: [2] }, as(finance)),
    accounts: listOffers({ type: 3, receiveState: [2], accountState: 'Not Accounted' }, as(finance)),
  }
  // Three rows are the minimum for each list. The name is compared along with the result, so that
  // a failure tells which list is too short.
  for (const [name, rows] of Object.entries(work)) expect([name, rows.length > 2]).toEqual([name, true])
})

test('one more example order changes nothing in the other examples except ids', () => {
  const areas = [seedOrganisation, seedTerms, seedProducts, seedSuppliers, seedCustomers]
  /** All records as texts, without ids and the random names of files. */
  const rows = () =>
    Object.entries({ ...customers, ...flow }).flatMap(([name, records]) =>
      records instanceof Collection
        ? records.rows.map(
            (row) => name + JSON.stringify(row, (key, value) => (/(ids?|url)$/i.test(key) ? undefined : value)),
          )
        : [],
    )
  fresh(() => [...areas, seedFlow].forEach((area) => area()))
  const before = new Set(rows())
  fresh(() => {
    // The extra order is added before the other examples, so it shifts the ids of whatever
    // follows. Anything else in the examples that depended on a position or a shared sequence
    // would change with it and show up below.
    for (const area of areas) area()
    const order = addOrder('one more', { company_id: 1, gmt_create: daysAgo(90) }, [{ product_id: 2, amount: 7 }])
    playOrder(order, 'one more', 90)
    seedFlow()
  })
  const after = new Set(rows())
  expect(after.size).toBeGreaterThan(before.size)
  // Every earlier text has to appear again unchanged. The check before this one proves that the
  // extra order did add records, or the comparison would mean nothing.
  expect([...before].filter((row) => !after.has(row))).toEqual([])
})

test('messages and change logs are in the language of their reader, not of the user who caused them', () => {
  const order = addOrder('read', { company_id: 1, gmt_create, destination_port: '德国' }, [])
  notifySeller(order.id, '{}{}已通过审核', 'offerDecided', as(admin))
  const message = messages.rows.at(-1)!
  expect(readable(message, 'zh')).toMatchObject({ title: `订单${order.offer_number}已通过审核` })
  expect(readable(message, 'en')).toMatchObject({ title: `Sales Order ${order.offer_number} has been approved` })

  // Only the user is passed here, no language: the log is put into words when somebody reads it.
  // An emptied field is shown as a dash.
  logChanges('offer', [order, { exchange_rate: 7.33, destination_port: '' }], { exchange_rate: '汇率', destination_port: '目的地' }, as(sales).user) // prettier-ignore
  expect(changesOf('offer', order.id, as(sales))[0].content).toBe(
    `汇率: ${order.exchange_rate} → 7.33\n目的地: 德国 → –`,
  )
  expect(changesOf('offer', order.id, { ...as(sales), language: 'en' })[0].content).toContain('Germany → –')
})
