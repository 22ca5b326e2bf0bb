/*
 * Changes people and departments through the settings actions and checks the effects elsewhere:
 * pools, reports, approvals, shipment lists and logins. `ask` gives the content of a reply, while
 * `call` gives only its state code: 1 for a reply with data, 2 for `done()`, 0 for a refusal.
 * Effects that no reply shows are read from the tables. Results are usually taken before and after
 * a change, so the checks rest on the difference rather than on fixed figures.
 */
import { expect, test } from 'vitest'
import { findAction, type Call } from '../actions'
import { companies, companyLogs } from '../customers/records'
import { approvals, openApprovalsOf, submit } from '../flow/approvals'
import { userByAccount, userOfToken } from '../login'
import { departmentOf } from '../reports/sales'
import { departments, users } from '../seed/organisation'
import { addOrder } from '../seed/documents'
import { now, today } from '../time'
import { useDemoService } from '../useDemoService'

const { call: send, ask } = useDemoService()

const [admin, sales, colleague] = [1, 3, 4]
const call = async (...request: Parameters<typeof send>) => (await send(...request)).state_code

test('a closed pool gives its customers to the next one above, and they stay there', async () => {
  // Within this test `sales` is the id of a department, not that of the user above.
  const [top, sales] = ['沃岚德进出口', '销售部'].map((name) => departments.by('name', name)[0].id)
  // Remembers the customers by id before the pool is closed, as they can't be found by department
  // afterwards. An empty list would let the later checks pass without proving anything.
  const pooled = companies.filter(({ poolDep }) => poolDep === sales).map(({ id }) => id)
  expect(pooled.length).toBeGreaterThan(0)
  // Opening the pool again must not bring the customers back.
  for (const action of ['depClosesea', 'depOpensea'])
    expect(await call(admin, `config/${action}`, { id: sales })).toBe(1)
  expect(pooled.filter((id) => companies.get(id)!.poolDep !== top)).toEqual([])
  // Customers are moved in table order, so the last log entry belongs to the last of them.
  expect(companyLogs.rows.at(-1)).toMatchObject({ companyid: pooled.at(-1), type2: 9 })
  expect(await call(admin, `department/delDep?id=${sales}`), 'people work there').toBe(0)
})

test('the results of a person who changes department stay with the previous one', async () => {
  const { cname, phone, depid } = users.get(colleague)!
  const moved = departments.find(({ id }) => id !== depid)!
  // Last year lies wholly before the move, which takes effect today, so none of its results may
  // change.
  const year = Number(now().slice(0, 4)) - 1
  type Node = { name: string; type: string; typeid: number; waybillCount: number; children: Node[] }
  // Lists a node before its children, at all depths.
  const flat = (node: Node): Node[] => [node, ...node.children.flatMap(flat)]
  const [start, end] = [`${year}-01-01`, `${year}-12-31`]
  async function results() {
    const cards = await ask(2, 'Report/getDepReceiveReports')
    const nodes = flat(await ask(admin, 'data/getWaybillData', { start, end })).filter(({ type }) => type === '部门')
    // The number shown at each department has to match the list that opens from it for the same
    // period, before the move as well as after it.
    for (const { type, typeid, waybillCount } of nodes) {
      const listed = { type, typeid, sjzyStartDate: start, sjzyEndDate: end }
      expect((await ask(admin, 'waybill/getWaybillList', listed)).total).toBe(waybillCount)
    }
    const loaded = nodes.flatMap(({ name, waybillCount }) => (waybillCount ? [[name, waybillCount]] : []))
    // The children are left out of the comparison; only the top node's own figures count.
    const { children: _, ...grown } = await ask(2, 'Report/getOfferTreeData', { daterange: [start, end] })
    const months = await ask(2, `report/getOrdersReveiveDatabyYear?year=${year}&type=1`)
    const parts = await ask(admin, `report/getDepartmentWaybillDatabyYear?year=${year}`)
    return [cards.at(-1), await ask(2, `data/getSaleComplationRate?year=${year}`), grown, months, loaded, parts]
  }
  const before = await results()
  expect(await call(admin, 'setting/editUser', { id: colleague, cname, phone, depid: moved.id })).toBe(1)
  expect(await results()).toEqual(before)
  const of = (date: string) => departmentOf({ user_id: colleague, date })
  // The stored end of the old department is today, and today already belongs to the new one.
  expect([of('2020-01-01'), of(today())]).toEqual([departments.get(depid)!.name, moved.name])

  // The results of a deleted department count for the one above.
  const { id: deleted } = await ask(admin, 'department/addDep', { name: 'Gone', parent_id: depid })
  // Puts the time before today into the department that is about to be deleted. Nobody works there
  // now, so it can be deleted, and the entry then has to point to its parent.
  users.save({ id: colleague, formerDepartments: [{ depid: deleted, until: today() }] })
  await call(admin, `department/delDep?id=${deleted}`)
  expect(of('2020-01-01')).toBe(departments.get(depid)!.name)
})

test('only administrators change people, and none of them shuts himself out', async () => {
  const right = (userid: number, isadd: boolean) => ({ userid, isadd, code: 116 })
  // Two refusals for want of the right, then two because an administrator would lock himself out.
  // The same kind of request succeeds afterwards, which shows that its form was not the reason.
  expect(await call(sales, 'setting/updateUserAuth2', right(sales, true))).toBe(0)
  expect(await call(sales, 'setting/editUserPwd', { userid: admin, pwd: 'taken-over' })).toBe(0)
  expect(await call(admin, 'setting/updateUserAuth2', right(admin, false))).toBe(0)
  expect(await call(admin, 'setting/updateUserState', { userid: admin, state: 0 })).toBe(0)
  expect(await call(admin, 'setting/updateUserAuth2', right(sales, true))).toBe(2)
  expect(users.get(sales)!.auths).toContain(116)
  const { phone } = users.get(admin)!
  // The phone number is the administrator's login name, so nobody else can take it.
  expect(await call(admin, 'setting/editUser', { id: sales, cname: '林晓彤', phone, depid: 3 })).toBe(0)
})

test('a phone number that was entered with spaces also logs in without them', async () => {
  await call(admin, 'setting/editUser', { id: sales, cname: '林晓彤', phone: '139 2222 3333', depid: 3 })
  expect(userByAccount('13922223333')?.id).toBe(sales)
})

test('documents that wait for a leaver go to the next approver; filters offer the leaver as long as records belong to him', async () => {
  const [manager, finance] = [2, 8]
  // The order belongs to a customer of `sales` and is submitted to the manager, who then leaves.
  const order = addOrder('left', { company_id: companies.by('user_id', sales)[0].id, gmt_create: now() }, [])
  const { id } = submit('offer', order.id, manager, { user: users.get(sales)! })
  expect(await call(admin, 'setting/updateUserState', { userid: manager, state: 0 })).toBe(2)
  expect(openApprovalsOf(users.get(manager)!, 'offer')).toEqual([])
  // The approval keeps its id and only changes hands; it is not submitted anew.
  expect(approvals.get(id)!.approveUserid).toBe(admin)
  const { list } = await ask(admin, 'messagecenter/getlist', { keyword: order.offer_number })
  // Comparing with a list of one also demands that there is exactly one message about the order.
  expect(list).toMatchObject([{ sourceType: 8 }])
  // The manager is deactivated a second time here, which changes nothing for him.
  for (const userid of [finance, manager]) await call(admin, 'setting/updateUserState', { userid, state: 0 })
  // Searches the tree as text, with the key and both quotes, so that part of a longer name doesn't
  // count. The manager stays because records belong to him.
  const tree = JSON.stringify(await ask(admin, 'user/getDepuserTree'))
  expect([manager, finance].map((userId) => tree.includes(`"name":"${users.get(userId)!.cname}"`))).toEqual([
    true,
    false,
  ])
})

test('a new merchandiser finds the orders of one who has left', async () => {
  const [leaver, successor] = [5, 7]
  const company_id = companies.by('user_id', sales)[0].id
  const { id } = addOrder('followed', { company_id, gmt_create: now(), mers: `${leaver}`, approve_state: 1 }, [])
  // Looks through the successor's own list, so it tests what he may see and not just what exists.
  const finds = async () =>
    (await ask(successor, 'offer/getFreightList', { size: 99 })).list.some(
      (shipment: { id: number }) => shipment.id === id,
    )
  await call(admin, 'setting/updateUserRole2', { userid: successor, code: 3, isadd: true })
  // The role alone is not enough: while the other one is active, the order stays with him.
  expect(await finds()).toBe(false)
  await call(admin, 'setting/updateUserState', { userid: leaver, state: 0 })
  expect(await finds()).toBe(true)
})

test("a shadow account works in the main account's name, with a password and a login of its own", async () => {
  const shadow = 6
  const logIn = (pwd: string) => ask(admin, 'auth/login', { account: users.get(shadow)!.email, pwd })
  // Giving and taking the role both end the account's present login, so each step below needs a
  // new one.
  const role = (isadd: boolean) => call(admin, 'setting/updateUserRole2', { userid: shadow, code: 9, isadd })
  await role(true)
  const { token, user } = await logIn('demo1234')
  // The reply and the token both lead to the main account, though the mail and the password are
  // those of the shadow.
  expect([user.id, userOfToken(token)?.id]).toEqual([admin, admin])

  // Runs the action directly, with the main account as user and the shadow's token: the token is
  // what tells whose password is meant. The cast is needed because only these three fields are
  // filled.
  const change = { args: { oldpwd: 'demo1234', newpwd: 'shadow12' }, user: users.get(admin), token } as unknown as Call
  const main = users.get(admin)!.password
  await findAction('api/user/changePwd')!.run(change)
  expect(users.get(admin)!.password).toBe(main)
  // The login that changed the password ends with it.
  expect(userOfToken(token)).toBeUndefined()
  const { token: next } = await logIn('shadow12')
  await role(false)
  expect(userOfToken(next)).toBeUndefined()
  // The new password stayed with the account, which now logs in as itself again.
  expect((await logIn('shadow12')).user.id).toBe(shadow)
})
