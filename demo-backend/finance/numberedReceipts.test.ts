/*
 * Checks how received money finds the order, shipment or PI whose number it names, and how its
 * claims move when refunds, corrections, shipments or settings follow. The tests build customers
 * and documents directly in the records, then book money through `receive` as the finance user,
 * since claiming happens while a receipt is booked. Most results are read with `claimed`, which
 * gives the money claimed for orders and then that for shipments, and with `told`, which counts
 * unread notices. A setting that a test changes is put back after it.
 */
import { afterEach, expect, test } from 'vitest'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import { claimTypes, offerTypes } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { receiptFigures } from '../flow/cash'
import { receiptsOf } from '../flow/receipts'
import { claims, collects, offers, waybills, type StoredOffer, type StoredWaybill } from '../flow/records'
import { messages } from '../messages'
import { addOrder, addWaybill, linesOf } from '../seed/documents'
import { orgsets } from '../seed/organisation'
import { today } from '../time'
import { useDemoService } from '../useDemoService'

/** Receipts that name an order, a shipment or a PI. */
const { ask } = useDemoService()
/**
 * Two salespeople are needed to show that a notice reaches the right one and not the other.
 */
const [sales, sales2, merchandiser, finance] = [3, 4, 5, 8]

type Setting = 'oaw' | 'o' | 'w'
const claimFor = (reveiveTarget: Setting) => orgsets.save({ id: 1, reveiveTarget })
// Runs after failed tests too, so that a setting can't leak into the next test.
afterEach(() => void claimFor('oaw'))

type Customer = ReturnType<typeof newCustomer>
/**
 * Copies a seeded company to have all fields filled. The id is cleared to get a new row, and the
 * payer name is emptied so that the copy isn't recognised by the bank name of its model.
 */
const newCustomer = (name: string, user_id = sales) =>
  companies.add({ ...companies.by('user_id', sales)[0], id: undefined, name, payName: '', user_id })

/** An order for 200 dollars. */
const orderOf = (company: { id: number; user_id: number }, key: string, fields = {}, price = 2) =>
  addOrder(
    key,
    {
      company_id: company.id,
      user_id: company.user_id,
      gmt_create: '2026-05-04 10:00:00',
      exchange_rate: 7,
      ...fields,
    },
    [{ product_id: 1, amount: 100, price }],
  )
/**
 * The count applies to each line of its order. It is left out where the whole order is shipped.
 */
const ship = (key: string, ...orders: [order: ReturnType<typeof orderOf>, count?: number][]) =>
  addWaybill(
    key,
    { created: '2026-05-20 10:00:00' },
    orders.flatMap(([order, count]) => linesOf(order).map((line) => ({ line, count }))),
  )

/**
 * `fields` can replace the defaults, but not the amount or the number, which are spread in last.
 * Booking is checked here, so a refused receipt fails at this point and not in a later comparison.
 * The new receipt is taken to be the last row.
 */
async function receive(collectCode2: string, money: number, fields = {}) {
  const form = {
    registrationDate: today(),
    currencyEname: 'USD',
    exchangeRate: 7,
    payName: `For ${collectCode2}`,
    ...fields,
  }
  expect(await ask(finance, 'collect/addCollect', { newreceive: { ...form, money, collectCode2 } })).toBe('done')
  return collects.rows.at(-1)!
}
/** How often a salesperson was told that money of a customer waits to be claimed, and hasn't read it yet. */
const told = (user: number, { id }: { id: number }) =>
  messages
    .by('sourceid', id)
    .filter(({ userId, isSeen, sourceType }) => userId === user && !isSeen && sourceType === messageCodes.moneyWaits)
    .length
const claimed = ({ id }: { id: number }) => {
  // The receipt is fetched again by id, because later bookings and corrections may have changed
  // its claims since the caller got it.
  const { offerReceiveMoney, waybillReceiveMoney } = receiptFigures(collects.get(id)!)
  return [offerReceiveMoney, waybillReceiveMoney]
}

/** Orders for 200 dollars each, and their shipments. */
const deals = {
  'an order with its shipment': (customer: Customer) => {
    const order = orderOf(customer, 'whole')
    return [order, ship('whole', [order])]
  },
  'an order with two shipments': (customer: Customer) => {
    // 60 and 40 of the 100 pieces make shipments worth 120 and 80 dollars, so a receipt of 100
    // that names the first one fits into it.
    const order = orderOf(customer, 'parts')
    return [order, ship('part 1', [order, 60]), ship('part 2', [order, 40])]
  },
  'two orders on a shipment': (customer: Customer) => {
    const orders = [orderOf(customer, 'joined 1'), orderOf(customer, 'joined 2')] as const
    return [orders[0], ship('joined', [orders[0]], [orders[1]])]
  },
  'an order before its shipment': (customer: Customer) => [orderOf(customer, 'early')],
}

// If the match is clear on both sides, order and shipment each show the full 100. Money for an
// order with two shipments goes to the order, but it is open which shipment gets it, so that side
// stays 0 and the salesperson is told. The same holds the other way round for a shipment of two
// orders. Under `w`, an order without a shipment can't take anything yet, so the money waits and
// is announced.
test.each<[keyof typeof deals, named: 'order' | 'shipment', setting: Setting, claimed: number[], told: number]>([
  ['an order with its shipment', 'order', 'oaw', [100, 100], 0],
  ['an order with its shipment', 'shipment', 'oaw', [100, 100], 0],
  ['an order with its shipment', 'shipment', 'o', [100, 100], 0],
  ['an order with its shipment', 'order', 'w', [100, 100], 0],
  ['an order with two shipments', 'order', 'oaw', [100, 0], 1],
  ['an order with two shipments', 'shipment', 'oaw', [100, 100], 0],
  ['an order with two shipments', 'order', 'w', [0, 0], 1],
  ['two orders on a shipment', 'order', 'oaw', [100, 100], 0],
  ['two orders on a shipment', 'shipment', 'oaw', [0, 100], 1],
  ['two orders on a shipment', 'shipment', 'o', [0, 0], 1],
  ['an order before its shipment', 'order', 'oaw', [100, 0], 0],
  ['an order before its shipment', 'order', 'w', [0, 0], 1],
])('%s: money that names the %s, claimed for %s', async (deal, named, setting, expected, messages) => {
  // The setting must be in place before the money is booked, because it decides what gets claimed
  // at that moment.
  claimFor(setting)
  const customer = newCustomer(`${deal} ${named} ${setting}`)
  const [order, shipment] = deals[deal](customer) as [StoredOffer, StoredWaybill]
  const receipt = await receive(named === 'order' ? order.offer_number : shipment.waybillCode, 100)
  expect([claimed(receipt), told(sales, customer)]).toEqual([expected, messages])
})

test.each<Setting>(['oaw', 'o', 'w'])('a number on an order and its shipment, claimed for %s', async (setting) => {
  claimFor(setting)
  const number = `PO-5 ${setting}`
  const order = orderOf(newCustomer(number), number, { offerCode2: number })
  // Makes sure that the number really stands on both documents. Otherwise the next check would say
  // nothing about a number that matches twice.
  expect(ship(number, [order]).waybillCode2).toBe(number)
  expect(claimed(await receive(number, 100))).toEqual([100, 100])
})

test('an order and its shipment get the same money, whatever their rates; a refund is only taken off if they have had any', async () => {
  const customer = newCustomer('Other rates Ltd')
  const [order, early] = [orderOf(customer, 'rates'), orderOf(customer, 'refund')]
  // At 7, 1400 yuan are exactly the 200 dollars of the order; at 6.9 they would be about 202.90.
  // Both sides must still get the same 1400, and give back the same 1400.
  waybills.save({ id: ship('rates', [order]).id, exchangeRate: 6.9 })
  const yuan = { currencyEname: 'CNY', exchangeRate: 1 }
  expect(claimed(await receive(order.offer_number, 1400, yuan))).toEqual([1400, 1400])
  expect(claimed(await receive(order.offer_number, -1400, yuan))).toEqual([-1400, -1400])
  // The 50 arrives before there is a shipment, so it stands on the order alone. The shipment that
  // follows has had no money, so the refund of 20 is taken off the order and leaves the shipment
  // at 0.
  await receive(early.offer_number, 50)
  ship('refund', [early])
  expect(claimed(await receive(early.offer_number, -20))).toEqual([-20, 0])
})

test('an order that was paid twice stays paid when one payment goes back; other money that waits is left alone', async () => {
  const customer = newCustomer('Twice Ltd')
  const [order, shipment] = deals['an order with its shipment'](customer) as [StoredOffer, StoredWaybill]
  const receipts = []
  // The second and third are too much for the order: they wait.
  for (const money of [200, 150, 200, -200]) receipts.push(await receive(order.offer_number, money))
  // Claims are read after all four bookings. The first 200 pays the order, and -200 makes room
  // again. The waiting 200 then fills that room, while the 150 stays unclaimed. In sum, 200 + 200
  // - 200 leaves the order at 200.
  expect(receipts.map(claimed)).toEqual([[200, 200], [0, 0], [200, 200], [-200, -200]]) // prettier-ignore
  expect([order, shipment].map((document) => receiptsOf(document).receiveMoney)).toEqual([200, 200])

  // Half of an order is cancelled. The salesperson has left a payment for another order, until that goes back, too.
  const halved = orderOf(customer, 'halved')
  await receive(halved.offer_number, 100)
  const left = await receive(halved.offer_number, 100)
  // The order has no shipment, so this payment has a single claim, and the first one found is the
  // right one.
  await ask(sales, `collect/cancelReceiveMoney?id=${claims.by('collectid', left.id)[0].id}`)
  // The first refund takes back the claimed 100 and must not pull in the payment that was left.
  // The second needs that payment, so its 100 is claimed again, and 100 + 100 - 100 - 100 is 0.
  for (const expected of [0, 100]) {
    await receive(halved.offer_number, -100)
    expect([claimed(left), receiptsOf(halved).receiveMoney]).toEqual([[expected, 0], 0])
  }
})

// 250 is too much for an order of 200, so it waits until the salesperson claims 200 of it by hand.
// When 50 goes back, the rest of the payment is claimed along with the refund: 250 - 50 leaves
// 200.
test('an order stays paid when the part of a payment that was too much goes back', async () => {
  const order = orderOf(newCustomer('Generous Ltd'), 'generous')
  const payment = await receive(order.offer_number, 250)
  const target = { targetid: order.id, type: claimTypes.order, money: 200 }
  await ask(sales, 'collect/receive', { collectId: payment.id, targetlist: [target] })
  await receive(order.offer_number, -50)
  expect([claimed(payment), receiptsOf(order).receiveMoney]).toEqual([[250, 0], 200])
})

// 100 pieces at 0.49775 make 49.775, which a bank can only pay as 49.78. One cent more is too much
// for the order, so nothing is claimed.
test.each([
  [49.78, 49.78],
  [49.79, 0],
])('of an order for 49.775, %d is claimed as %d: banks pay whole cents', async (money, expected) => {
  const order = orderOf(newCustomer(`Cents ${money}`), `cents ${money}`, {}, 0.49775)
  expect(claimed(await receive(order.offer_number, money))).toEqual([expected, 0])
})

// The customer belongs to one salesperson and the PI to another. The notice follows the owner of
// the PI.
test('money that names a PI is announced to its salesperson', async () => {
  const customer = newCustomer('Pinnacle Garden')
  orderOf(customer, 'pi', { type: offerTypes.pi, user_id: sales2, offer_number: 'PI-77' })
  await receive('PI-77', 60)
  expect([told(sales, customer), told(sales2, customer)]).toEqual([0, 1])
})

test('an order and its shipment lose their money together, whoever undoes the claim, unless the books of one are closed', async () => {
  const customer = newCustomer('Undone Ltd')
  const order = orderOf(customer, 'undone')
  const shipment = ship('undone', [order])
  // Each round starts from the other of the two claims, to show that it makes no difference which
  // one is changed or undone.
  for (const field of ['offer_id', 'waybillid'] as const) {
    const receipt = await receive(shipment.waybillCode, 150)
    const claim = claims.by('collectid', receipt.id).find((one) => one[field])!
    const time = await ask(sales, 'collect/updateReceiveTime', { id: claim.id, createTime: '2026-05-06 16:45:00' })
    // The time was set on one claim, but both must carry it.
    expect(claims.by('collectid', receipt.id).map(({ createTime }) => createTime)).toEqual([time, time])
    // Only the order's books are closed, yet the claim on the shipment can't be undone either, and
    // both amounts stay.
    offers.save({ id: order.id, check_date: today() })
    expect(await ask(sales, `collect/cancelReceiveMoney?id=${claim.id}`)).toContain('已经核算')
    expect(claimed(receipt)).toEqual([150, 150])
    offers.save({ id: order.id, check_date: '' })
    expect(await ask(sales, `collect/cancelReceiveMoney?id=${claim.id}`)).toBe('done')
    // Undoing the claim must also leave the customer without a payer name, as he was created.
    expect([claimed(receipt), companies.get(customer.id)!.payName]).toEqual([[0, 0], ''])
    // Without this, the unclaimed 150 would still be waiting when the second round books its own.
    await ask(finance, `collect/delCollect?id=${receipt.id}`)
  }
})

test("an order's money waits for its next shipment if the first one is deleted, or shares its goods", async () => {
  const customer = newCustomer('Other ships Ltd')
  const order = orderOf(customer, 'other ships')
  // The order isn't shipped yet, so the 200 is claimed for it alone and the shipment side stays 0.
  const receipt = await receive(order.offer_number, 200)
  const shipAll = (user = merchandiser) =>
    ask(user, 'waybill/createWaybillbyOrder', { id: order.id, deliveryDate: today() })
  // Marks the news as read, so that later counts of `told` show just what came after it.
  const readNews = () => messages.by('sourceid', customer.id).forEach(({ id }) => messages.save({ id, isSeen: 1 }))

  const { id } = await shipAll()
  expect([claimed(receipt), told(sales, customer)]).toEqual([[200, 0], 1])
  // A receipt sent with its id is corrected instead of added. The correction claims the money
  // anew, now for the shipment as well, and the waiting notice goes away.
  await ask(finance, 'collect/addCollect', { newreceive: { ...receipt, money: 199 } })
  expect([claimed(receipt), told(sales, customer)]).toEqual([[199, 199], 0])

  expect(await ask(merchandiser, `waybill/delWaybill?id=${id}`)).toBe('done')
  // Deleting the shipment takes its share but not that of the order. Nobody is told until there is
  // another shipment that could take the money.
  expect([claimed(receipt), told(sales, customer)]).toEqual([[199, 0], 0])
  const next = await shipAll()
  expect(told(sales, customer)).toBe(1)
  readNews()
  await ask(finance, 'collect/addCollect', { newreceive: { ...receipt, money: 200 } })
  const { waybill: form, productlist: list } = await ask(merchandiser, `waybill/getDetailbyid?id=${next.id}`)
  // 60 pieces are worth 120 dollars, but the shipment keeps its 200 for now, because there is no
  // other shipment for the rest.
  await ask(merchandiser, 'waybill/editWaybill', { form, list: [{ ...list[0], count: 60 }] })
  expect([claimed(receipt), told(sales, customer)]).toEqual([[200, 200], 0])
  // The salesperson is told even if he ships the rest himself.
  await shipAll(sales)
  // With the other 40 pieces shipped, the first shipment is cut to its 120, and the remaining 80
  // waits for the salesperson to assign it.
  expect([claimed(receipt), told(sales, customer)]).toEqual([[200, 120], 1])
})

test.each<[Setting, told: number]>([
  ['oaw', 1],
  ['o', 0],
  ['w', 1],
])(
  'a salesperson hears of corrected money once, and of a part that waits for another ship: %s',
  async (setting, waits) => {
    claimFor(setting)
    const customer = newCustomer(`Corrected Ltd ${setting}`)
    const order = orderOf(customer, `corrected ${setting}`)
    const shipment = ship(`corrected ${setting}`, [order])
    const receipt = await receive(order.offer_number, 100)
    await ask(finance, 'collect/addCollect', { newreceive: { ...receipt, money: 200 } })
    // Unlike `told`, this includes messages that were read and those about the order, so a second
    // notice of any kind would show up after the correction from 100 to 200.
    const heard = [order, customer].flatMap(({ id }) => messages.by('sourceid', id).map(({ text }) => text))
    expect(heard).toEqual(['{}{}收到一笔款项'])

    const { waybill: form, productlist: list } = await ask(merchandiser, `waybill/getDetailbyid?id=${shipment.id}`)
    await ask(merchandiser, 'waybill/editWaybill', {
      form: { ...form, deliveryDate: today() },
      list: [{ ...list[0], count: 60 }],
    })
    // The other 40 pieces go on a second shipment, so 80 of the 200 no longer belong to the first.
    // That needs a decision wherever shipments claim money, but not under `o`.
    await ask(merchandiser, 'waybill/createWaybillbyOrder', { id: order.id, deliveryDate: today() })
    expect(told(sales, customer)).toBe(waits)
  },
)

test('where only orders claim receipts, an overpaid order gets its refund, and can be deleted when all is paid back', async () => {
  claimFor('o')
  const order = orderOf(newCustomer('Refunded Ltd'), 'refunded')
  // The deposit names no number, so it waits and can be claimed by hand. Putting 250 on an order
  // of 200 needs the explicit confirmation below.
  const deposit = await receive('', 250)
  const targetlist = [{ type: claimTypes.order, targetid: order.id, money: 250 }]
  await ask(finance, 'collect/receive', { collectId: deposit.id, targetlist, isOverReceiveConfirmed: true })
  // There is no shipment here, but under this setting the second figure equals the first. The two
  // refunds bring the order from 250 to 200 and then to 0, which allows its deletion.
  expect(claimed(await receive(order.offer_number, -50))).toEqual([-50, -50])
  expect(claimed(await receive(order.offer_number, -200))).toEqual([-200, -200])
  expect(await ask(sales, `offer/deloffer?id=${order.id}`)).toBe('done')
  // Deleting the order leaves the claims of the deposit as they were.
  expect(claimed(deposit)).toEqual([250, 250])
})

test('a customer is known however the bank writes his name; of two alike names, the right one counts', async () => {
  const [lights, garden] = [newCustomer('Casa Lumière S.r.l.'), newCustomer('Casa Lumière Giardini S.r.l.', sales2)]
  // Differs from the customer's name in case, accent and dots. The other customer's name contains
  // the same words and one more, and must not match.
  const payName = 'CASA LUMIERE SRL'
  await receive('', 60, { payName })
  expect([told(sales, lights), told(sales2, garden)]).toEqual([1, 0])
  const [order] = [lights, garden].map((customer) => orderOf(customer, customer.name))
  // Both customers have an order by now, so the filter by payer name has a wrong one to leave out.
  const { list } = await ask(finance, 'offer/getOfferList2', { type: offerTypes.order, payName })
  expect(list.map(({ id }: StoredOffer) => id)).toEqual([order.id])
})
