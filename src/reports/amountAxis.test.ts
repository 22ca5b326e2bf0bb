/*
 * Checks that a missing month counts as 0: with 12,345 in the other month the axis ends there, and
 * its step is 100 × floor(12.345) = 1200.
 */
import { expect, test } from 'vitest'
import { amountAxis, steppedAxis } from './amountAxis'

test('a month without a figure doesn’t spoil the axis of the others', () => {
  const months = [undefined, 12_345] as number[]
  expect(amountAxis(months, 'CNY').max).toBe(12_345)
  expect(steppedAxis(months, 'CNY').interval).toBe(1200)
})
