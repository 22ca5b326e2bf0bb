import {
  formatTotal,
  fromStandardUnits,
  isSameQuantity,
  round,
  toStandardUnits,
} from '../../src/foundation/util/decimals'
import { progressStates } from '../../src/foundation/util/stateCodes'

/** Removes the error of binary fractions from a quantity or a sum: 7.000000001 becomes 7. */
export const roundFloat = (value: number) => Math.round(value * 1e6) / 1e6
/** Rounds like the client, which multiplies exactly: 0.025 × 3 is 0.075. 0.07500000000000001 would be another cent. */
export const cents = (value: number) => round(Number(value.toPrecision(15)), 2)

export function sumOf<T>(rows: readonly T[], value: (row: T) => number): number {
  let sum = 0
  for (const row of rows) sum += value(row)
  return roundFloat(sum)
}

/** An amount in the currency of a document: unchanged if it is the same, else by both rates to the base currency. */
export const convertMoney = (
  amount: number,
  from: [currency: string, rate: number],
  to: [currency: string, rate: number],
) => (from[0] === to[0] ? amount : cents((amount * from[1]) / to[1]))

/** Divides so exactly that changing the currency back restores the old figure. Screens round it. */
export function divided(value: unknown, unit: number, digits = 12) {
  const result = Number(value) / unit
  const short = Number(result.toPrecision(digits - 3))
  const isShort = Math.abs(result - short) <= Math.abs(result) * 10 ** (1 - digits)
  return isShort ? short : Number(result.toPrecision(digits))
}

/** The quantity of a line in standard units. */
export const piecesOf = ({ count, beishu }: { count: number; beishu: number }) => toStandardUnits(count, beishu)

/**
 * How much of a line is done, in its unit, so that the rest is right: of 8.3333 boxes of 12, which were 100 pieces, 40 pieces
 * leave 5 boxes. `units`: the sizes of the units in which the pieces were entered.
 */
export function doneOf(count: number, beishu: number, pieces: number, ...units: number[]) {
  if (!pieces) return 0
  const left = toStandardUnits(count, beishu) - pieces
  // Quantities have four decimals: 33.333 metres are 0.6667 rolls of 50, and these are 33.335 metres.
  const isRounded = Math.abs(left) < Math.max(beishu, ...units) / 10_000
  if (isRounded || isSameQuantity(count, beishu, pieces)) return count
  return roundFloat(count - fromStandardUnits(roundFloat(left), beishu, ...units))
}

export type Progress = 0 | 1 | 2
export const progress = (done: number, all: number): Progress =>
  done <= 0 ? progressStates.none : done < all ? progressStates.part : progressStates.all
/** The progress of a document from that of its lines. Lines that need nothing count as done. */
export const combineProgress = (states: number[]): Progress =>
  states.every((state) => state === progressStates.none)
    ? progressStates.none
    : states.every((state) => state >= progressStates.all)
      ? progressStates.all
      : progressStates.part

/** The date `count` days later; empty if a user has typed something like a phone number: lists must still work. */
export function addDays(date: string, count: number): string {
  const day = new Date(date.slice(0, 10))
  day.setUTCDate(day.getUTCDate() + count)
  return Math.abs(day.getUTCFullYear()) < 10_000 ? day.toISOString().slice(0, 10) : ''
}

export const numberFormat = new Intl.NumberFormat('en-US', { maximumFractionDigits: 4 })
export const money = (currency: string, amount: number) => `${currency} ${formatTotal(amount)}`
