// @vitest-environment node
import { expect, test } from 'vitest'
import { holds, normalized, within } from './lists'

// Both sides are brought to YYYY-MM-DD before they are compared as texts, so "2024-3-6" lies after
// "2024-03-05". An empty date fails as soon as there is a last day.
test.each([
  ['2024-3-01', '2024-03-05', '2024-03-05 17:00:00', true],
  ['2024-3-6', '', '2024-03-05', false],
  ['', '2024-03-04', new Date(2024, 2, 5, 9).getTime() / 1000, false],
  ['2024-03-05', '2024-03-05', new Date(2024, 2, 5, 9).getTime() / 1000, true],
  ['', '2024-03-04', '', false],
  ['', '', '', true],
])('from "%s" to "%s" lies "%s": %s', (from, to, date, expected) => expect(within(from, to, date)).toBe(expected))

test.each(['M8x40', 'm8*40', 'M8×40', '×40', '8 x'])('“%s” finds a size', (typed) => {
  expect(holds(typed, 'Bolt M8×40, head 8 × 13')).toBe(true)
})

// The dotted İ in lower case may leave a combining dot behind, which must not tell names apart.
test('a name in Turkish or German capitals is the same name', () => {
  expect(['CASA MİLANO', ' Casa  Milano', 'casa mi\u0307lano'].map(normalized)).toEqual(Array(3).fill('casa milano'))
  expect(normalized('IŞIK')).toBe(normalized('Işık'))
  expect(normalized('GROSS')).toBe(normalized('Groß'))
})
