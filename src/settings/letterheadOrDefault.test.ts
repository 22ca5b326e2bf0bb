/*
 * Runs letterheadOrDefault through a table of lists and ids, and compares the id of the result.
 */
import { expect, test } from 'vitest'
import { letterheadOrDefault } from './letterheadOrDefault'
import type { Letterhead } from './settings.types'

/**
 * The default stands second, so falling back to it can be told from falling back to the first.
 */
const heads = [{ id: 1 }, { id: 2, is_default: 1 }, { id: 3 }] as Letterhead[]

test.each([
  ['the chosen one', heads, 3, 3],
  ['the default one if the chosen one was deleted', heads, 9, 2],
  ['the first one if none is the default', heads.slice(2), undefined, 3],
  ['none if the company has none', [], undefined, undefined],
])('documents get a header: %s', (_case, list, id, expected) =>
  expect(letterheadOrDefault(list, id)?.id).toBe(expected),
)
