/*
 * Checks both highlighting rules against a fixed clock, with dates given as offsets in days from
 * it, so the results don't depend on the day of the run.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { inspectionDue, paymentDue } from './dueDates'

const now = dayjs('2026-03-10 15:00')
const day = (ahead: number) => now.add(ahead, 'day').format('YYYY-MM-DD')

// Six days ahead is 2026-03-16; a week before that is midnight on 03-09, already past. State 2 is
// fully paid.
test.each([
  [6, 1, true],
  [6, 2, false],
  [10, 1, false],
  [-20, 0, true],
] as const)('a payment due in %i days, paid in state %i, is urgent: %s', (ahead, payState, urgent) => {
  expect(paymentDue({ payDate: day(ahead), payState }, now)).toBe(urgent)
  expect(paymentDue({ payDate: '', payState }, now)).toBe(false)
})

test.each([
  [3, 5, '', true],
  [3, 3, '', true],
  [0, 5, '', true],
  [3, 2, '', false],
  [-1, 5, '', false],
  [3, 0, '', false],
  [3, 5, '2026-03-09', false],
])(
  'an inspection in %i days, with a reminder %i days ahead, done on "%s", is urgent: %s',
  (ahead, remind, done, urgent) => {
    const dates = { preQualitytestDate: day(ahead), preQualitytestDateRemind: remind, actQualitytestDate: done }
    expect(inspectionDue(dates, now)).toBe(urgent)
  },
)
