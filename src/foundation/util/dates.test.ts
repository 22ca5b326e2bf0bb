/*
 * Pins down the date helpers reached through `Util` and `utils`: patterns, weeks, reading, month
 * ends and durations. Expected values use local time, except for a text with a date alone, which
 * is read as UTC.
 */
import { expect, test } from 'vitest'
import { Util } from './util'
import { utils } from './utils'

const tuesday = new Date(2024, 2, 5, 8, 4, 9, 7)

// Only the first match of a token is replaced, so the second `dd` stays as it is.
test.each([
  [undefined, '2024-03-05 08:04:09'],
  ['yy-M-d h:m', '24-3-5 8:4'],
  ['yyyy年 第q季度 w S', '2024年 第1季度 周二 7'],
  ['dd/MM dd', '05/03 dd'],
])('the pattern %s gives %s', (pattern, text) => expect(Util.dateFormat(tuesday, pattern)).toBe(text))

test('a Sunday belongs to the week that began six days before', () => {
  const sunday = new Date(2024, 2, 10, 15)
  expect(Util.dateGetWeekStart(sunday)).toEqual(new Date(2024, 2, 4, 15))
  expect(sunday).toEqual(new Date(2024, 2, 10, 15))
})

// Weeks begin on Monday. 1 January 2023 is a Sunday: (1 + 0 - 1) / 7 gives week 0.
test.each([
  [new Date(2024, 0, 7, 12), 1],
  [new Date(2024, 0, 8, 12), 2],
  [new Date(2023, 0, 1, 12), 0],
  [new Date(2024, 11, 31, 12), 53],
])('%s is in week %i', (date, week) => expect(Util.dateGetWeekIndexinYear(date)).toBe(week))

test('dates are read from texts and milliseconds only', () => {
  expect(Util.MyDate('2024-03-05 08:04:09')).toEqual(new Date(2024, 2, 5, 8, 4, 9))
  expect(Util.MyDate('2024-03-05')).toEqual(new Date(Date.UTC(2024, 2, 5)))
  expect(Util.MyDate(0)).toEqual(new Date(0))
  expect(() => Util.MyDate(null as unknown as string)).toThrow('不支持的格式化参数')
})

test('months end on their own last day', () => {
  expect(utils.timeAddMonth(new Date(2024, 0, 31), 1)).toEqual(new Date(2024, 1, 29))
  expect(utils.timeAddMonth(new Date(2024, 2, 31), -1)).toEqual(new Date(2024, 1, 29))
  const date = new Date(2024, 0, 31, 9)
  // `toBe` shows that the given date itself is changed and returned.
  expect(utils.getTimeEndByType('Month', date)).toBe(date)
  expect(date).toEqual(new Date(2024, 0, 31, 23, 59, 59))
  expect(utils.getTimeStartByType('Month', date)).toEqual(new Date(2024, 0, 1))
  expect(() => utils.getTimeStartByType('Week', date)).toThrow('timeType为必选参数')
  expect(utils.timeAddDay(new Date(2024, 1, 29, 9))).toBe(new Date(2024, 2, 1, 9).getTime())
})

// Smaller remainders are dropped: 3700 seconds are 61 minutes and 40 seconds, then 1 hour and 1
// minute.
test.each([
  [0, ''],
  [null, ''],
  [0.2, '1秒'],
  [59, '59秒'],
  [60, '1分钟零0秒'],
  [3700, '1小时零1分钟'],
  [90_061, '1天零1小时'],
  [400 * 86_400, '1年零1月'],
])('%s seconds read "%s"', (seconds, text) => expect(utils.seconds2Size(seconds)).toBe(text))
