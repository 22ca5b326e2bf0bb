/*
 * Takes one invoice through a chain of choices and compares the whole record at several points, so
 * a value overwritten by mistake shows up as well as one left behind.
 */
import { reactive } from 'vue'
import { expect, test } from 'vitest'
import { useBrought } from './useBrought'

test('what a choice has filled in goes with it, except what was typed since', async () => {
  const { bring, bringLate, giveWay } = useBrought()
  const invoice = reactive({ bank: 'typed', account: '', address: '' })
  bring(invoice, { bank: 'A', account: '1', address: 'Hamburg' })
  invoice.address = 'Bremen'
  // The function is asked after '1' was taken back, so it sees an empty account and answers '2';
  // asked earlier, it would keep '1'.
  bring(invoice, () => ({ account: invoice.account || '2' }))
  expect(invoice).toEqual({ bank: 'typed', account: '2', address: 'Bremen' })
  bring(invoice, { account: '3', address: 'Rotterdam' })
  // Emptying a field counts as typing too: 'Hamburg' must not fill it again.
  invoice.address = ''
  giveWay(invoice, { account: '4', address: 'Hamburg' })
  giveWay(invoice, { account: '4', address: 'Hamburg' })
  expect(invoice).toEqual({ bank: 'typed', account: '4', address: '' })
  // What takes its time to be read leaves alone what is typed until then.
  await bringLate(invoice, ['account', 'address'], async () => {
    invoice.address = 'Kiel'
    return { account: '5', address: 'Hamburg' }
  })
  expect(invoice).toEqual({ bank: 'typed', account: '5', address: 'Kiel' })
  // The next form has what it has.
  const next = reactive({ ...invoice })
  bring(next, {})
  expect(next.account).toBe('5')
})
