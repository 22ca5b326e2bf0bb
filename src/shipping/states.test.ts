import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { isDue } from './states'

test.each([
  ['in 10 days', 10, 0, false],
  ['in 5 days', 5, 1, true],
  ['long ago', -90, 0, true],
  ['long ago, and received', -90, 2, false],
] as const)('a payment that is due %s', (_when, days, receiveState, red) =>
  expect(isDue({ needReceiveDate: dayjs().add(days, 'day').format('YYYY-MM-DD'), receiveState })).toBe(red),
)
