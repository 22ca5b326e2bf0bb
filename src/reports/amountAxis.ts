import { formatNumber } from '@/foundation/util'

/**
 * The largest value. A month without purchases has none, which must not turn the result into `NaN`: the chart would be
 * empty.
 */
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

/** An axis from 0 to the largest value with about ten steps, each a multiple of 100. */
export const steppedAxis = (values: number[], name: string) => ({
  ...amountAxis(values, name),
  interval: 100 * Math.floor(largest(values) / 1000) || undefined,
})
