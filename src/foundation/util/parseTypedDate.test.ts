/*
 * Checks which typed texts are read as dates and how a missing year is chosen, always with a fixed
 * `now`, so that the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import { parseTypedDate } from './parseTypedDate'
import { Util } from './util'

/**
 * Months count from 0, so this is 5 March. The odd time would show up in a result that took it
 * over.
 */
const tuesday = new Date(2024, 2, 5, 8, 4, 9, 7)

test.each([
  // Typed text, date.
  ['2026-3-5', '2026-03-05 00:00:00'],
  ['2026/12/24 8:30', '2026-12-24 08:30:00'],
  [' 20261224 ', '2026-12-24 00:00:00'],
  ['2028年2月29日 23:59:59', '2028-02-29 23:59:59'],
  ['7-24', '2024-07-24 00:00:00'],
  ['１２．２４', '2023-12-24 00:00:00'],
  ['3。1', '2024-03-01 00:00:00'],
  ['2026、12、5', '2026-12-05 00:00:00'],
  ['24.12.2026', '2026-12-24 00:00:00'],
  ['31/1/2026 8:30', '2026-01-31 08:30:00'],
  ['05.06.2026', ''],
  ['31.11.2026', ''],
  ['2026-2-30', ''],
  ['24-12', ''],
  ['05-06-26', ''],
  ['2-24 24:00', ''],
  ['2026', ''],
  ['tomorrow', ''],
])('"%s", typed in March 2024, is %j', (text, expected) => {
  const date = parseTypedDate(text, undefined, tuesday)
  expect(date ? Util.dateFormat(date) : '').toBe(expected)
})

// The nearest year is chosen before the day is checked: 29 February becomes 1 March 2027, which is
// refused, and 2028 isn't tried.
test.each([
  ['1-5', '2026-12-26', '2027-01-05'],
  ['12-28', '2027-01-04', '2026-12-28'],
  ['2-29', '2026-12-26', ''],
])('"%s", typed on %s where any day fits, is %j', (text, now, expected) => {
  // With a time the text is read as local time; a bare date would be UTC.
  const date = parseTypedDate(text, () => true, new Date(now + 'T09:00'))
  expect(date ? Util.dateFormat(date, 'yyyy-MM-dd') : '').toBe(expected)
})

// A typed year is kept without asking `fits`, as the last row shows.
test.each([
  ['1-20', '2024-03-05', '2025-01-20'],
  ['3-5', '2024-03-05', '2024-03-05'],
  ['2023-1-2', '2023-12-29', '2023-01-02'],
])('"%s", typed in March 2024 where only days from %s on fit, is %s', (text, from, expected) => {
  expect(
    Util.dateFormat(
      parseTypedDate(text, (day) => day >= new Date(from + 'T00:00'), tuesday)!,
      'yyyy-MM-dd',
    ),
  ).toBe(expected)
})
