import type { UploadResult } from '../../src/foundation/kit'
import type { DocTemplate, Head } from '../../src/settings/settings.types'
import type { Call } from '../actions'
import { storeFile } from '../files'
import { pdfFile } from '../pdf'
import { sheetFile, type CellValue } from '../sheets'
import { textIn } from '../texts'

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
  pictures?: (string | undefined)[]
  total: [label: string, amount: number]
  terms: string[]
  /** Lies on its side: for many columns. */
  wide?: boolean
  /** Who signs, side by side, each with the picture of his stamp if it is known. */
  signers?: { name?: string; stamp?: string }[]
}

/** What a paper lists, column by column; a cost is a line that has nothing but its name and its amount. */
export const tableOf = <Line>(
  lines: Line[],
  ...columns: [title: string, value: (line: Line) => CellValue, isMoney?: true][]
): Pick<Paper, 'columns' | 'rows'> => ({
  columns: columns.map(([title, , isMoney]) => ({ title, isMoney })),
  rows: lines.map((line) => columns.map(([, value]) => value(line))),
})

/** "付款方式: 电汇" and its like, without those that have no value. */
export const labelled = (...pairs: [label: string, value: unknown][]) =>
  pairs.flatMap(([label, value]) => (value ? [`${label}: ${value}`] : []))

/** Short ones in one line. */
export function joinLabelled(...pairs: Parameters<typeof labelled>) {
  const line = labelled(...pairs).join('     ')
  return line ? [line] : []
}

/** A company's name and address in a language; who has none in it is named in the other one. */
export const letterhead = (language: Call['language'], { cname, ename, c_address, e_address }: Partial<Head>) =>
  language === 'zh'
    ? { company: cname || ename || '', address: c_address || e_address }
    : { company: ename || cname || '', address: e_address || c_address }

/** What a cost is called, also one without a type. */
export const costName = (
  language: Call['language'],
  { cname, ename }: Record<'cname' | 'ename', string>,
  money: number,
) => (language === 'zh' ? cname : ename) || textIn(language, money < 0 ? '折扣' : '其他费用')

/** A sheet or a page for a template, as the notes of a document keep it; only templates of one's own have a name to tell. */
export async function makeDocument(template: DocTemplate, number: string, paper: Paper): Promise<UploadResult> {
  const pdf = template.target === 'pdf'
  const name = `${number} ${template.id > 0 ? template.name : paper.title}.${pdf ? 'pdf' : 'xlsx'}`
  const content = await (pdf ? pdfFile(paper) : sheetOf(paper))
  return { name, size: content.length, url: storeFile(name, content) }
}

async function sheetOf(paper: Paper): Promise<Buffer> {
  const { company, address, title, about, columns, rows, total, terms, signers = [] } = paper
  const places = signers.flatMap(({ name }) => (name ? ['', `${name}: ____________________`] : []))
  const sum = [total[0], ...columns.slice(2).map(() => null), total[1]]
  const around = {
    above: [company, ...(address ? [address] : []), title, ...about, ''],
    below: ['', ...terms.flatMap((term) => term.split('\n')), ...places],
  }
  const sheet = await sheetFile('', [title, columns, [...rows, sum], around])
  return sheet.kind === 'file' ? Buffer.from(sheet.content) : Buffer.of()
}
