/*
 * Checks the two receivable helpers with dates counted from today, so the rows hold on whatever
 * day they run. The warning starts seven days ahead: 5 days left is red, 10 isn't.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { isDue, receivableDate } from './states'

test.each([
  ['in 10 days', 10, 0, 30, false],
  ['in 5 days', 5, 1, 0, true],
  ['long ago', -90, 0, 30, true],
  ['long ago, and received', -90, 2, 30, false],
  ['long ago, without days of credit', -90, 0, null, false],
] as const)('a payment that is due %s', (_when, days, receiveState, payday, red) => {
  const needReceiveDate = dayjs().add(days, 'day').format('YYYY-MM-DD')
  expect(isDue({ needReceiveDate, receiveState, payday })).toBe(red)
  expect(receivableDate({ needReceiveDate, receiveState, payday })).toBe(payday === null ? '' : needReceiveDate)
})
