import { t } from '@/foundation'
import { percent } from '@/foundation/util'
import type { CompanyRow } from '../customers.types'

/** What customers are counted by: the record's field, and whether its values are shown translated. */
export const groupings = {
  客户级别: ['levelName', false],
  客户类型: ['type', true],
  客户来源: ['source', true],
  客户行业: ['industry', false],
  客户地区: ['countryName', true],
  客户规模: ['scale', true],
} as const
export type Grouping = keyof typeof groupings

/** A slice for each value, in the order in which they first occur; customers without one don't count. */
export function countBy(customers: CompanyRow[], grouping: Grouping) {
  const [field, translated] = groupings[grouping]
  const counts = new Map<string, number>()
  for (const customer of customers) {
    const value = customer[field]
    if (value) counts.set(value, (counts.get(value) ?? 0) + 1)
  }
  return [...counts].map(([name, value]) => ({ name: translated ? t(name) : name, value }))
}

/** Two places; over nothing it is nothing. */
export const share = (part: number, whole: number) => percent((whole ? (part / whole) * 100 : 0).toFixed(2))
