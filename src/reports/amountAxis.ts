import { grouped } from '@/foundation/util'

/** An axis from 0 to the largest value. */
export function amountAxis(values: number[], name: string) {
  const max = Math.max(0, ...values)
  return {
    type: 'value',
    name,
    min: 0,
    max: max || undefined,
    minInterval: 1,
    axisLabel: { formatter: grouped, showMaxLabel: false },
  }
}

/** The same with about ten steps of whole hundreds. */
export const steppedAxis = (values: number[], name: string) => ({
  ...amountAxis(values, name),
  interval: 100 * Math.floor(Math.max(0, ...values) / 1000) || undefined,
})
