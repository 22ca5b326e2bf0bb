import { expect, test } from 'vitest'
import { companies, contacts } from '../customers/records'
import type { Row } from '../records'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { accounts, conversationsOf, partners } from './records'

const { call } = useDemoService()

const [admin, manager, sales, sales2] = [1, 2, 3, 4]

const ask = async (...request: Parameters<typeof call>) => (await call(...request)).Data
const accountOf = (userId: number) => accounts.by('userid', userId)[0]
const silentCustomer = () =>
  companies.find(({ id, user_id }) => user_id === sales && !conversationsOf(id, new Set([sales, sales2])).length)!

test('accounts and chats of colleagues can’t be taken over', async () => {
  const foreign = accountOf(sales2)
  const partner = partners.by('waid', foreign.id)[0]
  const message = { contactid: partner.id, messageid: 'x', timestamp: 1 }
  const attempts: [action: string, body?: object][] = [
    ['wa/addwauser', { meid: `+${foreign.meid}` }],
    ['wa/updateAccountStatus', { ...foreign, status: 1 }],
    ['wa/comparisonWaContact2', { number: foreign.meid }],
    ['wa/addwamessage', message],
    ['wa/getmsglist', { contactid: partner.id }],
    [`wa/getWaContactlist?id=${foreign.id}`],
  ]
  for (const [action, body] of attempts)
    expect([action, (await call(sales, action, body)).state_code]).toEqual([action, 0])
  // Administrators read them, and may disable an account.
  expect(await ask(admin, 'wa/getmsglist', { contactid: partner.id })).not.toEqual([])
  expect((await call(admin, 'wa/addwamessage', message)).state_code).toBe(0)
  expect((await call(admin, 'wa/updateAccountStatus', { ...foreign, status: 1 })).state_code).toBe(2)
  expect(accountOf(sales2).status).toBe(1)
})

test('known numbers and messages answer with their record; strangers are stored only if the user synchronises all contacts', async () => {
  const { id: waid } = accountOf(sales)
  const [partner] = partners.by('waid', waid)
  expect((await ask(sales, 'wa/addWaContact', { waid, number: `00${partner.number}` })).id).toBe(partner.id)
  await ask(sales, 'setting/updateUserset?key=wasync&value=1')
  expect(await call(sales, 'wa/addWaContact', { waid, number: '4912345' })).toMatchObject({ state_code: 1, Data: null })
  // A stranger whose chat was stored before isn't synchronised any more, either.
  const stranger = partners.add({ ...partner, id: undefined, number: '4900' })
  const { meid } = accountOf(sales)
  expect((await ask(sales, 'wa/comparisonWaContact2', { number: meid })).map(({ id }: Row) => id)).not.toContain(
    stranger.id,
  )
  expect(await ask(sales, 'wa/addwamessage', { contactid: stranger.id, messageid: 'private', timestamp: 1 })).toBeNull()
  await ask(sales, 'setting/updateUserset?key=wasync&value=0')
  expect(await ask(sales, 'wa/addWaContact', { waid, number: '4912345' })).toMatchObject({ number: '4912345' })

  const message = { contactid: partner.id, messageid: 'new', body: 'Cartons', fromMe: 1, timestamp: 4e9, rawData: '{}' }
  const [first, second] = [await ask(sales, 'wa/addwamessage', message), await ask(sales, 'wa/addwamessage', message)]
  expect(second.id).toBe(first.id)
  const page = await ask(sales, 'wa/getmsglist', { contactid: partner.id, size: 50 })
  const older = await ask(sales, 'wa/getmsglist', { contactid: partner.id, size: 50, newid: String(page.at(-1).id) })
  expect([page[0].id, page.length, older.length]).toEqual([first.id, 50, 50])
  const down = { contactid: partner.id, size: 9999, newid: String(page.at(-1).id), oldid: String(older[9].id) }
  expect(await ask(sales, 'wa/getmsglist', down)).toEqual(older.slice(0, 10))
})

test('customers with whom somebody chats count as contacted, however their numbers are written', async () => {
  const week = { recent_contact: '7', size: 999 }
  const recent = async () => (await ask(sales, 'company/getCompanyList', week)).list.map(({ id }: Row) => id)
  const before = await recent()
  const quiet = companies.filter(({ id, user_id }) => user_id === sales && !before.includes(id))
  const written = ['+49 (0)170-555 12', '0049 170/55512', '0170 55512', '+49 170 55513', '12', '']
  written.forEach((whatsapp, index) => contacts.add({ company_id: quiet[index].id, whatsapp, place: 9 }))
  // Only customers' chats are synchronised: this one is.
  await ask(sales, 'setting/updateUserset?key=wasync&value=1')
  const { id: contactid } = await ask(sales, 'wa/addWaContact', { waid: accountOf(sales).id, number: '4917055512' })
  expect(await recent()).toEqual(before)
  const message = { contactid, messageid: 'today', body: 'Ready?', timestamp: Math.floor(Date.now() / 1000) }
  await ask(sales, 'wa/addwamessage', message)
  await ask(sales, 'setting/updateUserset?key=wasync&value=0')
  const [first, second, third] = quiet.map(({ id }) => id)
  expect((await recent()).filter((id: number) => !before.includes(id)).sort()).toEqual([first, second, third].sort())
  const { list } = await ask(sales, 'company/getCompanyList', { keyword: quiet[0].name, getSummary: true })
  expect(list).toMatchObject([{ summary: 'Ready?' }])
})

test('a chat that only a colleague may read doesn’t hide the last note on a customer', async () => {
  const { id: companyid, name } = silentCustomer()
  contacts.add({ company_id: companyid, whatsapp: '4917055599', place: 9 })
  await ask(sales, 'company/addDynamic2', { data: { companyid, content: 'Wants samples', gmt_create: '' } })
  const timestamp = Math.floor(Date.now() / 1000) + 60
  const { id: contactid } = await ask(sales2, 'wa/addWaContact', { waid: accountOf(sales2).id, number: '4917055599' })
  await ask(sales2, 'wa/addwamessage', { contactid, messageid: 'secret', body: 'Between us', timestamp })
  const summary = async (reader: number) =>
    (await ask(reader, 'company/getCompanyList', { keyword: name, getSummary: true })).list[0].summary
  expect([await summary(sales), await summary(manager)]).toEqual(['Wants samples', 'Between us'])
})

test('a colleague’s chats are in nobody else’s timeline; the account of a user who has left can be taken over', async () => {
  const foreign = accountOf(sales2)
  const { number } = partners.by('waid', foreign.id)[0]
  const { company_id } = contacts.add({ company_id: silentCustomer().id, whatsapp: number, place: 9 })
  expect(conversationsOf(company_id, new Set([sales2])).length).toBeGreaterThan(0)
  expect(conversationsOf(company_id, new Set([sales]))).toEqual([])
  users.save({ id: sales2, state: 0 })
  const { wauserlist } = await ask(manager, 'wa/beforeInit')
  expect(wauserlist.find(({ id }: Row) => id === foreign.id).userid).toBe(manager)
  expect(await ask(sales, 'wa/addwauser', { meid: foreign.meid })).toMatchObject({ id: foreign.id, userid: sales })
})
