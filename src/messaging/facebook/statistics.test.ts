import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { countTimes } from './statistics'

// The 11th of March 2024 is a Monday.
test.each([
  ['2024-03-13 10:00', '2024-03-13T00:00:00', 'thisWeek yesterday today'],
  ['2024-03-13 10:00', '2024-03-12T09:00:00', 'thisWeek yesterday'],
  ['2024-03-13 10:00', '2024-03-11T00:00:00', 'thisWeek'],
  ['2024-03-13 10:00', '2024-03-10T23:59:59', 'lastWeek'],
  ['2024-03-13 10:00', '2024-03-04T00:00:00', 'lastWeek'],
  ['2024-03-13 10:00', '2024-03-03T23:59:59', ''],
  ['2024-03-11 10:00', '2024-03-10T12:00:00', 'lastWeek yesterday'],
  ['2024-03-17 10:00', '2024-03-16T12:00:00', 'lastWeek yesterday'],
  ['2024-03-17 10:00', '2024-03-11T00:00:00', 'lastWeek'],
  ['2024-03-17 10:00', '2024-03-10T23:59:59', ''],
  ['2024-03-17 10:00', '2024-03-17T08:00:00', 'thisWeek today'],
])('seen on %s, %s counts for "%s"', (now, time, windows) => {
  const counted = Object.entries(countTimes([time], dayjs(now)))
  expect(counted.filter(([, count]) => count).map(([name]) => name)).toEqual(windows.split(' ').filter(Boolean))
})

test("times in Facebook's format are understood", () => {
  const now = dayjs()
  const time = now.toISOString().replace(/\.\d+Z$/, '+0000')
  expect(countTimes([time], now).today).toBe(1)
})
