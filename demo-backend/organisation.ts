/*
 * Answers requests for the client's release, the rules of the organisation, personal settings,
 * departments and users. New settings arrive as texts, so `ruleValue` and `settingValue` give them
 * a type before they are saved, the rules in one shared row and personal settings with their user.
 * Users are reduced to a few fields by `userOption` before they are listed.
 */
import { readFileSync } from 'node:fs'
import type { Orgset } from '../src/foundation/server/orgset'
import { roleCodes } from '../src/foundation/session/codes'
import type { DepartmentUsers } from '../src/reports/payments/payments.api'
import { actions, data, done, openActions, refuse } from './actions'
import { countriesToday } from './countries'
import { changeBase } from './flow/baseCurrency'
import { paidLately } from './finance/wages'
import { peopleInReports } from './flow/lists/conditions'
import { isActiveUser } from './people'
import { idList } from './records'
import {
  companyLevels,
  departments,
  firstRules,
  orgset,
  orgsets,
  users,
  type Department,
  type User,
} from './seed/organisation'
import { textIn } from './texts'

const version: string = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8')).version

const userOption = ({ id, cname, e_signature, depid }: User) => ({ id, name: cname, cname, e_signature, depid })
/**
 * An empty list of roles means every active user; otherwise one matching role is enough.
 */
const usersWithRoles = (roles: number[]) =>
  users.filter((user) => isActiveUser(user.id) && (!roles.length || roles.some((role) => user.roles.includes(role))))

openActions({
  /** `DEMO_RELEASE` offers the client an update. */
  'config/lastrelease': ({ language }) =>
    data({
      appVersion: process.env.DEMO_RELEASE || version,
      appDesc: ['客户、线索与公海在一个窗口里跟进', '列表更快，标签页各自保留内容', '中英文界面随时切换'].map((line) =>
        textIn(language, line),
      ),
    }),
  'config/getCountrys': () => data(countriesToday()),
  'hotfix/getHotFixInfo': () =>
    data({ enable: false, versionInfo: version, patchInfo: '', patchLocation: '', patchHashCode: '' }),
})

interface DepartmentNode extends Department {
  child: DepartmentNode[]
}
/**
 * Calls itself for each department until one has no children, so the rows mustn't form a circle.
 * The copy keeps `child` out of the stored rows.
 */
export const departmentNodes = (parent: number): DepartmentNode[] =>
  departments.by('parent_id', parent).map((department) => ({ ...department, child: departmentNodes(department.id) }))

/** Each department with its own people and those below it. */
const departmentUsers = ({ id, name }: Department): DepartmentUsers => ({
  id,
  name,
  deplist: departments.by('parent_id', id).map(departmentUsers),
  userlist: users.by('depid', id).map((user) => ({ id: user.id })),
})

/** Personal settings are sent as texts; numbers and switches are stored as numbers. */
function settingValue(value: unknown) {
  if (value === 'true' || value === 'false') return value === 'true'
  // Only plain numbers with at most nine digits before the point are converted: '1.5' becomes 1.5,
  // but '007' and a phone number of eleven digits stay texts.
  return /^-?(0|[1-9]\d{0,8})(\.\d+)?$/.test(String(value)) ? Number(value) : value
}

/** A rule is sent as text and stored in the type that it had before; an emptied number stays empty. */
function ruleValue(key: string, text: string) {
  if (!Object.hasOwn(firstRules, key)) refuse('参数错误')
  // The type comes from the first rules, not from the stored value, so a number that was emptied
  // becomes a number again when it is next filled in.
  const first = firstRules[key as keyof Orgset]
  if (typeof first === 'boolean') return text === 'true'
  const value = typeof first === 'number' && text ? Number(text) : text
  // An empty `devletterMaxSend` is refused, too: it counts as 0, which is below 5.
  if (Number.isNaN(value) || (key === 'devletterMaxSend' && !(Number(value) >= 5 && Number(value) <= 15)))
    refuse('参数错误')
  return value
}

actions({
  'setting/getOrgset': () => data(orgset()),

  'setting/updateOrgset'({ args, need }) {
    need('administer', ...(args.key === 'productGroupDepControl' ? ['manageProducts' as const] : []))
    const value = ruleValue(args.key, String(args.value ?? ''))
    // Runs after `ruleValue`, so that a refused value changes nothing, and before the new currency
    // is saved.
    if (args.key === 'basicCurrency') changeBase(String(value))
    return data(orgsets.save({ id: 1, [args.key]: value }))
  },

  'setting/updateUserset'({ args, user }) {
    if (!args.key) refuse('参数错误')
    // The other settings are copied along, so that only this key changes.
    users.save({ id: user.id, settings: { ...user.settings, [args.key]: settingValue(args.value) } })
    return done()
  },

  'setting/getCompanyLevelSetList': () => data(companyLevels.rows),
  /** With `isSub`, only users whose figures the caller may see, including those who have just left: they still get their wages. */
  'user/getUserList'({ args, user }) {
    const roles = idList(args.includeRoles)
    if (!Number(args.isSub)) return data(usersWithRoles(roles).map(userOption))
    // Users who have left are added whatever roles were asked for.
    const found = [...usersWithRoles(roles), ...users.filter(({ id }) => !isActiveUser(id) && paidLately(id))]
    const visible = peopleInReports(user)
    // `includes` compares objects, not ids, so both lists must hold the very same rows of `users`.
    return data(found.filter((person) => visible.includes(person)).map(userOption))
  },
  'user/getUsersbyRole': ({ args }) => data(usersWithRoles(idList(args.code)).map(userOption)),
  'user/getAllOrgUser': () => data(users.rows.map(userOption)),
  'setting/getDepartmentTree': () => data(departmentNodes(0)),
  'setting/getDepartmentTree2': () => data(departmentUsers(departments.rows[0])),
  'user/getSaleUserList': () => data(usersWithRoles([roleCodes.sales]).map(userOption)),
})
