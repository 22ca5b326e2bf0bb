import dayjs from 'dayjs'
import type { Call } from '../../actions'
import { companies } from '../../customers/records'
import { inRange, holds } from '../../lists'
import { departmentOn, departmentsBelow, isManager, staffOf } from '../../people'
import { users, type User } from '../../seed/organisation'
import { keepsBooks } from '../access'
import { firstOrders } from '../facts'
import { suppliers } from '../records'

export type Asker = Pick<Call, 'user' | 'language'>

/** People whose figures reports show to this user. */
export const peopleInReports = (user: User) =>
  keepsBooks(user) ? users.rows : users.filter(({ id }) => staffOf(user).has(id))

/** Whose figures of a day ("yyyy-MM-dd", or with its time) are meant; without one, of today. */
export interface People {
  has(userId: number, date?: string): boolean
}

const present = (user: User): People => new Set(peopleInReports(user).map(({ id }) => id))

/** Sums that open no list: a leader's departments keep what was brought to them by whoever has left his people since. */
export function peopleInSums(user: User): People {
  if (keepsBooks(user) || !isManager(user)) return present(user)
  const led = departmentsBelow(user.depid)
  return { has: (userId, date) => led.includes(departmentOn(userId, date)) }
}

/** Those of them that a report's figure was about: a person, or a department with all below it and who worked there then. */
export function selectedPeople(type: unknown, typeid: unknown, user: User, people = present(user)): People | undefined {
  const id = Number(typeid)
  if (!id) return
  if (type === '个人' || type === '人员') return { has: (userId) => userId === id && people.has(id) }
  const below = departmentsBelow(id)
  return { has: (userId, date) => people.has(userId, date) && below.includes(departmentOn(userId, date)) }
}

/** Documents keep the name that they were written to; whoever looks for somebody knows his present one. */
export const customerNames = (id: number, written: string) => [written, companies.get(id)?.name]
/** Customers pay under names of their own, or their company's. */
export function matchesPayer(payer: unknown, id: number) {
  const company = payer ? companies.get(id) : undefined
  return holds(payer, company?.payName, company?.name)
}
export const supplierNames = (id: number, written: string) => [written, suppliers.get(id)?.companyName]

/** Customers whose first order lies so many days back. */
export function matchesFirstOrder(query: { companyday?: string; companyday2?: string }): (company: number) => boolean {
  const { companyday: least, companyday2: most } = query
  if (!least && !most) return () => true
  const firsts = firstOrders()
  return (company) => firsts.has(company) && inRange(least, most, dayjs().diff(firsts.get(company), 'day'))
}
