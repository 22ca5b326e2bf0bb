/*
 * Drives the demo service through its actions and checks who finds which message in the message
 * centre. Reading is part of the mechanism: a request for the message list first creates or
 * withdraws the reminders that are due, so each look through `messagesAbout` or `unread` can
 * change what is stored. The tests build orders and shipments with dates relative to today, look
 * once, change something and look again. Because of that, the order of the steps matters, and
 * repeated looks show that nothing is reported twice.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { companies } from '../customers/records'
import { approvals, submit } from '../flow/approvals'
import { collects, inquiryProducts, offers, waybills } from '../flow/records'
import { waybillRow } from '../flow/shipments'
import { offerRow } from '../flow/sums'
import type { Row } from '../records'
import { addOrder, addWaybill, linesOf } from '../seed/documents'
import { users } from '../seed/organisation'
import { dateAgo, now, today } from '../time'
import { useDemoService } from '../useDemoService'

const { ask } = useDemoService()
// Restores the clock even when the test that fakes it fails halfway, so no other test runs on a
// shifted date.
afterEach(() => vi.useRealTimers())
/**
 * These are user ids. `ask` takes one of them first and makes the request as that user.
 */
const [admin, manager, sales, sales2, merchandiser, buyer, finance, purchasing] = [1, 2, 3, 4, 5, 6, 8, 9]

interface Message {
  id: number
  title: string
  isSeen: 0 | 1
}
/** The messages about a subject in a user's message centre, the newest first. */
const messagesAbout = async (user: number, keyword: string) =>
  (await ask(user, 'messagecenter/getlist', { keyword, size: 200 })).list as Message[]
/**
 * Takes the same arguments as `messagesAbout` and also triggers the reminders. A count from here
 * drops when a message is read or withdrawn; use `messagesAbout` to prove that no second message
 * was ever added.
 */
const unread = async (...about: Parameters<typeof messagesAbout>) =>
  (await messagesAbout(...about)).filter(({ isSeen }) => !isSeen)
/**
 * Looks the customer up at each call, so changes made to the company earlier in a test are
 * included.
 */
const ownCustomer = () => companies.find(({ user_id }) => user_id === sales)!

test('an appointment and an order are reminded of once, and again when their day changes', async () => {
  const visit = { title: '看样', isRemind: 1, state: 1, subs: '' }
  const { id } = await ask(sales, 'schedule/add3', { ...visit, daterange: [today(), today()] })
  // `dateAgo` counts backwards, so negative numbers are days ahead. Created 28 days ago with 30
  // days for delivery, this order is due in 2 days, which is the `dateAgo(-2)` expected in the
  // title.
  const order = addOrder(
    'due soon',
    { company_id: ownCustomer().id, gmt_create: dateAgo(28) + ' 09:00:00', delivery: 30 },
    [{ product_id: 1, amount: 10 }],
  )
  // Looks twice and expects one message both times: the second look must not create the reminder
  // again.
  for (const expected of [1, 1]) {
    expect(await messagesAbout(sales, '看样')).toHaveLength(expected)
    expect(await messagesAbout(sales, order.offer_number)).toMatchObject(
      Array(expected).fill({ title: expect.stringContaining(dateAgo(-2)) }),
    )
  }
  // Passing the `id` changes the existing appointment instead of adding one. Its first day moves
  // from today to yesterday, which counts as a new day to be reminded of.
  await ask(sales, 'schedule/add3', { ...visit, id, daterange: [dateAgo(1), today()] })
  offers.save({ id: order.id, delivery: 31 })
  expect(await messagesAbout(sales, '看样')).toHaveLength(2)
  expect(await messagesAbout(sales, order.offer_number)).toHaveLength(2)
  // A delivery time of 31 days moves the due day from 2 to 3 days ahead. Both messages are still
  // stored, but the one with the outdated day no longer counts as unread.
  expect(await unread(sales, order.offer_number)).toMatchObject([{ title: expect.stringContaining(dateAgo(-3)) }])
})

test('payments are only overdue, and reminded of, for the kinds of documents that can claim receipts', async () => {
  const set = (key: string, value: string) => ask(admin, `setting/updateOrgset?key=${key}&value=${value}`)
  await set('orderReveiveOverdue', '1')
  const created = dateAgo(60) + ' 09:00:00'
  const order = addOrder('unpaid', { company_id: ownCustomer().id, gmt_create: created }, [
    { product_id: 1, amount: 10, price: 5 },
  ])
  // The goods left 4 days ago and `payday` is 2, so payment was expected 2 days ago, which is past
  // the setting of 1 made above.
  const shipped = { created, sjzyDate: dateAgo(4), deliveryDate: dateAgo(4), payday: 2 }
  const shipment = addWaybill('unpaid', shipped, [{ line: linesOf(order)[0] }])
  const states = []
  // Each round collects the number of unread reminders, the label of the shipment and the label of
  // the order. The same two documents are used throughout, so differences come from the setting
  // alone.
  for (const target of ['oaw', 'o', 'w']) {
    await set('reveiveTarget', target)
    const reminders = await unread(sales, shipment.waybillCode)
    states.push([reminders.length, waybillRow(shipment).sysLabel, offerRow(order).label])
  }
  // With `oaw` both documents are overdue, with `o` the order alone and with `w` the shipment
  // alone. The reminder about the shipment disappears in the second round and is back in the
  // third, so it follows the setting and not just the first look.
  expect(states).toEqual([
    [1, '收款异常', '收款异常'],
    [0, '', '收款异常'],
    [1, '收款异常', ''],
  ])
  // Sets both values back so that the tests below don't run with the ones tried here.
  await set('reveiveTarget', 'oaw')
  await set('orderReveiveOverdue', '15')
})

test('a participant who deletes an appointment removes it only from his own calendar', async () => {
  const { id } = await ask(sales, 'schedule/add3', { title: '例会', subs: [sales2], daterange: [today(), today()] })
  // Asks for the calendar from today to tomorrow as the given user, and looks for the appointment
  // by its id because other events may fall on these days.
  const sees = async (user: number) =>
    (await ask(user, 'schedule/getMonthEvent', { start: today(), end: dateAgo(-1) })).some(
      (event: Row) => event.id === id,
    )
  expect([await sees(sales), await sees(sales2)]).toEqual([true, true])
  await ask(sales2, `schedule/del?id=${id}`)
  expect([await sees(sales), await sees(sales2)]).toEqual([true, false])
})

test('the message about an approval counts as read after the decision, and the seller gets one about it', async () => {
  const order = addOrder('to decide', { company_id: ownCustomer().id, gmt_create: now() }, [
    { product_id: 1, amount: 10 },
  ])
  // Submits the order in the name of the salesperson with the administrator as approver, which
  // decides who gets the first message and who hears of the result.
  const { id } = submit('offer', order.id, admin, { user: users.get(sales)! })
  expect(await unread(admin, order.offer_number)).toHaveLength(1)
  await ask(admin, 'manager/approveOffer', { id, state: 3 })
  expect(approvals.get(id)!.state).toBe('passed')
  // The approver never opened the message: the decision itself settles it.
  expect(await unread(admin, order.offer_number)).toHaveLength(0)
  expect(await unread(sales, order.offer_number)).toHaveLength(1)
})

test('the buyer of an inquiry gets a message, also a new buyer; its author gets one after the last answer', async () => {
  // The code serves as the keyword for all messages about this inquiry, and `anUserid` names the
  // user who is asked for prices.
  const form = { inquiryCode: 'XJ-TEST', anUserid: buyer }
  const { id } = await ask(sales, 'inquiry/addInquiry', {
    form,
    list: [1, 2].map((productid) => ({ productid, count: 5 })),
  })
  const list = inquiryProducts.by('inquiryid', id)
  // Hands the inquiry to another user before anything is answered. The first buyer's message must
  // not stay unread, as the request is no longer his.
  await ask(sales, 'inquiry/editInquiry', { form: { ...form, id, anUserid: purchasing }, list })
  expect(await unread(buyer, 'XJ-TEST')).toHaveLength(0)
  expect(await unread(purchasing, 'XJ-TEST')).toHaveLength(1)
  const answer = ({ id }: { id: number }) =>
    ask(purchasing, 'inquiry/replyInquiryProduct', { data: { id, price: 2, currency: 'CNY', deliveryDay: 9 } })
  // One of two products is answered, so the author hears nothing yet. The second answer completes
  // the inquiry: it brings his message and settles that of the buyer.
  await answer(list[0])
  expect(await unread(sales, 'XJ-TEST')).toHaveLength(0)
  await answer(list[1])
  expect(await unread(sales, 'XJ-TEST')).toHaveLength(1)
  expect(await unread(purchasing, 'XJ-TEST')).toHaveLength(0)
  // The buyer's price was for 5 pieces: the new quantity needs a new answer.
  const fewer = [{ ...list[0], count: 1 }, list[1]]
  await ask(sales, 'inquiry/editInquiry', { form: { ...form, id, anUserid: purchasing }, list: fewer })
  expect(await unread(purchasing, 'XJ-TEST')).toHaveLength(1)
  // Answers the changed product again, so the inquiry is complete before the next step. Otherwise
  // the message expected after adding a product could be the one left from the changed quantity.
  await answer(list[0])
  const more = [...fewer, { productid: 3, count: 5 }]
  await ask(sales, 'inquiry/editInquiry', { form: { ...form, id, anUserid: purchasing }, list: more })
  expect(await unread(purchasing, 'XJ-TEST')).toHaveLength(1)
  // Deactivating the user who still owes an answer passes the open request on, here back to
  // `buyer`.
  await ask(admin, 'setting/updateUserState', { userid: purchasing, state: 0 })
  expect(await unread(buyer, 'XJ-TEST')).toHaveLength(1)
})

test('a new receipt is reported to the salesperson whose customer has this payer', async () => {
  const { id } = ownCustomer()
  companies.save({ id, payName: 'Elm Holding' })
  // Both payer names and the receipt's payer are companies with a legal form in some spelling. The
  // receipt must match on the distinctive part, so this customer's salesperson gets nothing.
  companies.save({ id: companies.by('user_id', sales2)[0].id, payName: 'Oak Trading Co., Ltd' })
  const receipt = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, money: 50 }
  // The payer is written in capitals and with an added LTD, and still has to be recognised as Elm
  // Holding.
  await ask(finance, 'collect/addCollect', { newreceive: { ...receipt, payName: 'ELM HOLDING LTD' } })
  const waiting = async () => (await unread(sales, '有新的收款等待领取')).length
  // Other receipts may be waiting for this salesperson as well, so the test compares counts:
  // deleting the new receipt must lower the number by exactly one.
  const others = await waiting()
  expect(others).not.toBe(0)
  expect(await unread(sales2, '有新的收款等待领取')).toHaveLength(0)
  await ask(finance, `collect/delCollect?id=${collects.rows.at(-1)!.id}`)
  expect(await waiting()).toBe(others - 1)
  // The order belongs to another salesperson than its customer: this one gets a message, too.
  addOrder('stayed', { company_id: id, gmt_create: now(), user_id: sales2 }, [{ product_id: 1, amount: 9, price: 5 }])
  await ask(finance, 'collect/addCollect', { newreceive: { ...receipt, payName: 'ELM HOLDING LTD' } })
  expect(await unread(sales2, companies.get(id)!.name)).toHaveLength(1)
})

test('receipts and refunds of a new customer are reported to his salesperson, until the payer is corrected or all is claimed', async () => {
  // Copies an existing customer; the undefined id lets the collection assign a new one. With an
  // empty `payName`, payers can be matched by the customer's name alone.
  const { id } = companies.add({ ...ownCustomer(), id: undefined, name: 'Rowan Imports', payName: '' })
  const about = async () => (await unread(sales, 'Rowan Imports')).map(({ title }: { title: string }) => title)
  const receipt = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, money: 50 }
  const register = (newreceive: object) => ask(finance, 'collect/addCollect', { newreceive })
  await register({ ...receipt, payName: 'Rowan' })
  expect(await about()).toEqual(['客户Rowan Imports有新的收款等待领取（财务 → 领款）'])
  // The spread row carries the id of the stored receipt, so this corrects its payer instead of
  // registering another. The message goes away because the customer no longer fits.
  await register({ ...collects.rows.at(-1)!, payName: 'Somebody else' })
  expect(await about()).toEqual([])
  // The order is worth 10 × 5 = 50, the same as the receipt that names it in `collectCode2`. That
  // receipt leads to no message about money waiting, so the refund of -5 is the only thing
  // reported.
  const order = addOrder('paid back', { company_id: id, gmt_create: now(), user_id: sales }, [{ product_id: 1, amount: 10, price: 5 }]) // prettier-ignore
  await register({ ...receipt, payName: 'Rowan Imports Ltd', collectCode2: order.offer_number })
  await register({ ...receipt, payName: 'Rowan Imports Ltd', money: -5 })
  expect(await about()).toEqual(['客户Rowan Imports有退款等待领取（财务 → 领款）'])
  // The message stays until both receipts are claimed.
  for (const money of [20, 30]) await register({ ...receipt, payName: 'Rowan Imports Ltd', money })
  const paid = '客户Rowan Imports有新的收款等待领取（财务 → 领款）'
  // Both rows are taken before anything is claimed: first the receipt of 20, then that of 30.
  // After the first claim 30 still waits and the message stays; after the second it is gone.
  for (const [collect, waits] of [
    [collects.rows.at(-2)!, true],
    [collects.rows.at(-1)!, false],
  ] as const) {
    // The order of 50 was already named by a receipt of 50, so 20 and 30 more go beyond its
    // amount. `isOverReceiveConfirmed` tells the action that this is intended.
    await ask(sales, 'collect/receive', { collectId: collect.id, targetlist: [{ type: 1, targetid: order.id, money: collect.money }], isOverReceiveConfirmed: true }) // prettier-ignore
    expect((await about()).includes(paid)).toBe(waits)
  }
  // Without the third receipt nothing waits, though the first two are still open for shipments.
  await register({ ...receipt, payName: 'Rowan Imports Ltd', money: 40 })
  expect(await about()).toContain(paid)
  await ask(finance, `collect/delCollect?id=${collects.rows.at(-1)!.id}`)
  expect(await about()).not.toContain(paid)
})

test('messages about receipts and due days of a user who has left go to his manager', async () => {
  const { id } = companies.add({ ...ownCustomer(), id: undefined, name: 'Leaver Imports', payName: '' })
  const about = { company_id: id, gmt_create: dateAgo(28) + ' 09:00:00', delivery: 30 }
  const order = addOrder('of a leaver', about, [{ product_id: 1, amount: 10, price: 5 }])
  const newreceive = { registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, payName: 'Leaver Imports' }
  const register = (money: number) => ask(finance, 'collect/addCollect', { newreceive: { ...newreceive, money } })
  // Adds up two searches: receipts are found by the customer's name, the due day by the order
  // number.
  const managerMessages = async () => (await unread(manager, 'Leaver Imports')).length + (await unread(manager, order.offer_number)).length // prettier-ignore
  const setState = (state: 0 | 1) => ask(admin, 'setting/updateUserState', { userid: sales, state })
  await register(20)
  expect(await managerMessages()).toBe(0)
  // Nothing new happens to the order or the receipt here. The manager's count goes from 0 to 2
  // because the open messages follow the salesperson's state: one for the receipt of 20, one for
  // the order due in 2 days.
  await setState(0)
  expect(await managerMessages()).toBe(2)
  // A refund registered during the absence goes to the manager directly and makes it 3.
  await register(-5)
  expect(await managerMessages()).toBe(3)
  // Once the salesperson is active again, the reminder of the due day is no longer the manager's
  // concern.
  await setState(1)
  expect(await unread(manager, order.offer_number)).toEqual([])
})

test('goods that a shipment gives back bring the reminder of their order back, long after its delivery date', async () => {
  const about = { company_id: ownCustomer().id, gmt_create: dateAgo(90) + ' 09:00:00', delivery: 30 }
  // Sets up two orders of 140 pieces, both due 60 days ago (created 90 days ago, 30 days for
  // delivery), and one shipment that took all their goods 10 days ago. With nothing left to ship,
  // neither order needs a reminder.
  const shipped = () => {
    const orders = [1, 2].map((product_id) => addOrder('left behind', about, [{ product_id, amount: 140 }]))
    const lines = orders.map((order) => ({ line: linesOf(order)[0] }))
    const { id } = addWaybill('left behind', { created: dateAgo(20), sjzyDate: dateAgo(10), deliveryDate: dateAgo(10) }, lines) // prettier-ignore
    return { id, orders }
  }
  // The keyword includes the words around the order number, so messages that mention the order for
  // another reason aren't counted. The result has one number per order.
  const reminders = ({ orders }: ReturnType<typeof shipped>) =>
    Promise.all(orders.map(async ({ offer_number }) => (await unread(sales, `订单${offer_number}自`)).length))
  // Sends the shipment back with new quantities, one per line in the order of its product list.
  // Lines beyond the given counts are left out of the list.
  const edit = async (id: number, ...counts: number[]) => {
    const { waybill: form, productlist } = await ask(merchandiser, `waybill/getDetailbyid?id=${id}`)
    const list = counts.map((count, index) => ({ ...productlist[index], count }))
    expect(await ask(merchandiser, 'waybill/editWaybill', { form, list })).toBe('done')
  }
  const shipRest = ({ orders: [order] }: ReturnType<typeof shipped>) =>
    ask(merchandiser, 'waybill/createWaybillbyOrder', { id: order.id, deliveryDate: dateAgo(-5) })

  // Two equal sets, because one shipment is corrected and the other deleted.
  const [corrected, cancelled] = [shipped(), shipped()]
  expect([await reminders(corrected), await reminders(cancelled)]).toEqual([[0, 0], [0, 0]]) // prettier-ignore
  await edit(corrected.id, 120, 140)
  // Reducing the first line from 140 to 120 gives 20 pieces back to the first order alone. The
  // second look shows that its reminder isn't repeated.
  expect([await reminders(corrected), await reminders(corrected)]).toEqual([[1, 0], [1, 0]]) // prettier-ignore
  await shipRest(corrected)
  // The remaining 20 pieces are now planned in a new shipment, which is enough to settle the
  // reminder although they haven't left yet.
  expect(await reminders(corrected)).toEqual([0, 0])
  await ask(merchandiser, `waybill/delWaybill?id=${cancelled.id}`)
  expect(await reminders(cancelled)).toEqual([1, 1])

  // Before that date, planning a shipment in two steps doesn't repeat the reminder.
  const soon = addOrder('planned', { ...about, delivery: 92 }, [{ product_id: 1, amount: 140 }])
  expect(await messagesAbout(sales, soon.offer_number)).toHaveLength(1)
  // Plans all 140 pieces first and then cuts the shipment to 120. The 20 pieces given back must
  // not bring a second message, as the order, due in 2 days, was already reminded of.
  const planned = await ask(merchandiser, 'waybill/createWaybillbyOrder', { id: soon.id, deliveryDate: dateAgo(-2) })
  await edit(planned.id, 120)
  expect(await messagesAbout(sales, soon.offer_number)).toHaveLength(1)
})

test('a salesperson is told once if a ship leaves after the day that his customer was promised, unless he has put it off', async () => {
  // Places the promised day `days` days ahead: for 10, the order was created 20 days ago with 30
  // days for delivery.
  const promised = (days: number) => ({ company_id: ownCustomer().id, gmt_create: dateAgo(30 - days) + ' 09:00:00', delivery: 30 }) // prettier-ignore
  const [order, later] = [10, 20].map((days) => addOrder('promised', promised(days), [{ product_id: 1, amount: 140 }]))
  // Takes 100 of the 140 pieces of both orders and leaves in 9 days, before either promised day.
  // The 40 pieces left of each are shipped further down.
  const { id, waybillCode } = addWaybill(
    'promised',
    { created: dateAgo(5), deliveryDate: dateAgo(-9) },
    [order, later].map((sold) => ({ line: linesOf(sold)[0], count: 100 })),
  )
  const edit = async (user: number, deliveryDate: string) => {
    const { waybill, productlist } = await ask(user, `waybill/getDetailbyid?id=${id}`)
    return ask(user, 'waybill/editWaybill', { form: { ...waybill, deliveryDate }, list: productlist })
  }
  const trace = (user: number, key: string, value: string) => ask(user, 'waybill/updateTraceStep', { id, key, value })
  // Reduces each message about a late ship to its date, whether it names the order promised for
  // day 20, and whether it was read. Sorting by these values puts the latest date first,
  // regardless of when the messages were created.
  const told = async (code = waybillCode) =>
    (await messagesAbout(sales, code))
      .filter(({ title }) => title.includes('晚于'))
      .map(({ title, isSeen }) => [title.match(/\d{4}-\d\d-\d\d/)![0], title.includes(later.offer_number), isSeen])
      .toSorted()
      .toReversed()
  const readAll = async () =>
    ask(sales, 'messagecenter/setSeens', { ids: (await messagesAbout(sales, waybillCode)).map((one) => one.id).join() })

  // Day 10 is the promised day itself and still in time; day 11 is the first that is late. Saving
  // day 11 twice tells the salesperson once.
  await edit(merchandiser, dateAgo(-10))
  expect(await told()).toEqual([])
  await edit(merchandiser, dateAgo(-11))
  await edit(merchandiser, dateAgo(-11))
  expect(await told()).toEqual([[dateAgo(-11), false, 0]])
  // The message about day 11 was still unread, so the one about day 12 takes its place instead of
  // joining it.
  await trace(merchandiser, 'deliveryDate', dateAgo(-12))
  expect(await told()).toEqual([[dateAgo(-12), false, 0]])
  await readAll()
  // Day 11 is late too, but the salesperson has already read about day 12, so an earlier day is no
  // news.
  await trace(merchandiser, 'sjzyDate', dateAgo(-11))
  expect(await told()).toEqual([[dateAgo(-12), false, 1]])
  // Day 21 also misses the second order's promise of day 20, so a new message names that order.
  // The one he has read stays in the list.
  await trace(merchandiser, 'sjzyDate', dateAgo(-21))
  expect(await told()).toEqual([[dateAgo(-21), true, 0], [dateAgo(-12), false, 1]]) // prettier-ignore
  await trace(merchandiser, 'sjzyDate', dateAgo(-8))
  // The salesperson enters this day himself and so needs no message, however late it is.
  await trace(sales, 'sjzyDate', dateAgo(-30))
  expect(await told()).toEqual([[dateAgo(-12), false, 1]])

  // The rest of the goods goes with a later ship.
  const rest = { id: order.id, deliveryDate: dateAgo(-15) }
  const { id: second } = await ask(merchandiser, 'waybill/createWaybillbyOrder', rest)
  expect(await told(waybills.get(second)!.waybillCode)).toEqual([[dateAgo(-15), false, 0]])
  // Finds the 40 pieces of the second order that are not yet in a shipment. The third shipment is
  // entered by hand with the customer data of the second and leaves on day 21, one day late.
  const [line] = (await ask(merchandiser, 'waybill/getWaitWaybillProduct', { offer_number: later.offer_number })) as object[] // prettier-ignore
  const { companyid, companyName, currencyEname } = waybills.get(second)!
  const form = { companyid, companyName, currencyEname, exchangeRate: 7, waybillCode: 'LATE-3', deliveryDate: dateAgo(-21) } // prettier-ignore
  await ask(merchandiser, 'waybill/addWaybill', { form, list: [{ ...line, count: 40 }] })
  expect(await told('LATE-3')).toEqual([[dateAgo(-21), true, 0]])

  // The customer agrees to a later day.
  const { offer, productlist } = await ask(sales, `offer/getOfferDetailbyid?withunit=1&id=${later.id}`)
  // With 31 days for delivery the promise moves from day 20 to day 21, the day the ship leaves, so
  // the unread message is withdrawn.
  await ask(sales, 'offer/save', { offer: { ...offer, delivery: 31 }, productlist, approveUserid: manager })
  expect(await told('LATE-3')).toEqual([])
})

test('after a long absence, users get each reminder since their last look once, also those that a leaver has missed', async () => {
  const dueIn = (days: number, user_id = sales) =>
    addOrder(
      'absence',
      { company_id: ownCustomer().id, gmt_create: dateAgo(30 - days) + ' 09:00:00', delivery: 30, user_id },
      [{ product_id: 1, amount: 10 }],
    )
  // A copy of the salesperson without `remindedOn` stands for a user who has never looked at his
  // messages.
  const newcomer = users.add({ ...users.get(sales)!, id: undefined, remindedOn: undefined }).id
  const handedOver = dueIn(8, sales2)
  // Pairs each order with the user who should or shouldn't be reminded of it. The first two were
  // due 20 days ago and stay without a reminder; the other three fall due in 8 days, during the
  // absence.
  const reminders: [user: number, { offer_number: string }][] = [
    [sales, dueIn(-20)],
    [newcomer, dueIn(-20, newcomer)],
    [sales, dueIn(8)],
    [manager, dueIn(8, sales2)],
    [sales, handedOver],
  ]
  const counts = () =>
    Promise.all(reminders.map(async ([user, order]) => (await unread(user, order.offer_number)).length))
  // Gives the user who later leaves a last look of his own. What he misses is counted from here.
  await unread(sales2, '')
  expect(await counts()).toEqual([0, 0, 0, 0, 0])

  const day = 86_400_000
  // Fakes the date alone and leaves real timers running, so awaited requests still finish. After
  // 40 days, the orders due on day 8 are 32 days past.
  vi.useFakeTimers({ now: Date.now() + 40 * day, toFake: ['Date'] })
  // Both users look before the handover and the departure. The last two reminders therefore can't
  // come from their own absence, but only from what the former owner of the orders has missed.
  for (const user of [manager, sales]) await unread(user, '')
  offers.save({ id: handedOver.id, user_id: sales })
  await ask(admin, 'setting/updateUserState', { userid: sales2, state: 0 })
  expect([await counts(), await counts()]).toEqual([[0, 0, 1, 1, 1], [0, 0, 1, 1, 1]]) // prettier-ignore

  vi.setSystemTime(Date.now() + 20 * day)
  const inBell = async () =>
    ((await ask(sales, 'messagecenter/getListbyDay')) as Message[]).filter(({ title }) =>
      title.includes(reminders[2][1].offer_number),
    )
  // Another 20 days later the message is too old for the list by day unless it is unread. Taking
  // its id fails if it isn't listed, and once it is marked as read it disappears.
  const [{ id }] = await inBell()
  await ask(sales, `messagecenter/setSeen?id=${id}`)
  expect(await inBell()).toEqual([])
})
