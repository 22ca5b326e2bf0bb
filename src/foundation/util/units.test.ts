import { expect, test } from 'vitest'
import { inUnit, unitSize } from './units'

test('sizes of units and stocks are written short, but not wrong', () => {
  const sizes = [12, '0.5', 1 / 12, 1 / 0.35, '0.08333333', 4.5359237, null]
  expect(sizes.map(unitSize)).toEqual([12, '0.5', '1/12', '1/0.35', '1/12', 4.5359237, null])
  expect(inUnit(5200, { beishu: 4.536 })).toBe(1146.384)
  expect(inUnit(12345, { beishu: 1000 })).toBe(12.345)
})
