// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { today, updateTodayAtMidnight } from './today'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2025-12-31T23:59:00') }))
afterEach(() => void vi.useRealTimers())

test('values computed from today change at midnight, and when a computer wakes up later', () => {
  updateTodayAtMidnight()
  // The module read the real date when it was imported, before the clock was faked; this event
  // makes it store the fake day.
  window.dispatchEvent(new Event('focus'))
  const year = computed(() => today().slice(0, 4))
  const day = computed(today)
  expect([year.value, day.value]).toEqual(['2025', '2025-12-31'])
  // Midnight is 60 seconds away, and the timer adds 100 ms.
  vi.advanceTimersByTime(61_000)
  expect([year.value, day.value]).toEqual(['2026', '2026-01-01'])
  // Moves the clock without running timers, as sleep does, so the focus event has to update the
  // day.
  vi.setSystemTime(new Date('2026-01-05T08:00:00'))
  window.dispatchEvent(new Event('focus'))
  expect(day.value).toBe('2026-01-05')
})
