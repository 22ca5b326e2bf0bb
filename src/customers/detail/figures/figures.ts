import { Util, percent, type Numeric } from '@/foundation/util'
import type { MonthRow } from './figures.api'

const { AccAddArr, AccDiv, accMul } = Util.Operation

/** 0.125 → 12.5%; empty if there is no rate, because the year before had no figure. */
export const rateText = (rate: Numeric) => percent(rate == null || rate === '' ? '' : accMul(rate, 100))

/** The growth of a figure's sum. Months that aren't over yet have no growth of their own and don't count. */
export function totalGrowth(rows: MonthRow[], name: string): string {
  const compared = rows.filter((row) => row['r' + name] != null || !Number(row[name + '2']))
  const [now, before] = [name, name + '2'].map((field) => AccAddArr(compared.map((row) => row[field])))
  return before ? rateText(AccDiv(now - before, before, 4)) : ''
}

/** The width of an amount's bubble in pixels. */
export function bubbleSize(amount: number): number {
  if (!amount) return 0
  if (amount >= 2_000_000) return 100
  return amount <= 10_000 ? 10 : Math.floor(amount / 20_000) + 10
}
