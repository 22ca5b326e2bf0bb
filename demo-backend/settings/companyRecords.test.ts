/*
 * Runs the settings actions against a demo service and checks both their answers and what they
 * leave behind in shared collections such as heads and messages. Requests go through call where
 * only the state code matters, and through ask where the data does. Several tests act first as an
 * administrator and then as a sales user, or look at the same data before and after a setting
 * changes.
 */
import { expect, test } from 'vitest'
import { heads } from '../flow/terms'
import { menuFor } from '../menu'
import { messages, notify, readable } from '../messages'
import { users } from '../seed/organisation'
import { useDemoService } from '../useDemoService'

const { ask, call: send } = useDemoService()

const [admin, sales] = [1, 3]
const call = async (...request: Parameters<typeof send>) => (await send(...request)).state_code

test('one header is the default; everybody may add a template, but only administrators change records', async () => {
  await call(admin, 'config/addOrganizationHead', { name: '华南分公司', is_default: 1 })
  // The whole list is compared, so a former default that kept its mark would fail the test.
  expect(heads.filter(({ is_default }) => !!is_default).map(({ name }) => name)).toEqual(['华南分公司'])
  const template = { type: 1, name: 'PI', url: '/assets/x.xlsx', target: 'pdf' }
  expect(await call(sales, 'setting/addPiTemplate', template)).toBe(1)
  // One set of fields serves all three actions. The id turns adding a template into changing one,
  // which is why the call that was allowed above is refused here.
  for (const action of ['setting/addPiTemplate', 'setting/addPayment', 'config/deletebank'])
    expect(await call(sales, action, { ...template, id: 1, bank_id: 1, cname: 'x', ename: 'x' }), action).toBe(0)
})

test('a bank account that a colleague has deleted doesn’t come back by being saved', async () => {
  const account = { id: 1, name: 'Bank', account_no: '12' }
  expect(await call(admin, 'setting/addBank', account)).toBe(1)
  await call(admin, 'config/deletebank', { bank_id: 1 })
  // The same form as before, but its id no longer exists: it is refused and not stored as a new
  // account.
  expect(await call(admin, 'setting/addBank', account)).toBe(0)
})

test('no messages are made of a type that is switched off', async () => {
  // Counts what a single notify adds, so messages that exist already don't matter.
  const arrived = () => {
    const before = messages.rows.length
    notify('customerMoved', sales, { text: '客户转移给您', values: [], keyword: '', sourceid: 1 })
    return messages.rows.length - before
  }
  expect(arrived()).toBe(1)
  await call(admin, 'setting/updateMsgSet', { type: 1, p1: 0, p2: 1, p3: 0 })
  expect(arrived()).toBe(0)
})

test('the settings can be hidden from all but the main account; the other menu entries stay', async () => {
  const main = users.get(admin)!
  // Has the same rights as the main account and differs in its role, so a different menu can't
  // come from missing rights.
  const deputy = { auths: main.auths, roles: [2] }
  const routes = (user: typeof deputy) => menuFor(user).flatMap(({ child }) => child.map(({ route }) => route))
  // Has to be read before the setting changes, as the measure for both users.
  const allRoutes = routes(deputy)
  await call(admin, 'setting/updateOrgset?key=menuhide&value=1')
  expect(routes(main)).toEqual(allRoutes)
  expect(routes(deputy)).toEqual(allRoutes.filter((route) => route !== 'setting'))
  // Makes sure that the entry was there before and that just one is gone.
  expect(routes(deputy)).toHaveLength(allRoutes.length - 1)
})

test('the title of a notice is plain text in the pop-up and escaped in the message centre, and follows a correction', async () => {
  // The search words fit both the first title and the corrected one, so the same message is found
  // each time.
  const listed = async () => (await ask(sales, 'messagecenter/getlist', { keyword: 'A & ' })).list[0]
  await call(admin, 'notice/addNotice', { notice: { title: '<b>A & B</b>', content: '' } })
  expect(readable(messages.rows.at(-1)!, 'zh').title).toContain('<b>A & B</b>')
  expect(await listed()).toMatchObject({
    title: expect.stringContaining('&lt;b&gt;A &amp; B&lt;/b&gt;'),
    keyword: '<b>A & B</b>',
  })
  // The message refers to its notice by sourceid. Saving the notice under that id changes the
  // title of the message that was sent before.
  const { sourceid: id } = messages.rows.at(-1)!
  await call(admin, 'notice/addNotice', { notice: { id, title: 'A & C', content: '' } })
  expect(await listed()).toMatchObject({ title: expect.stringContaining('A &amp; C'), keyword: 'A & C' })
})
