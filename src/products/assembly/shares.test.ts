// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { assemblyFault, fillFromFirstBatches, followKits, possibleKits, sourcesOf, type SharedPart } from './shares'

const part = (cname: string, bom_quantity: number, ...usable: number[]) =>
  ({ cname, bom_quantity, batches: usable.map((usable_num, at) => ({ id: at + 1, usable_num })) }) as SharedPart
const shares = (parts: SharedPart[]) => parts.map(({ batches }) => batches.map(({ use_num }) => use_num))

test.each([
  ['12', 12],
  ['1.5', 1.5],
  [41, 40],
  [-3, 0],
  ['many', 0],
  [null, 0],
])('%j typed as the number of kits, where 40 are possible, counts as %j', (typed, kits) =>
  expect(possibleKits(typed, 40)).toBe(kits),
)

test('parts are taken from their first batches; with fewer kits only parts with a single batch follow', () => {
  const parts = [part('灯', 2, 4, 10, 9), part('绳', 0.1, 8)]
  fillFromFirstBatches(parts, 3)
  expect(shares(parts)).toEqual([[4, 2, 0], [0.3]])
  expect(assemblyFault(parts, 3, 3)).toBeUndefined()
  expect(sourcesOf(parts)).toEqual([
    { warebatch_id: 1, num: 4 },
    { warebatch_id: 2, num: 2 },
    { warebatch_id: 1, num: 0.3 },
  ])

  followKits(parts, 2)
  expect(shares(parts)).toEqual([[4, 2, 0], [0.2]])
  expect(assemblyFault(parts, 2, 3)).toBe('灯的批次使用数量与BOM用量不一致')
  parts[0].batches[1].use_num = null
  expect(assemblyFault(parts, 2, 3)).toBeUndefined()
})

test.each([
  [0, [6], '组合数量必须大于 0'],
  [null, [6], '组合数量必须大于 0'],
  [4, [8], '组合数量不能超过最大可组装数量'],
  [3, [-1, 7], '灯的批次使用数量不能小于0或大于可用库存'],
  [3, [5, 1], '灯的批次使用数量不能小于0或大于可用库存'],
  [3, [4, 1], '灯的批次使用数量与BOM用量不一致'],
])('%j kits of %j: %s', (kits, taken, fault) => {
  const lamp = part('灯', 2, 4, 10)
  lamp.batches.forEach((batch, at) => (batch.use_num = taken[at]))
  expect(assemblyFault([lamp], kits, 3)).toBe(fault)
})
