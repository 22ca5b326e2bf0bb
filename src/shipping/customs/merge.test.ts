import { expect, test } from 'vitest'
import { mergeProducts } from './merge'

test('products of one name become one, with its sums and the prices that follow from them', () => {
  const lamp = { 中文名: '灯', 报关品名: '太阳能灯', 净重: 3 }
  const rows = [
    { ...lamp, 数量: 2, 报关数量: '4', 分项总价: 10.1, 分项含费用总价: 12 },
    { 中文名: '椅', 报关品名: '8520', 数量: 0, 报关数量: '', 分项总价: 5 },
    { ...lamp, 数量: 3, 报关数量: 6, 分项总价: 20.2, 净重: 9, HS编码: '8513101000' },
    { ...lamp, 数量: 7, 报关数量: 7, 分项总价: 7, 报关单位: '千克' },
  ]
  expect(mergeProducts(rows, '报关品名')).toMatchObject([
    { 中文名: '灯', 数量: 5, 报关数量: 10, 分项总价: 30.3, 单价: 6.06, 报关单价: 3.03, 含费用报关单价: 1.2, 净重: 3 },
    { 中文名: '椅', 数量: 0, 分项总价: 5, 单价: '', 报关单价: '' },
    { 中文名: '灯', 数量: 7, 报关单位: '千克' },
  ])
})
