import { expect, test } from 'vitest'
import { amountAxis, steppedAxis } from './amountAxis'

test('a month without figures leaves the others their axis', () => {
  const months = [undefined, 12_345] as number[]
  expect(amountAxis(months, 'CNY').max).toBe(12_345)
  expect(steppedAxis(months, 'CNY').interval).toBe(1200)
})
