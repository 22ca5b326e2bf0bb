/*
 * Checks the carton calculation of single lines, the totals over lines, and how a need is spread
 * over sources in their order.
 */
import { expect, test } from 'vitest'
import { takeInOrder } from './decimals'
import { packed, packedTotals } from './packing'

/**
 * One carton has 0.06 m³ and 1 kg of tare.
 */
const carton = { beishu: 1, packNum: 12, length: 50, width: 40, height: 30, weight: 13, netweight: 12 }

// Expected are cartons, volume and weight, in the order of the members that `packed` returns. 100
// pieces need 9 cartons: 9 kg of tare and 100 kg of goods. 4.1667 dozens are 50.0004 pieces, which
// must count as 50, or a third carton would be started.
test.each([
  ['a last carton that is not full', carton, 100, [9, 0.54, 109]],
  ['a larger unit', { ...carton, beishu: 2, length: 60, height: 50, weight: 13.5 }, 25, [5, 0.6, 57.5]],
  ['dozens that are rounded', { ...carton, beishu: 12, packNum: 25 }, 4.1667, [2, 0.12, 26]],
  ['thirds of a kilogram', { ...carton, packNum: 4, weight: 12, netweight: 10 }, 10, [3, 0.18, 31]],
  ['typed texts', { ...carton, packNum: '0.3', weight: '1', netweight: '' }, '0.9', [3, 0.18, 3]],
  ['no packing quantity', { ...carton, packNum: 0 }, 100, [0, 0, 0]],
  ['no carton size', { ...carton, height: null }, 12, [1, 0, 13]],
  ['no gross weight', { ...carton, weight: '' }, 50, [5, 0.3, 50]],
  ['no quantity', carton, '', [0, 0, 0]],
])('%s', (_what, line, quantity, expected) => expect(Object.values(packed(line, quantity))).toEqual(expected))

// The weights add up to 2.007 and are rounded only then; rounded one by one they would give 2.
test('sums keep every decimal of the volume, two of the weight', () =>
  expect(
    packedTotals([
      { cartons: 1, volume: 0.1, weight: 1.004 },
      { cartons: 1, volume: 0.2, weight: 1.003 },
    ]),
  ).toEqual({ volume: 0.3, weight: 2.01 }))

test.each([
  [10, [4, 0, 9], [4, 0, 6]],
  [6, [4, 10, 3], [4, 2, 0]],
  [0.3, [0.1, 5], [0.1, 0.2]],
  [10, [4, null, '3'], [4, 0, 3]],
  [0, [4], [0]],
  [-1, [4], [0]],
])('%j are taken from %j as %j', (need, sources, taken) => expect(takeInOrder(need, sources)).toEqual(taken))
