import writeSheets, { type SheetData } from 'write-excel-file/node'
import { download, type Call } from './actions'
import { textIn } from './texts'
import { today } from './time'

export interface SheetColumn {
  title: string
  /** Shown in red: an import refuses rows without it. */
  required?: boolean
  width?: number
}

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export type CellValue = string | number | null | undefined

/** The writer loses texts that every object has as a name, "constructor" for one; a blank behind them saves them. */
const kept = (value: CellValue) => (typeof value === 'string' && value in Object.prototype ? `${value} ` : value)

export type Sheet = [name: string, columns: SheetColumn[], rows: CellValue[][]]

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
