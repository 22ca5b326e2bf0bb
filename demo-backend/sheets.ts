import { readSheet } from 'read-excel-file/node'
import writeSheets, { type SheetData } from 'write-excel-file/node'
import { download, refuse } from './actions'

export interface SheetColumn {
  title: string
  /** Shown in red; rows without it are refused. */
  required?: boolean
  width?: number
}

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export type CellValue = string | number | null | undefined

/** The writer loses texts that every object has as a name, "constructor" for one; a blank behind them saves them. */
const kept = (value: CellValue) => (typeof value === 'string' && value in Object.prototype ? `${value} ` : value)

/** A workbook to download; further sheets hold lists of allowed values, a column each. */
export async function sheetFile(
  name: string,
  columns: SheetColumn[],
  rows: CellValue[][],
  lists: [string, string[]][] = [],
) {
  const head = columns.map(({ title, required }) => {
    return { value: title, fontWeight: 'bold' as const, textColor: required ? '#d93026' : '#202124' }
  })
  const content: SheetData = [head, ...rows.map((row) => row.map((value) => kept(value) ?? null))]
  const longest = Math.max(0, ...lists.map(([, values]) => values.length))
  const values: SheetData = [
    lists.map(([title]) => ({ value: title, fontWeight: 'bold' as const })),
    ...Array.from({ length: longest }, (_, row) => lists.map(([, list]) => list[row] ?? null)),
  ]
  const sheets = [{ data: content, sheet: '数据', columns: columns.map(({ width = 18 }) => ({ width })) }]
  if (lists.length) sheets.push({ data: values, sheet: '可选值', columns: lists.map(() => ({ width: 24 })) })
  return download(name, await writeSheets(sheets).toBuffer(), type)
}

/** A row of an uploaded sheet: its number in the file, and its texts by column title. */
export interface SheetRow {
  number: number
  cells: Record<string, string>
}

const textOf = (value: unknown) =>
  value instanceof Date ? value.toISOString().slice(0, 16).replace('T', ' ') : String(value ?? '').trim()

/** The first sheet of an uploaded workbook that was filled in from a template with these columns. */
export async function readRows(files: File[], columns: SheetColumn[]): Promise<SheetRow[]> {
  const [file] = files
  if (!file) refuse('请选择文件')
  const content = Buffer.from(await file.arrayBuffer())
  const [head = [], ...rows] = await readSheet(content).catch(() => refuse('文件无法读取，请使用模板并保存为xlsx文件'))
  const titles = head.map(textOf)
  if (columns.some(({ title, required }) => required && !titles.includes(title))) {
    refuse('表格与模板不一致，请重新下载导入模板')
  }
  return rows
    .map((row, index) => {
      return { number: index + 2, cells: Object.fromEntries(titles.map((title, at) => [title, textOf(row[at])])) }
    })
    .filter(({ cells }) => Object.values(cells).some(Boolean))
}
