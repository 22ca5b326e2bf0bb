/*
 * Checks the texts and sizes that the customer's figures are shown with, including missing rates
 * and the limits between bubble sizes.
 */
import { expect, test } from 'vitest'
import { bubbleSize, rateText, totalGrowth } from './figures'
import type { MonthRow } from './figures.api'

test.each([
  [0.125, '12.5%'],
  [0.07, '7%'],
  [-0.2857, '-28.57%'],
  [0, '0%'],
  [null, ''],
])('a growth of %s reads "%s"', (rate, text) => expect(rateText(rate)).toBe(text))

test.each([
  { months: [[8, 4, 1], [0, 4, -1]], text: '0%' }, // prettier-ignore
  { months: [[0, 4, -1], [6, 0, null]], text: '50%' }, // prettier-ignore
  { months: [[2, 4, -0.5], [0, 5, null]], text: '-50%' }, // prettier-ignore
  { months: [[3, 0, null]], text: '' },
])('a sum has the growth of the months that are over: $months', ({ months, text }) => {
  // Builds rows with the field names that `totalGrowth` derives from `count`. In the second case 6
  // against 4 gives 50%; in the third, the month with 5 last year and no growth is left out, so 2
  // against 4 gives -50%.
  const rows = months.map(([count, count2, rcount], month) => ({ month, count, count2, rcount }))
  expect(totalGrowth(rows as MonthRow[], 'count')).toBe(text)
})

test.each([
  [0, 0],
  [1, 10],
  [10_000, 10],
  [10_001, 10],
  [39_999, 11],
  [1_800_000, 100],
  [1_999_999, 109],
  [2_000_000, 100],
])('an amount of %i has a bubble of %i pixels', (amount, size) => expect(bubbleSize(amount)).toBe(size))
