import dayjs from 'dayjs'
import type { Call } from '../../actions'
import { comparePayer } from '../../customers/companyNames'
import { companies } from '../../customers/records'
import { inRange, holds } from '../../lists'
import { departmentOn, departmentsBelow, isManager, staffOf } from '../../people'
import { users, type User } from '../../seed/organisation'
import { keepsBooks } from '../access'
import { firstDeals } from '../facts'
import { suppliers } from '../records'

export type Asker = Pick<Call, 'user' | 'language'>

/** People whose figures reports show to this user. */
export const peopleInReports = (user: User) =>
  keepsBooks(user) ? users.rows : users.filter(({ id }) => staffOf(user).has(id))

/** The people whose figures count on a day ("yyyy-MM-dd", also with a time), or today. */
export interface People {
  has(userId: number, date?: string): boolean
}

const presentPeople = (user: User): People => new Set(peopleInReports(user).map(({ id }) => id))

/** People for sums that open no list. A manager's departments keep the figures of people who have left them since. */
export function peopleInSums(user: User): People {
  if (keepsBooks(user) || !isManager(user)) return presentPeople(user)
  const led = departmentsBelow(user.depid)
  return { has: (userId, date) => led.includes(departmentOn(userId, date)) }
}

/**
 * The people whom a report's figure is about: a person, or everybody who was in a department or below it on that day.
 */
export function selectedPeople(
  type: unknown,
  typeid: unknown,
  user: User,
  people = presentPeople(user),
): People | undefined {
  const id = Number(typeid)
  if (!id) return
  if (type === '个人' || type === '人员') return { has: (userId) => userId === id && people.has(id) }
  const below = departmentsBelow(id)
  return { has: (userId, date) => people.has(userId, date) && below.includes(departmentOn(userId, date)) }
}

/** The names by which a document is found: the customer's when it was `written`, and his present one. */
export const customerNames = (id: number, written: string) => [written, companies.get(id)?.name]
/** Whether a customer pays under this name, or a part of it: his company's, or another that he has paid under. */
export function matchesPayer(payer: unknown, id: number) {
  const company = payer ? companies.get(id) : undefined
  return holds(payer, company?.payName, company?.name) || (!!company && comparePayer(String(payer), company) === 'same')
}
export const supplierNames = (id: number, written: string) => [written, suppliers.get(id)?.companyName]

/** Filters customers by the days since their first order. */
export function matchesFirstOrder(query: { companyday?: string; companyday2?: string }): (company: number) => boolean {
  const { companyday: least, companyday2: most } = query
  if (!least && !most) return () => true
  const firsts = firstDeals()
  return (company) => firsts.has(company) && inRange(least, most, dayjs().diff(firsts.get(company), 'day'))
}
