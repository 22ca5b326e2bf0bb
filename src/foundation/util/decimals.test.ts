/*
 * Pins the results of decimal arithmetic, unit conversion, price rounding and number formatting.
 * Tables feed the cases: the first holds finished results, the later ones hold arguments for the
 * function under test. Results are compared without tolerance, so an error in the last binary
 * digit already fails, and so does -0 in place of 0.
 */
import { expect, test } from 'vitest'
import {
  formatMoney,
  formatNumber,
  formatTotal,
  fromStandardUnits,
  isRoundedPart,
  roundPrice,
  toStandardUnits,
} from './decimals'
import { Util } from './util'
import { utils } from './utils'

const { AccMul2, AccMulArr, accMul, accAdd, accAdd2, AccAddArr, accMin, AccDiv } = Util.Operation

// The calls run while this table is built, so one that throws keeps the whole file from loading.
// AccDiv(0.69, 0.03) divides 69 by 3 and so gives exactly 23. Rounding sees the stored binary
// value: 1.005 lies just below the half and becomes 1, while -0.125 is stored exactly and becomes
// -0.13.
test.each<[string, number, number]>([
  ['a product that plain multiplication misses', AccMul2(1.15, 100), 115],
  ['a product of texts', AccMul2('0.10', '0.2'), 0.02],
  ['a product with an empty value', AccMul2(3, ''), 0],
  ['a product of many decimals', accMul(0.1, 0.1, 0.1, 3), 0.003],
  ['a product beyond the safe integers', accMul(12345678.91, 98765432.19), 1219326313225118],
  ['a product with 0', accMul(5, 0), 0],
  ['a product with a text that is no number', accMul('abc', 2), 0],
  ['no factors', accMul(), 0],
  ['an empty list of factors', AccMulArr([]), 0],
  ['a list of factors with 0', AccMulArr([2, 0, 5]), 0],
  ['mapped factors', AccMulArr([{ n: 1.1 }, { n: 1.1 }], (line) => line.n), 1.21],
  ['a sum that plain addition misses', accAdd(0.1, 0.2), 0.3],
  ['a sum with empty values', accAdd(null, 0.7, '', '0.05'), 0.75],
  ['a sum with an exponent', accAdd(1e-7, 1e21), 1e21],
  ['a sum with null', accAdd2(null, 0.7), 0.7],
  ['a sum over a list', AccAddArr([{ n: 0.1 }, { n: null }, { n: '0.2' }], (line) => line.n), 0.3],
  ['a difference', accMin(1, 0.9), 0.1],
  ['a difference from null', accMin(null, 0.9), -0.9],
  ['a rounded quotient', AccDiv(1, 3, 2), 0.33],
  ['a quotient that plain division misses', AccDiv(0.69, 0.03), 23],
  ['factors in a list', utils.numMul([1.15, 100]), 115],
  ['a blank factor', utils.numMul([2, ' ']), 0],
  ['a factor that is no number', utils.numMul(['abc', 2]), 0],
  ['no list of factors', utils.numMul(null), 0],
  ['a rounded product that binary numbers store just below the half', utils.numMul([1.005, 1], 2), 1],
  ['a half away from zero', utils.numMul([-0.125, 1], 2), -0.13],
  ['a sum with a text that is no number', utils.numAdd('abc', 5), 5],
  ['a sum over an object', utils.numAddArr({ a: 0.1, b: 0.2 }), 0.3],
  ['a sum over an empty list', utils.numAddArr([]), 0],
])('%s', (_what, result, expected) => expect(result).toBe(expected))

test.each([
  ['a third of ten boxes', 3.3333, 12, 40],
  ['the rest of them', 6.6667, 12, 80],
  ['the rest, as earlier services send it', 3.333334, 12, 40],
  ['pieces of a pallet', 0.0833, 1200, 100],
  ['half a metre of a roll', 0.0167, 30, 0.5],
  ['grams of a ton', 0.01234, 1000, 12.34],
  ['yards', 10.5, 0.9144, 9.6012],
  ['a gallon', 1, 4.5461, 4.5461],
  ['pieces of 45.5 grams', 1000, 0.0455, 45.5],
  ['an odd number of pieces from boxes of 32', 3.1563, 32, 101],
  ['a part of boxes that nobody has rounded', 3.8088, 24, 91.4112],
  ['cans of 0.33 litres', 3, 0.33, 0.99],
  ['returned goods', -8.3333, 12, -100],
])('%s: %d × %d are %d standard units', (_what, quantity, beishu, standard) => {
  expect(toStandardUnits(quantity, beishu)).toBe(standard)
  // Only the standard units must survive the way back, not the quantity: 3.333334 returns as
  // 3.3333. 12.34 by 1000 needs more than four decimals, since 0.0123 would give 12.3, so it
  // becomes 0.01234.
  expect(toStandardUnits(fromStandardUnits(standard, beishu), beishu)).toBe(standard)
})

// An undefined `digits` selects the default of 4. 0.45 with 0 digits rounds to 0, so decimals are
// added although the price is above 0.1, until 0.45 is reached. The binary error stays 0 even at
// ten decimals, where the search ends.
test.each<[string, price: number, digits: number | undefined, rounded: number]>([
  ['a garment', 18.2, undefined, 18.2],
  ['a third', 100 / 12, undefined, 8.3333],
  ['a recommended price', 18.2456, 2, 18.25],
  ['a transistor', 0.0155, 2, 0.0155],
  ['a resistor', 0.00502, 2, 0.00502],
  ['a converted price', 0.0127 / 7.2, undefined, 0.001764],
  ['a screw, if the company has set whole amounts', 0.45, 0, 0.45],
  ['a discount', -0.00502, undefined, -0.00502],
  ['an error of binary fractions', 0.1 + 0.2 - 0.3, undefined, 0],
  ['nothing', 0, undefined, 0],
])('the price of %s: %d with %s decimals is %d', (_what, price, digits, rounded) =>
  expect(roundPrice(price, digits)).toBe(rounded),
)

// Numbers that ten significant digits can express keep their decimals. 0.25 / 7.1 is longer:
// 0.0352 would be off by more than a ten-thousandth of the price, so a fifth decimal stays.
test.each([
  [1.23456, '1.23456'],
  [12345678.91, '12,345,678.91'],
  [0.00502, '0.00502'],
  [0.0000005, '0.0000005'],
  [100 / 12, '8.3333'],
  [0.25 / 7.1, '0.03521'],
])('%d is shown as %s: only calculated prices are shortened', (price, text) => expect(formatMoney(price)).toBe(text))

test('the total of an order has the decimals that somebody can pay', () => {
  // 0, '***' and null skip the rounding; otherwise null would be shown as 0.00. Passing the
  // function straight to `map` works because it takes one parameter and ignores the index.
  expect([101.27565, 49.775, -1.005, 502.01506, 127.4, 0, '***', null].map(formatTotal)).toEqual([
    '101.28',
    '49.78',
    '-1.01',
    '502.02',
    '127.40',
    '0.00',
    '***',
    '',
  ])
})

// The error is measured in units of the last decimal of `size`: 1 / 24 exceeds 0.0416 by 0.67 of
// them, which cutting off explains, but 1 / 4 exceeds 0.2499 by a whole one. 0.33 fails earlier,
// as it needs more than two significant digits.
test.each([
  ['a dozen', 0.0833, 12, true],
  ['a dozen, typed with care', 0.083333, 12, true],
  ['a third', 0.333, 3, true],
  ['a 24th, cut off', 0.0416, 24, true],
  ['pieces of 350 grams in a kilogram', 2.8571, 0.35, true],
  ['a quarter, which is exact', 0.25, 4, false],
  ['nearly a quarter', 0.2499, 4, false],
  ['packs of 0.3', 0.3, 3.333, false],
  ['cans of 0.33 litres', 0.33, 3, false],
  ['rolls of 1.05 metres', 1.05, 0.9524, false],
  ['a pound', 0.4536, 2.205, false],
  ['pieces of 45.5 grams', 0.0455, 21.98, false],
])('%s: whether people mean 1 / %d by %d', (_what, size, plain, meant) =>
  expect(isRoundedPart(size, plain)).toBe(meant),
)

test('dividing by 0 raises', () => {
  expect(() => AccDiv(5, 0)).toThrow('除数不能为0')
  // An empty text converts to 0, so it raises like a real 0.
  expect(() => utils.numDiv(1, '')).toThrow('除数不能为0')
})

test('amounts get commas, other texts stay', () => {
  expect([1234567.89, -1500, 0, '2500.50', '***', '', null].map(formatNumber)).toEqual([
    '1,234,567.89',
    '-1,500',
    '0',
    '2,500.50',
    '***',
    '',
    '',
  ])
  // Unlike `formatNumber`, this goes through a number: '12.500' loses its last zero, and 0 gains
  // two decimals.
  expect([1234567.5, -1500, 0, '12.500', '0.1254', '***', '', null].map(formatMoney)).toEqual([
    '1,234,567.50',
    '-1,500.00',
    '0.00',
    '12.50',
    '0.1254',
    '***',
    '',
    '',
  ])
})
