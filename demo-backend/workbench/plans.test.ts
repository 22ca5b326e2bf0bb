/*
 * Runs lastDue on plans whose dates fall on the 31st or on 29 February, or that don't repeat, with
 * the reference day just before and on the turning points.
 */
import { expect, test } from 'vitest'
import { lastDue } from './plans'

// Third row: three days after 2026-02-25 is 2026-02-28, the leap day's date in a common year.
test.each([
  ['每月', '2026-01-31', 0, '2026-02-27', '2026-01-31'],
  ['每月', '2026-01-31', 0, '2026-02-28', '2026-02-28'],
  ['每年', '1984-02-29', 3, '2026-02-25', '2026-02-28'],
  ['每年', '1984-05-06', 0, '2026-05-05', '2025-05-06'],
  [undefined, '2026-03-01', 0, '2026-06-01', '2026-03-01'],
  [undefined, '2026-03-01', 2, '2026-02-26', ''],
] as const)(
  'a plan (%s) from %s on, with reminders %i days before: on %s, the last reminder was for %s',
  (remindCycle, remindDate, advanceDay, day, due) => {
    expect(lastDue({ remindDate, remindCycle, advanceDay }, day)).toBe(due)
  },
)
