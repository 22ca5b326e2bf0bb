/*
 * Serves what surrounds the customer list: the choices for its fields and conditions, the labels,
 * the tree of departments and people, and each user's column settings and saved searches. Changes
 * to labels need the sales role or an administrator, while settings and saved searches belong to
 * the calling user. Saved searches are kept in order by `place`, which is given when one is added
 * and dealt out anew when one is moved.
 */
import type { CompanyColset, CustomerColumn } from '../../src/customers/customers.types'
import { roleCodes } from '../../src/foundation/session/codes'
import { actions, data, done, refuse } from '../actions'
import { offers, payapplies } from '../flow/records'
import { isActiveUser, isAdmin, ownRecord } from '../people'
import { companyLevels, departments, users, type User } from '../seed/organisation'
import { trimmed } from '../texts'
import { worded } from '../wording'
import { chinaCities } from './cities'
import { sortableColumns } from './list'
import { areas, collects, companies, dictionaryEntries, labels, scales } from './records'

const columns =
  '客户编码,级别,第一联系人,标签,地区,进展,负责人,规模,类型,来源,信用额度,行业,近12月出运额,产品,备注'.split(
    ',',
  ) as CustomerColumn[]
const firstColumns = '客户编码,级别,第一联系人,标签,地区,进展,负责人,来源,近12月出运额'.split(',') as CustomerColumn[]

/**
 * The order of the spread matters: what the user has chosen replaces the first three values, while
 * the full lists come last, so that stored settings can't replace them.
 */
function colsetOf({ settings }: User): CompanyColset {
  const chosen = settings.companyColset as Partial<CompanyColset> | undefined
  return {
    companyColshows: firstColumns,
    sortCol: '最后联系',
    sortDir: 'desc',
    ...chosen,
    companyAllColshows: columns,
    companyAllColsorts: sortableColumns,
  }
}

interface TreeNode {
  id: number
  name: string
  type: '部门' | '人员'
  state?: 0 | 1
  children: TreeNode[]
}

/**
 * The cast lets one call serve three stores of different records, as only their `user_id` is
 * looked up.
 */
const hasRecords = ({ id }: User) =>
  [companies, offers, payapplies].some((documents) => (documents as typeof companies).by('user_id', id).length)

/**
 * A department with its people and the departments below it. People who have left stay as long as they have records, so
 * that these can be found. Departments without people are left out: without branches, they would look like people.
 */
function departmentNode(id: number): TreeNode {
  const people = users.filter((user) => user.depid === id && (isActiveUser(user.id) || hasRecords(user)))
  // Lower departments are built completely before the empty ones are filtered out. A department
  // without people of its own therefore stays if one below it has somebody: that branch is then
  // its one child.
  const below = departments
    .filter(({ parent_id }) => parent_id === id)
    .map((department) => departmentNode(department.id))
  return {
    id,
    name: departments.get(id)!.name,
    type: '部门',
    children: [
      ...people.map(({ id, cname, state }): TreeNode => ({ id, name: cname, type: '人员', state, children: [] })),
      ...below.filter(({ children }) => children.length),
    ],
  }
}

const collectsOf = (userId: number) =>
  collects.filter(({ user_id }) => user_id === userId).sort((one, other) => one.place - other.place)

/** All salespeople and administrators may change labels. */
function needSalesRole(user: User) {
  if (!user.roles.includes(roleCodes.sales) && !isAdmin(user)) refuse('您没有权限执行此操作')
}
const requiredName = (name: unknown) => trimmed(name) || refuse('名称不能为空')

actions({
  'company/beforeCompanyDetailInit': () =>
    data({
      companydictlist: dictionaryEntries(),
      labellist: labels.rows,
      levellist: companyLevels.rows,
      areaCascader: worded(chinaCities),
    }),

  'setting/getCompanyDict': () => data(dictionaryEntries()),
  'setting/getCompanySource': () => data(dictionaryEntries('source')),
  'setting/getCompanyScaleList': () => data(scales.rows),
  'setting/getAreaList': () => data(areas.rows),
  'user/getDepuserTree': () => data(departmentNode(departments.rows[0].id)),

  'setting/getCompanyColset': ({ user }) => data(colsetOf(user)),
  'setting/updateCompanyColSet'({ args, user }) {
    const { companyColshows, sortCol, sortDir } = args
    // Only the user's choices are stored, not the full lists, which colsetOf adds to each answer.
    // The other settings are spread in below, or saving would lose them.
    const companyColset = { companyColshows, sortCol, sortDir }
    return data(colsetOf(users.save({ id: user.id, settings: { ...user.settings, companyColset } })))
  },

  'CompanyLabel/gets': () => data(labels.rows),
  'CompanyLabel/add'({ args, user }) {
    needSalesRole(user)
    return data(labels.add({ name: requiredName(args.name), color: args.color ?? '' }))
  },
  'CompanyLabel/edit'({ args, user }) {
    needSalesRole(user)
    const { id } = labels.get(args.id) ?? refuse('标签不存在或已被删除')
    return data(labels.save({ id, name: requiredName(args.name), color: args.color ?? '' }))
  },
  'CompanyLabel/del'({ args, user }) {
    needSalesRole(user)
    labels.remove(args.id)
    return done()
  },

  'user/getCompanySearchCollects': ({ user }) => data(collectsOf(user.id)),
  'user/addCompanySearchCollect'({ args, user }) {
    const name = requiredName(args.name)
    const querys = JSON.stringify(args.querys ?? {})
    // A new search goes to the end: places 1, 2 and 5 give 6. The 0 makes the first one get 1,
    // since Math.max without numbers is -Infinity.
    const place = Math.max(0, ...collectsOf(user.id).map((collect) => collect.place)) + 1
    return data(collects.add({ name, querys, place, user_id: user.id, createTime: Math.floor(Date.now() / 1000) }))
  },
  'user/updateCompanySearchCollectName'({ args, user }) {
    // The id comes from the record that ownRecord returns for this user, not straight from the
    // request.
    return data(collects.save({ id: ownRecord({ user }, collects, args.id).id, name: requiredName(args.name) }))
  },
  'user/delCompanySearchCollect'({ args, user }) {
    collects.remove(ownRecord({ user }, collects, args.id).id)
    return done()
  },
  /** Moves a set (`oldid`) to the place of another (`newid`). */
  'user/sortCompanySearchCollect'({ args, user }) {
    const order = collectsOf(user.id).map(({ id }) => id)
    // The target place is read before the set is taken out. With the order 1, 2, 3, 4, moving 1 to
    // 3 gives place 2, counted from 0, and so 2, 3, 1, 4; moving 4 to 2 gives 1, 4, 2, 3. A set
    // moved down thus lands behind the other, a set moved up before it.
    const to = order.indexOf(ownRecord({ user }, collects, args.newid).id)
    const moved = ownRecord({ user }, collects, args.oldid).id
    order.splice(order.indexOf(moved), 1)
    order.splice(to, 0, moved)
    // All places are numbered again from 1, which also closes the gaps that deleted sets have
    // left.
    order.forEach((id, place) => collects.save({ id, place: place + 1 }))
    return done()
  },
})
