import { expect, test } from 'vitest'
import { lastMonths } from './months'

test('each month counts only its own lines, with their average price per standard unit', () => {
  const months = lastMonths(
    [
      { date: '2026-05-03 10:00:00', value: 350, quantity: 120 },
      { date: '2025-05-03 10:00:00', value: 999, quantity: 1 },
      { date: '2025-06-30 23:59:59', value: 10, quantity: 0 },
    ],
    new Date(2026, 4, 31),
  )
  expect(months.map(({ month }) => month)).toEqual([6, 7, 8, 9, 10, 11, 12, 1, 2, 3, 4, 5])
  expect(months.at(-1)).toEqual({ month: 5, quantity: 120, price: 2.92 })
  expect(months[0]).toEqual({ month: 6, quantity: 0, price: 0 })
})
