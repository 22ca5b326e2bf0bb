import writeSheets, { type Feature, type Image, type SheetData } from 'write-excel-file/node'
import { sanitizeTextContent } from 'write-excel-file/utility'
import { moneyText, numDiv } from '../src/foundation/util/decimals'
import { download, type Call } from './actions'
import { textIn } from './texts'
import { today } from './time'

export interface SheetColumn {
  title: string
  /** The import refuses rows without this value; the column's title is red. */
  required?: boolean
  /** The least width in characters: columns grow with their texts. */
  width?: number
  /** Amounts are shown with at least two decimals. */
  isMoney?: boolean
}

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

export type CellValue = string | number | null | undefined

/** A sheet with a table, and lines above and below the table. The first two lines above are titles. */
export type Sheet = [
  name: string,
  columns: SheetColumn[],
  rows: CellValue[][],
  around?: { above: string[]; below: string[] },
]

const widest = 60
/** Chinese signs are twice as wide. */
const widthOf = (value: CellValue) =>
  Math.max(...String(value ?? '').split('\n').map((line) => line.replace(/[\u2e80-\uffef]/g, '  ').length)) // prettier-ignore

const percentage = /^-?\d+(?:\.(\d+))?%$/

/** Shows an amount with the decimals that it has on the screen. */
const moneyFormat = (amount: number) => `#,##0.${'0'.repeat(moneyText(amount).split('.')[1]?.length ?? 2)}`

/**
 * Converts a value for a cell. Dates, times and percentages become numbers that can be sorted and summed; percentages
 * only if the whole column has them (`isRate`). NaN becomes an empty cell.
 */
function cellOf(value: CellValue, isRate: boolean, isMoney?: boolean) {
  if (typeof value === 'number') {
    if (!isFinite(value)) return null
    return isMoney ? { value, format: moneyFormat(value) } : value
  }
  if (!value) return null
  const [, day, time = '', seconds] = /^(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d(:\d\d)?))?$/.exec(value) ?? []
  const moment = new Date(`${day}T${time || '00:00'}Z`)
  // 31 April would become 1 May: leave such texts as they are.
  if (!isNaN(moment.getTime()) && moment.toISOString().startsWith(day)) {
    return {
      value: moment,
      type: Date,
      align: 'left',
      format: 'yyyy-mm-dd' + (time && ' hh:mm') + (seconds ? ':ss' : ''),
    }
  }
  const [rate, places] = (isRate && percentage.exec(value)) || []
  if (rate) {
    return { value: numDiv(rate.slice(0, -1), 100), format: `0${places ? `.${places.replace(/./g, '0')}` : ''}%` }
  }
  // The library loses texts such as "constructor", which are names of built-in members: a space at their end prevents it.
  const text = value in Object.prototype ? `${value} ` : value
  const lines = Math.ceil(widthOf(text) / widest) + text.split('\n').length - 1
  return lines > 1 ? { value: text, wrap: true, height: 15 * lines } : text
}

const tabName = (name: string) => name.replace(/[[\]:*?/\\]/g, ' ').slice(0, 31)

/** Print settings: readable size, wide tables on several pages side by side, titles on each page. */
function printing(sheets: Sheet[]): Feature<Image['content']> {
  const heads = sheets.map(([name, , , around], at) => {
    const [sheet, row] = [
      sanitizeTextContent(`'${tabName(name).replaceAll("'", "''")}'!`),
      (around?.above.length ?? 0) + 1,
    ]
    return `<definedName name="_xlnm.Print_Titles" localSheetId="${at}">${sheet}$A:$A,${sheet}$${row}:$${row}</definedName>`
  })
  return {
    files: {
      transform: {
        'xl/worksheets/sheet{id}.xml': {
          transform: (xml) => xml.replace('<sheetViews', '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr><sheetViews'),
          transformElementAttributes: (tag, attributes, _index, { columns = [] }) => {
            const width = columns.reduce((sum, column) => sum + (column.width ?? 0), 0)
            return tag === 'pageSetup'
              ? { ...attributes, fitToWidth: Math.ceil(width / 200), fitToHeight: 0 }
              : attributes
          },
        },
        'xl/workbook.xml': {
          transform: (xml) => xml.replace(/<definedNames *\/>/, `<definedNames>${heads.join('')}</definedNames>`),
        },
      },
    },
  }
}

/** A workbook to download. */
export async function sheetFile(name: string, ...sheets: Sheet[]) {
  const pages = sheets.map(([sheet, columns, rows, { above, below } = { above: [], below: [] }]) => {
    const head = columns.map(({ title, required }, at) => ({
      value: title,
      fontWeight: 'bold',
      textColor: required ? '#d93026' : '#202124',
      align: rows.some((row) => typeof row[at] === 'number') ? 'right' : 'left',
    }))
    const widths = columns.map(({ title, width = 0 }, at) => {
      const longest = rows.reduce((most, row) => Math.max(most, widthOf(row[at])), widthOf(title))
      return { width: Math.max(width, Math.min(longest, widest) + 3) }
    })
    const rates = columns.map((_, at) => rows.every((row) => !row[at] || percentage.test(String(row[at]))))
    const data = [
      ...above.map((value, at) => [{ value, ...(at < 2 && { fontWeight: 'bold' }) }]),
      head,
      ...rows.map((row) => row.map((value, at) => cellOf(value, rates[at], columns[at].isMoney))),
      ...below.map((text) => [text]),
    ] as SheetData
    return {
      data,
      sheet: tabName(sheet),
      columns: widths,
      stickyRowsCount: above.length + 1,
      orientation: 'landscape' as const,
    }
  })
  return download(
    name,
    await writeSheets(pages, { fontFamily: 'Arial', fontSize: 10, features: [printing(sheets)] }).toBuffer(),
    type,
  )
}

const money = /价|额|款|费|利润|成本|提成/

/**
 * A list to download. File name, headings and words such as units and states are in the reader's language. `about`
 * stands in the file name after `name`.
 */
export function exportSheet(
  { language }: Pick<Call, 'language'>,
  name: string,
  titles: (string | SheetColumn)[],
  rows: CellValue[][],
  about = today(),
  around?: Sheet[3],
) {
  const words = (value: string) => value.split(',').map((word) => textIn(language, word))
  const text = <Value>(value: Value) => (typeof value === 'string' ? words(value).join() : value)
  const columns = titles.map((column) =>
    typeof column === 'string' ? { title: column, isMoney: money.test(column) } : column,
  )
  return sheetFile(`${text(name)}-${about}.xlsx`, [
    text(name),
    columns.map((column) => ({ ...column, title: text(column.title) })),
    rows.map((row) => row.map(text)),
    around,
  ])
}
