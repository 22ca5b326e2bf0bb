/*
 * Checks what `joinVersions` makes of small records: the joined record, the announced names, and
 * that there are no clashes. The form as first shown always equals the record as read, so cases
 * differ only in what is stored now and what the user has made of it.
 */
import { expect, test } from 'vitest'
import { joinVersions } from './joinVersions'

const rows = (...ids: number[]) => ids.map((id) => ({ id, price: 5 }))

// An `undefined` in fourth place makes `mine` default to `was`: the user has changed nothing.
// `toEqual` ignores undefined properties, so `{}` matches `{ remark: undefined }`.
test.each([
  [
    'what an answer lacks was emptied by nobody',
    { remark: 'a', price: 5 },
    { price: 6 },
    undefined,
    { remark: 'a', price: 6 },
    ['单价'],
  ],
  ['what others have emptied stays empty', { remark: 'a' }, { remark: undefined }, undefined, {}, ['备注']],
  ['a list that is null has lost its rows', { files: ['a'] }, { files: null }, undefined, { files: [] }, ['附件']],
  [
    'an order that the user has stored himself is no news',
    { lines: rows(1, 2) },
    { lines: rows(2, 1) },
    { lines: rows(2, 1) },
    { lines: rows(2, 1) },
    [],
  ],
  [
    'one that others have stored is',
    { lines: rows(1, 2) },
    { lines: rows(2, 1) },
    undefined,
    { lines: rows(2, 1) },
    ['顺序'],
  ],
  [
    'a head whose name a silently merged figure has, too',
    { amount: { remark: 'a', price: 5 } },
    { amount: { remark: 'a', price: 6 } },
    { amount: { remark: 'mine', price: 5 } },
    { amount: { remark: 'mine', price: 6 } },
    ['单价'],
  ],
  [
    'a deleted row whose silently merged figure has changed',
    { lines: [{ id: 1, amount: 5 }] },
    { lines: [{ id: 1, amount: 6 }] },
    { lines: [] },
    { lines: [] },
    [],
  ],
])('%s', (_what, was, now, mine: object = was, joined, came) =>
  // prettier-ignore
  expect(joinVersions([was, now, was, mine], { mergedSilently: ['amount'] })).toEqual({ joined, came, clashes: [] }),
)
