/*
 * Checks that shares are rounded down, may exceed 100 and are 0 without a target.
 */
import { expect, test } from 'vitest'
import { completion } from './completion'

test.each([
  [57, 100, 57],
  [29, 100, 29],
  [1234.5, 2000, 61],
  [999, 1000, 99],
  [2100, 2000, 105],
  [500, 0, 0],
])('%s of %s are %s per cent', (money, target, share) => expect(completion(money, target)).toBe(share))
