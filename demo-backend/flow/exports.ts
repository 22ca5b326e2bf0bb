import type { Call } from '../actions'
import { isAdmin } from '../people'
import { collection, type Row } from '../records'
import type { User } from '../seed/organisation'
import { exportSheet, type CellValue } from '../sheets'

/** The columns that a user has chosen. An administrator's choice is the default for everybody else. */
interface Choice extends Row {
  kind: string
  /** 0: the default. */
  user_id: number
  columns: string[]
  productColumns: string[]
  /** Whether the document's values are repeated in the row of each product. */
  repeat: 0 | 1
}
const choices = collection<Choice>('exportChoices')
const ownerOf = (user: User) => (isAdmin(user) ? 0 : user.id)

type Columns<T> = Record<string, (row: T, language: Call['language']) => CellValue>

/** The export of one kind of document. Each product has a row, unless no column of products is chosen. */
export function documentSheets<Doc, Line>(
  kind: string,
  columns: Columns<Doc>,
  productColumns: Columns<Line>,
  linesOf: (document: Doc) => readonly Line[],
) {
  const all = { columns: Object.keys(columns), productColumns: Object.keys(productColumns) }
  const choiceOf = (owner: number) => choices.by('kind', kind).find(({ user_id }) => user_id === owner)
  const chosenFor = (user: User): Choice =>
    choiceOf(ownerOf(user)) ?? choiceOf(0) ?? { id: 0, kind, user_id: 0, repeat: 0, ...all }
  const chosenAmong = (names: string[], sent: unknown) =>
    names.filter((name) =>
      String(sent ?? '')
        .split(',')
        .includes(name),
    )

  return {
    /** The caller's choice, and all columns that there are. */
    settings({ user }: Call) {
      const { id, columns, productColumns, repeat } = chosenFor(user)
      return {
        id,
        ExportCols: columns,
        AllExportCols: all.columns,
        ProductExportCols: productColumns,
        ProductAllExportCols: all.productColumns,
        ExportRepeat: repeat,
      }
    },
    choose({ ExportCols, ProductExportCols, ExportRepeat }: Call['args'], { user }: Call) {
      const user_id = ownerOf(user)
      choices.save({
        id: choiceOf(user_id)?.id,
        kind,
        user_id,
        columns: chosenAmong(all.columns, ExportCols),
        productColumns: chosenAmong(all.productColumns, ProductExportCols),
        repeat: Number(ExportRepeat) ? 1 : 0,
      })
    },
    file(name: string, documents: Doc[], call: Pick<Call, 'language' | 'user'>) {
      const choice = chosenFor(call.user)
      const rows = documents.flatMap((document) => {
        const values = choice.columns.map((column) => columns[column](document, call.language))
        const lines = choice.productColumns.length ? linesOf(document) : []
        if (!lines.length) return [values]
        return lines.map((line, index) => [
          ...values.map((value) => (index && !choice.repeat ? null : value)),
          ...choice.productColumns.map((column) => productColumns[column](line, call.language)),
        ])
      })
      const titles = [...choice.columns, ...choice.productColumns]
      return exportSheet(call, name, titles, rows)
    },
  }
}
