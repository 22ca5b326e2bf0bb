import type { UploadResult } from '../../src/foundation/kit'
import type { DocTemplate } from '../../src/settings/settings.types'
import { storeFile } from '../files'
import { pdfFile } from '../pdf'
import { sheetFile, type CellValue } from '../sheets'

interface Paper {
  head: string[]
  titles: string[]
  rows: CellValue[][]
  foot: string[]
}

/** One plain sheet or page for a template, as the notes of a document keep it. */
export async function makeDocument(template: DocTemplate, number: string, paper: Paper): Promise<UploadResult> {
  const { head, titles, rows, foot } = paper
  const pdf = template.target === 'pdf'
  const name = `${number} ${template.name}.${pdf ? 'pdf' : 'xlsx'}`
  const content = pdf
    ? pdfFile([...head, '', ...[titles, ...rows].map((row) => row.join('   ')), '', ...foot])
    : await sheetOf(paper)
  return { name, size: content.length, url: storeFile(name, content) }
}

async function sheetOf({ head, titles, rows, foot }: Paper): Promise<Buffer> {
  const below = [...head, ...foot].map((line) => [line])
  const sheet = await sheetFile('', ['数据', titles.map((title) => ({ title })), [...rows, ...below]]) // prettier-ignore
  return sheet.kind === 'file' ? Buffer.from(sheet.content) : Buffer.of()
}
