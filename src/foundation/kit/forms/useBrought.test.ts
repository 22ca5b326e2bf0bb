import { reactive } from 'vue'
import { expect, test } from 'vitest'
import { useBrought } from './useBrought'

test('what a choice has filled in goes with it, except what was typed', () => {
  const bring = useBrought()
  const invoice = reactive({ bank: 'typed', account: '', address: '' })
  bring(invoice, { bank: 'A', account: '1', address: 'Hamburg' })
  invoice.address = 'Bremen'
  bring(invoice, () => ({ account: invoice.account || '2' }))
  expect(invoice).toEqual({ bank: 'typed', account: '2', address: 'Bremen' })
  bring(invoice, {})
  expect(invoice).toEqual({ bank: 'typed', account: '', address: 'Bremen' })
  const next = reactive({ ...invoice, account: '2' })
  bring(next, {})
  expect(next.account).toBe('2')
})
