import type { Call } from '../actions'
import { collection, type Row } from '../records'
import { exported, type CellValue } from '../sheets'

interface Choice extends Row {
  kind: string
  columns: string[]
  productColumns: string[]
  repeat: 0 | 1
}
const choices = collection<Choice>('exportChoices')

type Columns<T> = Record<string, (row: T, language: Call['language']) => CellValue>

/** The spreadsheets of one kind of document. Each of its products has a row, unless none of their columns is chosen. */
export function documentSheets<Doc, Line>(
  kind: string,
  columns: Columns<Doc>,
  productColumns: Columns<Line>,
  linesOf: (document: Doc) => readonly Line[],
) {
  const all = { columns: Object.keys(columns), productColumns: Object.keys(productColumns) }
  const chosen = (): Choice => choices.by('kind', kind)[0] ?? { id: 0, kind, repeat: 0, ...all }
  const known = (names: string[], sent: unknown) =>
    names.filter((name) =>
      String(sent ?? '')
        .split(',')
        .includes(name),
    )

  return {
    /** Which columns the organisation has chosen, of which. */
    settings() {
      const { id, columns, productColumns, repeat } = chosen()
      return {
        id,
        ExportCols: columns,
        AllExportCols: all.columns,
        ProductExportCols: productColumns,
        ProductAllExportCols: all.productColumns,
        ExportRepeat: repeat,
      }
    },
    choose({ ExportCols, ProductExportCols, ExportRepeat }: Call['args']) {
      choices.save({
        id: chosen().id,
        kind,
        columns: known(all.columns, ExportCols),
        productColumns: known(all.productColumns, ProductExportCols),
        repeat: Number(ExportRepeat) ? 1 : 0,
      })
    },
    file(name: string, documents: Doc[], call: Pick<Call, 'language'>) {
      const choice = chosen()
      const rows = documents.flatMap((document) => {
        const own = choice.columns.map((column) => columns[column](document, call.language))
        const lines = choice.productColumns.length ? linesOf(document) : []
        if (!lines.length) return [own]
        return lines.map((line, at) => [
          ...own.map((value) => (at && !choice.repeat ? null : value)),
          ...choice.productColumns.map((column) => productColumns[column](line, call.language)),
        ])
      })
      const titles = [...choice.columns, ...choice.productColumns]
      return exported(call, name, titles, rows)
    },
  }
}
