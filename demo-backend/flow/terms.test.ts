/*
 * Checks document numbers and currency rates against the demo data, changing the organisation's
 * settings along the way. Steps within a test build on each other: counters keep running, so the
 * order of the calls decides the expected numbers.
 */
import { expect, test } from 'vitest'
import { orgsets } from '../seed/organisation'
import { useDemoService } from '../useDemoService'
import { changeBase } from './baseCurrency'
import { offers } from './records'
import { accountingConfigs, currencyList, documentNumber, rateOf } from './terms'

useDemoService()

test('numbers follow the pattern, count up within it and never repeat', () => {
  const parts = { user: { ab: 'LXT' }, country: 'DE', supplier: 'HT', date: '2026-03-09' }
  orgsets.save({
    id: 1,
    offer1CustomCode: '{公司简称}-{年}{月}{日}{目的国简称}{人员简称}-{序号}',
    offer2CustomCode: 'PI{月}',
  })
  const number = (kind: 'offer1' | 'offer2') => documentNumber(kind, parts)
  expect([number('offer1'), number('offer1')]).toEqual(['WLD-260309DELXT-001', 'WLD-260309DELXT-002'])
  // The series stands at 2, so its next number, 003, is now taken and gets skipped.
  offers.save({ id: offers.rows[0].id, offer_number: 'WLD-260309DELXT-003' })
  expect(number('offer1')).toBe('WLD-260309DELXT-004')
  // `PI{月}` has no serial number, so one is appended after a hyphen.
  expect([number('offer2'), number('offer2')]).toEqual(['PI03-001', 'PI03-002'])

  const purchase = (...orders: string[]) => documentNumber('purchase', { ...parts, orders })
  expect(purchase('SO1')).toBe('CG260309001')
  orgsets.save({ id: 1, purchaseCustomCode2: 'yes' })
  // Each order has its own counter: SO1 reaches 2 while SO2 starts at 1.
  expect([purchase('SO1'), purchase('SO1', 'SO2')]).toEqual(['SO1-1', 'SO1-2_SO2-1'])
})

test('rates are in the base currency; a fixed one replaces the rate of quotations', () => {
  const euro = () => currencyList().find(({ ename }) => ename === 'EUR')!
  // The balance is the fixed rate minus the day's rate: 7.65 - 7.72 = -0.07.
  expect(euro()).toMatchObject({ exchangeRate: 7.72, balance: -0.07 })
  // After a change of the base currency and back, every figure is the old one.
  const order = offers.find(({ currencyEname }) => currencyEname === 'EUR')!
  const { id } = offers.find(({ currencyEname }) => currencyEname === 'USD')!
  // This differs from the day's rate, so recalculating from the list instead of converting back
  // would show.
  offers.save({ id, exchange_rate: 7.35 })
  const config = accountingConfigs.save({ id: accountingConfigs.rows[0].id, balance: 690000 })
  for (const code of ['USD', 'CNY']) changeBase(code)
  expect(accountingConfigs.get(config.id)!.balance).toBe(690000)
  expect([order.id, id].map((offer) => offers.get(offer)!.exchange_rate)).toEqual([order.exchange_rate, 7.35])
  orgsets.save({ id: 1, basicCurrency: 'USD' })
  // With 7.1 yuan to the dollar, 1 / 7.1 = 0.140845 and 7.72 / 7.1 = 1.087324, rounded to six
  // places.
  expect([rateOf('USD'), rateOf('CNY'), euro().exchangeRate]).toEqual([1, 0.140845, 1.087324])
})
