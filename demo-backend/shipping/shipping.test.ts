/*
 * Plays shipping through the demo service as different users and checks what shipments and their
 * orders take over from each other: quantities, charges, discounts, prices, messages. Tests seed
 * orders directly into the record stores, send requests with `ask`, then read the result back by
 * request or straight from the stores. The service and its stores are set up once for all tests,
 * so seeded documents carry their own keys and checks look at their own order or shipment. Steps
 * within a test build on each other: most expected figures hold only after the saves before them,
 * in that order.
 */
import { expect, test } from 'vitest'
import { leftOf } from '../../src/foundation/util/decimals'
import { offerStates } from '../../src/foundation/util/stateCodes'
import type { WaitingProduct } from '../../src/shipping/editor/editor.api'
import type { WaybillLineRow, WaybillRow } from '../../src/shipping/shipping.types'
import { companies } from '../customers/records'
import { usableStock } from '../flow/goods'
import { messages } from '../messages'
import { offerCosts, offerProducts, offers, warebatches, waybills, type StoredOffer } from '../flow/records'
import { offerFigures } from '../flow/sums'
import {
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
import { dateAgo } from '../time'
import { useDemoService } from '../useDemoService'

/**
 * One service instance serves all tests, so records made by one test are still there for the next.
 */
const { ask } = useDemoService()

/**
 * User ids, given to `ask` as its first argument. The acting user matters: the same request can
 * have an effect for one role and none for another, as with the accounting below.
 */
const [manager, sales, sales2, merchandiser, buyer, finance, chief] = [2, 3, 4, 5, 6, 8, 9]

/**
 * Reads a shipment back as the merchandiser sees it. Tests also send this answer back as the body
 * of an edit, so unchanged fields keep their stored values.
 */
const detail = (id: number): Promise<{ waybill: WaybillRow; productlist: WaybillLineRow[] }> =>
  ask(merchandiser, `waybill/getDetailbyid?id=${id}`)

/** An order for 100 pieces of the first product, with one charge of `fees`. */
const order = (key: string, fees: number, company_id = companies.find(({ user_id }) => user_id === sales)!.id) =>
  addOrder(
    key,
    { company_id, gmt_create: '2026-05-04 10:00:00', approve_state: 5 },
    [{ product_id: 1, amount: 100, price: 2.5 }],
    [{ salemoney: fees }],
  )
/**
 * Looks the order up again by its id, so the figure doesn't depend on whether the record passed in
 * has followed later saves.
 */
const usedCosts = ({ id }: StoredOffer) => offerFigures(offers.get(id)!).useTotalCost
/**
 * Lists the order lines that still have goods to ship. A line carries its progress in
 * `waybillCount` and `useTotalCost`, and a fully shipped order gives an empty list.
 */
const waiting = async ({ offer_number }: StoredOffer): Promise<WaitingProduct[]> =>
  ask(merchandiser, 'waybill/getWaitWaybillProduct', { offer_number })

test('orders count the goods and costs that a shipment has taken over, until it gives them up', async () => {
  // The first two orders belong to the same customer, so they may share a shipment. The third is
  // for company 2 and serves to provoke the refusal.
  const [first, second, other] = [order('first', 100), order('second', 30), order('other', 0, 2)]
  const [line] = await waiting(first)
  expect(line).toMatchObject({ amount: 100, waybillCount: 0, saleTotalCost: 100, useTotalCost: 0 })

  const { companyid, companyName, currencyEname } = line
  const form = { companyid, companyName, currencyEname, exchangeRate: '7.1', deliveryDate: '2026-07-01' }
  const list = [{ ...line, count: 40 }]
  // `head` overrides single form fields, so a test case can spoil one of them. The `fright` of 40
  // is what this shipment takes over from the 100 of the first order.
  const add = (head: object, lines: object[]) =>
    ask(merchandiser, 'waybill/addWaybill', {
      form: { ...form, ...head },
      list: lines,
      offerCodelist: [{ offer_id: first.id, fright: 40 }],
    })
  // A refused request resolves with the message as a plain string and doesn't reject, hence the
  // comparison by value.
  expect(await add({ deliveryDate: '' }, list)).toBe('请输入装运日期')
  expect(await add({}, [...list, { ...(await waiting(other))[0], count: 1 }])).toBe('一个出运单必须是同一个订单客户')
  await add({}, list)
  // The new shipment is taken as the last row of the store, which works because nothing else adds
  // a shipment between the request and this line.
  const { id } = waybills.rows.at(-1)!
  const stored = await detail(id)
  // 40 pieces at 2.5 are 100, and with the 40 of charges the total is 140.
  expect(stored.waybill).toMatchObject({ freight: 40, totalPrice: 140, payday: null, step: 0, mers: '5' })
  expect((await waiting(first))[0].waybillCount).toBe(40)

  // A second order joins the shipment: it gives its 30, and the first order the other 60 of the 90.
  const [more] = await waiting(second)
  // Sends the stored header with another charge. `stored` is from before the first edit, but the
  // charge and the lines, which the edits change, are passed in anew.
  const edit = (freight: number, lines: object[]) =>
    ask(merchandiser, 'waybill/editWaybill', { form: { ...stored.waybill, freight }, list: lines })
  await edit(90, [...stored.productlist, { ...more, count: 100 }])
  expect([usedCosts(first), usedCosts(second)]).toEqual([60, 30])
  // All 100 pieces of the second order are on the shipment now, so nothing of it waits any longer.
  expect(await waiting(second)).toEqual([])
  const both = await detail(id)
  // If the user charges less, the orders get costs back for the next shipment. If he charges more, they give them again.
  await edit(20, both.productlist)
  // Going from 90 to 20 gives back 70, starting with the order that joined last: its 30 first,
  // then 40 of the first order's 60.
  expect([usedCosts(first), usedCosts(second)]).toEqual([20, 0])
  await edit(500, both.productlist)
  // 500 is more than both orders have to give, so they stop at their own totals of 100 and 30.
  expect([usedCosts(first), usedCosts(second)]).toEqual([100, 30])
  await edit(90, both.productlist)
  // The split depends on the previous state, not on the amount alone. From 100 and 30, 40 go back:
  // all 30 of the second order and 10 of the first. The same 90 was split into 60 and 30 when the
  // second order joined.
  expect([usedCosts(first), usedCosts(second)]).toEqual([90, 0])
  // The first order leaves the shipment, which still charges 90: the order gets its costs back only when it charges less.
  await edit(90, [both.productlist[1]])
  expect([usedCosts(first), usedCosts(second)]).toEqual([60, 30])
  await edit(30, [both.productlist[1]])
  expect([usedCosts(first), usedCosts(second)]).toEqual([0, 30])
  // The remaining line keeps its id through all these edits, so it is updated and not replaced by
  // a new one.
  expect((await detail(id)).productlist).toMatchObject([{ id: both.productlist[1].id, count: 100 }])

  await ask(merchandiser, `waybill/delWaybill?id=${id}`)
  // Deleting the shipment frees both the costs and the goods of the order that was still on it.
  expect([usedCosts(second), (await waiting(second))[0].waybillCount]).toEqual([0, 0])
})

test('the discount of an order is given only once, also with several shipments', async () => {
  // A negative charge is a discount, so "used" amounts are negative here as well.
  const sold = order('discount', -120)
  const { id: offer_id } = sold
  const form = { companyid: sold.company_id, currencyEname: 'USD', exchangeRate: 7.1, deliveryDate: '2026-07-01' }
  // Fetches the waiting line just before it ships, because the counts and costs in it change with
  // the previous shipment.
  const ship = async (count: number, fright: number) => {
    const list = [{ ...(await waiting(sold))[0], count }]
    await ask(merchandiser, 'waybill/addWaybill', { form, list, offerCodelist: [{ offer_id, fright }] })
    return waybills.rows.at(-1)!.id
  }
  const total = async (id: number) => (await detail(id)).waybill.totalPrice
  // Reads the shipment anew before it edits, so that successive edits build on the current charge
  // and lines. `more` adds lines of other orders.
  const change = async (id: number, head: object, more: object[] = []) => {
    const { waybill, productlist } = await detail(id)
    const list = [...productlist, ...more]
    return ask(merchandiser, 'waybill/editWaybill', { form: { ...waybill, ...head }, list })
  }
  const first = await ship(40, -120)
  // 40 pieces are worth 100, and less the discount of 120 the total is -20. A negative total is
  // accepted.
  expect([await total(first), usedCosts(sold)]).toEqual([-20, -120])
  await change(first, { freight: -50 })
  // The merchandiser grants 50 in place of 120, so the other 70 are free for the next shipment.
  expect([await total(first), usedCosts(sold)]).toEqual([50, -50])
  const second = await ship(60, -70)
  // 60 pieces are worth 150, less the remaining 70. Both shipments together now give the 120 once.
  expect([await total(second), usedCosts(sold)]).toEqual([80, -120])

  // An order with more costs joins the shipment: both keep their shares, also if these don't add up to the total.
  const dear = order('dear', 100)
  // 30 is the -70 of the first order plus the 100 of the joining one, so both are expected to be
  // used up.
  await change(second, { freight: 30 }, [{ ...(await waiting(dear))[0], count: 100 }])
  expect([usedCosts(sold), usedCosts(dear)]).toEqual([-120, 100])
  // An edit that doesn't touch the charge must not divide it again, otherwise the -70 and 100
  // behind the 30 would be lost.
  await change(second, { remark: 'read' })
  expect([usedCosts(sold), usedCosts(dear)]).toEqual([-120, 100])

  // All goods are on shipments by now: an additional discount goes to the last one.
  const save = async (salemoney: number) => {
    const { costlist, ...rest } = await ask(sales, `offer/getOfferDetailbyid?id=${offer_id}`)
    await ask(sales, 'offer/save', { ...rest, costlist: [{ ...costlist[0], salemoney }], approveUserid: manager })
  }
  await save(-1500)
  // The discount grows by 1380, from 120 to 1500, and the last shipment goes from 30 to -1350. The
  // first one keeps its -50.
  expect([usedCosts(sold), (await detail(second)).waybill.freight]).toEqual([-1500, -1350])
  await save(-150)
  // 1350 of the discount are taken back from the same shipment, which brings it from -1350 to 0:
  // -100 for this order and 100 for the other.
  expect([usedCosts(sold), (await detail(second)).waybill.freight]).toEqual([-150, 0])

  // The amount that the merchandiser has typed stays until the salesperson gives a larger discount.
  await change(second, { freight: 90 })
  await save(-150)
  // Saving the order with an unchanged discount doesn't overwrite the typed 90.
  expect((await detail(second)).waybill.freight).toBe(90)
  await save(-160)
  // Just the difference of 10 between the old and new discount is passed on, on top of what was
  // typed: 90 becomes 80.
  expect((await detail(second)).waybill.freight).toBe(80)
  await save(-160)
  // A repeated save must not subtract the 10 again.
  expect((await detail(second)).waybill.freight).toBe(80)
})

test('a deduction doesn’t wait for goods that may never be shipped, whatever happens to the shipments', async () => {
  const sold = order('deduction', 0)
  const form = { companyid: sold.company_id, currencyEname: 'USD', exchangeRate: 7.1, deliveryDate: '2026-07-01' }
  const ship = async (count: number, charge = 0) => {
    const [line] = await waiting(sold)
    // Takes over whatever the order has left to charge or deduct, as it stands at that moment.
    // `charge` is what the merchandiser adds on his own account.
    const fright = leftOf(line.saleTotalCost, line.useTotalCost) + charge
    const offerCodelist = [{ offer_id: sold.id, fright }]
    await ask(merchandiser, 'waybill/addWaybill', { form, list: [{ ...line, count }], offerCodelist })
    return waybills.rows.at(-1)!.id
  }
  const deduct = async (salemoney: number) => {
    const { costlist, ...rest } = await ask(sales, `offer/getOfferDetailbyid?id=${sold.id}`)
    await ask(sales, 'offer/save', { ...rest, costlist: [{ ...costlist[0], salemoney }], approveUserid: manager })
  }
  const change = async (id: number, head: object, count?: number) => {
    const { waybill, productlist } = await detail(id)
    // Sends the first line alone, so this helper suits shipments with one line. Without `count`,
    // the spread adds nothing and the stored quantity stays.
    const list = [{ ...productlist[0], ...(count && { count }) }]
    await ask(merchandiser, 'waybill/editWaybill', { form: { ...waybill, ...head }, list })
  }
  // Uses `shipments`, which is declared further down. That works because the first call comes
  // after its declaration.
  const costs = () => shipments.map((id) => waybills.get(id)?.freight)

  // One of 100 pieces stays in the warehouse: it is worth 2.5.
  const shipments = [await ship(99)]
  // The 2.5 that are still to be shipped can't carry a deduction of 30, so it goes to the existing
  // shipment at once.
  await deduct(-30)
  expect(costs()).toEqual([-30])
  // A smaller deduction replaces the one already taken over; it doesn't move to the open piece,
  // although 2 would fit into 2.5.
  await deduct(-2)
  expect(costs()).toEqual([-2])
  // The merchandiser has typed a larger one before the salesperson enters it.
  await change(shipments[0], { freight: -30 })
  await deduct(-30)
  // The typed 30 counts as the deduction that the salesperson then enters, so it isn't deducted
  // twice.
  expect(costs()).toEqual([-30])
  await deduct(-2)
  expect(costs()).toEqual([-2])
  shipments.push(await ship(1))
  // The second shipment finds nothing left to take over, since the first one already gives the 2.
  expect(costs()).toEqual([-2, 0])
  // The newest shipment isn't worth the deduction.
  await deduct(-30)
  // The newest shipment is worth 2.5, so the additional 28 go to the older one, which has the
  // value for it.
  expect(costs()).toEqual([-30, 0])
  await deduct(0)
  // Removes the last shipment from the list as well as from the service, so `costs` compares just
  // the existing ones. One piece is open again.
  await ask(merchandiser, `waybill/delWaybill?id=${shipments.pop()}`)

  // A smaller one waits for the last piece, until this is added to the first shipment.
  await deduct(-2)
  // Now 2 fit into the 2.5 of the open piece, and no shipment has taken them over yet, so the
  // deduction waits.
  expect(costs()).toEqual([0])
  // Clears the earlier messages about this order, so the check below sees just the one caused by
  // the next edit.
  messages.remove(messages.by('sourceid', sold.id).map(({ id }) => id))
  // With all 100 pieces on the shipment no later one can take the deduction, so this edit has to
  // bring it along.
  await change(shipments[0], {}, 100)
  expect(costs()).toEqual([-2])
  expect(messages.by('sourceid', sold.id)).toMatchObject([{ userId: merchandiser }])
  // The merchandiser gives a larger one with the last piece, which then isn't shipped.
  await deduct(-30)
  await change(shipments[0], { freight: 0 }, 99)
  await deduct(-30)
  // The merchandiser set the charge to 0 himself in the same edit that took the piece off. Saving
  // the same deduction again doesn't put it back.
  expect(costs()).toEqual([0])
  shipments.push(await ship(1))
  // The 30 he left out are still open on the order, so the next shipment takes them over.
  expect(costs()).toEqual([0, -30])
  await ask(merchandiser, `waybill/delWaybill?id=${shipments.pop()}`)
  // Deleting that shipment leaves an open piece worth 2.5 again, too little for 30, so the
  // deduction moves to the remaining shipment.
  expect(costs()).toEqual([-30])

  // While a larger one waits for approval, the merchandiser leaves out only the 30 that he sees.
  offers.save({ id: sold.id, approve_state: offerStates.waits })
  // Written straight to the store, so that the larger deduction exists while the order waits and
  // no save of the order has passed it on yet.
  offerCosts.save({ id: offerCosts.by('offer_id', sold.id)[0].id, salemoney: -40 })
  await change(shipments[0], { freight: 0 })
  offers.save({ id: sold.id, approve_state: offerStates.passed })
  await deduct(-40)
  // Of the 40, the 30 he left out stay out, and the 10 he couldn't see are deducted after the
  // approval.
  expect(costs()).toEqual([-10])
  await change(shipments[0], { freight: -40 })

  // What a merchandiser has charged or left out himself stays when shipments are corrected or the order is saved.
  shipments.push(await ship(1, 15))
  await change(shipments[0], { remark: 'read' })
  expect(costs()).toEqual([-40, 15])
  await change(shipments[0], { freight: 0 })
  // Takes goods off the shipment and puts them back, to show that a changing quantity doesn't
  // bring back the 40 he has left out.
  await change(shipments[0], {}, 50)
  await change(shipments[0], {}, 99)
  await deduct(-40)
  expect(costs()).toEqual([0, 15])
})

test('only usable stock can be locked for a shipment line, and unlocked; a dispatched shipment can not be deleted', async () => {
  const waybill = addWaybill('held', { created: '2026-06-01 10:00:00' }, [{ line: linesOf(order('held', 0))[0] }])
  const [line] = shippedOf(waybill)
  // Picks a batch that has enough for the valid lock of 30 below, whatever the seeded stock looks
  // like.
  const batch = warebatches.by('productid', 1).find(({ id }) => usableStock(id) >= 30)!
  // Quantities are sent as strings here, and the service answers with a number.
  const lock = (bindCount: string) =>
    ask(merchandiser, 'waybill/lockBatch', { id: line.id, locaklist: [{ id: batch.id, bindCount }] })
  expect(await lock('100000')).toContain('可用库存不足')
  expect(await lock('30')).toEqual({ lockCount: 30 })
  await ask(merchandiser, `waybill/unlockBatch?id=${line.id}`)
  expect((await detail(waybill.id)).productlist[0].lockCount).toBe(0)
  const history = await ask(merchandiser, `waybill/getLockedInfo?id=${line.id}`)
  // The newest entry comes first. The refused attempt with 100000 has left no entry.
  expect(history.map(({ type }: { type: string }) => type)).toEqual(['解除锁定', '锁定'])

  // A single dispatched piece is enough to block the deletion.
  addDispatch('held', { createTime: '2026-06-02 10:00:00' }, [{ line, from: batch, count: 1 }])
  expect(await ask(merchandiser, `waybill/delWaybill?id=${waybill.id}`)).toContain('不能删除')
})

test('only finance can enter and clear the accounting of a shipment', async () => {
  const waybill = addWaybill('booked', { created: '2026-06-01 10:00:00' }, [{ line: linesOf(order('booked', 0))[0] }])
  const accounts = () => ask(finance, `waybill/getCheckInfo?id=${waybill.id}`)
  const { productlist } = await accounts()
  const sent = { id: waybill.id, productlist: [{ ...productlist[0], rebateMoney: 12.5, tariffMoney: 2 }] }
  await ask(merchandiser, 'waybill/account', sent)
  // The merchandiser's request is ignored: the shipment still counts as not accounted.
  expect(waybills.get(waybill.id)!.accountDate).toBe('')
  // Asks for the forecast with the same figures before the booking, so that the two profits differ
  // by the unpaid amount alone: 100 pieces at 2.5, times the exchange rate.
  const ahead = await ask(finance, 'waybill/accountWaybill2', sent)
  await ask(finance, 'waybill/account', sent)
  const booked = await accounts()
  expect(booked.waybill.accountDate).not.toBe('')
  // The customer hasn't paid yet: the forecast is higher by the whole amount.
  expect(ahead.waybill.profit - booked.waybill.profit).toBeCloseTo(250 * waybill.exchangeRate)
  expect(booked.productlist[0]).toMatchObject({ rebateMoney: 12.5, tariffMoney: 2 })
  await ask(finance, `waybill/clearCheckInfo?id=${waybill.id}`)
  // Clearing brings back the figure from before the booking, not zero, so the comparison is with
  // the list read at the start.
  expect((await accounts()).productlist[0].rebateMoney).toBe(productlist[0].rebateMoney)
})

test('a shipment takes over the new price, number and seller of its order, the price only while it is not accounted', async () => {
  const sold = order('followed', 0)
  const [line] = linesOf(sold)
  const { id } = addWaybill('followed', { created: '2026-05-20 10:00:00' }, [{ line }])
  // An empty product list is enough to book the shipment; from here on its price is frozen.
  await ask(finance, 'waybill/account', { id, productlist: [] })
  // Changes the price in the store itself, without a save of the order, so the shipment has to
  // find it out when it is read.
  offerProducts.save({ id: line.id, price: 3 })
  expect((await detail(id)).productlist[0].price).toBe(2.5)
  await ask(finance, `waybill/clearCheckInfo?id=${id}`)
  // Once the accounting is cleared, the shipment shows the current price of 3 again.
  expect((await detail(id)).productlist[0].price).toBe(3)

  const { offer, ...rest } = await ask(sales, `offer/getOfferDetailbyid?id=${sold.id}`)
  await ask(sales, 'offer/save', { ...rest, offer: { ...offer, offer_number: 'SO-7' }, approveUserid: manager })
  await ask(manager, 'offer/transferCreateUsers', { activeuserid: sales2, offerids: sold.id })
  expect(waybills.get(id)).toMatchObject({ offerCodes: 'SO-7', offerUserid: sales2 })
})

test('the change log names only the changed lines, and a merchandiser gets a message if he ships one of them', async () => {
  const about = { company_id: companies.find(({ user_id }) => user_id === sales)!.id, approve_state: 5 }
  // Amounts of 10, 20, 30 and 40, so a line can be recognised by its quantity.
  const goods = [1, 2, 3, 4].map((product_id) => ({ product_id, amount: 10 * product_id }))
  const changed = addOrder('changed lines', { ...about, gmt_create: '2026-05-04 10:00:00' }, goods)
  // Sizes of a garment, which only their codes tell apart.
  for (const { id } of linesOf(changed)) offerProducts.save({ id, productCname: '针织衫', productType: 'ZS' })
  // The shipment gets the first and the fourth line. Changes to the second and third must not lead
  // to a message.
  const [planned, ...others] = linesOf(changed)
  const waybill = addWaybill('changed lines', { created: '2026-05-20 10:00:00' }, [
    { line: planned },
    { line: others[2] },
  ])
  const news = () =>
    messages.filter(({ userId, text }) => userId === merchandiser && text.includes('产品数量或交货期有修改'))
  // Reads the first entry of the change log and cuts out the text behind the label for products or
  // unit prices. Other changes in the entry are left out; without such a label the result is
  // undefined.
  const told = async (user: number, action: string) => {
    const [{ content }] = await ask(user, action)
    return /^(?:产品|单价): (.*)$/m.exec(content)?.[1]
  }
  // Applies `edit` to the stored lines, saves, and returns the logged text with the number of
  // messages that were added by this save.
  const change = async (edit: (lines: object[]) => object[]) => {
    const stored = await ask(sales, `offer/getOfferDetailbyid?withunit=1&id=${changed.id}`)
    const before = news().length
    await ask(sales, 'offer/save', { ...stored, productlist: edit(stored.productlist), approveUserid: manager })
    return [await told(sales, `offer/getChangeRecord?id=${changed.id}`), news().length - before]
  }
  // Builds the expected label of a line for a given amount. The material code has to be in it, as
  // name and type are the same for all lines.
  const [one, two] = linesOf(changed).map((line) => (amount: number) => {
    return `针织衫 (${line.materialCode}) ZS × ${amount} ${line.unitEname}`
  })
  // The edits run one after the other on the same order, so positions shift: the fourth removes
  // the second line, the fifth swaps the first two of the rest, and the price change then hits the
  // original third line, which isn't shipped. The third edit touches the shipped line again, yet
  // the number of messages doesn't grow.
  expect([
    await change(([first, ...rest]) => [{ ...first, amount: 12 }, ...rest]),
    await change(([first, second, ...rest]) => [first, { ...second, amount: 21 }, ...rest]),
    await change(([first, second, ...rest]) => [{ ...first, amount: 21 }, { ...second, amount: 12 }, ...rest]),
    await change(([first, , ...rest]) => [first, ...rest]),
    await change(([first, second, ...rest]) => [second, first, ...rest]),
    await change(([first, ...rest]) => [{ ...first, price: 9.5 }, ...rest]),
  ]).toEqual([
    [`${one(10)} → ${one(12)}`, 1],
    [`${two(20)} → ${two(21)}`, 0],
    [`${one(12)}; ${two(21)} → ${one(21)}; ${two(12)}`, 0],
    [`${two(12)} → –`, 0],
    ['原顺序 → 新顺序', 0],
    [expect.stringMatching(/^[^;]+ → [^;]+ 9.5$/), 0],
  ])

  const { waybill: form, productlist } = await detail(waybill.id)
  // Raises the shipped quantity of one line from 10 to 12 and sends the other unchanged, so the
  // log may name just one; the pattern allows no semicolon, which separates lines.
  const list = [{ ...productlist[0], count: 12 }, productlist[1]]
  await ask(merchandiser, 'waybill/editWaybill', { form: { ...form, deliveryDate: '2026-07-01' }, list })
  expect(await told(merchandiser, `waybill/getChangeRecord?id=${waybill.id}`)).toMatch(
    /^[^;]+ × 10 \w+ → [^;]+ × 12 \w+$/,
  )
})

test('new shipping marks and dates are reported to the merchandiser and, until all goods have arrived, to the buyer', async () => {
  const sold = order('marked', 0)
  const [line] = linesOf(sold)
  const purchase = addPurchase('marked', { supplierid: 1, created: '2026-05-05 10:00:00' }, [neededFor(line)])
  addWaybill('marked', { created: '2026-05-20 10:00:00', deliveryDate: '2026-06-20' }, [{ line }])
  // Reduces the unseen messages about this order to a user and a keyword. The supplier is tested
  // first, since such a text also contains one of the other two words.
  const told = () =>
    messages
      .filter(({ sourceid, text, isSeen }) => sourceid === sold.id && !isSeen && /唛头|交货期/.test(text))
      .map(
        ({ userId, text }) =>
          `${userId} ${text.includes('供应商') ? 'supplier' : text.includes('唛头') ? 'marks' : 'days'}`,
      )
  const news = async (act: () => Promise<unknown>) => {
    // Marks everything so far as seen, so that `told` returns what `act` alone has caused.
    for (const { id } of messages.filter(({ sourceid }) => sourceid === sold.id)) messages.save({ id, isSeen: 1 })
    await act()
    return told()
  }
  // Returns a function and doesn't send yet, because `news` must mark the old messages before the
  // change happens.
  const edit = (fields: object) => async () => {
    const { offer, ...rest } = await ask(sales, `offer/getOfferDetailbyid?withunit=1&id=${sold.id}`)
    return ask(sales, 'offer/save', { ...rest, offer: { ...offer, ...fields }, approveUserid: manager })
  }
  const deliver = (deliveryDate: string) => async () => {
    const { productlist, ...rest } = await ask(buyer, `purchase/getPurchaseDetail?id=${purchase.id}`)
    const list = productlist.map((line: object) => ({ ...line, deliveryDate }))
    return ask(buyer, 'purchase/save', { ...rest, list, approveUserid: chief })
  }
  // Repeating the same mark or date reports nothing. The buyer's message about the new delivery
  // contains the word for marks too, so it appears under that keyword.
  expect([
    await news(edit({ mark: 'H&P' })),
    await news(edit({ mark: 'H&P' })),
    await news(edit({ delivery: 77 })),
    await news(deliver('2026-07-01')),
    await news(deliver('2026-07-01')),
  ]).toEqual([
    [`${buyer} marks`, `${merchandiser} marks`],
    [],
    [`${buyer} marks`, `${merchandiser} days`],
    [`${merchandiser} supplier`],
    [],
  ])
  addStock(boughtOf(purchase)[0], '2026-06-01 10:00:00')
  // The goods are in stock now, so the buyer drops out and the merchandiser alone is told.
  expect(await news(edit({ mark: 'H&P 2' }))).toEqual([`${merchandiser} marks`])
})

test('users are reminded of a ship that has left without a part of the goods, until the quantities are corrected', async () => {
  const sold = order('left behind', 0)
  const [line] = linesOf(sold)
  const [bought] = boughtOf(
    addPurchase('left behind', { supplierid: 1, created: '2026-05-05 10:00:00' }, [neededFor(line)]),
  )
  const waybill = addWaybill('left behind', { created: '2026-05-20 10:00:00' }, [{ line }])
  // Counts the unseen reminders about this shipment for the merchandiser, the seller of the order
  // and another salesperson, who must not get any.
  const reminders = async () => {
    const lists = [merchandiser, sales, sales2].map((user) =>
      ask(user, 'messagecenter/getlist', { keyword: waybill.waybillCode, size: 99 }),
    )
    return (await Promise.all(lists)).map(
      ({ list }) =>
        list.filter(({ title, isSeen }: { title: string; isSeen: 0 | 1 }) => !isSeen && title.includes('少于')).length,
    )
  }
  const sail = (value: string) =>
    ask(merchandiser, 'waybill/updateTraceStep', { id: waybill.id, key: 'sjzyDate', value })
  await sail(dateAgo(9))
  // Without any dispatch note, the goods may have been sent without writing one.
  expect(await reminders()).toEqual([0, 0, 0])
  // 80 of the 100 planned pieces leave the warehouse, so 20 stay behind.
  const [sent] = addDispatch('left behind', { createTime: '2026-06-01 10:00:00' }, [
    { line: shippedOf(waybill)[0], from: bought, count: 80 },
  ])
  // Asked twice in a row, since fetching the list again must neither add a second reminder nor use
  // up the first.
  expect([await reminders(), await reminders()]).toEqual([[1, 1, 0], [1, 1, 0]]) // prettier-ignore
  await sail(dateAgo(8))
  // A corrected sailing date doesn't lead to a second reminder either.
  expect(await reminders()).toEqual([1, 1, 0])

  const { waybill: stored, productlist } = await detail(waybill.id)
  const form = { ...stored, deliveryDate: dateAgo(8) }
  expect(await ask(merchandiser, 'waybill/editWaybill', { form, list: [{ ...productlist[0], count: 80 }] })).toBe(
    'done',
  )
  // Planned and dispatched quantity are both 80 now, so the reminders are gone.
  expect(await reminders()).toEqual([0, 0, 0])
  await ask(merchandiser, 'ReturnGoods/add', { data: {}, productlist: [{ dispatchProductid: sent.id, count: 5 }] })
  expect((await detail(waybill.id)).productlist[0].dispatchCount).toBe(75)
  // The return lowers the dispatched quantity to 75, below the planned 80, but goods that came
  // back were not left behind, so no reminder appears.
  expect(await reminders()).toEqual([0, 0, 0])
})
