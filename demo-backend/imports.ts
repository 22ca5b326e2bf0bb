import type { PushKind } from '../src/foundation/util/pushKinds'
import { data, refuse, Refusal, type Answer, type Call } from './actions'
import { inBoth, numberOf, spellings, textOf, withReaders, type ReadColumn } from './cells'
import { groupsOf, normalized } from './lists'
import { push } from './push'
import { sheetFile, type Sheet } from './sheets'
import { textIn } from './texts'
import { readSheets } from './workbooks'

/** A column of an imported sheet, and of the template for it. */
export interface ImportColumn extends ReadColumn {
  /** Other titles that the column may have. */
  also?: string[]
}

/** A message: a Chinese text and the values of its "{}". */
type Message = [text: string, ...values: unknown[]]

/** A row of an uploaded sheet: its number in the file, its texts by column title, and why it can't be taken. */
export interface SheetRow {
  number: number
  cells: Record<string, string>
  fault?: Message
  /** It only lacks required texts, which another row of the same record may have. */
  isPartial: boolean
  /** A row of totals, which isn't imported. */
  isSum: boolean
}

/** A heading without blanks, punctuation and notes such as "（必填）"; 公司名称 becomes 公司名. Untranslated. */
export const plainHeading = (text: string) =>
  normalized(text)
    .replace(/\((必填|选填|required|optional)[^)]*\)|[^\p{L}\p{N}]/gu, '')
    .replace(/名称$/, '名')

/** The template's sheet of allowed words, untranslated. */
const choicesSheet = '可选值 Choices'

/** An empty sheet to fill in for an import; a second one holds the words that may stand in its columns. In both languages, untranslated. */
export function templateFile(name: string, columns: ImportColumn[]) {
  const heads = columns.map((column) => ({ ...column, title: inBoth(column.title) }))
  const limited = heads.filter(({ values }) => values)
  const lists = limited.map(({ values }) => values!().map(inBoth))
  const longest = Math.max(0, ...lists.map(({ length }) => length))
  const rows = Array.from({ length: longest }, (_, row) => lists.map((list) => list[row]))
  const choices = limited.map(({ title }) => ({ title, width: 24 }))
  const further: Sheet[] = limited.length ? [[choicesSheet, choices, rows]] : []
  return sheetFile(name, ['数据 Data', heads, []], ...further)
}

/** The letters of a column, as spreadsheets show them. */
const letterOf = (at: number): string =>
  (at < 26 ? '' : letterOf(Math.floor(at / 26) - 1)) + String.fromCharCode(65 + (at % 26))

interface Table {
  sheet: string
  heads: string[]
  /** The columns of the import, with their places in the rows, or -1. */
  placed: (ImportColumn & { at: number })[]
  rows: unknown[][]
  /** The number of the first row in the sheet. */
  firstRow: number
}

/** Finds the columns of an import in a row of headings. Headings and fixed values may be in either language. */
function placeColumns(heads: string[], columns: ImportColumn[]) {
  const places = new Map(heads.map((name, at) => [plainHeading(name), at] as const).toReversed())
  places.delete('')
  return columns.map((column) => {
    // The first name in the sheet counts: "Amount" holds quantities only if the sheet has no "Qty.".
    const names = [column.title, ...(column.also ?? [])].flatMap(spellings).map(plainHeading)
    return { ...column, at: places.get(names.find((name) => places.has(name)) ?? '') ?? -1 }
  })
}

/**
 * Finds the tables of an uploaded workbook, below a title or not: rows of headings that have more than half as many of the columns
 * as the fullest. The first one is imported. If it lacks required columns, the user has to add them: a smaller table that has all
 * of them may be about something else, such as goods on their way beside the stock. `others`: the sheets that aren't read.
 */
async function findTables(file: File, columns: ImportColumn[]) {
  const workbook = await readSheets(file).catch(() => refuse('文件无法读取，请使用模板并保存为xlsx文件'))
  // A chart on a sheet of its own has no `data`.
  const sheets = workbook.filter(
    ({ sheet, data }) => sheet !== choicesSheet && (data as typeof data | undefined)?.length,
  )
  const tables = sheets.flatMap(({ sheet, data }) =>
    data.slice(0, 20).map((row, at) => {
      const heads = row.map(textOf)
      return { sheet, heads, placed: placeColumns(heads, columns), rows: data.slice(at + 1), firstRow: at + 2 }
    }),
  )
  const columnCount = ({ placed, rows }: Table) => (rows.length ? placed.filter(({ at }) => at >= 0).length : 0)
  const most = Math.max(...tables.map(columnCount))
  const full = tables.filter((table) => columnCount(table) > most / 2)
  const table = full[0] ?? tables[0] ?? refuse('表格没有内容')
  const others = sheets.map(({ sheet }) => sheet).filter((sheet) => sheet !== table.sheet)
  return { table, others, further: full.filter(({ sheet }) => others.includes(sheet)) }
}

/** Whether a column holds money: in most rows, it is a price, which may be rounded, times the number in another column. */
function holdsMoney(column: number, { heads, rows }: Table) {
  const figures = rows.map((row) => row.map((cell) => Number(numberOf(textOf(cell)))))
  const places = [...heads.keys()].filter((at) => at !== column)
  const prices = places.filter((at) => /price|rate|usd|fob|^up$|价/.test(plainHeading(heads[at])))
  return prices.some((price) => {
    // Totals have no price, and at a price of 1, the amount is the quantity.
    const priced = figures.filter((row) => row[column] > 0 && row[price] > 0 && row[price] !== 1)
    return places.some((count) => {
      const isTotal = (row: number[]) => Math.abs((row[price] * row[count]) / row[column] - 1) < 0.005
      return priced.filter(isTotal).length > priced.length / 2
    })
  })
}

const namesOf = (columns: ImportColumn[], language: Call['language']) =>
  columns.map(({ title }) => textIn(language, title)).join(', ')

const isSumWord = (text: string) => /^((sub|grand)?total|合计|总计|小计)$/.test(plainHeading(text))
const hasOnlySums = (texts: string[]) =>
  texts.some(isSumWord) && texts.every((text) => isSumWord(text) || numberOf(text))

/** Reads the rows of a table, and lists headings that no column has. */
function readTable(
  table: Table,
  { columns, shared = [], whole = false, checkOther }: Import,
  language: Call['language'],
) {
  const { heads, rows, firstRow } = table
  const found = table.placed.filter(({ at }) => at >= 0)
  const placed = withReaders(found, rows)

  function readRow(row: unknown[], index: number): SheetRow {
    const cells: SheetRow['cells'] = {}
    const faults: Message[] = []
    for (const { title, at, read } of placed) {
      const [text, fault] = read(row[at])
      if (fault) faults.push([fault, textIn(language, title), text])
      cells[title] = text
    }
    const missing = columns.filter(({ title, required }) => required && !cells[title])
    const texts = row.map(textOf).filter(Boolean)
    const sumAt = texts.findIndex(isSumWord)
    const beginsWithSum = sumAt >= 0 && !texts.slice(0, sumAt).some(numberOf)
    // In a sheet that is imported as a whole, a total with a remark would hold up all other rows.
    const isSum = hasOnlySums(texts) || (whole && missing.length > 0 && beginsWithSum)
    const isPartial = missing.length > 0 && !faults.length
    // Below the first row, merged cells are empty, just as cells that somebody forgot.
    const isUnnamed = missing.some(({ title }) => title === shared[0]?.title)
    if (missing.length)
      faults.unshift([isUnnamed ? '缺少{}（合并的单元格请拆分，每行都要填写）' : '缺少{}', namesOf(missing, language)])
    const fault: Message | undefined = faults.length
      ? ['{}', faults.map((message) => textIn(language, ...message)).join('; ')]
      : undefined
    return { number: firstRow + index, cells, fault, isPartial, isSum }
  }
  /** The heading of a column, or its letter; nothing if the column is empty. */
  const nameAt = (at: number) =>
    heads[at] || (rows.some((row) => textOf(row[at])) ? textIn(language, '{}列', letterOf(at)) : '')
  const unknown = [...heads.keys()].filter((at) => !placed.some((column) => column.at === at))
  const read = rows.map(readRow)
  const filled = read.filter(({ cells }) => Object.values(cells).some(Boolean))
  // Totals and notes below the table may stand in any column.
  const records = filled.filter(({ isSum }) => !isSum)
  const textsAt = (at: number) => records.map(({ number }) => normalized(textOf(rows[number - firstRow][at])))
  for (const at of unknown) checkOther?.(nameAt(at), textsAt(at), records)
  return { rows: filled, unknown: unknown.map(nameAt).filter(Boolean) }
}

/** Reads the rows of an uploaded workbook. */
async function readRows({ files: [file], language }: Call, rules: Import) {
  if (!file) refuse('请选择文件')
  const { table, others, further } = await findTables(file, rules.columns)
  const { sheet, heads, placed } = table
  const lacking = placed.filter(({ required, at }) => required && at < 0)
  if (lacking.length) refuse('工作表“{}”缺少必填列：{}', sheet, namesOf(lacking, language))
  const amount = placed.find((column) => !column.isMoney && plainHeading(heads[column.at] ?? '') === 'amount')
  if (amount && holdsMoney(amount.at, table)) refuse('“{}”可能是金额，请将数量列的表头改为“数量”', heads[amount.at])

  const read = readTable(table, rules, language)
  if (rules.unlogged) {
    // No log says which sheets weren't read.
    const codeOf = ({ cells }: SheetRow) => normalized(cells[rules.columns[0].title])
    const isComplete = ({ cells }: SheetRow) => rules.columns.every(({ title, required }) => !required || cells[title])
    const missed = further.filter((other) => {
      // Packing lists name the same goods again. A sheet with the same headings has more of them, as for a second container.
      const isAlike = other.heads.join() === heads.join()
      const keyOf = (row: SheetRow) => (isAlike ? normalized(Object.values(row.cells).join()) : codeOf(row))
      const known = new Set(read.rows.map(keyOf))
      const isNew = (row: SheetRow) => isComplete(row) && !isSumWord(codeOf(row)) && !known.has(keyOf(row))
      return readTable(other, { ...rules, checkOther: undefined }, language).rows.some(isNew)
    })
    const sheets = [...new Set(missed.map((other) => other.sheet))]
    if (sheets.length)
      refuse('其他工作表中还有产品：{}。请将所有产品放在同一个工作表中，或删除不需要的工作表', sheets.join(', '))
  }
  return { ...read, sheet, others }
}

interface Import {
  columns: ImportColumn[]
  /** The kind of push message that carries the lines of the log. */
  kind?: PushKind
  wrap?: (line: string) => unknown
  /** Columns of a record that may take several rows: those with the same text in the first column. */
  shared?: ImportColumn[]
  /** Stores nothing if any row is refused: importing the corrected sheet would store the other rows twice. */
  whole?: boolean
  /** Answers with the rows alone: the screen shows no log. */
  unlogged?: boolean
  /** May refuse a sheet because of a column that isn't imported, by its heading and its text in each of the rows. */
  checkOther?: (heading: string, texts: string[], rows: SheetRow[]) => void
}

type LogPart = 'sum' | 'columns' | 'refused' | 'taken' | 'known'
/** The lines that the user reads after an import. With a `kind`, each is also pushed to him while the import is running. */
function importLog({ user, language }: Call, { kind, wrap = (line) => line }: Import) {
  // Totals and refused rows come first: they would be hard to find among thousands of others.
  const lines: Record<LogPart, string[]> = { sum: [], columns: [], refused: [], taken: [], known: [] }
  function tell(part: LogPart, ...[text, ...values]: Message) {
    const line = textIn(language, text, ...values)
    lines[part].push(line)
    if (kind) push(user.id, { kind, data: wrap(line) })
  }
  return {
    lines,
    tell,
    tellOf: (part: LogPart, rows: SheetRow[], [text, ...values]: Message) =>
      tell(part, '第{}行：{}', rows.map(({ number }) => number).join(', '), textIn(language, text, ...values)),
  }
}

/**
 * Imports an uploaded sheet record by record. `take` checks the row of a record, and its `further` rows if it has several. It
 * returns a function that stores the record and returns the message for the log, or undefined if it was registered before.
 */
export async function importRows(
  call: Call,
  rules: Import,
  take: (row: SheetRow, further: SheetRow[], warn: (...said: Message) => void) => () => Message | undefined,
): Promise<Answer> {
  const { shared = [], whole, unlogged } = rules
  const { lines, tell, tellOf } = importLog(call, rules)

  /** The result of `action` in a list, which is empty if `action` refuses the rows. */
  function attempt<T>(rows: SheetRow[], action: () => T): T[] {
    try {
      return [action()]
    } catch (refusal) {
      if (!(refusal instanceof Refusal)) throw refusal
      tellOf('refused', rows, [refusal.message, ...refusal.values])
      return []
    }
  }

  const { rows: all, sheet, others, unknown } = await readRows(call, rules)
  const rows = all.filter(({ isSum }) => !isSum)
  const sums = all.filter(({ isSum }) => isSum)
  if (others.length) tell('columns', '只读取了工作表“{}”，未读取：{}', sheet, others.join(', '))
  if (unknown.length) tell('columns', '这些列未导入：{}', unknown.join(', '))
  if (sums.length) tellOf('columns', sums, ['合计，未导入'])

  const [name] = shared
  const groups = [...groupsOf(rows, ({ cells, number }) => (name && normalized(cells[name.title])) || number).values()]
  /** Checks the rows of one record. If one of them is complete, the others may lack what it says. */
  function check(group: SheetRow[]) {
    const complete = group.find(({ fault }) => !fault)
    const refused = group.filter(({ fault, isPartial }) => fault && !(complete && isPartial))
    for (const row of refused) tellOf('refused', [row], row.fault!)
    if (!complete) return []
    const taken = group.filter((row) => !refused.includes(row))
    const further = taken.filter((row) => row !== complete)
    return attempt(taken, () => {
      const warn = (...said: Message) => tellOf('refused', taken, said)
      const store = take(complete, further, warn)
      const textsIn = ({ title }: ImportColumn) => taken.map(({ cells }) => normalized(cells[title])).filter(Boolean)
      const differing = shared.filter((column) => new Set(textsIn(column)).size > 1)
      if (differing.length) warn('各行内容不同，只导入了第一种：{}', namesOf(differing, call.language))
      return { taken, store }
    })
  }
  const storeChecked = ({ taken, store }: ReturnType<typeof check>[number]) =>
    attempt(taken, () => {
      const said = store()
      tellOf(said ? 'taken' : 'known', taken, said ?? ['以前已登记'])
      return taken
    })

  const checked = whole ? groups.flatMap(check) : []
  if (whole && checked.length < groups.length) {
    const fault = '表格有误，未导入任何内容。{}'
    if (unlogged) refuse(fault, lines.refused.slice(0, 5).join('; '))
    tell('sum', fault, '')
    return data(Object.values(lines).flat())
  }
  const stored = whole ? checked.flatMap(storeChecked) : groups.flatMap((group) => check(group).flatMap(storeChecked))
  const known = lines.known.length
  const count = stored.flat().length
  tell('sum', '共{}条，成功{}条，失败{}条', rows.length, count - known, rows.length - count)
  if (known) tell('sum', '{}条以前已登记，未重复登记', known)
  return data(Object.values(lines).flat())
}
