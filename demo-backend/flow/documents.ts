import type { UploadResult } from '../../src/foundation/kit'
import type { DocTemplate } from '../../src/settings/settings.types'
import { storeFile } from '../files'
import { pdfFile } from '../pdf'
import { sheetFile, type CellValue } from '../sheets'

/** What a document says, in one language. */
export interface Paper {
  company: string
  /** With its phone. */
  address?: string
  /** The address of a picture, as those of the rows; sheets have none. */
  logo?: string
  title: string
  /** Whom it is for, its number, its date. */
  about: string[]
  /** The last one holds what the lines come to. */
  columns: { title: string; isMoney?: boolean }[]
  rows: CellValue[][]
  pictures?: string[]
  total: [label: string, amount: number]
  terms: string[]
}

/** What a paper lists, column by column; a cost is a line that has nothing but its name and its amount. */
export const listed = <Line>(
  lines: Line[],
  ...columns: [title: string, value: (line: Line) => CellValue, isMoney?: true][]
): Pick<Paper, 'columns' | 'rows'> => ({
  columns: columns.map(([title, , isMoney]) => ({ title, isMoney })),
  rows: lines.map((line) => columns.map(([, value]) => value(line))),
})

/** "付款方式: 电汇" and its like, without those that have no value. */
export const labelled = (...pairs: [label: string, value: unknown][]) =>
  pairs.flatMap(([label, value]) => (value ? [`${label}: ${value}`] : []))

/** A sheet or a page for a template, as the notes of a document keep it. */
export async function makeDocument(template: DocTemplate, number: string, paper: Paper): Promise<UploadResult> {
  const pdf = template.target === 'pdf'
  const name = `${number} ${template.name}.${pdf ? 'pdf' : 'xlsx'}`
  const content = await (pdf ? pdfFile(paper) : sheetOf(paper))
  return { name, size: content.length, url: storeFile(name, content) }
}

async function sheetOf({ company, address, title, about, columns, rows, total, terms }: Paper): Promise<Buffer> {
  const sum = [...columns.slice(2).map(() => null), ...total]
  const around = {
    above: [company, ...(address ? [address] : []), title, ...about, ''],
    below: ['', ...terms.flatMap((term) => term.split('\n'))],
  }
  const sheet = await sheetFile('', [title, columns, [...rows, sum], around])
  return sheet.kind === 'file' ? Buffer.from(sheet.content) : Buffer.of()
}
