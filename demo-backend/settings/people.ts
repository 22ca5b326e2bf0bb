/*
 * Lets administrators manage departments, people, roles and rights, and carries each change on to
 * what depends on it. An action that writes checks the right first and looks its ids up with
 * `departmentOf` or `userOf`, which refuse unknown ones. After a person's roles, rights or state
 * are saved, logins are ended or renewed and waiting documents passed on, in that order, as these
 * steps start from the id alone. A department's pool customers are moved before the department is
 * closed or removed.
 */
import { rightCodes, roleCodes } from '../../src/foundation/session/codes'
import type { ChangedPerson, Person } from '../../src/settings/people/people.api'
import { actions, data, done, refuse, type Call } from '../actions'
import { companies } from '../customers/records'
import { logOwnership } from '../customers/pool'
import { reassignApprovals } from '../flow/approvals'
import { reassignReceiptMessages } from '../flow/payers'
import { loginLogs, renewRights, setPassword, signOut, userByAccount } from '../login'
import { departmentsBelow, poolAbove, rightNames, roleNames } from '../people'
import { passInspectionsOn } from '../purchasing/arrivals'
import { idList } from '../records'
import { passInquiriesOn } from '../sales/inquiries'
import { buildUser, departments, users, type Department, type User } from '../seed/organisation'
import { trimmed } from '../texts'
import { now, today } from '../time'
import { passRemindersOn } from '../workbench/due'

/**
 * Joins codes and names by their common keys. The cast is needed because `Object.keys` returns
 * plain strings.
 */
const choices = <Name extends string>(codes: Record<Name, number>, names: Record<Name, string>) =>
  (Object.keys(codes) as Name[]).map((name) => ({ code: codes[name], name: names[name] }))
const everyRole = choices(roleCodes, roleNames)
/** The roles that can be given to people: there is only one main account. */
const roles = everyRole.filter(({ code }) => code !== roleCodes.mainAccount)
const auths = choices(rightCodes, rightNames)
/**
 * Gives an empty name for a code that isn't listed. For roles it is used with `everyRole`, so that
 * the main account has a name, too.
 */
const nameOf = (list: typeof auths, searched: number) => list.find(({ code }) => code === searched)?.name ?? ''

/**
 * The fields are listed one by one, so whatever is not named here, such as the password, doesn't
 * reach the client.
 */
const person = ({ id, cname, phone, email, depid, state, mers, customsAuth, ...held }: User): Person => ({
  userid: id,
  cname,
  phone,
  email,
  depid,
  state,
  mers,
  customsAuth,
  depName: departments.get(depid)?.name ?? '',
  roles: held.roles.map((roleCode) => ({ roleCode, name: nameOf(everyRole, roleCode) })),
  auths: held.auths.map((authCode) => ({ authCode, name: nameOf(auths, authCode) })),
})

/**
 * Drops unknown codes without a refusal. With `roles` as the list, that includes the main
 * account's.
 */
const validCodes = (list: { code: number }[], codes: unknown) =>
  idList(codes).filter((searched) => list.some(({ code }) => code === searched))

const departmentOf = (id: unknown) => departments.get(id) ?? refuse('请选择部门')
const userOf = (id: unknown) => users.get(id) ?? refuse('参数错误')

/**
 * The fields that the forms for new and known people send. Phone and mail are login names, so nobody else may have
 * them.
 */
function fieldsOf({ args }: Call, id = 0) {
  const [cname, phone, email] = [args.cname, args.phone, args.email].map(trimmed)
  if (!cname) refuse('姓名不能为空')
  if (!phone && !email) refuse('请输入手机号')
  for (const account of [phone, email]) {
    // If nobody has the account, `?? id` makes both sides equal and it passes, as does a person's
    // own. For a new person `id` is 0, so any owner is somebody else.
    if ((userByAccount(account)?.id ?? id) !== id) refuse('该账号已注册')
  }
  const customsAuth: 0 | 1 = Number(args.customsAuth) === 1 ? 1 : 0
  const [depid, mers] = [departmentOf(args.depid).id, idList(args.mers).join(',')]
  // `satisfies` makes the compiler complain when a field of `ChangedPerson` is left out.
  return { cname, phone, email, customsAuth, depid, mers } satisfies Record<keyof Omit<ChangedPerson, 'id'>, unknown>
}

/** The department's pool customers go to the next pool above. */
function emptyPool(call: Call, { id, parent_id }: Department, reason: 'departmentDeleted' | 'poolClosed') {
  // The search starts at the parent, so the department's own pool can't be the answer.
  const above = poolAbove(parent_id)
  for (const company of companies.filter(({ isOpen, poolDep }) => isOpen === 1 && poolDep === id)) {
    companies.save({ id: company.id, poolDep: above })
    // Reads the names of both departments, so both must still exist: call this before removing
    // one.
    logOwnership(call, company.id, reason, () => [id, above].map((one) => departments.get(one)!.name).join(' → '))
  }
}

/** Gives the documents that wait for a person to those who can handle them, if he no longer can. */
function passDocumentsOn(id: number) {
  reassignApprovals(id)
  reassignReceiptMessages(id)
  passInquiriesOn(id)
  passInspectionsOn(id)
  passRemindersOn(id)
}

/**
 * Builds the actions for roles and for rights, which differ only in the field they change and in
 * the codes they accept.
 */
const updateCodes = (field: 'roles' | 'auths', list: { code: number }[]) => (call: Call) => {
  call.need('administer')
  const { userid, isadd } = call.args
  // One code is changed per request: the first valid one counts, and without any the request is
  // refused below.
  const [code] = validCodes(list, call.args.code)
  const user = userOf(userid)
  if (!code) refuse('参数错误')
  // The field is checked as well, because a role could have the same number as this right.
  if (!isadd && code === rightCodes.administer && field === 'auths' && user.id === call.user.id)
    refuse('不能取消自己的管理员权限')
  // Taking the code out first keeps it from being listed twice: adding 116 to [5, 116] gives [5,
  // 116] again, removing it gives [5].
  const others = user[field].filter((other) => other !== code)
  users.save({ id: user.id, [field]: isadd ? [...others, code] : others })
  // With or without the shadow role, the account logs in as another user: the present login ends.
  if (field === 'roles' && code === roleCodes.shadow) signOut(user.id)
  else renewRights(user.id)
  passDocumentsOn(user.id)
  return done()
}

actions({
  'department/addDep'({ args, need }) {
    need('administer')
    const name = trimmed(args.name) || refuse('名称不能为空')
    // The parent must exist, so no second top department can arise. The new one starts without a
    // pool of its own.
    return data(departments.add({ name, parent_id: departmentOf(args.parent_id).id, has_opensea: 0 }))
  },
  'department/editName'({ args, id, need }) {
    need('administer')
    const name = trimmed(args.name) || refuse('名称不能为空')
    departments.save({ id: departmentOf(id).id, name })
    return done()
  },
  'department/delDep'(call) {
    call.need('administer')
    const department = departmentOf(call.id)
    const { id, parent_id } = department
    // The top department has no parent that could take over its customers and former results.
    if (!departments.get(parent_id)) refuse('最上级部门不能删除')
    // People who were deactivated count as well, since their state is not looked at.
    if (departments.find((child) => child.parent_id === id) || users.find(({ depid }) => depid === id)) {
      refuse('部门内还有人员或子部门，不能删除')
    }
    // Has to come before the removal, because the log entries name the department.
    emptyPool(call, department, 'departmentDeleted')
    // The results of people who have left the department before count for the one above, too.
    for (const { id: userId, formerDepartments } of users.filter((user) => !!user.formerDepartments?.length)) {
      // Only the department changes, the end date stays: with parent 3, an entry for 7 until some
      // day becomes one for 3 until that day.
      const moved = formerDepartments!.map((former) => (former.depid === id ? { ...former, depid: parent_id } : former))
      users.save({ id: userId, formerDepartments: moved })
    }
    departments.remove(id)
    return done()
  },
  'config/depOpensea'({ id, need }) {
    need('administer')
    return data(departments.save({ id: departmentOf(id).id, has_opensea: 1 }))
  },
  'config/depClosesea'(call) {
    call.need('administer')
    const department = departmentOf(call.id)
    // Lower pools empty into the ones above, so the top one has to stay open.
    if (!departments.get(department.parent_id)) refuse('最上级部门的公海不能关闭')
    emptyPool(call, department, 'poolClosed')
    return data(departments.save({ id: department.id, has_opensea: 0 }))
  },

  'setting/getUsersManagementInfoByid'({ id, need }) {
    need('administer')
    const below = departmentsBelow(id)
    return data(users.filter(({ depid }) => below.includes(depid)).map(person))
  },
  'setting/getConfigurableAuth': () => data({ roles, auths }),
  'setting/getUserAuths'({ id, need }) {
    need('administer')
    const user = userOf(id)
    return data({ roles: user.roles, auths: user.auths })
  },
  'setting/updateUserRole2': updateCodes('roles', roles),
  'setting/updateUserAuth2': updateCodes('auths', auths),

  'setting/addUser2'(call) {
    call.need('administer')
    const { args } = call
    const fields = fieldsOf(call)
    // The password is checked before the person is added, so a refusal leaves no account without
    // one. It is set afterwards because `setPassword` needs the new id.
    if (String(args.password ?? '').length < 6) refuse('密码长度最低6位')
    const { id } = users.add(
      buildUser({ ...fields, roles: validCodes(roles, args.roles), auths: validCodes(auths, args.auths) }),
    )
    setPassword(id, args.password)
    return done()
  },
  'setting/editUser'(call) {
    call.need('administer')
    const { id, depid, formerDepartments = [] } = userOf(call.id)
    const fields = fieldsOf(call, id)
    // A move ends the old department today. Saving with the same department adds nothing, and
    // entries are appended, so they stay in order of time.
    const left = fields.depid === depid ? [] : [{ depid, until: today() }]
    return data(person(users.save({ id, ...fields, formerDepartments: [...formerDepartments, ...left] })))
  },
  'setting/updateUserState'({ args, user, need }) {
    need('administer')
    const { id, leftOn } = userOf(args.userid)
    const state = Number(args.state) === 1 ? 1 : 0
    if (!state && id === user.id) refuse('不能停用自己的账号')
    // Deactivating somebody twice keeps the first leaving date. On return the time away is stored
    // as an absence from that date until now, and the date is cleared; for somebody who never
    // left, no absence is written.
    if (!state) users.save({ id, state, leftOn: leftOn ?? today() })
    else users.save({ id, state, leftOn: undefined, ...(leftOn && { absence: { from: leftOn, to: now() } }) })
    if (!state) signOut(id)
    // Runs after the state is saved, and on a return as well as on a departure.
    passDocumentsOn(id)
    return done()
  },
  'setting/editUserPwd'({ args, user, need }) {
    need('administer')
    const { id } = userOf(args.userid)
    setPassword(id, args.pwd)
    // Ends the logins made with the old password, but not the administrator's own when he changes
    // his.
    if (id !== user.id) signOut(id)
    return done()
  },
  'user/getLoginLog'({ args, need }) {
    need('administer')
    // `filter` has made a new list, so reversing it leaves the log itself in order.
    return data(loginLogs.filter(({ userId }) => userId === Number(args.userid)).reverse())
  },
})
