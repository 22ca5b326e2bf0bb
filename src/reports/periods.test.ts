/*
 * Checks the date ranges of the reports against tables of examples, with year, month and today
 * passed in so that the clock cannot change a result.
 */
import { expect, test } from 'vitest'
import { monthRange, rangeSince } from './periods'

// Day 0 of the following month is the last of this one: 29 in February 2024, 28 in 2025.
test.each([
  [2024, '2', false, '2024-02-01 2024-02-29'],
  [2025, '2', true, '2025-2-01 2025-2-28'],
  [2024, '10', true, '2024-10-01 2024-10-31'],
  [2024, '全年', true, '2024-01-01 2024-12-31'],
] as const)('%s, month %s (unpadded: %s): %s', (year, month, unpadded, range) =>
  expect(monthRange(year, month, unpadded).join(' ')).toBe(range),
)

// On a Sunday `day()` is 0, and (0 + 6) % 7 goes back six days.
test.each([
  ['本周', '2026-03-01', '2026-02-23'], // a Sunday
  ['本周', '2026-01-01', '2025-12-29'],
  ['本周', '2026-03-02', '2026-03-02'], // a Monday
  ['本月', '2026-03-31', '2026-03-01'],
  ['本年', '2026-03-31', '2026-01-01'],
] as const)('%s on %s begins on %s', (since, today, first) => expect(rangeSince(since, today)).toEqual([first, today]))
