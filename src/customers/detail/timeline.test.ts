// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { session, type SessionUser } from '@/foundation'
import type { CompanyDynamic } from '../customers.types'
import { mayOpenTab } from './tabs'
import { currentPeriod, isChangeable, weekRange, withKeyword } from './timeline'

/**
 * Replaces the session's user with one that has just these rights. The session outlives a test, so
 * a test that depends on rights logs in first.
 */
const logIn = (...auths: number[]) => (session.user = { auths } as unknown as SessionUser)

// For 2025, January 1 has `getDay()` 3, so week 2 ends on day 1 + 14 - 3 = 12 and starts on day 6.
// Week 53 would end on day 369, in the next year, and is cut at December 31.
test.each([
  // The first of January is a Wednesday, a Sunday, a Monday; a leap year; a number that is no week.
  [2025, 1, '2025-01-01 至 2025-01-05'],
  [2025, 2, '2025-01-06 至 2025-01-12'],
  [2025, 53, '2025-12-29 至 2025-12-31'],
  [2023, 1, '2023-01-01 至 2023-01-08'],
  [2023, 2, '2023-01-09 至 2023-01-15'],
  [2024, 1, '2024-01-01 至 2024-01-07'],
  [2024, 9, '2024-02-26 至 2024-03-03'],
  [2026, 2026, ''],
])('in %i, week %i runs %s', (year, week, range) => expect(weekRange(year, week)).toBe(range))

test("today's week is the one whose range includes today", () => {
  for (const day of ['2023-01-01', '2023-01-09', '2024-02-29', '2025-01-05', '2025-01-06', '2025-12-31']) {
    // With a time but no zone, the text is read as local time. A date alone would mean midnight
    // UTC, which is still the day before in zones west of it.
    const today = new Date(`${day}T12:00`)
    const [first, last] = weekRange(today.getFullYear(), currentPeriod('week', today)).split(' 至 ')
    // Dates written as yyyy-MM-dd sort as text in the order of time, so plain comparison is
    // enough.
    expect([first <= day, day <= last], day).toEqual([true, true])
  }
})

test('a keyword finds entries that contain it, with the same capital letters', () => {
  // Each type has its searched text in another field. The last entry differs only in its small
  // letters and must not be found.
  const items = [
    { type: 1, data: { content: 'sent samples for PI2604' } },
    { type: 2, data: { offer_number: 'PI2604' } },
    { type: 2, data: { offer_number: 'SO2604' } },
    { type: 3, data: { body: 'pi2604?' } },
  ] as CompanyDynamic[]
  expect(withKeyword(items, 'PI2604')).toEqual(items.slice(0, 2))
  expect(withKeyword(items, '')).toEqual(items)
})

test('notes can be changed for a day, and all follow-ups by users with the right for it', () => {
  // A fixed time puts the limit at noon on March 9: a note from 13:00 that day can still be
  // changed, one from 11:00 can't.
  const now = new Date('2026-03-10T12:00:00')
  const canChange = (type: number, gmt_create: string) => isChangeable({ type, gmt_create }, now)
  logIn()
  expect(canChange(3, '2026-03-09 13:00:00')).toBe(true)
  expect([
    canChange(3, '2026-03-09 11:00:00'),
    canChange(3, '2026/3/9 9:5:1'),
    canChange(1, '2026-03-10 11:00:00'),
  ]).not.toContain(true)
  // The entry is years old and no note, so only the user's right can allow the change.
  logIn(338)
  expect(canChange(1, '2020-01-01 00:00:00')).toBe(true)
})

// Without a pool there is no restriction. A pool without `showtab` counts as shut, because
// `Number(undefined)` is NaN and so false.
test.each([
  ['a customer of one’s own', [], undefined, true],
  ['the pool, kept shut', [], { showtab: 0 }, false],
  ['the pool, without settings', [], {}, false],
  ['the pool, open', [], { showtab: 1 }, true],
  ['the pool for an administrator', [116], { showtab: 0 }, true],
] as const)('beyond the first tab: %s', (_name, auths, pool, allowed) => {
  logIn(...auths)
  expect(mayOpenTab('2', pool)).toBe(allowed)
  expect(mayOpenTab('1', pool)).toBe(true)
})
