import dayjs from 'dayjs'
import { waybills } from './records'

const rounded = (amount: number) => Math.round(amount * 100) / 100

/** Customer id → amount shipped in the last twelve months, in the base currency. */
export function shippedLastYear(): Map<number, number> {
  const since = dayjs().subtract(1, 'year').unix()
  const sums = new Map<number, number>()
  for (const { company_id, createTime, totalPrice, rate } of waybills.rows) {
    if (createTime >= since) sums.set(company_id, rounded((sums.get(company_id) ?? 0) + totalPrice * rate))
  }
  return sums
}
