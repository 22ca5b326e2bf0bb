/*
 * Checks which figures of a product follow when its packing is corrected, and which stay.
 * `followMeasures` changes the product in place and compares it with a copy from before the edit.
 */
import { expect, test } from 'vitest'
import { followMeasures, totalsOf } from './measures'

/** 95 pieces, ten in a carton: the last one is half full. */
const lamp = {
  包装数量: 10,
  长: 50,
  宽: 40,
  高: 30,
  净重: 9,
  毛重: 10,
  体积: 0.06,
  分项体积: 0.6,
  分项净重: 85.5,
  分项毛重: 95.5,
}

// Each row holds the product before, what is typed and what must follow. For the heavier carton,
// 85.5 / 9 gives 9.5 full cartons, so the net weight stays 85.5; ten cartons with 12 - 9 = 3 of
// packaging each add 30, which makes 115.5.
test.each([
  ['a heavier carton', lamp, { 毛重: 12 }, { 分项净重: 85.5, 分项毛重: 115.5 }],
  ['heavier goods', lamp, { 净重: 9.5 }, { 分项净重: 90.25, 分项毛重: 95.25 }],
  ['lighter goods in full cartons', { ...lamp, 分项净重: 90, 分项毛重: 100 }, { 净重: 8 }, { 分项净重: 80 }],
  ['more cartons', lamp, { 包装数量: 12 }, { 分项体积: 0.72, 分项净重: 85.5, 分项毛重: 97.5 }],
  [
    'a carton that holds more',
    { ...lamp, 报关数量: 95, 包装内数量: 10 },
    { 包装内数量: 15 },
    { 净重: 13.5, 毛重: 14.5, 包装数量: 7, 分项体积: 0.42, 分项净重: 85.5, 分项毛重: 92.5 },
  ],
  [
    'a heavier carton of goods that are declared in kilograms',
    {
      ...lamp,
      报关数量: 42,
      报关单位换算关系: 1 / 0.35,
      包装内数量: 12,
      净重: 4.2,
      毛重: 5,
      分项净重: 42,
      分项毛重: 50,
    },
    { 净重: 5, 毛重: 6 },
    { 分项净重: 50, 分项毛重: 60 },
  ],
  [
    'the crate of a machine',
    { 报关数量: 1, 包装数量: 0, 净重: 420, 毛重: 450, 分项净重: 0, 分项毛重: 0 },
    { 包装数量: 1 },
    { 分项净重: 420, 分项毛重: 450 },
  ],
  [
    'another crate',
    { 报关数量: 2, 包装数量: 1, 净重: 420, 毛重: 450, 分项净重: 420, 分项毛重: 450 },
    { 包装数量: 2 },
    { 分项净重: 840, 分项毛重: 900 },
  ],
  ['a higher carton', lamp, { 高: 35 }, { 体积: 0.07, 分项体积: 0.7, 分项毛重: 95.5 }],
  ['a typed volume', lamp, { 分项体积: 0.9 }, { 体积: 0.06, 分项体积: 0.9 }],
  [
    'cartons of several kinds',
    { ...lamp, 分项体积: 2, 分项毛重: 300 },
    { 包装数量: 12 },
    { 分项体积: 2, 分项毛重: 300 },
  ],
  ['a supplier', { ...lamp, 分项毛重: 95.4 }, { 供应商: 'A' }, { 分项净重: 85.5, 分项毛重: 95.4 }],
])('%s: what follows from it is declared, too', (_what, before, typed, after) => {
  const product = { ...before, ...typed }
  followMeasures(product, before)
  // Figures that a row doesn't name in `after` must be unchanged, since the whole object is
  // compared.
  expect(product).toEqual({ ...before, ...typed, ...after })
})

test('the weights of a carton that was weighed stay, however many it holds', () => {
  const before = { ...lamp, 报关数量: 95, 包装内数量: 10, 净重: 13.5, 毛重: 14.5, 分项净重: 128.25, 分项毛重: 138.25 }
  const product = { ...before, 包装内数量: 15 }
  // `true` keeps the typed 13.5, which would otherwise grow by half to 20.25. The goods then weigh
  // 95 / 15 × 13.5 = 85.5, and seven cartons add 1 each.
  followMeasures(product, before, true)
  expect(product).toMatchObject({ 净重: 13.5, 毛重: 14.5, 分项净重: 85.5, 分项毛重: 92.5 })
})

test('a weight that was missing counts for all cartons; totals are those of the products', () => {
  const bare = { 包装数量: 10, 净重: 0, 毛重: undefined, 分项净重: 0, 分项毛重: undefined, 分项体积: '' }
  const product = { ...bare, 毛重: 10 }
  followMeasures(product, bare)
  // The missing gross weight becomes 10 × 10 = 100, and 95.5 of the lamp make 195.5. The empty
  // volume counts as 0.
  expect(totalsOf([product, lamp])).toEqual({
    产品总体积: 0.6,
    产品总净重: 85.5,
    产品总毛重: 195.5,
    产品包装总数量: 20,
  })
})
