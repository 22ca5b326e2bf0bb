import { hasId } from '../../src/customers/ids'
import { refuse, type Call } from '../actions'
import { isAdmin, isManager, staffOf, userName } from '../people'
import type { User } from '../seed/organisation'
import { companies, poolSettings, type StoredCompany } from './records'

export const maySee = (user: User, company: StoredCompany, staff = staffOf(user)) =>
  staff.has(company.user_id) || hasId(company.shareids, user.id)

/** A customer that the caller may look at; those of the public pool are everybody's, unless the organisation shuts them. */
export function seenCompany({ user }: Call, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (!company.isOpen && !maySee(user, company)) refuse('此客户属于{}，您没有权限查看', userName(company.user_id))
  if (company.isOpen && !isAdmin(user) && !poolSettings.rows[0].showtab) refuse('管理员已设置只允许查看公司信息')
  return company
}

export const mayChange = (user: User, { isOpen, user_id }: StoredCompany) =>
  isOpen ? isAdmin(user) || isManager(user) : staffOf(user).has(user_id)

/** A customer that the caller may change. */
export function ownCompany({ user }: Call, id: unknown): StoredCompany {
  const company = companies.get(id) ?? refuse('客户不存在或已被删除')
  if (mayChange(user, company)) return company
  return company.isOpen
    ? refuse('客户在公海中，请先领取')
    : refuse('此客户属于{}，您没有权限修改', userName(company.user_id))
}

/** As the contacts, so the telephone number. */
export const phoneShown = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showphone === 1

/** The organisation may keep the contacts of pool customers from everybody but administrators. */
export const contactsShown = ({ user }: Pick<Call, 'user'>, company: StoredCompany) =>
  !company.isOpen || isAdmin(user) || poolSettings.rows[0].showcontact === 1
