import { cents, exact } from '../flow/amounts'
import type { Fact } from '../flow/facts'

export const baseOf = (facts: Pick<Fact, 'base'>[]) => cents(facts.reduce((sum, { base }) => sum + base, 0))
export const quantityOf = (facts: Fact[]) => exact(facts.reduce((sum, { quantity }) => sum + quantity, 0))

export const ofPeople = <One extends Pick<Fact, 'user_id'>>(facts: One[], people: Set<number>) =>
  facts.filter(({ user_id }) => people.has(user_id))
export const inYear = (facts: Fact[], year: unknown) => facts.filter(({ date }) => date.startsWith(`${year}-`))

/** By what `keyOf` names; rows without a name are left out. */
export function groupsOf<Row, Key>(rows: Row[], keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else if (key) groups.set(key, [row])
  }
  return groups
}

/** The facts of each month, January first, whatever the year. */
export function monthsOf(facts: Fact[]): Fact[][] {
  const months: Fact[][] = Array.from({ length: 12 }, () => [])
  for (const fact of facts) months[Number(fact.date.slice(5, 7)) - 1].push(fact)
  return months
}
