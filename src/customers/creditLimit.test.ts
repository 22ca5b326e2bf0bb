/*
 * Feeds typed texts to the credit limit question through a mocked dialog and compares what comes
 * back.
 */
import { expect, test, vi } from 'vitest'
import { askText } from '@/foundation/kit'
import { askCreditLimit } from './creditLimit'

vi.mock('@/foundation/kit', () => ({ askText: vi.fn() }))
vi.mock('@/foundation', () => ({ t: (text: string) => text, useRootStore: () => ({ basicCurrency: 'CNY' }) }))

// "12,5" keeps its comma, because three digits must follow one; Number then gives NaN, and the
// result is undefined.
test.each([
  ['1500000', '1500000'],
  ['1,500,000', '1500000'],
  ['1,500.5', '1500.5'],
  ['1.500,00', undefined],
  ['12,5', undefined],
  ['0', undefined],
  [undefined, undefined],
])('a credit limit typed as "%s" is taken as %s', async (typed, limit) => {
  vi.mocked(askText).mockResolvedValue(typed)
  expect(await askCreditLimit()).toBe(limit)
})
