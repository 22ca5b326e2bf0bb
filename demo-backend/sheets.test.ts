/*
 * Builds workbooks with sheetFile and reads them back: cell values through a sheet reader, number
 * formats from the unzipped styles.
 */
import { strFromU8, unzipSync } from 'fflate'
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import { sheetFile } from './sheets'

test('dates and percentages are numbers in a sheet; NaN is left out, and impossible dates stay texts', async () => {
  const columns = ['a', 'b', 'c', 'd', 'e'].map((title) => ({ title }))
  const row = ['2026-05-04 10:20', '12.5%', NaN, '2026-02-31', 'constructor']
  // Column d mixes a date-like text with '100%', so it isn't a rate column and '100%' stays a
  // text; column b has only a percentage and a blank, so 12.5% becomes 0.125.
  const mixed = [null, null, 5, '100%', '100% cotton']
  const file = (await sheetFile('x.xlsx', ["R & D's / 1", columns, [row, mixed]])) as { content: Buffer }
  const [, ...read] = await readSheet(file.content)
  expect(read).toEqual([[new Date('2026-05-04T10:20Z'), 0.125, null, '2026-02-31', 'constructor'], mixed])
})

test('prices have the decimals of the screen in a sheet', async () => {
  // Each price needs a different number of decimals: five, two and four.
  const rows = [[0.00502], [18.2], [100 / 12]]
  const file = (await sheetFile('x.xlsx', ['x', [{ title: '单价', isMoney: true }], rows])) as { content: Buffer }
  const styles = strFromU8(unzipSync(file.content)['xl/styles.xml'])
  expect(Array.from(styles.matchAll(/formatCode="(.*?)"/g), ([, format]) => format)).toEqual([
    '#,##0.00000',
    '#,##0.00',
    '#,##0.0000',
  ])
})
