/*
 * Checks the three steps of the standard variables: stored values become text boxes, typed boxes
 * become lists, and these lists merge with what is stored by then.
 */
import { expect, test } from 'vitest'
import type { Variate } from '../devletters.types'
import { joinValues, linesOf, valuesOf } from './standardVariables'

const variable = (name: string, ...values: string[]): Variate => ({
  id: 1,
  name,
  child: values.map((value, id) => ({ id, value, nameid: 1, createTime: '' })),
})
const lineOf = (name: string, ...values: string[]) =>
  linesOf([variable(name, ...values)]).find((line) => line.name === name)!

// 公司产品 has two values and five samples, so the larger number decides: five boxes, the last three
// blank but with a placeholder.
test('every value has its box, and so has every sample beyond them', () => {
  const products = lineOf('公司产品', 'lamps', 'chairs').boxes
  expect(products.map(({ value }) => value)).toEqual(['lamps', 'chairs', '', '', ''])
  expect(products.every(({ placeholder }) => placeholder)).toBe(true)
  // Seven values against five samples: the last two boxes have nothing to suggest.
  const marks = lineOf('认证', ...'abcdefg').boxes
  expect(marks.map(({ placeholder }) => !!placeholder)).toEqual([true, true, true, true, true, false, false])
  expect(lineOf('Facebook').boxes).toEqual([])
})

test('each wording is sent once, and each variable even without any', () => {
  const sent = valuesOf(linesOf([variable('我司', 'Nordlicht', '', 'Nordlicht', 'NL')]))
  // The number of names in `standard`: a new one there changes it.
  expect(sent).toHaveLength(13)
  expect(sent.slice(0, 2)).toEqual([
    { name: '我司', valuelist: ['Nordlicht', 'NL'] },
    { name: '公司地址', valuelist: [] },
  ])
})

test('wordings that another window has added or removed meanwhile stay so', () => {
  const values = (...valuelist: string[]) => [{ name: '我司', valuelist }]
  // "a" goes, as it was there before and is no longer stored; "b" and "c" go, as the user dropped
  // them; "x" and "new" are missing from `before`, so both count as additions.
  expect(joinValues(values('a', 'x'), values('a', 'b', 'c'), values('b', 'c', 'new'))).toEqual(values('x', 'new'))
})
