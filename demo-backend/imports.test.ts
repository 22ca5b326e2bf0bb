/*
 * Runs importRows on real workbooks built in memory, so that finding the table, reading the cells
 * and writing the log are checked together. Each test hands columns and sheets to `readAs`, which
 * collects the cells of the stored records and the lines of the log. A refused row is missing from
 * the cells and explained in the log, whereas a refusal of the workbook rejects the promise, with
 * the sheet, column or heading concerned in its `values`.
 */
import { expect, test } from 'vitest'
import writeWorkbook from 'write-excel-file/node'
import type { Call } from './actions'
import { countryColumn } from './countries'
import { importRows, type ImportColumn } from './imports'

type Cell =
  string | number | null | { value: Date; type: typeof Date; format: string } | { value: number; format: string }
type Rows = Cell[][]

/** Imports a workbook; its first sheet may be called by another name. Answers with the rows that were taken, and the log. */
async function readAs(columns: ImportColumn[], sheets: Record<string, Rows>, rules: object = {}) {
  // The order of the keys becomes the order of the sheets, which matters: of several tables that
  // are full enough, the first is imported, as "2026年" before "2025年".
  const pages = Object.entries(sheets).map(([sheet, data]) => ({ sheet, data: data as never }))
  const content = await writeWorkbook(pages).toBuffer()
  const call = { files: [new File([new Uint8Array(content)], 'x.xlsx')], language: 'zh', user: {} } as unknown as Call
  const read: Record<string, string>[] = []
  // Rows are noted when a record is stored, not when it is checked, so a failed `whole` import
  // leaves `read` empty. The complete row of a record comes before its others.
  const answer = await importRows(call, { columns, ...rules }, (row, further) => () => {
    read.push(...[row, ...further].map(({ cells }) => cells))
    return ['ok']
  })
  return { read, log: (answer as unknown as { data: string[] }).data }
}

const columns: ImportColumn[] = [
  { title: '公司名', required: true },
  { title: '国家地区', required: true },
  { title: '电话' },
  { title: '城市' },
]
const heads = ['公司名', '国家地区', '电话']
const row = ['Acme', '德国', '1']
const taken = { 公司名: 'Acme', 国家地区: '德国', 电话: '1' }

// Each case must yield the same single record; the third item is the one line expected between the
// summary and the "ok" of the row. A sheet without any rows isn't named as unread, nor is the
// template's list of choices.
test.each<[what: string, sheets: Record<string, Rows>, log?: string]>([
  ['headings as in the template', { 数据: [heads, row] }],
  ['English headings', { Data: [['Company', 'Region', 'Phone'], row] }],
  [
    'stars, notes, colons and blanks in the headings',
    { 数据: [['公 司 名 称*', '＊国家地区（必填）', '电话：'], row] },
  ],
  [
    'running numbers without a heading',
    {
      数据: [
        [null, ...heads],
        [1, ...row],
      ],
    },
    '这些列未导入：A列',
  ],
  [
    'a merged heading',
    {
      数据: [
        [...heads, null],
        [...row, '2'],
      ],
    },
    '这些列未导入：D列',
  ],
  ['a title above the headings', { 数据: [['客户名单', null, null], [null, null, null], heads, row] }],
  ['a cover', { 封面: [['客户名单']], 数据: [heads, row] }, '只读取了工作表“数据”，未读取：封面'],
  [
    'an empty sheet, and the template left empty',
    { 空: [], 数据: [heads], 客户: [heads, row] },
    '只读取了工作表“客户”，未读取：数据',
  ],
  [
    'a sheet for each year',
    { '2026年': [heads, row], '2025年': [heads, row] },
    '只读取了工作表“2026年”，未读取：2025年',
  ],
  ['the template’s own lists', { 数据: [heads, row], '可选值 Choices': [['国家地区'], ['德国']] }],
])('%s', async (_what, sheets, ...log) => {
  const {
    read,
    log: [, ...lines],
  } = await readAs(columns, sheets)
  expect(read).toEqual([taken])
  expect(lines.slice(0, -1)).toEqual(log)
})

// 数据 has four of the five columns and 黑名单 two, which isn't more than half of four, so the smaller
// table is no candidate.
test('a table without a required column is refused, even if a smaller one has all', async () => {
  const sheets = {
    封面: [['客户名单']],
    数据: [['公司名', '国家', '电话', '城市', '地址'], ['Acme', '德国']], // prettier-ignore
    黑名单: [['公司名', '国家地区'], ['Bad Ltd', '德国']], // prettier-ignore
  }
  await expect(readAs([...columns, { title: '地址' }], sheets)).rejects.toMatchObject({ values: ['数据', '国家地区'] })
})

test('a record takes several rows: the log names those that are refused, and what differs between the others', async () => {
  const limited = { ...columns[1], values: () => ['德国', '法国'] }
  const shared = [columns[0], limited, columns[3]]
  const rows = [
    ['Acme', '德国x', '1'],
    ['Acme', '', '2', 'Bonn'],
    ['Acme', '德国', '3'],
    ['Acme', '德国', '4', 'Köln'],
    // Merged with the cells above, or forgotten.
    ['', '', '5'],
    ['Solo', ''],
    ['合计', 4],
    ['', '', '审核：'],
  ]
  const sheets = { x: [[...heads, '城市'], ...rows] }
  const { read, log } = await readAs([...shared, columns[2]], sheets, { shared })
  // Row 4 is the first without a fault and leads. Row 3 lacks only the country, which row 4 has,
  // so it is kept; row 2 has a word that isn't in the list and is refused alone.
  expect(read.map(({ 电话 }) => 电话)).toEqual(['3', '2', '4'])
  expect(log).toEqual([
    '共7条，成功3条，失败4条',
    '第8行：合计，未导入',
    '第2行：国家地区：“德国x”不存在',
    '第3, 4, 5行：各行内容不同，只导入了第一种：城市',
    '第6行：缺少公司名, 国家地区（合并的单元格请拆分，每行都要填写）',
    '第7行：缺少国家地区',
    '第9行：缺少公司名, 国家地区（合并的单元格请拆分，每行都要填写）',
    '第3, 4, 5行：ok',
  ])
})

// `undefined` means that the row was refused, "" that it was taken with an empty value. 03/04/2026
// may be in March or April, whereas 24.12.2026 has one reading. In 46376.5, the half day is noon.
test.each<[holds: ImportColumn['holds'], cell: Cell, read: string | undefined]>([
  ['number', '1,250.00', '1250'],
  ['number', '$17.20', '17.2'],
  ['number', 'US$1.35', '1.35'],
  ['number', '6.00元', '6'],
  ['number', 'EUR 1.35', undefined],
  ['number', 18.920000000000002, '18.92'],
  ['number', '5,90', undefined],
  ['number', '0,750', undefined],
  ['number', '-5', undefined],
  ['number', 'abc', undefined],
  ['number', '-', ''],
  ['rate', 0.13, '13'],
  ['rate', '13%', '13'],
  ['rate', '0.5%', '0.5'],
  ['rate', 13, '13'],
  ['day', '2026/3/4', '2026-03-04'],
  ['day', { value: new Date(Date.UTC(2026, 11, 20)), type: Date, format: 'dd/mm/yyyy' }, '2026-12-20'],
  ['day', 46376.5, '2026-12-20 12:00:00'],
  ['day', '24.12.2026', '2026-12-24'],
  ['day', '03/04/2026', undefined],
  // Shown as "####".
  ['day', { value: 1e12, format: 'dd/mm/yyyy' }, ''],
  ['day', '12-24', undefined],
  ['day', '2026-02-31', undefined],
  ['address', 'Ana <ana@luz.example>', 'ana@luz.example'],
  ['address', 'ana@luz.example;', 'ana@luz.example'],
  ['address', 'ana@luz.example; eva@luz.example', 'ana@luz.example; eva@luz.example'],
  ['address', 'n.a.', ''],
  ['text', '10-12', '10-12'],
  ['text', 'N/A', 'N/A'],
  ['text', 8412345678905, '8412345678905'],
  // Written as "12-10", "2E27" and, in a cell for dates, "8412345678905".
  ['text', { value: new Date(Date.UTC(2026, 9, 12)), type: Date, format: 'd-mmm' }, undefined],
  ['text', 2e27, undefined],
  ['text', { value: 8412345678905, format: 'dd/mm/yyyy' }, undefined],
])('a %s that is written %s', async (holds, cell, expected) => {
  // The "x" keeps the row from being blank: rows without any text are dropped, and an expected ""
  // would arrive as `undefined`.
  const { read: [read] } = await readAs([{ title: '名称' }, { title: '值', holds }], { x: [['名称', '值'], ['x', cell]] }) // prettier-ignore
  expect(read?.值).toBe(expected)
})

test('“暂无” is nothing in a list of words, unless the list has it', async () => {
  const sources = { title: '来源', values: () => ['展会', '暂无'] }
  const rows = [['国家', '来源'], ['NO', '暂无'], ['暂无', 'N/A'], ['N/A', '展会']] // prettier-ignore
  const { read } = await readAs([countryColumn, sources], { x: rows })
  expect(read.map((cells) => Object.values(cells))).toEqual([['挪威', '暂无'], ['', '展会']]) // prettier-ignore
})

// The cells of a column are judged together. Beside "850,75", the text "12.500" may be 12.5 or
// 12500 and is refused, while the number 12.5 is clear. Beside "1,250.00", "12,500" is 12500.
test.each<[what: string, cells: Cell[], read: string[]]>([
  [
    'decimal commas',
    ['850,75', '12.500', '3,250', '1.250,50', '99.90', 12.5, 3.125, '480'],
    ['99.9', '12.5', '3.125', '480'],
  ],
  ['points and a slip', ['0.125', '3.125', '12,5', '0.5'], ['0.125', '3.125', '0.5']],
  ['points, and commas between thousands', ['12,500', '1,250.00', '3.125'], ['12500', '1250', '3.125']],
])('numbers with %s', async (_what, cells, expected) => {
  const sheet = [['名称', '值'], ...cells.map((cell) => ['x', cell])]
  const { read } = await readAs([{ title: '名称' }, { title: '值', holds: 'number' }], { x: sheet })
  expect(read.map(({ 值 }) => 值)).toEqual(expected)
})

// A price typed as the text "0.59" shows that points are decimal here, and so does "0.750", which
// can't be thousands. A price stored as the number 0.59 tells nothing about how texts are written,
// so "12.500" stays unclear and is refused.
test.each<[price: Cell, quantities: Cell[], read: string[]]>([
  [null, ['12.500', '1.250', '12,500', '480', 12.5, 3.125], ['12500', '480', '12.5', '3.125']],
  [0.59, ['12.500', '480'], ['480']],
  ['0.59', ['12.500', '480'], ['12.5', '480']],
  [null, ['12.500', '0.750'], ['12.5', '0.75']],
])('quantities that may be thousands, beside a price of %j', async (price, cells, expected) => {
  const columns: ImportColumn[] = [{ title: '单价', holds: 'number' }, { title: '数量', holds: 'number', mayBeThousands: true }] // prettier-ignore
  const { read } = await readAs(columns, { x: [['单价', '数量'], ...cells.map((cell) => [price, cell])] })
  expect(read.map(({ 数量 }) => 数量)).toEqual(expected)
})

// A spreadsheet that expects the month first makes 05/06/2026 a date but leaves 13/06/2026 a text,
// which casts doubt on the dates beside it. A date such as 2026-05-20 settles it, as there is no
// month 20.
test.each<[what: string, days: string[], text: string, read: string[]]>([
  ['which may be swapped', ['2026-05-06', '2026-07-06'], '13/06/2026', ['2026-05-06', '2026-07-06']],
  ['which are right', ['2026-05-06', '2026-05-20'], '13/06/2026', ['2026-05-06', '2026-05-20', '2026-06-13']],
  ['which no spreadsheet swaps', ['2026-05-06'], '13.06.2026', ['2026-05-06', '2026-06-13']],
])('a day that is written as a text beside dates %s', async (_what, days, text, expected) => {
  const dates = days.map((day) => ({ value: new Date(day), type: Date, format: 'dd/mm/yyyy' }))
  const sheet: Rows = [['名称', '值'], ...[...dates, text].map((cell): Cell[] => ['x', cell])]
  const { read } = await readAs([{ title: '名称' }, { title: '值', holds: 'day' }], { x: sheet })
  expect(read.map(({ 值 }) => 值)).toEqual(expected)
})

// An amount is money if a price times another column gives it, within half a percent, in more than
// half of the rows with a price other than 1. For the tiles, 4.85 × 576 is 2793.6 against 2794.29;
// their totals have no price and don't count.
test('“Amount” holds quantities, unless the sheet has others or it is money', async () => {
  const columns = [{ title: '数量', also: ['qty', 'amount'] }]
  const read = async (...rows: Rows) => (await readAs(columns, { x: rows })).read.map(({ 数量 }) => 数量)
  expect(await read(['Amount', 'Qty'], [7035, 7], [20, null])).toEqual(['7'])
  // 2 × 50 gives the amount, 1.5 × 20 doesn't, and the row at price 1 is left out: one of two
  // isn't more than half.
  expect(await read(['Price', 'Pcs/CTN', 'Amount'], [2, 50, 100], [1.5, 20, 100], [1, 60, 60])).toEqual(['100', '100', '60']) // prettier-ignore
  const tiles: Rows = [['SQM', 'CTN', 'Unit price', 'Amount'], [576, 400, 4.85, 2794.29], [300, 200, 4.38, '1,314.00'], [null, null, null, 4107.6]] // prettier-ignore
  for (const sheet of [tiles, [tiles[0], tiles[1], [50, 40, 1, 50], [null, null, null, 2844.29]]])
    await expect(read(...sheet)).rejects.toMatchObject({ values: ['Amount'] })
})

test('without a log, a workbook is refused if another sheet has further goods', async () => {
  const columns = [{ title: '物料编码', required: true }, { title: '单位', required: true }, { title: '数量' }]
  const heads = ['物料编码', '单位', '数量']
  const [floor, wall] = [[heads, ['F1', 'm²', 5], ['F2', 'm²', 6]], [heads, ['W1', 'm²', '7,5']]] // prettier-ignore
  const packing = [heads, ['f2', 'm²', 6], ['F1', 'm²', 5], ['TOTAL', 'pallets', 11], ['Gross weight', '', 900]]
  // Packing has nothing new: "f2" equals "F2", TOTAL is a sum word, and the gross weight lacks the
  // required unit. W1 in Muros is new, and without a log nobody would learn that it was left out.
  const read = (sheets: Record<string, Rows>) => readAs(columns, sheets, { unlogged: true })
  await expect(read({ Pisos: floor, Packing: packing, Muros: wall })).rejects.toMatchObject({ values: ['Muros'] })
  expect((await read({ PI: floor, Packing: packing, Copy: floor })).read).toHaveLength(2)
  // Under the same headings whole rows are compared, not just codes, so F1 with 8 instead of 5
  // counts as further goods.
  const second = [heads, ['F1', 'm²', 8]]
  await expect(read({ Container1: floor, Container2: second })).rejects.toMatchObject({ values: ['Container2'] })
})

test('a sheet that is imported as a whole may end with its total, but a payer may be called Total', async () => {
  const columns = [{ title: '物料编码', required: true }, { title: '数量', required: true }, { title: '备注' }] // prettier-ignore
  const rows: Rows = [['物料编码', '数量', '备注'], ['P1', 7, null], ['TOTAL', 2, 'in red'], ['合 计：', 9, null], [null, 'pcs', 'Total']] // prettier-ignore
  const { read } = await readAs(columns, { x: rows }, { whole: true })
  // TOTAL has all required texts and a remark, so it is a record. The last row lacks its code and
  // has no number before "Total", so it is a sum; as a faulty row, it would stop the whole import.
  expect(read.map(({ 物料编码 }) => 物料编码)).toEqual(['P1', 'TOTAL'])
  // The sum word stands in a column that isn't imported, yet the row is recognised, since all its
  // cells are searched.
  const totals = await readAs([columns[0], { title: '备注' }], {
    x: [
      ['', '物料编码'],
      ['1', 'P1'],
      ['合计', 1],
    ],
  })
  expect(totals.log).toEqual(['共1条，成功1条，失败0条', '这些列未导入：A列', '第3行：合计，未导入', '第2行：ok'])
})
