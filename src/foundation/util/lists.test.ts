/*
 * Checks the helpers for lists, trees, copies and queries through two sets, `Util` and `utils`,
 * whose members have similar names but treat duplicates, missing keys and empty values
 * differently. Grouping and copying call both on the same data, so that exchanging one for the
 * other makes a case fail.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { Util } from './util'
import { utils } from './utils'

test('removing a value takes the first copy in one set of helpers and every copy in the other', () => {
  const list = [1, 2, 1, 3]
  Util.Array.ArrayRemoveItem(list, 1)
  expect(list).toEqual([2, 1, 3])
  // A function is taken as a test, not as a value to look for, and then removes every element that
  // passes.
  Util.Array.ArrayRemoveItem(list, (element) => element > 1)
  expect(list).toEqual([1])

  const other = [1, 2, 1, 3, 3]
  utils.arrayRemoveItems(other, 1)
  expect(other).toEqual([2, 3, 3])
  utils.arrayRemoveItems(other, [3, 7])
  expect(other).toEqual([2])
  // The list may be its own target: its values are copied first, because the loop shortens the
  // list that it would otherwise run over.
  utils.arrayRemoveItems(other, other)
  expect(other).toEqual([])
})

test('a record is removed from a reactive list, whose elements are proxies', () => {
  const record = { id: 1 }
  // Reading `rows[0]` gives a proxy that is not `===` to `record`; the removal relies on `indexOf`
  // of Vue's reactive arrays, which finds the raw object too.
  const rows = reactive([record, { id: 2 }])
  utils.arrayRemoveItems(rows, record)
  expect(rows).toEqual([{ id: 2 }])
})

test('grouping differs in what counts as a missing key', () => {
  const [zero, text, upper, none] = [{ k: 0 }, { k: '0' }, { k: 'A' }, { k: null }]
  const list = [zero, text, upper, none]
  // The number 0 counts as missing here, but the text "0" doesn't. Below, both share the group
  // "0", and only the null is left out.
  expect(Util.Array.groupby(list, 'k', true)).toEqual({ 0: [text], a: [upper] })
  expect(utils.groupBy(list, 'k')).toEqual({ 0: [zero, text], A: [upper] })
})

test('trees are flattened and searched', () => {
  interface Node {
    id: number
    sub?: Node[]
  }
  const tree: Node[] = [{ id: 1, sub: [{ id: 2 }, { id: 3, sub: [] }] }, { id: 4 }]
  expect(Util.tree2List(tree, 'sub').map((node) => node.id)).toEqual([2, 3, 1, 4])
  // Node 3 counts as a leaf although it has a `sub`, because that is empty.
  expect(Util.treeleaf2List(tree, 'sub').map((node) => node.id)).toEqual([2, 3, 4])
  expect(utils.tree2Node(tree, 'sub', 'id', '3')).toBe(tree[0].sub![1])
  expect(utils.tree2Node(tree, 'sub', 'id', 9)).toBeUndefined()
})

test('a deep copy keeps dates and files, and shares nothing else', () => {
  const file = new File(['x'], 'x.txt')
  const source = { when: new Date(5), file, lines: [{ n: null, skip: 1 }], skip: 2, gone: undefined }
  const copy = utils.deepClone(source, ['skip'])
  // `exclude` holds only for the outermost object, so `skip` stays in the line. The strict
  // comparison also demands that `gone` exists as undefined.
  expect(copy).toStrictEqual({ when: new Date(5), file, lines: [{ n: null, skip: 1 }], gone: undefined })
  expect(copy.file).toBe(file)
  expect(copy.when).not.toBe(source.when)
  expect(copy.lines[0]).not.toBe(source.lines[0])
  expect(Util.deepClone(source).gone).toBeNull()
  expect([utils.deepClone(null), Util.deepClone(null), utils.deepClone('text')]).toEqual([null, {}, 'text'])
})

test('queries are written encoded and read as they stand', () => {
  expect(Util.Obj2Query({ name: 'a&b 全年', page: 1, absent: undefined })).toBe(
    '?name=a%26b%20%E5%85%A8%E5%B9%B4&page=1',
  )
  expect(utils.obj2Query({})).toBe('?')
  // A name without "=" stays in the result, with the value undefined.
  expect(Util.Query2Obj('a=1&b=%20&c')).toEqual({ a: '1', b: '%20', c: undefined })
  expect(Util.Query2Obj()).toEqual({})
})

test('small questions about objects', () => {
  expect(utils.isEmptyObj({ a: 0, b: '' })).toBe(false)
  // With the flag, falsy values such as 0 and '' count as empty.
  expect(utils.isEmptyObj({ a: 0, b: '' }, true)).toBe(true)
  expect(Util.Object.isEmptyObj(null)).toBe(true)
  expect(utils.getPropertyInsensitive({ 'Content-Type': 'a' }, 'content-type')).toBe('a')
  expect(Util.Array.GetMininPuredigitsArray([])).toBe(Infinity)
})
