import { cents, roundFloat } from '../flow/amounts'
import type { Fact } from '../flow/facts'
import type { People } from '../flow/lists/conditions'
import { groupsOf } from '../lists'

export const totalAmount = (facts: Pick<Fact, 'base'>[]) => cents(facts.reduce((sum, { base }) => sum + base, 0))
export const totalQuantity = (facts: Fact[]) => roundFloat(facts.reduce((sum, { quantity }) => sum + quantity, 0))

export const ofPeople = <Row extends Pick<Fact, 'user_id' | 'date'>>(facts: Row[], people: People) =>
  facts.filter(({ user_id, date }) => people.has(user_id, date))
export const inYear = (facts: Fact[], year: unknown) => facts.filter(({ date }) => date.startsWith(`${year}-`))

/** Groups the rows by their key; rows with an empty key are left out. */
export const namedGroups = <Row, Key>(rows: Row[], keyOf: (row: Row) => Key) => groupsOf(rows.filter(keyOf), keyOf)

/** The facts by month, January first; those of several years fall into the same twelve. */
export function monthsOf(facts: Fact[]): Fact[][] {
  const months: Fact[][] = Array.from({ length: 12 }, () => [])
  for (const fact of facts) months[Number(fact.date.slice(5, 7)) - 1].push(fact)
  return months
}
