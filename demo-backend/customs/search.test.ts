/*
 * Checks the filters and marks of the customs search on four small trades. The table gives each
 * case a search and the ids that it must find, in order. The expected ids assume that the
 * collection holds no other trades.
 */
import { beforeAll, expect, test } from 'vitest'
import type { CustomsSearch } from '../../src/customs/customs.types'
import { trades, type StoredTrade } from './records'
import { foundTrades, marks } from './search'

/**
 * The id is also the month of the trade's date, so the newest-first order is 4, 3, 2, 1.
 */
const rows: [id: number, goods: string, code: string, buyer: string, to: string, supplier: string, from: string][] = [
  [1, 'GARDEN LANTERN, SOLAR', '94054100', 'FALKENAU HANDELS GMBH', '德国', 'ANJI CRAFTS CO., LTD', '中国'],
  [2, 'LANTERN GLASS', '70139900', 'FALKENAU HANDELS GMBH - KIEL', '德国', 'HOA SEN JSC', '越南'],
  [3, 'GARDEN CHAIR', '94017900', 'RIVER BEND LLC', '美国', 'ANJI CRAFTS CO., LTD', '中国'],
  [4, 'GARDEN CHAIR', '94017900', 'SEA FREIGHT FORWARDING BV', '荷兰', 'HOA SEN JSC', '越南'],
]
beforeAll(() => {
  // Only the fields that the filters read are filled in, hence the cast. Trade 3 is the single
  // export.
  for (const [id, GOODS_DESC, HS_CODE, CONSIGNEE, DEST_COUNTRY_TC_KEYWORD, SHIPPER, ORIGIN_COUNTRY_TC_KEYWORD] of rows)
    trades.add({
      id,
      GOODS_DESC,
      HS_CODE,
      CONSIGNEE,
      DEST_COUNTRY_TC_KEYWORD,
      SHIPPER,
      ORIGIN_COUNTRY_TC_KEYWORD,
      DATE: `2026-0${id}-10`,
      EXP_IMP: id === 3 ? '出口' : '进口',
    } as StoredTrade)
})

/**
 * Switches the exclusions on by default; a case can add conditions of its own.
 */
const without = (exclude: Partial<CustomsSearch['exclude']>) => ({
  exclude: { checkExclude: true, ...exclude } as CustomsSearch['exclude'],
})

// In the second case the full-width comma separates two texts: trade 1 has both words of the
// first, trade 2 has "glass". Asked for exactly, "lantern garden" finds nothing, because trade 1
// has the words the other way round. In the exclusions, "glass" drops trade 2, "hoa sen" trades 2
// and 4, and the country trade 3, which leaves 1.
test.each<[string, Partial<CustomsSearch>, number[]]>([
  ['nothing filters', { destState: '全部', datatype: 2 }, [4, 3, 2, 1]],
  ['words in any order, one of several texts', { GOODS_DESC: 'lantern garden，glass' }, [2, 1]],
  ['exactly these words', { GOODS_DESC: 'lantern garden', isInputPreciseList: '1' }, []],
  ['the longer code of a product', { HS_CODE: '9401790000' }, [4, 3]],
  ['goods or code', { GOODS_DESC: 'glass', HS_CODE: '940541' }, [2, 1]],
  ['goods and code', { GOODS_DESC: 'lantern', HS_CODE: '7013', relationFlag: 1 }, [2]],
  ['a part of a name, as it was marked', { CONSIGNEE: '<em>Falkenau</em> Handels' }, [2, 1]],
  ['exactly this name, with its comma', { SHIPPER: 'Anji Crafts Co., Ltd', isInputPreciseList: '3' }, [3, 1]],
  ['buyer or supplier', { CONSIGNEE: 'river', SHIPPER: 'hoa sen' }, [4, 3, 2]],
  ['buyer and supplier', { CONSIGNEE: 'falkenau', SHIPPER: 'hoa sen', csRelationFlag: 1 }, [2]],
  ['a country by its English name', { DEST_COUNTRY_TC: 'Germany' }, [2, 1]],
  ['a country as the rows have it', { ORIGIN_COUNTRY_TC: '越南' }, [4, 2]],
  ['continents of destination', { destState: '北美洲,大洋洲' }, [3]],
  ['days', { date: '2026-02-10,2026-03-09' }, [2]],
  ['exports', { datatype: 1 }, [3]],
  ['no forwarders', { preciseMatching: true, HS_CODE: '9401' }, [3]],
  ['exclusions', without({ goodDesc: 'glass,table', provider: 'hoa sen', dest: 'United States' }), [1]],
  [
    'exclusions that are switched off',
    { exclude: { ...without({ dest: '德国' }).exclude, checkExclude: false } },
    [4, 3, 2, 1],
  ],
])('%s', (_, search, ids) => {
  // Comparing the whole list checks the order as well as the matches.
  expect(foundTrades(search).map(({ id }) => id)).toEqual(ids)
})

test('the searched words are marked, except in a name that had to match exactly', () => {
  const { goods, buyer, supplier } = marks({ GOODS_DESC: 'solar lantern', CONSIGNEE: 'handels gmbh', SHIPPER: '' })
  // Words of goods are marked one by one, wherever they stand.
  expect(goods('GARDEN LANTERN, SOLAR')).toBe('GARDEN <em>LANTERN</em>, <em>SOLAR</em>')
  // The words of a name are marked as one phrase, whatever punctuation is between them in the
  // record.
  expect(buyer('FALKENAU HANDELS-GMBH')).toBe('FALKENAU <em>HANDELS-GMBH</em>')
  expect(supplier('HOA SEN JSC')).toBe('HOA SEN JSC')
  // Field 2 is the buyer; as an exact field it gets no marks, even though the name matches.
  expect(marks({ CONSIGNEE: 'A & B', isInputPreciseList: '2' }).buyer('A & B')).toBe('A & B')
})
