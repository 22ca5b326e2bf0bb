import type { Call } from '../actions'
import { isAdmin } from '../people'
import { collection, type Row } from '../records'
import type { User } from '../seed/organisation'
import { exported, type CellValue } from '../sheets'

/** Administrators choose for everybody who hasn't chosen for himself. */
interface Choice extends Row {
  kind: string
  /** 0: everybody's. */
  user_id: number
  columns: string[]
  productColumns: string[]
  repeat: 0 | 1
}
const choices = collection<Choice>('exportChoices')
const ownerOf = (user: User) => (isAdmin(user) ? 0 : user.id)

type Columns<T> = Record<string, (row: T, language: Call['language']) => CellValue>

/** The spreadsheets of one kind of document. Each of its products has a row, unless none of their columns is chosen. */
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
  const known = (names: string[], sent: unknown) =>
    names.filter((name) =>
      String(sent ?? '')
        .split(',')
        .includes(name),
    )

  return {
    /** Which columns are chosen for the caller, of which. */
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
        columns: known(all.columns, ExportCols),
        productColumns: known(all.productColumns, ProductExportCols),
        repeat: Number(ExportRepeat) ? 1 : 0,
      })
    },
    file(name: string, documents: Doc[], call: Pick<Call, 'language' | 'user'>) {
      const choice = chosenFor(call.user)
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
