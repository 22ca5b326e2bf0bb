/*
 * Sends requests to the demo service as different users and compares the answers with the record
 * tables behind it. `ask` reduces an answer to its data, and `list` and `saveCompany` build on it;
 * where a refusal is expected, `call` gives the code and text. Tests also read and write the
 * tables directly, to pick customers or to prepare cases that a request would refuse. Several put
 * back the settings or owners that they changed, since later tests count on them.
 */
import dayjs from 'dayjs'
import { readSheet } from 'read-excel-file/node'
import { expect, test, vi } from 'vitest'
import writeSheet from 'write-excel-file/node'
import { countryByCode } from '../countries'
import { offerProducts, offers, products } from '../flow/records'
import { messages } from '../messages'
import { addOrder } from '../seed/documents'
import { orgsets, users } from '../seed/organisation'
import { thisYear } from '../time'
import { companies, companyProducts, contactsOf, leads, summaries } from './records'
import { lastContact } from './times'
import { useDemoService } from '../useDemoService'

const { call, send } = useDemoService()

/**
 * Ids of seeded users, as they stand in `user_id` and `shareids` of the records.
 */
const [admin, manager, sales, sales2, merchandiser] = [1, 2, 3, 4, 5]

/**
 * Drops `state_code` and `state_text`, so a refusal goes unnoticed here unless the missing data
 * breaks an expectation.
 */
const ask = async (...request: Parameters<typeof call>) => (await call(...request)).Data
/**
 * A size of 999 puts the whole list on one page, so that totals and rows can be compared. A query
 * may override it, as the paging test does.
 */
const list = (userId: number, query: object = {}) => ask(userId, 'company/getCompanyList', { size: 999, ...query })
const saveCompany = (userId: number, company: object, contacts: object[] = []) =>
  ask(userId, 'company/addCompanyandContacts', { company, contacts })

test('a new customer is saved, and its contacts follow the order of the form', async () => {
  const contactA = { name: 'Contact A', email: 'a@nordlys.example' }
  const created = await saveCompany(sales, { name: 'Nordlys AS', levelid: 1, source: '展会' }, [contactA])
  expect(created).toMatchObject({ code: 7, contactfials: [], digest: expect.stringContaining('Nordlys AS') })
  const id = created.company.id
  const row = async () => (await list(sales, { keyword: 'nordlys' })).list[0]
  // Nothing has happened to this customer but its creation, yet it leads the list by last contact:
  // saving it must count as a contact.
  expect((await list(sales, { order_col: '最后联系', order_type: 'desc' })).list[0].id).toBe(id)
  expect(await row()).toMatchObject({ id, customer_name: 'Contact A', levelName: 'A', userName: '林晓彤' })

  // The new contact is put above the stored one. The list row shows the name of the first contact,
  // so the order of the form is visible there too.
  const { customerList } = await saveCompany(sales, created.company, [{ name: 'Contact B' }, ...created.customerList])
  expect(customerList.map(({ name }: { name: string }) => name)).toEqual(['Contact B', 'Contact A'])
  expect((await row()).customer_name).toBe('Contact B')
  expect((await call(sales, 'company/setContactToTop?id=' + customerList[1].id)).state_code).toBe(2)
  expect((await row()).customer_name).toBe('Contact A')

  // One malformed address among good contacts refuses the whole save. The two contacts counted
  // afterwards show that nothing was stored halfway.
  const refused = await call(sales, 'company/addCompanyandContacts', {
    company: created.company,
    contacts: [...customerList, { email: 'malformed@' }],
  })
  expect(refused.state_code).toBe(0)
  expect(contactsOf(id)).toHaveLength(2)
})

test('a name or contacts that cannot be taken are answered with their code', async () => {
  const pooled = companies.find(({ isOpen }) => isOpen === 1)!
  const taken = companies.find(({ user_id }) => user_id === sales2)!
  const [contact] = contactsOf(taken.id)
  const code = async (name: string, contacts: object[] = []) => (await saveCompany(sales, { name }, contacts)).code
  // Code 3 stands for a name in the pool and 2 for one that a colleague has. Capitals and a space
  // at the end make no difference.
  expect(await code(pooled.name)).toBe(3)
  expect(await code(taken.name.toUpperCase() + ' ')).toBe(2)
  expect(await code('Harbour & Pine Trading Ltd')).toBe(5)
  // Neither contact can be taken, one for an address in use and one for a malformed address, so
  // the answer is 1 instead of 7.
  expect(await code('Free Name One', [{ email: contact.email }, { email: 'no-address' }])).toBe(1)

  // The two addresses differ only in a capital. The first is stored, the second is reported in
  // `contactfials`, and the customer is still saved with code 7.
  const partly = await saveCompany(sales, { name: 'Free Name Two' }, [
    { email: 'x@two.example' },
    { email: 'X@two.example' },
  ])
  expect(partly).toMatchObject({
    code: 7,
    contactfials: [expect.any(String)],
    customerList: [{ email: 'x@two.example' }],
  })
  // The stored contact is sent again below a new one with the same address. The new one must not
  // take the address over just because it comes first.
  const contacts = [{ name: 'Typed above him', email: 'x@two.example' }, ...partly.customerList]
  const again = await call(sales, 'company/addCompanyandContacts', { company: partly.company, contacts })
  expect(again.state_text).toMatch('邮箱重复')
  // The check of a name shares the codes 3 and 2 with saving, but answers 1 for a free name, where
  // saving answers 7.
  const checks = ['Free Name Three', pooled.name, taken.name].map((name) =>
    ask(sales, 'company/checkCompanyName?name=' + encodeURIComponent(name)),
  )
  expect((await Promise.all(checks)).map((answer) => answer.code)).toEqual([1, 3, 2])
})

test('of two customers who have had one name since earlier, both can still be saved, but no third one takes it', async () => {
  // The twins go straight into the table, because saving the second through a request would be
  // refused. They differ in capitals and in the dotted "İ", which must still count as one name.
  const twins = ['Casa Milano', 'CASA MİLANO'].map((name) =>
    companies.add({ ...companies.get(1)!, id: 0, name, url: '' }),
  )
  for (const { id, name } of twins) {
    expect(await saveCompany(sales, { id, name, remark: 'Seen' })).toMatchObject({ code: 7, company: { id, name } })
    // Each twin is imported with a site made from its own id. The empty `url` can therefore only
    // be filled correctly if the import picks the right one of the two customers.
    const log = await upload('company/importCompany', [['公司名', '国家地区', '级别', '来源', '网址'], [name, '德国', 'B', '展会', `${id}.example`]]) // prettier-ignore
    expect([log.Data.at(-1), companies.get(id)!.url]).toEqual([expect.stringContaining('已有此客户'), `${id}.example`])
  }
  // The copy keeps the id of customer 1, so this is a rename of an existing customer to the name
  // of the twins. The exception for the twins must not cover it.
  const third = { ...companies.get(1), name: 'casa milano' }
  const refusal = await call(sales, 'company/addCompanyandContacts', { company: third, contacts: [] })
  expect(refusal.state_text).toContain('客户已存在')
  companies.remove(twins.map(({ id }) => id))
})

test('everybody sees and changes the customers that his role allows', async () => {
  const mine = await list(sales, { owner: 'wode' })
  const shared = companies.filter(({ shareids }) => shareids === '3,5')
  // The sum holds because the shared customers belong to somebody else: `wode` gives only his own,
  // and the full list adds those whose `shareids` name him.
  expect((await list(sales)).total).toBe(mine.total + shared.length)
  expect((await list(merchandiser)).total).toBe(shared.length)
  // The manager sees his own customers and those of users 3 and 4, while the administrator sees
  // whatever is outside the pool.
  expect((await list(manager)).total).toBe(companies.filter(({ user_id }) => [2, 3, 4].includes(user_id)).length)
  expect((await list(admin)).total).toBe(companies.filter(({ isOpen }) => !isOpen).length)
  const foreign = companies.find(({ user_id, shareids }) => user_id === sales2 && !shareids)!
  // Two different limits: the first customer may not even be seen, the second is shared with the
  // user, who may see but not change it. Both refusals name the owner.
  const refusals = [
    await call(sales, 'company/getCompanyAndContactList?id=' + foreign.id),
    await call(sales, 'company/addCompanyandContacts', { company: { ...shared[0], remark: 'x' }, contacts: [] }),
  ]
  for (const { state_code, state_text } of refusals)
    expect([state_code, state_text]).toEqual([0, expect.stringMatching('赵一鸣')])
})

const since = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD')
const norway = countryByCode('NO').id

// Each case has a query and a condition that works out the expected customers from the tables,
// apart from the service. In the last case `enddate` is inclusive: a time on the day 100 days ago
// sorts behind its bare date, so the condition goes up to the start of the next day.
test.each<[string, object, (company: (typeof companies.rows)[number]) => boolean]>([
  [
    'keyword in a contact',
    { keyword: 'solvang' },
    ({ id }) => contactsOf(id).some(({ name }) => name?.includes('Solvang')),
  ],
  ['words of a name', { keyword: 'pine harbour' }, ({ name }) => name.startsWith('Harbour & Pine')],
  ['recent', { recent_contact: '30' }, ({ id }) => lastContact(id) >= since(30)],
  ['not recent', { recent_contact: '30', recentContactInvert: '1' }, ({ id }) => lastContact(id) < since(30)],
  ['levels', { level: [1, 2], levelInvert: '0' }, ({ levelid }) => levelid! <= 2],
  ['other levels', { level: [1, 2], levelInvert: '1' }, ({ levelid }) => !(levelid! <= 2)],
  ['people', { uids: '2,4' }, ({ user_id }) => user_id === 2 || user_id === 4],
  ['sources', { source: ['展会', '广交会'] }, ({ source }) => ['展会', '广交会'].includes(source!)],
  ['not a country', { country_id: norway, countryInvert: '1' }, ({ country_id }) => country_id !== norway],
  ['label', { label: 1 }, ({ labelids }) => !!labelids?.split(',').includes('1')],
  ['followed', { guanzhu: true }, ({ fouceids }) => fouceids === '1'],
  ['whole code', { companyCode: 'kh1001' }, ({ companyCode }) => companyCode === 'KH1001'],
  [
    'ordered product',
    { product: 'RC-08' },
    ({ id }) =>
      offerProducts.rows.some((line) => line.productType === 'RC-08' && offers.get(line.offer_id)!.company_id === id),
  ],
  [
    'days',
    { startdate: since(200), enddate: since(100) },
    ({ gmt_create }) => gmt_create! >= since(200) && gmt_create! < since(99),
  ],
])('customers are filtered by %s', async (_, query, expected) => {
  const wanted = companies.filter((company) => !company.isOpen && expected(company)).map(({ id }) => id)
  const found = (await list(admin, query)).list.map(({ id }: { id: number }) => id)
  // Without this, a filter that finds nobody would pass whenever the condition fits nobody either.
  expect(wanted.length).toBeGreaterThan(0)
  // `sort()` without a comparison orders numbers as text. That is enough here, as both sides are
  // sorted alike and only their members matter.
  expect(found.sort()).toEqual(wanted.sort())
})

test('a letter to all buyers of a product finds the contacts of those whom the list of customers finds', async () => {
  const [product] = offerProducts.rows.map(({ productType }) => productType).filter(Boolean)
  const buyers: { id: number }[] = (await list(admin, { product })).list
  const query = { companyKeyword: product, size: 999 }
  const found: { company_id: number }[] = (await ask(admin, 'company/getContactPageList', query)).list
  // Buyers without a mail address can't receive a letter, so they are left out of the expected
  // customers.
  const withMail = buyers.filter(({ id }) => contactsOf(id).some(({ email }) => email))
  // Sets are compared because a customer with several contacts appears once for each of them.
  expect(new Set(found.map(({ company_id }) => company_id))).toEqual(new Set(withMail.map(({ id }) => id)))
})

test('lists are sorted by column and by setting, page by page', async () => {
  const names = async (order: object) => (await list(admin, order)).list.map(({ name }: { name: string }) => name)
  // A column can be named by its title or its field, and a direction as "desc" or "descending".
  // The test mixes both manners and expects one order.
  const down = await names({ order_col: '公司名', order_type: 'desc' })
  expect(await names({ order_col: 'name', order_type: 'ascending' })).toEqual([...down].reverse())
  // Pages count from 1: page 2 with 10 rows is the slice from 10 to 20.
  expect(await names({ order_col: 'name', order_type: 'descending', index: 2, size: 10 })).toEqual(down.slice(10, 20))
})

test('a follow-up is counted in its month and is the last contact', async () => {
  const { id } = companies.find(({ name }) => name === 'Harbour & Pine Trading Ltd')!
  const query = { companyid: id, showType: 'month', year: dayjs().year() }
  const counts = async () => {
    const digest = await ask(sales, 'company/getDynamicsDigest', query)
    // Entry 0 holds the sum and the months follow from 1. `month()` starts at 0, so March, month 2
    // for dayjs, is entry 3.
    return [digest[0].summarycount, digest[dayjs().month() + 1].summarycount]
  }
  const [all, thisMonth] = await counts()
  // An empty `gmt_create` leaves the time to the service. The answer brings back the time that it
  // stored, which must then be the last contact.
  const added = await ask(sales, 'company/addDynamic2', {
    data: { companyid: id, content: 'sent samples', gmt_create: '' },
  })
  expect(await counts()).toEqual([all + 1, thisMonth + 1])
  expect(lastContact(id)).toBe(added.gmt_create)
  const items = await ask(sales, 'company/getDynamics', { ...query, range: 'all' })
  expect(items.filter((item: { data: { content?: string } }) => item.data.content?.includes('samples'))).toHaveLength(1)
  // Despite its name, this request deletes the follow-up. The last contact has to fall back to an
  // earlier one, so it can't be a value that only ever moves forward.
  await ask(sales, `company/summary?id=${added.id}`)
  expect(lastContact(id) < added.gmt_create).toBe(true)
})

test('a note about an earlier call is listed in the month of the call, and can be corrected for a day', async () => {
  const { id: companyid } = companies.find(({ user_id }) => user_id === sales)!
  // The date lies in March of last year, while the note is entered today. The list must go by the
  // date of the call.
  const note = { companyid, content: 'Called', gmt_create: `${dayjs().year() - 1}-03-05 10:00` }
  const { id } = await ask(sales, 'company/addDynamic2', { data: note })
  const march = { companyid, showType: 'month', year: dayjs().year() - 1, range: 'item', num: 3 }
  const found = await ask(sales, 'company/getDynamics', march)
  expect(found.map(({ data }: { data: { id: number } }) => data.id)).toContain(id)
  // The correction sends just the id and the text. It is accepted although the note is dated last
  // year, so the time limit can't run from that date.
  expect((await call(sales, 'company/addDynamic2', { data: { id, content: 'Called twice' } })).state_code).toBe(1)
  expect((await call(sales, `company/summary?id=${id}`)).state_code).toBe(2)
})

test("a customer's orders of a month grow or fall only once the month is over", async () => {
  const year = thisYear()
  // Both past years get an order in December, so that last year's December has something to be
  // compared with.
  for (const before of [year - 2, year - 1])
    addOrder(`${before}`, { company_id: 1, gmt_create: `${before}-12-15 10:00:00` }, [{ product_id: 1, amount: 5 }])
  // Here the months start at entry 0, so December is entry 11, unlike in the digest of follow-ups.
  const december = async (asked: number) => (await ask(sales, `company/getSaleDatabyYear?id=1&year=${asked}`))[11]
  expect((await december(year - 1)).rofferCount).not.toBeNull()
  // `offerCount2` comes from the December before and is above zero. So the growth is null because
  // this December isn't over, and not for want of an earlier figure.
  const { offerCount2, rofferCount } = await december(year)
  expect([offerCount2 > 0, rofferCount]).toEqual([true, null])
})

test('free samples make no buyer of a customer, but a mould that he pays for does', async () => {
  const [year, product_id] = [thisYear(), 1]
  const { id: company_id, name } = companies.add({ ...companies.get(1)!, id: 0, name: 'Sampled Ltd' })
  // Prices and extra costs are separate: an order can have free goods and still bring money
  // through `costs`.
  const order = (day: string, price: number, costs: object[] = []) =>
    addOrder(day, { company_id, gmt_create: `${day} 10:00:00` }, [{ product_id, amount: 100, price }], costs)
  // Gathers what different reports say about the same customer, so that they can't disagree on who
  // is a buyer. The keyword limits most figures to him; `january` covers the other customers too
  // and is therefore compared with its earlier value.
  const figures = async () => {
    const months = await ask(admin, `report/getOrdersReveiveDatabyYear?year=${year}`)
    return {
      first: (await list(admin, { keyword: name })).list[0].first_deal_time.slice(0, 10),
      buyers: (await ask(admin, 'report/getCompany2OrderRate', { keyword: name })).order_count,
      stable: (await ask(admin, 'report/getCompanyTypeCount', { keyword: name })).stable_count,
      january: months[0].newCompanyorderCount,
      last: (await ask(admin, 'offer/getLastDealInfo', { company_id, product_id }))?.price,
    }
  }
  for (const day of [1, 2, 3]) order(`${year - 1}-12-3${day - 1}`, 0)
  const { january, ...before } = await figures()
  expect(before).toEqual({ first: '', buyers: 0, stable: 0, last: undefined })
  // The goods are free, but the cost of 800 is paid. This makes him a buyer from that day, while
  // `last` stays undefined, as the product itself has had no price.
  order(`${year}-01-05`, 0, [{ salemoney: 800 }])
  expect(await figures()).toEqual({ ...before, first: `${year}-01-05`, buyers: 1, january: january + 1 })
  order(`${year}-01-09`, 2)
  // A later free order must not replace the last price: `last` stays 2, from the day before.
  order(`${year}-01-10`, 0)
  expect(await figures()).toMatchObject({ first: `${year}-01-05`, last: 2 })
})

test('a customer is moved to the pool and claimed there, and his log has both', async () => {
  const { id, name } = companies.find(({ user_id }) => user_id === sales)!
  const inPool = async () => (await list(sales2, { isOpen: 1, keyword: name })).total
  // A colleague can't move the customer to the pool. This comes first, while the customer still
  // belongs to `sales`.
  expect((await call(sales2, 'company/movetoOpenseas', { ids: `${id}`, remark: '' })).state_code).toBe(0)
  await ask(sales, 'company/movetoOpenseas', { ids: `${id}`, remark: 'no budget' })
  expect(await inPool()).toBe(1)
  expect((await list(sales, { keyword: name })).total).toBe(0)
  const { company } = await ask(sales, `company/getCompanyAndContactList?id=${id}`)
  // In the pool the customer's own page names the pool as owner, whereas the row in the pool's
  // list still names the user who had him before.
  const [row] = (await list(sales, { isOpen: 1, keyword: name })).list
  expect([company.userName, row.userName]).toEqual(['公海', '林晓彤'])

  expect((await call(sales2, 'company/getCompanyFromOpensea', { id })).state_code).toBe(2)
  expect(await inPool()).toBe(0)
  // The former owner comes too late and learns that the customer has been claimed; the claim above
  // must not be overwritten.
  expect((await call(sales, 'company/getCompanyFromOpensea', { id })).state_text).toBe('客户已被领取')
  const log = await ask(sales2, 'company/getOpensealog', { id })
  // The log has the newest entry first: 5 is the claim and 6 the move to the pool, whose remark is
  // kept as its content.
  expect(log.slice(0, 2).map((entry: { type2: number; content: string }) => entry.type2)).toEqual([5, 6])
  expect(log[1].content).toBe('no budget')

  // Gives the customer back to `sales`, which also checks that the new owner may pass him on.
  await ask(sales2, 'company/transferCompanys', { companyids: `${id}`, receiveuserid: sales })
  expect((await list(sales, { keyword: name })).total).toBe(1)
})

test('only an administrator can restrict the customers of the pool, and he still sees everything', async () => {
  const { id } = companies.find(({ isOpen }) => isOpen === 1)!
  // Asks for the same pool customer as both users, so one pair of codes shows what the setting
  // changes and for whom.
  const codes = async () => {
    const replies = [sales, admin].map((user) => call(user, 'company/getDynamicsDigest', { companyid: id }))
    return (await Promise.all(replies)).map(({ state_code }) => state_code)
  }
  expect((await call(sales, 'config/showAlltab', { showalltab: 0 })).state_code).toBe(0)
  expect(await codes()).toEqual([1, 1])
  await call(admin, 'config/showAlltab', { showalltab: 0 })
  expect(await codes()).toEqual([0, 1])
  // Lifts the restriction again, and shows that access returns with the setting.
  await call(admin, 'config/showAlltab', { showalltab: 1 })
  expect(await codes()).toEqual([1, 1])
})

test("when a manager saves a pool customer, hidden fields stay as they are, and the answer doesn't have them", async () => {
  // The customer needs both a phone number and contacts, otherwise there would be nothing to hide
  // and nothing to lose.
  const { id, phone } = companies.find(({ id, isOpen, phone }) => isOpen === 1 && !!phone && !!contactsOf(id).length)!
  const people = contactsOf(id).map(({ email }) => email)
  await call(admin, 'config/showContact', { showcontact: 0 })
  await call(admin, 'config/showCompanyPhone', { showphone: 0 })
  // With both settings off, the manager's form arrives with gaps and is sent back like that. The
  // service must not take an empty phone or a missing contact for a deletion.
  const { company, customerList } = await ask(manager, 'company/getCompanyAndContactList', { id })
  const answer = await saveCompany(manager, { ...company, remark: 'called' }, customerList)
  expect([answer.company.phone, answer.customerList]).toEqual(['', []])
  await call(admin, 'config/showContact', { showcontact: 1 })
  await call(admin, 'config/showCompanyPhone', { showphone: 1 })
  // The table is read directly, since an answer couldn't tell a hidden value from a lost one. The
  // remark shows that the rest of the form was saved.
  expect(companies.get(id)).toMatchObject({ phone, remark: 'called' })
  expect(contactsOf(id).map(({ email }) => email)).toEqual(people)
})

test('a merge keeps the chosen values and all records of both customers', async () => {
  const [first, second] = companies.filter(({ user_id }) => user_id === sales2)
  // Counts contacts and orders, the records that have to move with a merged customer.
  const belongings = (id: number) => [contactsOf(id).length, offers.by('company_id', id).length]
  const before = [belongings(first.id), belongings(second.id)]
  const stranger = companies.find(({ user_id }) => user_id === sales)!
  // Each customer gets a payer of his own, so that the merge has two different values to join.
  for (const { id } of [first, second]) companies.save({ id, payName: `Payer ${id}` })
  const merge = (id1: number, id2: number, user = admin) =>
    call(user, 'company/mergeCompany', {
      id1,
      id2,
      data: { name: second.name, phone: first.phone, levelid: 4, url: null },
    })
  // Even the administrator can't merge customers of different owners.
  expect((await merge(first.id, stranger.id)).state_text).toBe('同一个负责人的两个客户才能合并')

  // While levels are locked, a merge would be a way around the lock: the customer who stays has
  // level 1 and the chosen values ask for 4. The owner is refused, and the counts below show that
  // nothing has moved.
  const [{ id }] = orgsets.rows
  orgsets.save({ id, companyLevelNoedit: 1 })
  companies.save({ id: second.id, levelid: 1 })
  expect((await merge(first.id, second.id, sales2)).state_text).toContain('不能修改客户级别')
  expect([belongings(first.id), belongings(second.id)]).toEqual(before)
  orgsets.save({ id, companyLevelNoedit: 0 })

  // `id1` is the customer who disappears and `id2` the one who stays. The chosen values go to the
  // second, even the phone number of the first.
  expect((await merge(first.id, second.id)).state_code).toBe(2)
  expect(companies.get(first.id)).toBeUndefined()
  // The payers aren't chosen but joined, with those of the remaining customer in front.
  expect(companies.get(second.id)).toMatchObject({
    name: second.name,
    phone: first.phone,
    levelid: 4,
    payName: `Payer ${second.id},Payer ${first.id}`,
  })
  expect(belongings(second.id)).toEqual([before[0][0] + before[1][0], before[0][1] + before[1][1]])
  // This search compares companies with all customers: one without a website must not break it.
  expect((await ask(sales2, 'Exhibition/getPageList', { index: 1, size: 10 })).total).toBeGreaterThan(0)
})

/** Sends rows as a workbook; the first one holds the titles. */
async function upload(action: string, rows: string[][], fields: Record<string, string> = {}) {
  // The workbook is made in memory and sent as a form by `sales`, so imported customers belong to
  // him. `fields` adds further form values, such as `checkResult`.
  const form = new FormData()
  form.set('file', new File([new Uint8Array(await writeSheet(rows).toBuffer())], 'customers.xlsx'))
  for (const [name, value] of Object.entries(fields)) form.set(name, value)
  return call(sales, action, form)
}

test('customers are imported row by row from the template, and exported with a code', async () => {
  const template = await send(sales, '/assets/' + encodeURIComponent('沃岚德客户导入模板.xlsx'))
  const titles = (await readSheet(Buffer.from(await template.arrayBuffer())))[0].map(String)
  // Cells are named by the part of a title before its first space: "联系人" fills the column "联系人
  // Contact". Columns without a value stay empty.
  const row = (cells: Record<string, string>) => titles.map((title) => cells[title.split(' ')[0]] ?? '')
  const base = { 公司名: 'Imported Ltd', 国家地区: 'Norway', 级别: 'B', 来源: 'Trade fair' }
  // Two rows share a company and must give one customer with two contacts. The name "__proto__"
  // would get lost if names were used as keys of a plain object. The last row has an unknown
  // country, and the added column is one that the import doesn't know.
  const rows = [
    [...titles, 'E-Mail 2'],
    row({ ...base, 联系人: 'One', 邮箱: 'one@imported.example' }),
    row({ ...base, 联系人: '__proto__ ', 邮箱: 'Two <two@imported.example>' }),
    row({ ...base, 公司名: 'Nowhere Ltd', 国家地区: 'Atlantis' }),
  ]
  const refused = ['这些列未导入：E-Mail 2', '第4行：国家地区：“Atlantis”不存在']
  const imported = async () => (await upload('company/importCompany', rows)).Data
  const sum = '共3条，成功2条，失败1条'
  expect(await imported()).toEqual([sum, ...refused, '第2, 3行：Imported Ltd：导入成功，2个联系人'])
  // The same sheet again succeeds but adds no contact, so an import can be repeated.
  expect(await imported()).toEqual([sum, ...refused, '第2, 3行：Imported Ltd：已有此客户，新增0个联系人'])
  expect(contactsOf(companies.find(({ name }) => name === 'Imported Ltd')!.id)).toHaveLength(2)
  expect((await upload('company/importCompany', [['Name']])).state_text).toBe(
    '工作表“Sheet1”缺少必填列：公司名, 国家地区, 级别, 来源',
  )

  const { name: companyName, companyCode } = companies.find(
    ({ user_id, companyCode }) => user_id === sales && !!companyCode,
  )!
  const notes = [['公司名', '客户编码', '内容'], [companyName, companyCode!, 'asked by phone']] // prettier-ignore
  const leads = [['公司名', '邮箱'], ['Lead Ltd', 'lead@imported.example']] // prettier-ignore
  for (const [action, sheet] of [
    ['company/importDynamics', notes],
    ['Unfamiliar/importUnfamily2', leads],
  ] as const) {
    // The second upload has the same rows, and each is now refused as a repetition, for notes as
    // well as for leads.
    const sums = [await upload(action, sheet, { checkResult: '0' }), await upload(action, sheet, { checkResult: '0' })]
    expect(sums.map(({ Data }) => Data[0])).toEqual(['共1条，成功1条，失败0条', '共1条，成功0条，失败1条'])
  }

  // Fixes the code for the export, so that the test knows it in advance.
  vi.stubEnv('DEMO_CODE', '2468')
  vi.spyOn(console, 'log').mockImplementation(() => {})
  // Colleagues may have a phone number alone.
  users.save({ id: manager, email: '', phone: '13800000002' })
  const exported = (userId: number, code: string) => send(userId, `manager/exportAllCompany?code=${code}`)
  expect((await call(sales, 'manager/getVercodeWhenExportCompany')).state_code).toBe(0)
  // A code is requested, a wrong one is tried and refused, and a new request follows before the
  // right one is used.
  await call(manager, 'manager/getVercodeWhenExportCompany')
  expect((await (await exported(manager, '1111')).json()).state_text).toBe('验证码错误或已过期')
  await call(manager, 'manager/getVercodeWhenExportCompany')
  const sheet = await readSheet(Buffer.from(await (await exported(manager, '2468')).arrayBuffer()))
  // The export has one row for each contact, so the company appears twice. Its columns are found
  // by the titles of the import template.
  const contacts = sheet
    .filter(([name]) => name === 'Imported Ltd')
    .map((cells) => String(cells[titles.indexOf('联系人 Contact')]))
  expect(contacts.map((name) => name.trim())).toEqual(['One', '__proto__'])
})

test('an import names customers with similar names, also of the same sheet, and stores the new ones all the same', async () => {
  companies.add({ ...companies.get(1)!, id: 0, name: 'Cerámicas Peñíscola S.L.', brand: 'Cerapen', user_id: sales2 })
  const names = [
    'Ceramicas Peniscola SL',
    'CERAPEN',
    'Ceramicas Peniscola GmbH',
    'Kisumu Care Ltd',
    'KISUMU CARE LIMITED',
  ]
  const sheet = [['公司名', '国家地区', '级别', '来源'], ...names.map((name) => [name, '德国', 'B', '展会'])]
  expect((await upload('company/importCompany', sheet)).Data.slice(0, 4)).toEqual([
    '共5条，成功5条，失败0条',
    '第2行：Ceramicas Peniscola SL：与客户Cerámicas Peñíscola S.L.的名称相近，负责人：赵一鸣',
    '第3行：CERAPEN：与客户Cerámicas Peñíscola S.L.的品牌简称相同，负责人：赵一鸣',
    '第6行：KISUMU CARE LIMITED：与客户Kisumu Care Ltd的名称相近，负责人：林晓彤',
  ])
  expect((await upload('company/importCompany', sheet)).Data[1]).toContain('已有此客户')
  const found = (keyword: string) => ask(sales, 'company/duplicateCustomer', { type: '公司名', keyword })
  expect(await found('CERAPEN')).toMatchObject([
    { company_name: 'Cerámicas Peñíscola S.L.' },
    { company_name: 'CERAPEN' },
  ])
  // "Company Limited" gives the forms co and ltd, which include the ltd of both stored names, so
  // both are found.
  expect(await found('Kisumu Care Company Limited')).toHaveLength(2)
})

test('a mended sheet gives customers and leads what they lack, and doubles nobody', async () => {
  // The titles of the last two columns are parameters, so the same people can be sent once under
  // unknown titles and once under known ones.
  const sheet = (mail: string, phone: string, ...people: string[][]) => [
    ['公司名', '国家地区', '级别', '来源', '联系人', mail, phone],
    ...people.map((person) => ['Mended Ltd', '德国', 'B', '展会', ...person]),
  ]
  const people = [['Ann', 'ann@mended.example', '+49 40 1'], ['Ben', 'ben@mended.example', '']] // prettier-ignore
  const log = async (...rows: Parameters<typeof sheet>) => (await upload('company/importCompany', sheet(...rows))).Data.at(-1) // prettier-ignore
  await log('电子邮箱', '固话', ...people)
  const { id } = companies.find(({ name }) => name === 'Mended Ltd')!
  // The first upload had titles that the import doesn't know, so addresses and numbers were
  // missing. Now the people are recognised and only the gaps are filled.
  expect(await log('邮箱', '电话', ...people)).toContain('新增0个联系人，补充：邮箱, 电话')
  // A different number is reported as unchanged instead of replacing the stored one: an import
  // fills gaps but doesn't overwrite.
  expect(await log('邮箱', '电话', ['Ann', 'ann@mended.example', '+49 40 2'])).toContain('未改：电话')
  expect(companies.get(id)!.phone).toBe('+49 40 1')
  expect(contactsOf(id).map(({ email }) => email)).toEqual(['ann@mended.example', 'ben@mended.example'])
  // The customer now belongs to the manager and has no site. The import by `sales` must add
  // neither the site nor the contact, although both are missing.
  companies.save({ id, user_id: manager, url: '' })
  const [heads, row] = sheet('邮箱', '网址', ['Carl', 'carl@mended.example', 'www.mended.example'])
  expect((await upload('company/importCompany', [heads, row])).Data[1]).toContain('客户已存在')
  expect([companies.get(id)!.url, contactsOf(id).length]).toEqual(['', 2])

  // Two people of one name.
  const leadSheet = (mail: string) => [['公司名', '联系人', mail], ['Lead AG', 'Ann', 'a1@lead.example'], ['Lead AG', 'Ann', 'a2@lead.example']] // prettier-ignore
  for (const mail of ['电子邮箱', '邮箱', '邮箱']) await upload('Unfamiliar/importUnfamily2', leadSheet(mail))
  // The rows differ only in the address, and the first upload can't read it because of its title.
  // After two more uploads there must be exactly two leads, each with an address of its own.
  const found = leads.filter(({ company_name }) => company_name === 'Lead AG')
  expect(found.map(({ email }) => email)).toEqual(['a1@lead.example', 'a2@lead.example'])

  const fair = [['Company name', 'Country', 'Contact person', 'Mobile'], ['Fair Ltd', 'Kenya', 'Asha', '+254 20 1']] // prettier-ignore
  await upload('Unfamiliar/importUnfamily2', fair)
  const [lead] = leads.filter(({ company_name }) => company_name === 'Fair Ltd')
  // English titles are understood as well, and the country is stored under its Chinese name.
  expect(lead).toMatchObject({ country: '肯尼亚', contact_person: 'Asha', phone: '+254 20 1' })
})

test('a found company and its people become leads once, however often they are saved', async () => {
  const add = (...contacts: object[]) => ask(sales, 'Unfamiliar/addList', { contacts })
  const [company_name, web] = ['Fernhill Imports Ltd', 'www.fernhill.example']
  const people = ['Ann', 'Ben'].map((contact_person) => ({ company_name, web, contact_person }))
  // The answer is the number of new leads. Ann is sent twice in one request, so three contacts
  // give two leads.
  expect(await add(...people, people[0])).toBe(2)
  // The company without a person counts as known despite capitals and punctuation, and so do the
  // two people.
  expect(await add({ company_name: 'FERNHILL IMPORTS, LTD.' }, ...people)).toBe(0)
  // The same name with another site is another company, and an Ann with an address is told apart
  // from the stored one without. That makes two.
  expect(await add({ company_name, web: 'fernhill-france.example' }, { ...people[0], email: 'ann@f.example' })).toBe(2)
})

test('a transfer of many customers sends one message to each side, and a refusal names all customers concerned', async () => {
  const customers = companies.filter(({ user_id }) => user_id === sales).slice(0, 5)
  const companyids = customers.map(({ id }) => id).join()
  const before = messages.rows.length
  await ask(manager, 'company/transferCompanys', { companyids, receiveuserid: sales2 })
  // One message goes to the new owner and one to the former, however many customers are moved.
  // Both refer to the first customer of the list.
  const [gained, lost] = messages.rows.slice(before)
  expect(messages.rows).toHaveLength(before + 2)
  expect([gained, lost].map(({ userId, sourceid }) => [userId, sourceid])).toEqual([
    [sales2, customers[0].id],
    [sales, customers[0].id],
  ])

  // These customers have just gone to `sales2`, so their former owner may no longer share them.
  const refusal = (await call(sales, 'company/shareCompanys', { companyids, receiveuserid: sales2 })).state_text
  expect(customers.every(({ name }) => refusal.includes(name))).toBe(true)

  const pooled = companies.filter(({ isOpen }) => isOpen === 1).slice(0, 3)
  const claim = () => ask(sales, 'company/getCompanysFromOpenseas', { ids: pooled.map(({ id }) => id).join() })
  // The second claim gets the same answer, as customers whom the user already has count as claimed
  // and not as failures.
  expect([await claim(), await claim()]).toEqual(Array(2).fill('成功领取3个客户，失败0个'))
})

test('a colleague who has left stays in the tree as long as he has customers', async () => {
  const people = async () => JSON.stringify(await ask(sales, 'user/getDepuserTree'))
  await ask(admin, 'setting/updateUserState', { userid: sales2, state: 0 })
  expect(await people()).toContain('"name":"赵一鸣","type":"人员","state":0')
  // Makes the colleague active again for the tests below, which send requests as him.
  await ask(admin, 'setting/updateUserState', { userid: sales2, state: 1 })
})

test('users who may not see a customer get neither his follow-ups nor his contacts', async () => {
  const finance = 8
  const digest = async (userId: number) => (await ask(userId, 'report/getDepSummaryCount', {})).summaryCount
  // `own` is counted from the table. The user has no share in other people's follow-ups, while the
  // manager's figure must exceed it.
  const own = summaries.filter(({ user_id }) => user_id === finance).length
  expect([await digest(finance), (await digest(manager)) > own]).toEqual([own, true])

  const { id, url } = companies.filter(({ user_id, shareids }) => user_id === sales2 && !shareids).at(-1)!
  const domain = new URL(url!).hostname
  // The answer wraps the result of the search as JSON text, which has to be parsed once more.
  const mined = async (userId: number) =>
    JSON.parse((await ask(userId, `CustomerDevelop/getDomainSearch?domain=${domain}`)).domainsearchData.response).emails
  const countOfContacts = async (userId: number) => {
    const found = (await mined(userId)).map(({ email }: { email: string }) => email)
    return contactsOf(id).filter(({ email }) => found.includes(email)).length
  }
  // The search knows the customer's contacts, but only his owner gets their addresses. A stranger
  // gets none of them, even when he asks for the right domain.
  expect([await countOfContacts(sales), await countOfContacts(sales2)]).toEqual([0, contactsOf(id).length])
})

test('a page on a shared site belongs to a single customer', async () => {
  companies.save({ id: companies.rows[0].id, url: 'https://www.facebook.com/Alder.Lamps/?ref=1' })
  const check = async (url: string) =>
    (await call(sales, 'company/checkCompanyDomain?url=' + encodeURIComponent(url))).state_code
  // Code 3 means that the address is taken and 2 that it is free. The host alone would make every
  // page there look taken.
  expect([await check('facebook.com/alder.lamps'), await check('https://facebook.com/birch')]).toEqual([3, 2])
})

test('a name that was typed as a mail address isn’t taken for that of another customer', async () => {
  const { email } = contactsOf(companies.find(({ user_id }) => user_id === sales2)!.id)[0]
  const check = async (text: string) =>
    (await call(sales, `company/ContactEmailRepeat?email=${encodeURIComponent(text)}`)).state_code
  // "Anne" is no mail address and so can't be taken, even if other contacts lack an address or
  // have that name.
  expect([await check(email!), await check('Anne')]).toEqual([3, 2])
})

test('a deleted customer no longer counts among those who follow a product', async () => {
  const { company } = await saveCompany(sales, { name: 'Gone Ltd' })
  const mostFollowed = async () =>
    (await ask(sales, 'product/getProductList', { order_col: '客户关注', order_type: 'desc', size: 1 })).list[0].id
  const before = await mostFollowed()
  const other = products.find(({ id }) => id !== before)!
  // Fifty entries of one customer lift another product to the top, so that the effect of deleting
  // him can be seen.
  for (let count = 0; count < 50; count++) {
    companyProducts.add({ company_id: company.id, productid: other.id, customerProductCode: '', createTime: 0 })
  }
  expect(await mostFollowed()).toBe(other.id)
  await ask(sales, `company/DelCompany2?id=${company.id}`)
  // The old order returns once the customer is gone, so his entries no longer count.
  expect(await mostFollowed()).toBe(before)
})
