import { expect, test } from 'vitest'
import { averageRate, bubbleSize, rateText } from './figures'

test.each([
  [0.125, '12.5%'],
  [0.07, '7%'],
  [-0.2857, '-28.57%'],
  [0, '0%'],
  [null, ''],
])('a growth of %s reads "%s"', (rate, text) => expect(rateText(rate)).toBe(text))

test.each([
  { rates: [0.5, null, 0.1], text: '5%' },
  { rates: [0.1, 0.2], text: '2.5%' },
  { rates: [-0.6], text: '-5%' },
  { rates: [0.5, -0.5], text: '' },
  { rates: [null, null], text: '' },
  { rates: [], text: '' },
])('the average of $rates over a year is "$text"', ({ rates, text }) => expect(averageRate(rates)).toBe(text))

test.each([
  [0, 0],
  [1, 10],
  [10_000, 10],
  [10_001, 10],
  [39_999, 11],
  [1_800_000, 100],
  [1_999_999, 109],
  [2_000_000, 100],
])('an amount of %i has a bubble of %i pixels', (amount, size) => expect(bubbleSize(amount)).toBe(size))
