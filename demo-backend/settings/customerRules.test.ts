/*
 * Plays the customer rules through the demo service: a test sends a setting as the administrator,
 * then acts as one of three users and checks either the reply or the record tables behind it.
 * `call` gives the content of a reply, or the reason as plain text when the request is refused.
 * Rules stay set after a request, so the order of calls within a test matters, also inside array
 * literals, whose `await`s run from left to right. Only the last test replaces the clock.
 */
import dayjs from 'dayjs'
import { afterEach, expect, test, vi } from 'vitest'
import { countries } from '../countries'
import { collects, companies, dictionary, poolSettings, scales } from '../customers/records'
import { messages } from '../messages'
import { addOrder } from '../seed/documents'
import { users } from '../seed/organisation'
import { dateAgo, daysAgo } from '../time'
import { useDemoService } from '../useDemoService'

const { ask: call } = useDemoService()

const [admin, manager, sales] = [1, 2, 3]
// Also runs after a failed test, so the faked clock can't reach another one.
afterEach(() => void vi.useRealTimers())

/**
 * The value is encoded because it travels in the query string and may hold commas or Chinese text.
 */
const rule = (key: string, value: unknown) =>
  call(admin, `setting/updateOrgset?key=${key}&value=${encodeURIComponent(String(value))}`)
const create = (name: string, ...contacts: object[]) =>
  call(sales, 'company/addCompanyandContacts', { company: { name }, contacts })

test('missing contact fields, forbidden changes of a level and too many customers are refused with the reason', async () => {
  // The two fields are alternatives: Ida has neither and is reported, Tom passes with Wechat
  // alone.
  await rule('contactRequiredFields', '邮箱,Wechat')
  const { contactfials } = await create('Alder & Ash', { name: 'Ida' }, { name: 'Tom', wechat: 'tom' })
  expect(contactfials).toEqual(['Ida: 至少填写一项：邮箱, Wechat'])

  const ownCustomer = companies.find(({ user_id, levelid }) => user_id === sales && levelid === 4)!
  // With this rule on, the same request is refused to `sales` and carried out for the
  // administrator. In it, `id` is the new level, not a customer.
  await rule('companyLevelNoedit', 1)
  const change = { companyids: String(ownCustomer.id), id: 1 }
  expect(await call(sales, 'company/updateCompanysLevel', change)).toBe('没有销售管理权限，不能修改客户级别')
  await call(admin, 'company/updateCompanysLevel', change)
  expect(companies.get(ownCustomer.id)!.levelid).toBe(1)

  // The limit equals the number he already has, so one more customer is one too many, whether it
  // is new or comes from the pool.
  const count = companies.filter(({ user_id }) => user_id === sales).length
  await call(admin, 'setting/updateMaxCompany', { id: sales, maxCompany: String(count) })
  expect(await create('Birch & Co')).toBe(`林晓彤最多可拥有${count}个客户`)
  const pooled = companies.find(({ isOpen }) => isOpen === 1)!
  expect(await call(sales, `company/getCompanyFromOpensea?id=${pooled.id}`)).toContain('最多可拥有')
  // A blank limit lets `sales` get customers again.
  users.save({ id: sales, maxCompany: '' })
})

test('a mail suffix belongs to one customer, until it counts as public', async () => {
  await create('Cedar Ltd', { email: 'one@cedar-post.example' })
  // The random name keeps a repeated name from being the cause of a refusal; only the mail suffix
  // is shared.
  const other = () => create(`Cedar ${Math.random()}`, { email: 'two@cedar-post.example' })
  expect((await other()).contactfials).toEqual(['two@cedar-post.example: 邮箱已属于客户Cedar Ltd'])
  const { id } = poolSettings.rows[0]
  // The `@` and the capitals are there to be cleaned away. The comma in the expected text shows
  // that the suffix was appended to a list that had entries before.
  const added = await call(admin, 'config/updateEmailSuffix', { id, email_suffix: '@Cedar-Post.example' })
  expect(added.email_suffix).toContain(',cedar-post.example')
  expect((await other()).contactfials).toEqual([])
})

test('a hidden telephone number of a pool customer reaches administrators alone', async () => {
  await call(admin, 'config/showCompanyPhone', { showphone: 0 })
  const phones = async (userId: number) => {
    // Both users send the same request, so a difference in the counts comes from who is asking.
    const { list } = await call(userId, 'company/getCompanyList', { isOpen: 1 })
    return list.filter(({ phone }: { phone: string }) => phone).length
  }
  expect([await phones(sales), await phones(admin)]).toEqual([0, 20])
})

test('a dictionary entry is renamed in customers and saved searches, and can be deleted only if no customer has it', async () => {
  const word = dictionary.find(({ type }) => type === 1)!
  // Looks up the current name at each call, so the count follows the entry through its rename. An
  // equal count afterwards means that no customer was left with the old name.
  const carriers = () => companies.filter(({ industry }) => industry === dictionary.get(word.id)?.name).length
  const before = carriers()
  const { id } = await call(sales, 'user/addCompanySearchCollect', { name: 'Mine', querys: { industry: word.name } })
  await call(admin, 'setting/addCompanyDict', { id: word.id, type: 1, name: '花园' })
  expect(carriers()).toBe(before)
  expect(collects.get(id)!.querys).toBe('{"industry":"花园"}')
  expect(await call(admin, `setting/delCompanyDict?id=${word.id}`)).toContain(`${before}个客户`)
  // A refusal is text and has no `id`, unlike the entry that a successful request returns.
  expect(await call(sales, 'setting/addCompanyDict', { type: 1, name: '玩具' })).not.toHaveProperty('id')
})

test('every country belongs to one region, every customer has the scale of its shipments', async () => {
  const regions = await call(admin, 'setting/getAreaCountryList')
  const ids = regions.flatMap((region: { areaCountryList: { id: number }[] }) =>
    region.areaCountryList.map((country) => country.id),
  )
  // Both numbers are needed: with three countries, the ids 1, 1, 2 would give [3, 2], and a
  // missing country would lower the first number.
  expect([ids.length, new Set(ids).size]).toEqual([countries.length, countries.length])
  const { list } = await call(admin, 'company/getCompanyList', { size: 999 })
  // Both ends of a scale belong to it. A customer whose scale doesn't exist makes the test throw.
  const fits = ({ scale, totalOrderMoney }: { scale: string; totalOrderMoney: number }) => {
    const { minMoney, maxMoney } = scales.find(({ name }) => name === scale)!
    return totalOrderMoney >= Number(minMoney) && totalOrderMoney <= Number(maxMoney)
  }
  expect(list.filter((row: Parameters<typeof fits>[0]) => !fits(row))).toEqual([])
})

test("one unread warning counts all customers that are about to fall into the pool; those of a leaver are in his manager's", async () => {
  // Sending the id of a level changes that level. The number is read from a title such as
  // "您的12个客户…", where `slice(2)` drops the first two characters and `parseInt` stops after 12.
  const warned = async (uac: number, reader = sales) => {
    await call(admin, 'setting/addCompanyLevel', { id: 4, name: 'D', uac })
    const { list } = await call(reader, 'messagecenter/getlist', { type: 6, keyword: '即将', size: 99 })
    const unread = list.filter(({ isSeen }: { isSeen: number }) => !isSeen)
    return unread.map(({ title }: { title: string }) => parseInt(title.slice(2)))
  }
  // `after` takes the whole third result: exactly one unread warning may be left, with the first
  // count again, so the one for 9 days must not stay unread beside it.
  const [[few], [many], ...after] = [await warned(9000), await warned(9), await warned(9000)]
  expect(few).toBeLessThan(many)
  expect(after).toEqual([[few]])

  // Without an unread warning the list is empty, hence the default of 0.
  const [before = 0] = await warned(9001, manager)
  // Written straight to the table, not through `setting/updateUserState`, so no documents are
  // passed on and the manager's number grows only by the leaver's customers.
  users.save({ id: sales, state: 0 })
  expect(await warned(9000, manager)).toEqual([before + few])
  users.save({ id: sales, state: 1 })
})

test('a customer who has only got free samples falls by the rules for those without a deal, counted from the last sample, which is a contact, too', async () => {
  const { id: levelid } = await call(admin, 'setting/addCompanyLevel', { name: 'Sampled', oao: 5 })
  // Two copies of one customer that differ in their name and in the age of their only sample, 60
  // and 20 days. The price of 0 is what makes the order a free sample.
  const [early, late] = [60, 20].map((days) => {
    const fields = { name: `Sample ${days}`, user_id: sales, levelid, gmt_create: daysAgo(400) }
    const { id: company_id } = companies.add({ ...companies.get(1)!, ...fields, id: 0 })
    addOrder(`sample ${days}`, { company_id, gmt_create: daysAgo(days) }, [{ product_id: 1, amount: 3, price: 0 }])
    return company_id
  })
  // Fields that are not sent keep their stored value, so `oao: 5` holds throughout. If samples
  // counted as deals, both customers would be warned in the first call already.
  const warned = async (rules: object) => {
    await call(admin, 'setting/addCompanyLevel', { id: levelid, name: 'Sampled', ...rules })
    await call(sales, 'messagecenter/getlist', { type: 6 })
    const named = messages.filter(({ text }) => text.includes('即将')).flatMap(({ named = [] }) => named)
    return [early, late].filter((id) => named.includes(id))
  }
  // With 50 days only the sample of 60 days ago is too old; with 15 days the one of 20 days ago is
  // as well.
  expect([await warned({}), await warned({ uac: 50 })]).toEqual([[], [early]])
  expect([await warned({ uao: 50 }), await warned({ uao: 15 })]).toEqual([[early], [early, late]])
})

test('a level has a limit of customers; they fall into the pool three days after a warning, and unclaimed ones into the pool above', async () => {
  const level = (fields: object) => call(admin, 'setting/addCompanyLevel', { id: 4, name: 'D', ...fields })
  const ownCustomers = () => companies.filter(({ user_id }) => user_id === sales)
  const customers = ownCustomers().filter(({ levelid }) => levelid === 4)
  // The level is now exactly full, so moving customers into it and creating one in it must fail
  // with the same words.
  await level({ maxAdd: String(customers.length) })
  const others = ownCustomers().flatMap(({ id, levelid }) => (levelid === 4 ? [] : id))
  const refusal = `林晓彤最多可拥有${customers.length}个D级客户`
  expect(await call(sales, 'company/updateCompanysLevel', { companyids: others.join(), id: 4 })).toBe(refusal)
  expect(await call(sales, 'company/addCompanyandContacts', { company: { name: 'Elm', levelid: 4 } })).toBe(refusal)

  // Remembers who lies in the pool of department 2, to see at the end whether unclaimed customers
  // moved up.
  const before = companies.filter(({ isOpen, poolDep }) => isOpen === 1 && poolDep === 2)
  await call(admin, 'config/updateautofullsup', { is_autofullsup: 1, autofullsupday: 5 })
  const pooled = () => customers.filter(({ id }) => companies.get(id)!.isOpen)
  const unread = async (): Promise<string[]> => {
    const { list } = await call(sales, 'messagecenter/getlist', { type: 6, size: 99 })
    return list.flatMap(({ title, isSeen }: { title: string; isSeen: number }) => (isSeen ? [] : title))
  }
  const isWarned = async () => (await unread()).some((title) => /^您的([1-9]\d)个客户即将因长期未联系/.test(title))
  // Only `Date` is faked; real timers keep running, so the awaited requests can still finish.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] })
  // Starts from the faked present, so the steps add up: 1, 7 and 2 days in the loop and 1 after it
  // make 11.
  const pass = (days: number) => vi.setSystemTime(dayjs().add(days, 'day').toDate())
  // The days are mistyped, corrected, and set on purpose a week later: each time there is a warning first, and no
  // customer falls without one.
  for (const [uac, warns, days] of [
    [9, true, 1],
    [9000, false, 7],
    [9, true, 2],
  ] as const) {
    // Each round checks twice, right after the change and again once its days have passed. `uac`
    // is part of the comparison only to show in a failure which round it was.
    await level({ maxAdd: '', uac })
    for (const left of [days, 0]) {
      expect([uac, await isWarned(), pooled()]).toEqual([uac, warns, []])
      pass(left)
    }
  }
  // The third day since the last warning: two passed in the loop without a fall.
  pass(1)
  const notice = (await unread()).find((title) => title.includes('已掉入公海'))
  // A missing notice would list every fallen customer here, and the next check makes sure that
  // there are some. Names are compared in escaped form because the notice holds `&amp;`.
  const fallen = pooled()
  expect(fallen.flatMap(({ name }) => (notice?.includes(name.replace('&', '&amp;')) ? [] : name))).toEqual([])
  expect(fallen.length).toBeGreaterThan(3)
  // Eleven days have passed, so this holds only for customers who existed before the clock was
  // moved.
  expect(fallen.every(({ gmt_create }) => gmt_create! < dateAgo(11))).toBe(true)
  const [{ type2 }] = await call(sales, 'company/getOpensealog', { id: fallen[0].id })
  expect(type2).toBe(14)
  expect(before.map(({ id }) => companies.get(id)!.poolDep)).toContain(1)
})
