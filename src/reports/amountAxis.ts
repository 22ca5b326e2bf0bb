import { grouped } from '@/foundation/util'

/** An axis from 0 to the largest value, with about ten steps of whole hundreds. */
export function amountAxis(values: number[], name: string) {
  const max = Math.max(0, ...values)
  return {
    type: 'value',
    name,
    min: 0,
    max: max || undefined,
    minInterval: 1,
    interval: 100 * Math.floor(max / 1000) || undefined,
    axisLabel: { formatter: grouped, showMaxLabel: false },
  }
}
