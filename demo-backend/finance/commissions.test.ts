import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { sumOf } from '../flow/amounts'
import { offered, received } from '../flow/facts'
import { claims, collects, type StoredOffer } from '../flow/records'
import { randomBetween, randomItem, restartRandom } from '../random'
import { addOrder } from '../seed/documents'
import { users } from '../seed/organisation'
import { now, today } from '../time'
import { useDemoService } from '../useDemoService'
import { salaries } from './commissions'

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
/** Gives the claim's id. */
async function claim(collectId: number, { id: targetid }: StoredOffer, money: number) {
  const targetlist = [{ type: 1, targetid, money }]
  await ask(finance, 'collect/receive', { collectId, targetlist, isOverReceiveConfirmed: true })
  return claims.next - 1
}
async function earn(order: StoredOffer, money: number) {
  await ask(finance, 'collect/addCollect', { newreceive: { ...about(), money } })
  return claim(collects.next - 1, order, money)
}
const undo = (id: number) => ask(finance, `collect/cancelReceiveMoney?id=${id}`)
const handOver = ({ id: offerids }: StoredOffer, activeuserid: number) =>
  ask(admin, 'offer/transferCreateUsers', { offerids, activeuserid })
const pay = async (userid: number, year: number, month: number): Promise<number> =>
  (await ask(finance, 'Salary/add', { userid, year, month, type: 5 })).allMoney / 7

test('what came in after the wages is in the next ones, and stays with whoever sold it', async () => {
  const order = newOrder('leaver')
  at('2031-11-28T10:00')
  await earn(order, 100)
  expect(await pay(sales, 2031, 11)).toBe(100)
  at('2031-11-30T10:00')
  await earn(order, 20)
  // Somebody looks at January's before December's are reckoned.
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
  expect([await pay(sales2, 2032, 1), await pay(sales, 2032, 1), await pay(sales, 2032, 2)]).toEqual([5000, 20, 0])
  const brought = (userid: number) =>
    sumOf(received('offer_id'), ({ user_id, date, base }) => (user_id === userid && date > '2031-11' ? base / 7 : 0))
  expect([sales, sales2].map(brought)).toEqual([123, 5000])
})

test('money that was corrected after a handover stays with whoever had the order when it came in', async () => {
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

test('an order that was written for a colleague is his, once he has it on its first day', async () => {
  const order = newOrder('for another')
  const seller = () => offered(offerTypes.order).find(({ id }) => id === order.id)!.user_id
  await handOver(order, sales2)
  expect(seller()).toBe(sales2)
  at('2031-01-06T09:00')
  await handOver(order, sales)
  expect(seller()).toBe(sales2)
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
    for (const month of [1, 2]) await payBoth(start + 1, month)
    const paid = salaries.filter(({ year }) => year >= start && year <= start + 1)
    expect(sumOf(paid, ({ allMoney = 0 }) => allMoney)).toBeCloseTo(
      sumOf(claims.filter(isOwn), ({ money }) => money * 7),
      1,
    )
  },
)
