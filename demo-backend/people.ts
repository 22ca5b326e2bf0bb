import { allows, roleCodes, type Act, type Right, type Role } from '../src/foundation/session/codes'
import { refuse, type Call } from './actions'
import { idList, type Collection, type Row } from './records'
import { departments, users, type User } from './seed/organisation'
import { today } from './time'

/** The service names rights and roles; the client shows the names translated. */
export const rightNames: Record<Right, string> = {
  administer: '管理员',
  sell: '销售',
  changeFollowUps: '删除跟进记录',
  exportCustomers: '导出客户',
  allotInquiries: '网站询盘分配',
  followOrders: '跟单',
  manageProducts: '产品管理',
  manageProductFiles: '产品文件管理',
  seeProfits: '敏感数据',
  seeCosts: '查看采购价',
  seeGuidePrices: '查看销售指导价',
  account: '财务',
  buy: '采购',
  manageSuppliers: '供应商管理',
  addDispatches: '新增发货单',
  manageQuality: '质检管理',
  superviseSales: '销售主管',
  headSales: '销售经理',
  approvePurchases: '采购审核',
  preapprovePayments: '付款初审',
  reapprovePayments: '付款复审',
}

export const roleNames: Record<Role, string> = {
  mainAccount: '主账号',
  sales: '销售员',
  merchandiser: '跟单员',
  documents: '单证员',
  buyer: '采购员',
  staff: '普通员工',
  shadow: '影子账号',
  inspector: '质检员',
}

export const may = ({ auths }: Pick<User, 'auths'>, ...acts: Act[]) => allows(auths, ...acts)
export const isAdmin = (user: User) => may(user, 'administer')
export const isManager = (user: User) => may(user, 'manageSales')

export const userName = (id?: number) => users.get(id)?.cname ?? ''

/** Whether a user has an account that isn't closed. */
export const isActiveUser = (id: unknown) => users.get(id)?.state === 1
export const worksAs = (id: unknown, role: Role) => isActiveUser(id) && users.get(id)!.roles.includes(roleCodes[role])

export const merchandisers = () => users.filter(({ id }) => worksAs(id, 'merchandiser')).map(({ id }) => id)
/** The users who follow a document: its merchandisers and, once all of them have left, every merchandiser. */
export function followersOf(mers: string, able = merchandisers()) {
  const chosen = idList(mers)
  return chosen.some((id) => able.includes(id)) ? chosen : [...chosen, ...able]
}

/** Whether a user keeps the warehouse and so dispatches goods of every shipment: he neither sells nor follows orders. */
export const keepsStock = (user: User) => may(user, 'addDispatches') && !may(user, 'sell', 'followOrders')

/** Whether the user follows a document. */
export function followedBy({ id }: Pick<User, 'id'>) {
  const able = merchandisers()
  return (mers: string) => followersOf(mers, able).includes(id)
}

/** The merchandisers that were chosen for a document. Users who follow it already may stay, even without the role. */
export function chosenMers(sent: unknown, { mers }: { mers: string }) {
  const [chosen, able] = [idList(sent), [...merchandisers(), ...idList(mers)]]
  if (!chosen.length || chosen.some((id) => !able.includes(id))) refuse('请选择跟单')
  return { mers: chosen.join(',') }
}

/** The department and all below it. */
export function departmentsBelow(id: number): number[] {
  const below = departments.filter((department) => department.parent_id === id)
  return [id, ...below.flatMap((department) => departmentsBelow(department.id))]
}

/** The department in which a user worked on a day: his figures stay there when he moves to another one. */
export function departmentOn(userId: number, date = today()): number {
  const { depid = 0, formerDepartments = [] } = users.get(userId) ?? {}
  return formerDepartments.find(({ until }) => date < until)?.depid ?? depid
}

/** The department itself or the next one above it that has a public pool; the topmost one always has. */
export function poolAbove(id: number): number {
  const department = departments.get(id)
  return !department || department.has_opensea ? id : poolAbove(department.parent_id)
}

/** The ids of the user and of all colleagues whose customers he may work on. */
export function staffOf(user: User): Set<number> {
  if (isAdmin(user)) return new Set(users.rows.map(({ id }) => id))
  if (!isManager(user)) return new Set([user.id])
  const led = departmentsBelow(user.depid)
  return new Set([user.id, ...users.filter(({ depid }) => led.includes(depid)).map(({ id }) => id)])
}

/** The user who is responsible for somebody's customers: himself or, once he has left, his closest superior. */
export function responsibleFor(id: number): number {
  if (isActiveUser(id)) return id
  const leaders = users.filter((user) => isActiveUser(user.id) && staffOf(user).has(id))
  return leaders.toSorted((one, other) => staffOf(one).size - staffOf(other).size)[0]?.id ?? id
}

/** A record that belongs to the caller. */
export function ownRecord<T extends Row & { user_id: number }>(
  { user }: Pick<Call, 'user'>,
  records: Collection<T>,
  id: unknown,
): T {
  const found = records.get(id)
  return found?.user_id === user.id ? found : refuse('记录不存在或已被删除')
}
