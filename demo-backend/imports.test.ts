import { expect, test } from 'vitest'
import writeSheet from 'write-excel-file/node'
import type { Call } from './actions'
import { importRows, type ImportColumn } from './imports'

type Cell = string | number | { value: Date; type: typeof Date; format: string }

async function readAs(columns: ImportColumn[], rows: (Cell | null)[][]) {
  const sheet = await writeSheet(rows as never).toBuffer()
  const call = { files: [new File([new Uint8Array(sheet)], 'x.xlsx')], language: 'zh', user: {} } as unknown as Call
  const read: Record<string, string>[] = []
  await importRows(call, { columns }, ({ cells }) => {
    read.push(cells)
    return () => ['']
  })
  return read
}

test.each<[holds: ImportColumn['holds'], cell: Cell, read: string | undefined]>([
  ['number', '1,250.00', '1250'],
  ['number', '$17.20', '17.2'],
  ['number', 18.920000000000002, '18.92'],
  ['number', '5,90', undefined],
  ['number', '-5', undefined],
  ['number', 'abc', undefined],
  ['rate', 0.13, '13'],
  ['rate', '13%', '13'],
  ['rate', '0.5%', '0.5'],
  ['rate', 13, '13'],
  ['day', '2026/3/4', '2026-03-04'],
  ['day', { value: new Date(Date.UTC(2026, 11, 20)), type: Date, format: 'dd/mm/yyyy' }, '2026-12-20'],
  ['day', 46376.5, '2026-12-20 12:00:00'],
  ['day', '03/04/2026', undefined],
  ['day', '12-24', undefined],
  ['day', '2026-02-31', undefined],
])('a %s that is written %s', async (holds, cell, expected) => {
  const [read] = await readAs([{ title: '名称' }, { title: '值', holds }], [['名称', '值'], ['x', cell]]) // prettier-ignore
  expect(read?.值).toBe(expected)
})

test('a column without a heading isn’t taken for a missing one', async () => {
  const columns = [{ title: '名称' }, { title: '城市' }]
  expect(await readAs(columns, [[null, '名称'], [1, 'x']])).toEqual([{ 名称: 'x' }]) // prettier-ignore
})

test('an amount of money beside the quantity isn’t taken for one', async () => {
  const columns = [{ title: '数量', also: ['qty', 'amount'] }]
  expect(await readAs(columns, [['Amount', 'Qty'], [7035, 7], [20, null]])).toEqual([{ 数量: '7' }]) // prettier-ignore
  expect(await readAs(columns, [['Amount'], [7]])).toEqual([{ 数量: '7' }])
})
