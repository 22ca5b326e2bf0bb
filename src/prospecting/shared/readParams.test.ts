/*
 * Checks that values survive unencoded "&" and "=" signs, and that an empty text gives no
 * parameters.
 */
import { expect, test } from 'vitest'
import { readParams } from './readParams'

test.each([
  ['q=Smith & Co&gl=US', { q: 'Smith & Co', gl: 'US' }],
  ['q=a=b & c', { q: 'a=b & c' }],
  ['q=lamp&index=2&filterWeb=True', { q: 'lamp', index: '2', filterWeb: 'True' }],
  ['', {}],
])('the parameters of "%s"', (text, params) => expect(readParams(text)).toEqual(params))
