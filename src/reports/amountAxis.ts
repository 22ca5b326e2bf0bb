import { formatNumber } from '@/foundation/util'

/** Some may be empty, as a month without purchases; without a largest value the whole chart would be. */
export const largest = (values: (number | undefined)[]) => Math.max(0, ...values.map((value) => value ?? 0))

/** An axis from 0 to the largest value. */
export function amountAxis(values: number[], name: string) {
  const max = largest(values)
  return {
    type: 'value',
    name,
    min: 0,
    max: max || undefined,
    minInterval: 1,
    axisLabel: { formatter: formatNumber, showMaxLabel: false },
  }
}

/** The same with about ten steps of whole hundreds. */
export const steppedAxis = (values: number[], name: string) => ({
  ...amountAxis(values, name),
  interval: 100 * Math.floor(largest(values) / 1000) || undefined,
})
