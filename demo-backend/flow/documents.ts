import type { UploadResult } from '../../src/foundation/kit'
import { payable } from '../../src/foundation/util/decimals'
import type { DocTemplate, Letterhead } from '../../src/settings/settings.types'
import type { Call } from '../actions'
import { storeFile } from '../files'
import { sheetFile, type CellValue } from '../sheets'
import { textIn, trimmed } from '../texts'

/** The content of a document for print, in one language. */
export interface Paper {
  company: string
  /** With the company's phone number. */
  address?: string
  /** The address of a picture, like `pictures`. Spreadsheets have no pictures. */
  logo?: string
  title: string
  /** Lines with the recipient, the document's number and its date. */
  headLines: string[]
  /** The last column has the amounts, with the total below. */
  columns: { title: string; isMoney?: boolean }[]
  rows: CellValue[][]
  pictures?: (string | undefined)[]
  total: [label: string, amount: number]
  terms: string[]
  /** Landscape format, for many columns. */
  wide?: boolean
  /** Places for signatures, side by side. `stamp` is the address of a picture. */
  signers?: { name?: string; stamp?: string }[]
}

/** The table of a document, described by its columns. Costs are lines that only have a name and an amount. */
export const tableOf = <Line>(
  lines: Line[],
  ...columns: [title: string, value: (line: Line) => CellValue, isMoney?: true][]
): Pick<Paper, 'columns' | 'rows'> => ({
  columns: columns.map(([title, , isMoney]) => ({ title, isMoney })),
  rows: lines.map((line) => columns.map(([, value]) => value(line))),
})

/** Texts with commas between them, without the empty ones. */
export const joinTexts = (...texts: unknown[]) =>
  texts.map((text) => trimmed(text || '')).filter(Boolean).join(', ') // prettier-ignore

/** Lines such as "付款方式: 电汇". Pairs without a value are left out. */
export const labelled = (...pairs: [label: string, value: unknown][]) =>
  pairs.flatMap(([label, value]) => (value ? [`${label}: ${value}`] : []))

/** The same in a single line, for short values. */
export function joinLabelled(...pairs: Parameters<typeof labelled>) {
  const line = labelled(...pairs).join('     ')
  return line ? [line] : []
}

/** A company's name and address in this language; if one is missing, in the other language. */
export const letterhead = (language: Call['language'], { cname, ename, c_address, e_address }: Partial<Letterhead>) =>
  language === 'zh'
    ? { company: cname || ename || '', address: c_address || e_address }
    : { company: ename || cname || '', address: e_address || c_address }

/** A cost's name. Costs without a name are discounts or other costs. */
export const costName = (
  language: Call['language'],
  { cname, ename }: Record<'cname' | 'ename', string>,
  money: number,
) => (language === 'zh' ? cname : ename) || textIn(language, money < 0 ? '折扣' : '其他费用')

/**
 * Writes a PDF or spreadsheet and stores the file. Its name contains that of the template, if it is the company's own.
 */
export async function makeDocument(template: DocTemplate, number: string, paper: Paper): Promise<UploadResult> {
  const pdf = template.target === 'pdf'
  const name = `${number} ${template.id > 0 ? template.name : paper.title}.${pdf ? 'pdf' : 'xlsx'}`
  // Loaded with the first PDF: its packages are large.
  const content = await (pdf ? (await import('../pdf')).pdfFile(paper) : sheetOf(paper))
  return { name, size: content.length, url: storeFile(name, content) }
}

async function sheetOf(paper: Paper): Promise<Buffer> {
  const { company, address, title, headLines, columns, rows, total, terms, signers = [] } = paper
  const signatures = signers.flatMap(({ name }) => (name ? ['', `${name}: ____________________`] : []))
  const sum = [total[0], ...columns.slice(2).map(() => null), payable(total[1])]
  const around = {
    above: [company, ...(address ? [address] : []), title, ...headLines, ''],
    below: ['', ...terms.flatMap((term) => term.split('\n')), ...signatures],
  }
  const sheet = await sheetFile('', [title, columns, [...rows, sum], around])
  return sheet.kind === 'file' ? Buffer.from(sheet.content) : Buffer.of()
}
