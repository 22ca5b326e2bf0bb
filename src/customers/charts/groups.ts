import { t } from '@/foundation'
import { percent } from '@/foundation/util'
import type { CompanyRow } from '../customers.types'

/** The properties by which customers are counted: the field, and whether its values are translated. */
export const groupings = {
  客户级别: ['levelName', false],
  客户类型: ['type', true],
  客户来源: ['source', true],
  客户行业: ['industry', false],
  客户地区: ['countryName', true],
  客户规模: ['scale', true],
} as const
export type Grouping = keyof typeof groupings

/** The slices of the pie chart, one for each value. Customers without a value don't count. */
export function countBy(customers: CompanyRow[], grouping: Grouping) {
  const [field, translated] = groupings[grouping]
  const counts = new Map<string, number>()
  for (const customer of customers) {
    const value = customer[field]
    if (value) counts.set(value, (counts.get(value) ?? 0) + 1)
  }
  return [...counts].map(([name, value]) => ({ name: translated ? t(name) : name, value }))
}

/** A percentage with two decimals; 0 if the whole is 0. */
export const share = (part: number, whole: number) => percent((whole ? (part / whole) * 100 : 0).toFixed(2))
