import { hasId } from '../../src/customers/ids'
import { refuse, type Call } from '../actions'
import { isAdmin, isManager, may, staffOf, userName } from '../people'
import { idList } from '../records'
import type { User } from '../seed/organisation'
import { companies, poolSettings, type StoredCompany } from './records'

/** Users who may use the public pool and search for duplicates. */
export const worksInSales = (user: User) => may(user, 'sell', 'manageSales', 'administer')

/** Whether lists show the user a customer: one of his staff, one shared with him, or one of the public pool. */
export const maySeeCompany = (user: User, company: StoredCompany, staff = staffOf(user)) =>
  company.isOpen ? worksInSales(user) : staff.has(company.user_id) || hasId(company.shareids, user.id)

const isRestricted = (user: User, { isOpen }: StoredCompany) =>
  !!isOpen && !isAdmin(user) && !poolSettings.rows[0].showtab
/**
 * Whether the user may open a customer, with his mails and orders. The organisation can restrict this to administrators
 * for customers of the public pool.
 */
export const mayOpenCompany = (user: User, company?: StoredCompany) =>
  !!company && maySeeCompany(user, company) && !isRestricted(user, company)

export function visibleCompany({ user }: Pick<Call, 'user'>, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (mayOpenCompany(user, company)) return company
  if (!company.isOpen) refuse('此客户属于{}，您没有权限查看', userName(company.user_id))
  return refuse(worksInSales(user) ? '管理员已设置只允许查看公司信息' : '您没有权限执行此操作')
}

export const mayChangeCompany = (user: User, { isOpen, user_id }: StoredCompany) =>
  isOpen ? isAdmin(user) || isManager(user) : staffOf(user).has(user_id)

export function editableCompany({ user }: Call, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (mayChangeCompany(user, company)) return company
  return company.isOpen
    ? refuse('客户在公海中，请先领取')
    : refuse('此客户属于{}，您没有权限修改', userName(company.user_id))
}

export const joinNames = (list: StoredCompany[]) => list.map(({ name }) => name).join(', ')
/** The customers with these ids. Refuses if the caller may not change one of them. */
export function editableCompanies(call: Call, ids: unknown): StoredCompany[] {
  const list = idList(ids).map((id) => companies.get(id) ?? refuse('客户不存在或已被删除'))
  const others = list.filter((company) => !mayChangeCompany(call.user, company))
  if (others.length > 1) refuse('您没有权限修改这些客户：{}', joinNames(others))
  if (others.length) editableCompany(call, others[0].id)
  return list.length ? list : refuse('请先选择客户')
}

/** The organisation can hide the phone numbers of customers in the pool from everybody but administrators. */
export const maySeePhone = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showphone === 1

/** The same for their contacts. */
export const maySeeContacts = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showcontact === 1
