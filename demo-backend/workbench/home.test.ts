/*
 * Runs the home page's actions directly, as named demo accounts, and compares their figures with
 * the lists and records they summarise. Each test empties and seeds the records first, because the
 * steps change users, customers, orders and targets in shared tables. `ask` is the way into the
 * service: it picks the user by account name and returns the answer's `data`. Within a test the
 * changes add up, so the order of the expectations matters.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { findAction, type Call } from '../actions'
import { companies } from '../customers/records'
import { saleTargets, waybills } from '../flow/records'
import { emptyRecords } from '../records'
import { seed } from '../seed'
import { addOrder } from '../seed/documents'
import { users } from '../seed/organisation'
import { dateAgo, daysAgo } from '../time'
import { useDemoService } from '../useDemoService'

useDemoService()
// The first test replaces the clock; without this, later tests would go on with its last date.
afterEach(() => vi.useRealTimers())

/**
 * The empty `need` lets each permission check made through it pass, so what an account sees here
 * depends on its user record alone. The user is looked up on each call, which makes changes saved
 * between two calls count.
 */
async function ask<T>(account: string, path: string, args: object = {}) {
  const user = users.find(({ email }) => email.startsWith(account + '@'))!
  const call = { args, user, language: 'zh', need() {} } as unknown as Call
  return ((await findAction('api/' + path)!.run(call)) as { data: T }).data
}
const month = () => ({ year: new Date().getFullYear(), month: new Date().getMonth() + 1 })

// The first day of a month, the last day of a month and a day in the middle: the seeded figures
// have to hold however much of the month has passed.
test.each(['2026-06-01T08:00', '2026-02-28T18:00', '2026-10-17T12:00'])(
  'on %s one team has reached its target and one has not, by either measure; the company grows, but not wildly',
  async (now) => {
    // The clock is set before seeding, so that records dated relative to today fall into the month
    // that is asked for. Only `Date` is replaced; real timers keep running for the awaited
    // actions.
    vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] })
    emptyRecords()
    seed()
    const paid = await ask<{ money: number; target: number }[]>('manager', 'data/getReveiveComplationRate', month())
    const loaded = await ask<{ waybillMoney: number; saleTarget: number }[]>(
      'manager',
      'report/getChuyuneWanchenglv',
      month(),
    )
    expect(paid.map(({ money, target }) => money >= target)).toEqual([true, false])
    expect(loaded.map(({ waybillMoney, saleTarget }) => waybillMoney >= saleTarget)).toEqual([true, false])
    const growth = (start: string, end: string) => ask('admin', 'report/getOfferTreeData', { daterange: [start, end] })
    // A month without its leading zero must give the same result. Compared as plain text,
    // "2026-1-01" would come after "2026-01-31".
    expect(await growth('2026-1-01', '2026-1-31')).toEqual(await growth('2026-01-01', '2026-01-31'))
    const daterange = [`${month().year}-01-01`, `${month().year}-12-31`]
    const company = await ask<{ rmoney: number; rreceiveMoney: number }>('admin', 'report/getOfferTreeData', {
      daterange,
    })
    // Both growth figures have to lie between 10 and 40, limits excluded.
    for (const growth of [company.rmoney, company.rreceiveMoney]) expect(Math.abs(growth - 25)).toBeLessThan(15)
  },
)

test('each tile and each figure counts the rows of the list that it opens', async () => {
  emptyRecords()
  seed()
  // One row per page is enough, as only the list's `total` is read.
  const total = async (account: string, path: string, args: object) =>
    (await ask<{ total: number }>(account, path, { index: 1, size: 1, ...args })).total
  for (const account of ['admin', 'manager', 'sales']) {
    expect(await ask(account, 'user/getEventsCount')).toMatchObject({
      yichangdingdan: await total(account, 'offer/getOfferList2', { type: 3, label: '异常' }),
      yichangchuyundan: await total(account, 'waybill/getWaybillList', { sysLabel: '异常' }),
      daishenhedingdan: await total(account, 'manager/getApproveList', { type: 3, approveState: 1 }),
    })
    type Line = { userid: number; datas: { id: number; day: number; allcount: number; contactCount: number }[] }
    for (const { userid, datas } of await ask<Line[]>(account, 'report/getCompanyCountbyLevel'))
      for (const { id, day, allcount, contactCount } of datas) {
        // The list gets the same level, owner and number of days as the table's cell, so both
        // numbers must agree for each salesperson and level.
        const query = { level: [id], uids: String(userid) }
        expect([allcount, contactCount]).toEqual([
          await total(account, 'company/getCompanyList', query),
          await total(account, 'company/getCompanyList', { ...query, recent_contact: String(day) }),
        ])
      }
  }
})

test('a customer counts as a buyer once he has bought something, not for free samples', async () => {
  emptyRecords()
  seed()
  const { id: company_id } = companies.add({ ...companies.by('user_id', 3)[0], id: 0, name: 'Sampled Ltd' })
  // Without a price nothing is sold, which gives the count to start from. The check is for
  // undefined because 0 is a price to test.
  const buyers = async (price?: number) => {
    const fields = { company_id, gmt_create: daysAgo(9) }
    if (price !== undefined) addOrder(`sold for ${price}`, fields, [{ product_id: 1, amount: 3, price }])
    const lines = await ask<{ userid: number; orderCount: number }[]>('admin', 'report/getCompanyCountbyLevel')
    return lines.find(({ userid }) => userid === 3)!.orderCount
  }
  const before = await buyers()
  // The free order stays when the paid one is added. The count is of customers, so the two orders
  // together raise it by one.
  expect([await buyers(0), await buyers(2)]).toEqual([before, before + 1])
})

test('the shipments to load include those that have missed their day, until they are loaded', async () => {
  emptyRecords()
  seed()
  const planned = waybills.find(({ sjzyDate, deliveryDate }) => !sjzyDate && !!deliveryDate)!
  // Returns the shipment's place in the list, or -1 if it isn't there. Saved fields stay for the
  // following calls.
  const listed = async (fields: object) => {
    waybills.save({ id: planned.id, ...fields })
    const { list } = await ask<{ list: { id: number }[] }>('merchandiser', 'waybill/getWaybillList', { needZhangyunin7: 1 }) // prettier-ignore
    return list.findIndex(({ id }) => id === planned.id)
  }
  // Seven days ahead is still listed and eight is not. An empty date must not pass as overdue,
  // though as text it sorts before any day; one missed by 20 days comes first.
  expect(await listed({ deliveryDate: dateAgo(-7) })).toBeGreaterThan(0)
  expect(await listed({ deliveryDate: dateAgo(-8) })).toBe(-1)
  expect(await listed({ deliveryDate: '' })).toBe(-1)
  expect(await listed({ deliveryDate: dateAgo(20) })).toBe(0)
  // Nobody has entered the day of loading, but the goods have arrived.
  expect(await listed({ daogangDate: dateAgo(1) })).toBe(-1)
  // The arrival is cleared again, so that the day of loading alone has to take the shipment off
  // the list.
  expect(await listed({ daogangDate: '', sjzyDate: dateAgo(1) })).toBe(-1)
})

test('a user whose account is closed stays in the tables as long as he has customers or receipts', async () => {
  emptyRecords()
  seed()
  const tables = async () => {
    const levels = await ask<{ userid: number; datas: { allcount: number }[] }[]>(
      'admin',
      'report/getCompanyCountbyLevel',
    )
    const ranks = await ask<{ id: number; receiveMoney: number }[]>('admin', 'report/getSubsalesRanking')
    // Rows without money are dropped, as a closed account keeps its place in the ranking only
    // through its receipts.
    return { levels, ranks: ranks.filter(({ receiveMoney }) => receiveMoney) }
  }
  const before = await tables()
  expect(before.levels.map(({ userid }) => userid)).toContain(4)
  users.save({ id: 4, state: 0, auths: [] })
  expect(await tables()).toEqual(before)
  // Once his customers belong to someone else, nothing keeps the closed account in the table of
  // levels.
  for (const { id } of companies.by('user_id', 4)) companies.save({ id, user_id: 3 })
  expect((await tables()).levels.map(({ userid }) => userid)).not.toContain(4)
})

test('without a target, salespeople see no completion rate, and finance sees the claimed share', async () => {
  emptyRecords()
  seed()
  saleTargets.remove(saleTargets.rows.map(({ id }) => id))
  // The sets reduce the five periods to one answer: no period has a rate for sales, and each has
  // one for finance. The latter needs receipts in every period, since 0 / 0 gives no rate.
  const rates = async (account: string) =>
    (await ask<{ rate: number | null }[]>(account, 'Report/getPersonalReceiveReports')).map(({ rate }) => rate !== null)
  expect([new Set(await rates('sales')), new Set(await rates('finance'))]).toEqual([new Set([false]), new Set([true])])
})

test("the manager of a single team sees its completion rate, its salespeople don't", async () => {
  emptyRecords()
  seed()
  const seen = async () => (await ask<object[]>('sales', 'data/getReveiveComplationRate', month())).length
  expect(await seen()).toBe(0)
  const { id, auths } = users.find(({ email }) => email.startsWith('sales@'))!
  // As a manager without departments below his own, the user gets his own department as the single
  // row.
  users.save({ id, auths: [...auths, 1001] })
  expect(await seen()).toBe(1)
})
