/*
 * Checks that claimSum adds and formats the chosen amount while the currencies agree, and returns
 * empty text once a second currency appears.
 */
import { expect, test } from 'vitest'
import { claimSum } from './claimSum'

test('receipts are added up only in one currency', () => {
  const paid = (currencyEname: string, money: number) => ({ currencyEname, money, serviceMoney: 0.1 })
  const dollars = [paid('USD', 1428), paid('USD', 0.5)]
  expect([claimSum(dollars, 'money'), claimSum(dollars, 'serviceMoney')]).toEqual(['1,428.50', '0.20'])
  expect(claimSum([...dollars, paid('EUR', 1918.47)], 'money')).toBe('')
})
