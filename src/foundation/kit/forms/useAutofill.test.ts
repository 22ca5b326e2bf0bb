/*
 * Follows one form through several choices and checks which values are replaced, taken back or
 * kept.
 */
import { reactive } from 'vue'
import { expect, test } from 'vitest'
import { useAutofill } from './useAutofill'

test('what a choice has filled in goes with it, except what was typed since', async () => {
  const { autofill, autofillLater, fallBackTo } = useAutofill()
  const invoice = reactive({ bank: 'typed', account: '', address: '' })
  autofill(invoice, { bank: 'A', account: '1', address: 'Hamburg' })
  invoice.address = 'Bremen'
  // The earlier values are taken back before the function runs, so it finds an empty account and
  // gives '2'. 'Bremen' differs from the 'Hamburg' filled in, so it stays.
  autofill(invoice, () => ({ account: invoice.account || '2' }))
  expect(invoice).toEqual({ bank: 'typed', account: '2', address: 'Bremen' })
  autofill(invoice, { account: '3', address: 'Rotterdam' })
  invoice.address = ''
  fallBackTo(invoice, { account: '4', address: 'Hamburg' })
  // The second call shows that the emptied address is still remembered as the user's own and isn't
  // filled again.
  fallBackTo(invoice, { account: '4', address: 'Hamburg' })
  expect(invoice).toEqual({ bank: 'typed', account: '4', address: '' })
  // An answer that comes late doesn't overwrite what was typed meanwhile.
  await autofillLater(invoice, ['account', 'address'], async () => {
    invoice.address = 'Kiel'
    return { account: '5', address: 'Hamburg' }
  })
  expect(invoice).toEqual({ bank: 'typed', account: '5', address: 'Kiel' })
  // Fields of another form weren't filled by `autofill`: they stay.
  const next = reactive({ ...invoice })
  // `next` is another object, so nothing is noted for it to take back.
  autofill(next, {})
  expect(next.account).toBe('5')
})
