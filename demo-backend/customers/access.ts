import { hasId } from '../../src/customers/ids'
import { refuse, type Call } from '../actions'
import { isAdmin, isManager, may, staffOf, userName } from '../people'
import { idList } from '../records'
import type { User } from '../seed/organisation'
import { companies, poolSettings, type StoredCompany } from './records'

/** Whom the public pool and the search for customers are for. */
export const worksInSales = (user: User) => may(user, 'sell', 'manageSales', 'administer')

/** In a list: a customer of one's own people, a shared one, or one of the public pool. */
export const maySeeCompany = (user: User, company: StoredCompany, staff = staffOf(user)) =>
  company.isOpen ? worksInSales(user) : staff.has(company.user_id) || hasId(company.shareids, user.id)

const isShut = (user: User, { isOpen }: StoredCompany) => !!isOpen && !isAdmin(user) && !poolSettings.rows[0].showtab
/** With what was written to him and sold to him: the organisation may keep that of the pool's customers from salespeople. */
export const mayOpenCompany = (user: User, company?: StoredCompany) =>
  !!company && maySeeCompany(user, company) && !isShut(user, company)

/** A customer that the caller may look at. */
export function visibleCompany({ user }: Pick<Call, 'user'>, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (mayOpenCompany(user, company)) return company
  if (!company.isOpen) refuse('此客户属于{}，您没有权限查看', userName(company.user_id))
  return refuse(worksInSales(user) ? '管理员已设置只允许查看公司信息' : '您没有权限执行此操作')
}

export const mayChangeCompany = (user: User, { isOpen, user_id }: StoredCompany) =>
  isOpen ? isAdmin(user) || isManager(user) : staffOf(user).has(user_id)

/** A customer that the caller may change. */
export function editableCompany({ user }: Call, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (mayChangeCompany(user, company)) return company
  return company.isOpen
    ? refuse('客户在公海中，请先领取')
    : refuse('此客户属于{}，您没有权限修改', userName(company.user_id))
}

export const joinNames = (list: StoredCompany[]) => list.map(({ name }) => name).join(', ')
/** The named customers; refuses before anything changes when some of them aren't the caller's. */
export function editableCompanies(call: Call, ids: unknown): StoredCompany[] {
  const list = idList(ids).map((id) => companies.get(id) ?? refuse('客户不存在或已被删除'))
  const others = list.filter((company) => !mayChangeCompany(call.user, company))
  if (others.length > 1) refuse('您没有权限修改这些客户：{}', joinNames(others))
  if (others.length) editableCompany(call, others[0].id)
  return list.length ? list : refuse('请先选择客户')
}

/** As the contacts, so the telephone number. */
export const maySeePhone = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showphone === 1

/** The organisation may keep the contacts of pool customers from everybody but administrators. */
export const maySeeContacts = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showcontact === 1
