/*
 * Pins the week grid of a month and the grid lines an entry gets in each week.
 */
import { expect, test } from 'vitest'
import { entriesIn, weeksOf } from './month'

// February 2026 starts on a Sunday, so six January days precede it: 34 cells need five weeks.
test.each([
  ['2026-02-10', '2026-01-26', '2026-03-01', 5],
  ['2027-02-28', '2027-02-01', '2027-02-28', 4],
  ['2026-08-31', '2026-07-27', '2026-09-06', 6],
])('the month of %s is shown from %s to %s', (day, first, last, count) => {
  const weeks = weeksOf(day)
  expect([weeks[0][0], weeks.at(-1)![6], weeks.length]).toEqual([first, last, count])
})

test('an entry covers all its days, also if they are in two weeks', () => {
  const item = { id: 1, title: 'Fair', state: 1, startDate: '2026-03-31', endDate: '2026-04-07' }
  const spans = weeksOf('2026-04-01').map((week) => entriesIn(week, [item] as never).map(({ from, to }) => [from, to]))
  expect(spans).toEqual([[[2, 8]], [[1, 3]], [], [], []])
})
