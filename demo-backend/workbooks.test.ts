/*
 * Writes a workbook, puts edited XML in place of its sheet, and checks that readSheets returns
 * texts for numbers whose format pads them with zeros.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import writeWorkbook from 'write-excel-file/node'
import { readSheets } from './workbooks'

test('numbers keep the leading zeros that their cells show', async () => {
  // With the format 0000, just 402 becomes a text: 12345 is longer than four digits, and 0.5 isn't
  // a whole number.
  const sizes = [402, 12345, 0.5].map((value) => ({ value, format: '0000' }))
  const data = [['0402', 402, ...sizes, { value: 7, format: '000_ ;[Red]-000' }, { value: 7, format: '0.00' }]]
  const files = unzipSync(new Uint8Array(await writeWorkbook([{ sheet: 'x', data }]).toBuffer()))
  const path = 'xl/worksheets/sheet1.xml'
  const read = async (sheet: Uint8Array) => {
    // The other files, with the styles that hold the formats, are packed again as they were.
    const [{ data: rows }] = await readSheets(new File([zipSync({ ...files, [path]: sheet }) as BlobPart], 'x.xlsx'))
    return rows[0]
  }
  const expected = ['0402', 402, '0402', 12345, 0.5, '007', 7]
  expect(await read(files[path])).toEqual(expected)
  // As other programs write them: with a decimal or their formulas, with other tags.
  const sheet = strFromU8(files[path])
  for (const written of [
    sheet.replaceAll('<v>402<', '<f>A1</f><v>402.0<'),
    sheet
      .replace(/(<\/?)(?=[a-z])/g, '$1x:')
      .replace('xmlns=', 'xmlns:x=')
      .replaceAll('><', '>\n<'),
  ])
    expect(await read(strToU8(written))).toEqual(expected)
})
