import { Util, percent, type Numeric } from '@/foundation/util'

const { AccAddArr, AccDiv, accMul } = Util.Operation

/** 0.125 → 12.5%; nothing where there was nothing to compare with. */
export const rateText = (rate: Numeric) => percent(rate == null || rate === '' ? '' : accMul(rate, 100))

/** Over the whole year, also when some of its months have no rate. */
export function averageRate(rates: Numeric[]): string {
  const average = AccDiv(AccAddArr(rates), 12, 4)
  return average ? rateText(average) : ''
}

/** The width of an amount's bubble in pixels. */
export function bubbleSize(amount: number): number {
  if (!amount) return 0
  if (amount >= 2_000_000) return 100
  return amount <= 10_000 ? 10 : Math.floor(amount / 20_000) + 10
}
