import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { sumOf } from '../flow/amounts'
import { factsOfOffers, factsOfReceipts } from '../flow/facts'
import {
  claims,
  collects,
  offerProducts,
  offers,
  waybillProducts,
  waybills,
  type StoredOffer,
  type StoredWaybill,
} from '../flow/records'
import { randomBetween, randomItem, restartRandom } from '../random'
import { addOrder, addWaybill, linesOf } from '../seed/documents'
import { users } from '../seed/organisation'
import { now, today } from '../time'
import { useDemoService } from '../useDemoService'
import { salaries } from './wages'

const { ask } = useDemoService()
const [admin, sales, sales2, finance] = [1, 3, 4, 8]

beforeEach(() => void vi.useFakeTimers({ now: new Date('2031-01-05T09:00'), toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())
const at = (time: string) => vi.setSystemTime(new Date(time))

const newOrder = (key: string) =>
  addOrder(key, { company_id: companies.find(({ user_id }) => user_id === sales)!.id, gmt_create: now() }, [
    { product_id: 1, amount: 100, price: 200 },
  ])
const about = () => ({ registrationDate: today(), currencyEname: 'USD', exchangeRate: 7, payName: 'Buyer' })
/** Claims a part of a receipt for an order, and returns the claim's id. */
async function claim(collectId: number, { id: targetid }: StoredOffer, money: number) {
  const targetlist = [{ type: 1, targetid, money }]
  await ask(finance, 'collect/receive', { collectId, targetlist, isOverReceiveConfirmed: true })
  return claims.next - 1
}
async function earn(order: StoredOffer, money: number) {
  await ask(finance, 'collect/addCollect', { newreceive: { ...about(), money } })
  return claim(collects.next - 1, order, money)
}
const rate = (id: number, exchangeRate: number) =>
  ask(finance, 'collect/addCollect', { newreceive: { ...collects.get(id), exchangeRate } })
const undo = (id: number) => ask(finance, `collect/cancelReceiveMoney?id=${id}`)
const handOver = ({ id: offerids }: StoredOffer, activeuserid: number) =>
  ask(admin, 'offer/transferCreateUsers', { offerids, activeuserid })
const pay = async (userid: number, year: number, month: number): Promise<number> =>
  (await ask(finance, 'Salary/add', { userid, year, month, type: 5 })).allMoney / 7

const open = ({ id }: StoredOffer) => ask(finance, `offer/clearCheckInfo?id=${id}`)
async function close(order: StoredOffer, actual_purchase: number) {
  await open(order)
  const { productlist } = await ask(finance, `offer/getCheckInfo?offer_id=${order.id}`)
  const bought = { actual_purchase, rebateMoney: 0, actual_export_tax_rate: 0 }
  const lines = productlist.map((line: object) => ({ ...line, ...bought }))
  expect(await ask(finance, 'offer/account', { id: order.id, productlist: lines })).toBe('done')
}

test('receipts after the calculation of the wages count in the next wages, for the seller who had the order then', async () => {
  const order = newOrder('leaver')
  at('2031-11-28T10:00')
  await earn(order, 100)
  expect(await pay(sales, 2031, 11)).toBe(100)
  at('2031-11-30T10:00')
  await earn(order, 20)
  // January's wages are calculated before December's.
  at('2031-12-20T10:00')
  await earn(order, 3)
  await handOver(order, sales2)
  at('2032-01-04T10:00')
  await earn(order, 5000)
  users.save({ id: sales, state: 0 })
  expect(await ask(finance, 'user/getUserList', { isSub: 1, includeRoles: '2' })).toContainEqual(
    expect.objectContaining({ id: sales }),
  )
  users.save({ id: sales, state: 1 })
  expect([await pay(sales, 2032, 1), await pay(sales, 2031, 12), await pay(sales2, 2031, 12)]).toEqual([20, 3, 0])
  at('2032-02-04T10:00')
  expect([await pay(sales2, 2032, 1), await pay(sales, 2032, 1), await pay(sales, 2032, 2)]).toEqual([5000, 20, 0])
  const brought = (userid: number) =>
    sumOf(factsOfReceipts('offer_id'), ({ user_id, date, base }) =>
      user_id === userid && date > '2031-11' ? base / 7 : 0,
    )
  expect([sales, sales2].map(brought)).toEqual([123, 5000])
})

test('a receipt that is corrected after a handover counts for the seller who had the order when it came in', async () => {
  const order = newOrder('corrected')
  at('2034-12-30T10:00')
  const typed = { ...about(), money: 300, collectCode2: order.offer_number }
  await ask(finance, 'collect/addCollect', { newreceive: typed })
  const typedId = collects.next - 1
  const byHand = await earn(order, 100)
  expect(await pay(sales, 2034, 12)).toBe(400)
  at('2034-12-31T10:00')
  await handOver(order, sales2)
  at('2035-01-02T10:00')
  await earn(order, 50)
  await ask(finance, 'collect/addCollect', { newreceive: { ...typed, id: typedId, money: 330 } })
  await undo(byHand)
  await claim(typedId + 1, order, 90)
  expect([await pay(sales, 2035, 1), await pay(sales2, 2035, 1)]).toEqual([20, 50])
})

test('an order that is handed over on its first day counts only for the new seller', async () => {
  const order = newOrder('for another')
  const seller = () => factsOfOffers(offerTypes.order).find(({ id }) => id === order.id)!.user_id
  await handOver(order, sales2)
  expect(seller()).toBe(sales2)
  at('2031-01-06T09:00')
  await handOver(order, sales)
  expect(seller()).toBe(sales2)
})

test('if an order is accounted again, the next wages have the difference of the profit, once', async () => {
  const profit = async (month: number): Promise<number> =>
    (await ask(finance, 'Salary/add', { userid: sales, year: 2046, month, type: 4 })).allMoney
  at('2046-07-10T10:00')
  const [order, next] = [newOrder('closed anew'), newOrder('closed later')]
  for (const sold of [order, next]) await earn(sold, 1000)
  await close(order, 2)
  at('2046-08-03T10:00')
  expect(await profit(7)).toBe(6800)
  await close(order, 12)
  at('2046-09-10T10:00')
  await close(next, 40)
  // August has no other profits from which the loss could be taken.
  at('2046-11-03T10:00')
  expect([await profit(8), await profit(9), await profit(10)]).toEqual([0, 2000, 0])
  await close(order, 2)
  expect([await profit(11), await profit(11), await profit(7), await profit(9)]).toEqual([1000, 1000, 6800, 2000])
  // While the order isn't accounted, its profit is unknown: nothing is taken off.
  await open(order)
  at('2046-12-31T10:00')
  expect(await profit(12)).toBe(0)
  await close(order, 2)
  for (const value of ['USD', 'CNY']) {
    await ask(admin, 'setting/updateOrgset', { key: 'basicCurrency', value })
    expect(await profit(12)).toBe(0)
  }
})

test.each(['orders', 'shipments'])(
  'sales that are cancelled, reduced or raised after the wages correct the next ones, once: %s',
  async (sold) => {
    const userid = users.add({ ...users.get(sales)!, id: undefined }).id
    const reckon = async (...months: number[]) => {
      const wages: number[] = []
      for (const month of months) {
        const wage = { userid, year: 2071, month, type: sold === 'orders' ? 6 : 3 }
        wages.push((await ask(finance, 'Salary/add', wage)).allMoney)
      }
      return wages
    }
    const sell = (key: string, amount: number) => {
      const order = newOrder(`${key} of ${sold}`)
      const [line] = linesOf(order)
      offers.save({ id: order.id, user_id: userid, exchange_rate: 7 })
      offerProducts.save({ id: line.id, price: 1, amount })
      return addWaybill(`${key} of ${sold}`, { created: now() }, [{ line: linesOf(order)[0] }])
    }
    const change = ({ id }: StoredWaybill, amount: number, rate = 7) => {
      const [{ id: lineId, offer_id, offerProductid }] = waybillProducts.by('waybillid', id)
      waybillProducts.save({ id: lineId, count: amount })
      offerProducts.save({ id: offerProductid, amount })
      waybills.save({ id, exchangeRate: rate })
      offers.save({ id: offer_id, exchange_rate: rate })
    }
    at('2071-01-10T10:00')
    const [cancelled, changed] = [sell('cancelled', 1000), sell('changed', 500)]
    expect(await reckon(1)).toEqual([10500])
    at('2071-02-10T10:00')
    const [{ offer_id }] = waybillProducts.by('waybillid', cancelled.id)
    expect(await ask(admin, `waybill/delWaybill?id=${cancelled.id}`)).toBe('done')
    expect(await ask(userid, `offer/deloffer?id=${offer_id}`)).toBe('done')
    // Somebody else has the order when it is reduced, and the wages are those of a leaver.
    await handOver(offers.get(waybillProducts.by('waybillid', changed.id)[0].offer_id)!, sales2)
    users.save({ id: userid, state: 0 })
    change(changed, 400)
    sell('new', 300)
    // February gives back all it has, March the rest.
    expect(await reckon(2, 1, 2)).toEqual([0, 10500, 0])
    at('2071-03-10T10:00')
    sell('newer', 900)
    expect(await reckon(3, 1, 2, 3)).toEqual([700, 10500, 0, 700])
    change(changed, 400, 7.5)
    at('2071-04-10T10:00')
    expect(await reckon(4, 3, 1, 4)).toEqual([200, 700, 10500, 200])
  },
)

test('a loss stays in the month that had it, however often that is reckoned', async () => {
  const profit = async (month: number): Promise<number> =>
    (await ask(finance, 'Salary/add', { userid: sales, year: 2072, month, type: 4 })).allMoney
  at('2072-07-10T10:00')
  const order = newOrder('at a loss')
  await earn(order, 1000)
  await close(order, 80)
  expect([await profit(7), await profit(7)]).toEqual([-1000, -1000])
  at('2072-08-10T10:00')
  const next = newOrder('at a profit')
  await earn(next, 1000)
  await close(next, 20)
  await close(order, 78)
  expect([await profit(8), await profit(7), await profit(8), await profit(7)]).toEqual([5200, -1000, 5200, -1000])
})

test('if a claim is cancelled after a change of the base currency, the wages are reduced in the new one', async () => {
  const change = (value: string) => ask(admin, 'setting/updateOrgset', { key: 'basicCurrency', value })
  const reckon = async (month: number) => 7 * (await pay(sales, 2047, month))
  at('2047-03-10T10:00')
  const order = newOrder('base currency')
  const wrong = await earn(order, 100)
  expect(await reckon(3)).toBe(700)
  await change('USD')
  at('2047-04-10T10:00')
  await undo(wrong)
  await ask(finance, 'collect/addCollect', { newreceive: { ...about(), exchangeRate: 1, money: 300 } })
  await claim(collects.next - 1, order, 300)
  const april = await reckon(4)
  await change('CNY')
  expect(Math.round(april / 10)).toBe(20)
})

test.each(['oaw', 'o', 'w'])(
  'receipts count once for either commission type, also after it has changed: claimed for %s',
  async (target) => {
    await ask(admin, 'setting/updateOrgset', { key: 'reveiveTarget', value: target })
    const userid = users.add({ ...users.get(sales)!, id: undefined }).id
    const reckon = async (month: number, type: number) =>
      (await ask(finance, 'Salary/add', { userid, year: 2068, month, type })).allMoney / 7
    at('2068-01-10T10:00')
    const order = newOrder(`claimed for ${target}`)
    offers.save({ id: order.id, user_id: userid })
    const shipment = addWaybill(`claimed for ${target}`, { created: now() }, [{ line: linesOf(order)[0] }])
    const receive = async (money: number, ...parts: [type: number, money: number][]) => {
      await ask(finance, 'collect/addCollect', { newreceive: { ...about(), money } })
      return claimParts(collects.next - 1, ...parts)
    }
    const claimParts = async (collectId: number, ...parts: [type: number, money: number][]) => {
      const targetlist = parts
        .filter(([type]) => target.includes(type === 1 ? 'o' : 'w'))
        .map(([type, money]) => ({ type, money, targetid: type === 1 ? order.id : shipment.id }))
      if (targetlist.length) await ask(finance, 'collect/receive', { collectId, targetlist })
      return collectId
    }
    const receipt = await receive(1000, [1, 300], ...(target === 'w' ? ([[3, 300]] as [number, number][]) : []))
    expect(await reckon(1, 5)).toBe(300)
    at('2068-02-10T10:00')
    await claimParts(receipt, [1, 700], [3, target === 'w' ? 700 : 1000])
    await receive(50, [1, 50], [3, 50])
    expect([await reckon(2, 2), await reckon(1, 5), await reckon(2, 2)]).toEqual([750, 300, 750])
    await ask(admin, 'setting/updateOrgset', { key: 'reveiveTarget', value: 'oaw' })
  },
)

/** Returns the steps that a salesperson goes through with an order of 1000, which has a profit of 100. */
const business = (userid: number) => {
  const order = addOrder(
    `sold by ${userid}`,
    { company_id: companies.find(({ user_id }) => user_id === sales)!.id, gmt_create: now(), exchange_rate: 1 },
    [{ product_id: 1, amount: 100, price: 10 }],
  )
  offers.save({ id: order.id, user_id: userid })
  const closed = () => ({ accountingQueryDate: today(), accounted: { profit: 100, margin: 0.1 } })
  let shipment: StoredWaybill
  return {
    ship: () => void (shipment = addWaybill(`sold by ${userid}`, { created: now() }, [{ line: linesOf(order)[0] }])),
    async receive() {
      await ask(finance, 'collect/addCollect', { newreceive: { ...about(), exchangeRate: 1, money: 1000 } })
      const targetlist = [order, shipment].map(({ id: targetid }, index) => ({
        type: 2 * index + 1,
        targetid,
        money: 1000,
      }))
      expect(await ask(finance, 'collect/receive', { collectId: collects.next - 1, targetlist })).toMatchObject({
        code: 1,
      })
    },
    closeShipment: () => void waybills.save({ id: shipment.id, accountDate: now(), ...closed() }),
    closeOrder: () => void offers.save({ id: order.id, check_date: now(), ...closed() }),
  }
}
type Step = keyof ReturnType<typeof business>

// The last column has the sums of both months if the type changes to 1, 2, 3, 4, 5 or 6.
test.each<[type: number, steps: Step[], later: Step[], paid: number[]]>([
  [6, [], ['ship', 'receive', 'closeShipment', 'closeOrder'], [1000, 1000, 1000, 1000, 1000, 1000]],
  [3, ['ship'], ['receive', 'closeShipment', 'closeOrder'], [1000, 1000, 1000, 1000, 1000, 1000]],
  // Profits come on top of receipts: these may be any part of an order.
  [2, ['ship', 'receive'], ['closeShipment', 'closeOrder'], [1100, 1000, 1000, 1100, 1000, 1000]],
  [5, ['ship', 'receive'], ['closeShipment', 'closeOrder'], [1100, 1000, 1000, 1100, 1000, 1000]],
  [1, ['ship', 'receive', 'closeShipment'], ['closeOrder'], [100, 100, 100, 100, 100, 100]],
  [4, ['ship', 'receive', 'closeOrder'], ['closeShipment'], [100, 100, 100, 100, 100, 100]],
])('an order is paid once if the commission type changes from %d', async (type, steps, later, paid) => {
  const sums: number[] = []
  for (const [index] of paid.entries()) {
    const userid = users.add({ ...users.get(sales)!, id: undefined }).id
    const reckon = async (year: number, month: number, wage: number): Promise<number> =>
      (await ask(finance, 'Salary/add', { userid, year, month, type: wage })).allMoney
    at('2080-12-10T10:00')
    const order = business(userid)
    for (const step of steps) await order[step]()
    const december = await reckon(2080, 12, type)
    at('2081-01-10T10:00')
    for (const step of later) await order[step]()
    const january = await reckon(2081, 1, index + 1)
    expect([await reckon(2080, 12, type), await reckon(2081, 1, index + 1)]).toEqual([december, january])
    at('2081-02-10T10:00')
    expect([await reckon(2081, 2, type), await reckon(2081, 2, index + 1)]).toEqual([0, 0])
    sums.push(december + january)
  }
  expect(sums).toEqual(paid)
})

test('a shipment counts without the goods of an order that was paid before; a colleague is paid for his receipts', async () => {
  const userid = users.add({ ...users.get(sales)!, id: undefined }).id
  const reckon = async (month: number, type: number): Promise<number> =>
    (await ask(finance, 'Salary/add', { userid, year: 2083, month, type })).allMoney
  at('2083-01-10T10:00')
  const paid = newOrder('paid as a whole')
  offers.save({ id: paid.id, user_id: userid, exchange_rate: 1 })
  expect(await reckon(1, 6)).toBe(20000)
  at('2083-02-10T10:00')
  const other = newOrder('paid by its shipment')
  offers.save({ id: other.id, user_id: userid, exchange_rate: 1 })
  const lines = [paid, other].map((order) => ({ line: linesOf(order)[0] }))
  const shipment = addWaybill('of both orders', { created: now(), exchangeRate: 1, freight: 0 }, lines)
  expect(await reckon(2, 3)).toBe(20000)
  at('2083-03-10T10:00')
  const line = waybillProducts.by('waybillid', shipment.id).find(({ offer_id }) => offer_id === other.id)!
  waybillProducts.save({ id: line.id, count: 110 })
  expect([await reckon(3, 6), await reckon(3, 3)]).toEqual([0, 2000])
  await handOver(paid, sales2)
  at('2083-04-10T10:00')
  await earn(paid, 500)
  expect(await pay(sales2, 2083, 4)).toBe(500)
})

test('what earlier versions have paid twice stays paid: the next wages are whole', async () => {
  const userid = users.add({ ...users.get(sales)!, id: undefined }).id
  const reckon = (month: number, type: number) => ask(finance, 'Salary/add', { userid, year: 2085, month, type })
  at('2085-01-10T10:00')
  const twice = business(userid)
  expect(await reckon(1, 6)).toMatchObject({ allMoney: 1000 })
  at('2085-02-10T10:00')
  twice.ship()
  const { id, waybillCode, createTime } = waybills.rows.at(-1)!
  const allMoneyDetail = JSON.stringify([{ id, waybillCode, createTime, totalPrice: 1000, exchangeRate: 1 }])
  await reckon(2, 3)
  salaries.save({ id: salaries.rows.at(-1)!.id, allMoney: 1000, allMoneyDetail })
  at('2085-03-10T10:00')
  business(userid).ship()
  expect(await reckon(3, 3)).toMatchObject({ allMoney: 1000 })
})

test('wages can only be calculated for months that have begun; a leaver gets basic pay up to his last month', async () => {
  at('2048-01-04T10:00')
  const wage = { userid: sales2, type: 5, baseSalary: 5000, level1Rate: 2 }
  expect(await ask(finance, 'Salary/add', { ...wage, year: 2048, month: 12 })).toMatch('还没有开始')
  const proposed = async () => (await ask(finance, 'salary/getLastRecord', { userid: sales2 })).baseSalary
  const reckon = (year: number, month: number) => ask(finance, 'Salary/add', { ...wage, year, month })
  await reckon(2047, 12)
  at('2048-01-20T10:00')
  await ask(admin, 'setting/updateUserState', { userid: sales2, state: 0 })
  at('2048-02-04T10:00')
  const before = await proposed()
  await reckon(2048, 1)
  expect([before, await proposed()]).toEqual([5000, 0])
  await ask(finance, 'Salary/add', { ...wage, baseSalary: 0, year: 2048, month: 2 })
  at('2048-02-20T10:00')
  await ask(admin, 'setting/updateUserState', { userid: sales2, state: 1 })
  expect(await proposed()).toBe(5000)
})

test.each([1, 2, 3])(
  'each receipt is in one wage, whoever has the order and whenever wages are reckoned: year %d',
  async (seed) => {
    restartRandom(`wages ${seed}`)
    const start = 2033 + 3 * seed
    const orders = [1, 2, 3].map((one) => newOrder(`${seed} ${one}`))
    const isOwn = ({ offer_id }: { offer_id: number }) => orders.some(({ id }) => id === offer_id)
    const payBoth = async (year: number, month: number) => {
      for (const userid of [sales, sales2]) await pay(userid, year, month)
    }
    for (let month = 1; month <= 12; month++) {
      for (const day of [4, 8, 12, 16, 20, 24]) {
        at(`${start}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}T10:00`)
        const order = randomItem(orders)
        const claim = randomItem(claims.filter(isOwn).slice(-4))
        await randomItem([
          () => earn(order, randomItem([100, 35.5, -10])),
          () => earn(order, randomItem([70, 12.34])),
          () => claim && undo(claim.id),
          () => claim && rate(claim.collectid, randomItem([6.9, 7.25])),
          () => handOver(order, randomItem([sales, sales2])),
          () => month > 1 && pay(randomItem([sales, sales2]), start, randomBetween(1, month)),
        ])()
      }
      if (month === 1 || randomBetween(1, 4) > 1) await payBoth(start, month)
    }
    // Enough for all that is to be given back; December's wages may be missing, which the second ones make good.
    for (const [index, user] of [sales, sales2].entries()) {
      at(`${start + 1}-01-0${5 + index}T10:00`)
      await handOver(orders[0], user)
      at(`${start + 1}-01-0${5 + index}T11:00`)
      await earn(orders[0], 5000)
    }
    at(`${start + 1}-02-05T10:00`)
    for (const month of [1, 2]) await payBoth(start + 1, month)
    const paid = salaries.filter(({ year }) => year >= start && year <= start + 1)
    expect(sumOf(paid, ({ allMoney = 0 }) => allMoney)).toBeCloseTo(
      sumOf(claims.filter(isOwn), ({ money, collectid }) => money * collects.get(collectid)!.exchangeRate),
      1,
    )
  },
)

test.each([1, 2, 3])(
  'wages come to the profits of closed books, however often these are closed: year %d',
  async (seed) => {
    restartRandom(`profits ${seed}`)
    const start = 2050 + 3 * seed
    const people = [sales, sales2]
    at(`${start}-01-02T10:00`)
    const orders = [1, 2, 3, 4].map((one) => newOrder(`${seed} closed ${one}`))
    for (const order of orders) await earn(order, 1000)
    const reckon = (userid: number, year: number, month: number) =>
      ask(finance, 'Salary/add', { userid, year, month, type: 4 })
    for (let month = 1; month <= 12; month++) {
      for (const day of ['05', '12', '19', '26']) {
        at(`${start}-${String(month).padStart(2, '0')}-${day}T10:00`)
        const order = randomItem(orders)
        await randomItem([
          () => close(order, randomItem([1, 12.34, 90])),
          () => close(order, randomItem([5, 33.33])),
          () => open(order),
          () => handOver(order, randomItem(people)),
          () => reckon(randomItem(people), start, randomBetween(1, month)),
        ])()
      }
      if (month === 1 || randomBetween(1, 4) > 1) for (const userid of people) await reckon(userid, start, month)
    }
    // Enough for all that is to be given back.
    for (const [index, userid] of people.entries()) {
      at(`${start + 1}-01-0${5 + index}T10:00`)
      const order = newOrder(`${seed} last ${index}`)
      await handOver(order, userid)
      at(`${start + 1}-01-0${5 + index}T11:00`)
      await earn(order, 9000)
      orders.push(order)
    }
    at(`${start + 1}-02-05T10:00`)
    for (const order of orders) await close(order, 7)
    for (const month of [1, 2]) for (const userid of people) await reckon(userid, start + 1, month)
    const paid = salaries.filter(({ year }) => year >= start && year <= start + 1)
    expect(sumOf(paid, ({ allMoney = 0 }) => allMoney)).toBeCloseTo(
      sumOf(orders, ({ id }) => offers.get(id)!.accounted!.profit),
      1,
    )
  },
)
