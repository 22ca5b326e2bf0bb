/*
 * Checks how products are merged by a name and how typed figures pass from a shipment line to its
 * parts by supplier.
 */
import { expect, test } from 'vitest'
import { mergeProducts, takeOver } from './merge'

test('products of one name become one, with its sums and the prices that follow from them', () => {
  const lamp = { 中文名: '灯', 报关品名: '太阳能灯', 净重: 3 }
  const rows = [
    { ...lamp, 数量: 2, 报关数量: '4', 分项总价: 10.1, 分项含费用总价: 12 },
    { 中文名: '椅', 报关品名: '8520', 数量: 0, 报关数量: '', 分项总价: 5 },
    { ...lamp, 数量: 3, 报关数量: 6, 分项总价: 20.2, 净重: 9, HS编码: '8513101000' },
    { ...lamp, 数量: 7, 报关数量: 7, 分项总价: 7, 报关单位: '千克' },
  ]
  // The lamps' prices come from the sums: 30.3 / 5 = 6.06 and 30.3 / 10 = 3.03. The net weight is
  // that of the first row. Another declared unit keeps the last row apart, and a quantity of 0
  // leaves the price empty.
  expect(mergeProducts(rows, '报关品名')).toMatchObject([
    { 中文名: '灯', 数量: 5, 报关数量: 10, 分项总价: 30.3, 单价: 6.06, 报关单价: 3.03, 含费用报关单价: 1.2, 净重: 3 },
    { 中文名: '椅', 数量: 0, 分项总价: 5, 单价: '', 报关单价: '' },
    { 中文名: '灯', 数量: 7, 报关单位: '千克' },
  ])
})

test('what was typed for a shipment line holds for what each supplier delivered of it', () => {
  const packed = { 包装内数量: 10, 净重: 5, 毛重: 6, 报关单位换算关系: 1 }
  const part = (line: number, count: number) => {
    const sums = { 包装数量: count / 10, 分项净重: count / 2, 分项毛重: count * 0.6 }
    return {
      id: `${line} Acme`,
      waybillProductid: line,
      中文名: '灯',
      数量: count,
      报关数量: count,
      ...packed,
      ...sums,
    }
  }
  const weighed = { ...part(2, 100), id: 2, 箱号铅封号: 'S2', 净重: 5.5, 毛重: 7, 包装数量: 11 }
  const products = [{ ...part(1, 50), id: 1, 箱号铅封号: 'S1' }, weighed]
  expect(takeOver([part(1, 50), part(2, 60), part(2, 40), part(2, 100), part(3, 10)], products)).toMatchObject([
    { 数量: 50, 箱号铅封号: 'S1' },
    { 数量: 60, 箱号铅封号: 'S2', 净重: 5.5, 包装数量: 6, 分项净重: 33, 分项毛重: 42 },
    { 数量: 40, 箱号铅封号: 'S2', 净重: 5.5, 包装数量: 4, 分项净重: 22, 分项毛重: 28 },
    { 数量: 100, 箱号铅封号: 'S2', 包装数量: 11 },
    part(3, 10),
  ])
  // Split once more, a part keeps what was typed for itself.
  const typed = { ...part(1, 50), 箱号铅封号: 'S4' }
  expect(takeOver([part(1, 50), part(2, 100)], [typed, ...products])).toMatchObject([
    { 箱号铅封号: 'S4' },
    { 箱号铅封号: 'S2' },
  ])
  // A service may not tell which line a part is of.
  const nameless = { 中文名: '灯', 箱号铅封号: '' }
  expect(takeOver([nameless], [{ ...nameless, 箱号铅封号: 'S1' }])).toEqual([nameless])
})
