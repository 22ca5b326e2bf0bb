import { readSheet } from 'read-excel-file/node'
import writeSheets, { type SheetData } from 'write-excel-file/node'
import { download, refuse, type Call } from './actions'
import { textIn } from './texts'
import { today } from './time'

export interface SheetColumn {
  title: string
  /** Shown in red; rows without it are refused. */
  required?: boolean
  width?: number
  /** The words that may stand in it, if only some may. */
  values?: () => string[]
}

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export type CellValue = string | number | null | undefined

/** The writer loses texts that every object has as a name, "constructor" for one; a blank behind them saves them. */
const kept = (value: CellValue) => (typeof value === 'string' && value in Object.prototype ? `${value} ` : value)

type Sheet = [name: string, columns: SheetColumn[], rows: CellValue[][]]

/** A workbook to download. */
export async function sheetFile(name: string, ...sheets: Sheet[]) {
  const pages = sheets.map(([sheet, columns, rows]) => {
    const head = columns.map(({ title, required }) => {
      return { value: title, fontWeight: 'bold' as const, textColor: required ? '#d93026' : '#202124' }
    })
    const data: SheetData = [head, ...rows.map((row) => row.map((value) => kept(value) ?? null))]
    return { data, sheet, columns: columns.map(({ width = 18 }) => ({ width })) }
  })
  return download(name, await writeSheets(pages).toBuffer(), type)
}

/**
 * A list to download, in its reader's language: its name, which `about` follows, its heads, and words such as units and
 * states.
 */
export function exported(
  { language }: Pick<Call, 'language'>,
  name: string,
  titles: (string | SheetColumn)[],
  rows: CellValue[][],
  about = today(),
) {
  const words = (value: string) => value.split(',').map((word) => textIn(language, word))
  const text = <Value>(value: Value) => (typeof value === 'string' ? words(value).join() : value)
  const columns = titles.map((column) => (typeof column === 'string' ? { title: column } : column))
  return sheetFile(`${text(name)}-${about}.xlsx`, [
    text(name).slice(0, 31),
    columns.map((column) => ({ ...column, title: text(column.title) })),
    rows.map((row) => row.map(text)),
  ])
}

/** A word with its English, for whoever fills in a template: "级别 Grade". */
const inBoth = (text: string) => [...new Set([textIn('zh', text), textIn('en', text)])].join(' ')
const means = (text: string) => {
  const names = [textIn('zh', text), textIn('en', text), inBoth(text)].map((name) => name.toLowerCase())
  return (written: string) => names.includes(written.toLowerCase())
}

/** An empty sheet to fill in for an import; a second one holds the words that may stand in its columns. */
export function templateFile(name: string, columns: SheetColumn[]) {
  const heads = columns.map((column) => ({ ...column, title: inBoth(column.title) }))
  const limited = heads.filter(({ values }) => values)
  const lists = limited.map(({ values }) => values!().map(inBoth))
  const longest = Math.max(0, ...lists.map(({ length }) => length))
  const rows = Array.from({ length: longest }, (_, row) => lists.map((list) => list[row]))
  const choices = limited.map(({ title }) => ({ title, width: 24 }))
  const further: Sheet[] = limited.length ? [['可选值 Choices', choices, rows]] : []
  return sheetFile(name, ['数据 Data', heads, []], ...further)
}

/** A row of an uploaded sheet: its number in the file, and its texts by column title. */
export interface SheetRow {
  number: number
  cells: Record<string, string>
}

const textOf = (value: unknown) =>
  value instanceof Date ? value.toISOString().slice(0, 16).replace('T', ' ') : String(value ?? '').trim()

/**
 * The first sheet of an uploaded workbook that was filled in from a template with these columns, or exported: whatever
 * language its heads and limited words are in, they come as in `columns`.
 */
export async function readRows(files: File[], columns: SheetColumn[]): Promise<SheetRow[]> {
  const [file] = files
  if (!file) refuse('请选择文件')
  const content = Buffer.from(await file.arrayBuffer())
  const [head = [], ...rows] = await readSheet(content).catch(() => refuse('文件无法读取，请使用模板并保存为xlsx文件'))
  const known = columns.map(({ title, values }) => {
    return { title, isMeant: means(title), words: values?.().map((word) => ({ word, isMeant: means(word) })) }
  })
  const found = head.map(textOf).map((written) => known.find(({ isMeant }) => isMeant(written)) ?? { title: written })
  if (columns.some(({ title, required }) => required && !found.some((column) => column.title === title))) {
    refuse('表格与模板不一致，请重新下载导入模板')
  }
  const cellOf = ({ title, words }: Partial<(typeof known)[number]>, value: unknown) => {
    const text = textOf(value)
    return [title, words?.find(({ isMeant }) => isMeant(text))?.word ?? text]
  }
  return rows
    .map((row, index) => ({
      number: index + 2,
      cells: Object.fromEntries(found.map((column, at) => cellOf(column, row[at]))) as Record<string, string>,
    }))
    .filter(({ cells }) => Object.values(cells).some(Boolean))
}
