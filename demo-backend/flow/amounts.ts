import { round } from '../../src/foundation/util/decimals'
import { progressStates } from '../../src/foundation/util/stateCodes'

/** Quantities and sums without what binary fractions leave behind: 7 pieces out of boxes of 3 are 7 again. */
export const roundFloat = (value: number) => Math.round(value * 1e6) / 1e6
/** The client multiplies exactly: 0.025 × 3 is 0.075 there, not 0.07500000000000001, which would round to another cent. */
export const cents = (value: number) => round(Number(value.toPrecision(15)), 2)

export function sumOf<T>(rows: readonly T[], value: (row: T) => number): number {
  let sum = 0
  for (const row of rows) sum += value(row)
  return roundFloat(sum)
}

/** An amount in the currency of a document: unchanged if it is the same, else by both rates to the base currency. */
export const converted = (
  amount: number,
  from: [currency: string, rate: number],
  to: [currency: string, rate: number],
) => (from[0] === to[0] ? amount : cents((amount * from[1]) / to[1]))

/**
 * Quantities have four decimals: 100 pieces are 8.3333 cartons of 12, or 99.9996 pieces. What the largest of the
 * units can't tell isn't missing. Counts are in standard units.
 */
export const snapToTotal = (count: number, all: number, ...units: number[]) =>
  Math.abs(all - count) < Math.max(...units) / 10_000 ? all : count

export type Progress = 0 | 1 | 2
export const progress = (done: number, all: number): Progress =>
  done <= 0 ? progressStates.none : done < all ? progressStates.part : progressStates.all
/** Of a whole document; lines that need nothing are as good as done. */
export const combineProgress = (states: number[]): Progress =>
  states.every((state) => state === progressStates.none)
    ? progressStates.none
    : states.every((state) => state >= progressStates.all)
      ? progressStates.all
      : progressStates.part

/** The day so many days later. None, if somebody has typed a telephone number for them: lists must go on. */
export function addDays(date: string, count: number): string {
  const day = new Date(date.slice(0, 10))
  day.setUTCDate(day.getUTCDate() + count)
  return Math.abs(day.getUTCFullYear()) < 10_000 ? day.toISOString().slice(0, 10) : ''
}

export const numberFormat = new Intl.NumberFormat('en-US', { maximumFractionDigits: 4 })
export const money = (currency: string, amount: number) => `${currency} ${numberFormat.format(amount)}`
