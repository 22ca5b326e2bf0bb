import { Util, percent, type Numeric } from '@/foundation/util'

const { AccAddArr, AccDiv, accMul } = Util.Operation

/** 0.125 → 12.5%; empty if there is no rate, because the year before had no figure. */
export const rateText = (rate: Numeric) => percent(rate == null || rate === '' ? '' : accMul(rate, 100))

/** The average of twelve months, even if some of them have no rate. */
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
