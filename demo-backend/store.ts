import {
  appendFileSync,
  existsSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { isDeepStrictEqual } from 'node:util'
import { retryWhileBusySync } from '../scripts/busy-files.mjs'
import { changes, collections, emptyRecords, type Collection, type Row } from './records'
import { inEnglish } from './wording'

/** The changed rows of a collection. `ids`: the order of all its rows, unless they are in the order of their creation. */
interface Change {
  next: number
  rows: Row[]
  ids?: number[]
}

/** A line of the file. The first line has all records, each further one the records that an action has changed. */
interface Line {
  /** The records are still the examples: no user has stored anything. */
  examples?: boolean
  collections: Record<string, Change>
}

/** The records as the file has them, including kinds that only another version of the service knows. */
const stored = new Map<string, { next: number; rows: Map<number, Row> }>()
let file = ''
let examples = true
/** Sizes of the file and of its first line. */
let [size, firstLineSize] = [0, 0]
/** The number of changes (see `changes`) that the file contains. */
let storedChanges = 0

function take({ collections }: Line) {
  for (const [name, { next, rows, ids }] of Object.entries(collections)) {
    const all = stored.get(name)?.rows ?? new Map<number, Row>()
    for (const row of rows) all.set(row.id, row)
    stored.set(name, { next, rows: ids ? new Map(ids.map((id) => [id, all.get(id)!])) : all })
  }
}

/** Versions up to 6.0 translated the records themselves: restores the Chinese texts that nobody had changed since. */
function inChineseAgain({ inChinese = {}, ...row }: Row & { inChinese?: object }): Row {
  // They also translated addresses of files, which `inEnglish` leaves as they are.
  const translated = (text: unknown) =>
    typeof text === 'string' && text.startsWith('/') ? '/' + inEnglish(text.slice(1)) : inEnglish(text)
  const isUntouched = ([field, text]: [string, unknown]) =>
    isDeepStrictEqual(row[field as keyof typeof row], translated(text))
  return { ...row, ...Object.fromEntries(Object.entries(inChinese).filter(isUntouched)) }
}

/** Versions up to 6.0 stored 39.999996 for 40 pieces that were bought in boxes. */
function withWholeCounts(row: Row): Row {
  const counts = row as Row & Record<string, unknown>
  for (const field of ['num', 'count', 'held', 'dispatchProductCount', 'invoiceCount']) {
    const [count, whole] = [counts[field], Math.round(Number(counts[field]))]
    if (typeof count === 'number' && Math.abs(count - whole) < 0.00005) counts[field] = whole
  }
  return row
}

function isWhole(line: string) {
  try {
    return !!JSON.parse(line)
  } catch {
    return false
  }
}

function read(path: string) {
  const lines = readFileSync(path, 'utf8').split('\n')
  // The service ended while it wrote the last line: drop it, its request was never answered.
  if (lines.length > 1 && !isWhole(lines.at(-1)!)) lines.pop()
  for (const text of lines) {
    const line: Line = JSON.parse(text)
    for (const change of Object.values(line.collections))
      change.rows = change.rows.map(inChineseAgain).map(withWholeCounts)
    take(line)
    examples = !!line.examples
  }
  firstLineSize = Buffer.byteLength(lines[0])
  size = Buffer.byteLength(lines.join('\n'))
  truncateSync(path, size)
}

/** Whether a record refers to others by their ids, which may belong to other records by now. */
const refersToOthers = (row: Row) => Object.keys(row).some((field) => field !== 'id' && /id$/i.test(field))

/**
 * Fills the collections with the records of the file if a user has stored anything, otherwise with new examples. Kinds
 * of records that the file doesn't have yet also begin with examples. With `kept` false, records are read from the file
 * but never written to it.
 */
export function openRecords(path: string, seed: () => void, kept: boolean) {
  stored.clear()
  ;[file, examples, size, firstLineSize] = [kept ? path : '', true, 0, 0]
  if (existsSync(path)) read(path)
  const withExamples = examples && (kept || !stored.size)
  emptyRecords()
  if (withExamples || [...collections.keys()].some((name) => !stored.has(name))) seed()
  for (const [name, records] of collections) {
    const former = stored.get(name)
    // Logins are kept, even with new examples.
    if (former && (!withExamples || name === 'logins'))
      Object.assign(records, { ...former, rows: [...former.rows.values()] })
    else if (!withExamples) records.rows = records.rows.filter((row) => !refersToOthers(row))
  }
  if (!withExamples) return
  stored.clear()
  ;[size, firstLineSize] = [0, 0]
}

function changed() {
  const found: Line['collections'] = {}
  for (const [name, { next, rows, changedAt }] of collections) {
    if (changedAt <= storedChanges) continue
    const former = stored.get(name)
    const before = former?.rows ?? new Map<number, Row>()
    const fresh = rows.filter((row) => before.get(row.id) !== row)
    const inOrder = [...before.keys()].every((id, at) => rows[at]?.id === id)
    if (former?.next === next && !fresh.length && inOrder) continue
    found[name] = { next, rows: fresh, ...(!inOrder && { ids: rows.map(({ id }) => id) }) }
  }
  return found
}

/** Makes a change of the file, and may repeat one that Windows refuses. */
type Attempt = (change: () => void) => void

/** Writes all records to a new file, which then replaces the former one. */
function writeAll(content: Omit<Line, 'collections'>, attempt: Attempt) {
  const all = [...stored, ...collections].map(([name, { next, rows }]) => [name, { next, rows: [...rows.values()] }])
  const text = JSON.stringify({ ...content, collections: Object.fromEntries(all) })
  writeFileSync(file + '.new', text, { mode: 0o600, flush: true })
  attempt(() => renameSync(file + '.new', file))
  firstLineSize = Buffer.byteLength(text)
}

/** Appends all new changes to the file, or none if this fails. */
function store(entered: boolean, attempt: Attempt = retryWhileBusySync) {
  if (!file || storedChanges === changes) return
  const line: Line = { examples: examples && !entered, collections: changed() }
  if (!Object.keys(line.collections).length) return void (storedChanges = changes)
  const canAppend = size && statSync(file, { throwIfNoEntry: false })?.size === size
  try {
    const text = canAppend ? '\n' + JSON.stringify(line) : ''
    if (text && size + text.length < 2 * firstLineSize)
      attempt(() => {
        // A refused attempt may have written half of the line.
        truncateSync(file, size)
        appendFileSync(file, text, { flush: true })
      })
    else writeAll(line, attempt)
    size = statSync(file).size
  } catch (failure) {
    rmSync(file + '.new', { force: true })
    if (canAppend) truncateSync(file, size)
    throw failure
  }
  take(line)
  examples = line.examples!
  storedChanges = changes
}

/** Stores changes that can wait: logins, read messages, and the service's own work. */
export function flushRecords(attempt?: Attempt) {
  try {
    store(false, attempt)
  } catch {
    // The next request that stores something reports the error to its user.
  }
}
// A refused change is tried again a second later: users don't wait for it.
setInterval(() => flushRecords((change) => change()), 1000).unref()

/** The collections before the running actions, for undoing an action that fails. */
let before: [Collection<Row>, Pick<Collection<Row>, 'next' | 'rows'>][] = []
function remember() {
  before = [...collections.values()].map((records) => [records, { next: records.next, rows: [...records.rows] }])
}

/** Runs an action and stores its changes, or undoes them if it fails. */
export async function entering<T>(run: () => T | Promise<T>): Promise<T> {
  remember()
  const begun = changes
  try {
    const result = await run()
    if (changes > begun) store(true)
    return result
  } catch (failure) {
    for (const [records, former] of before) Object.assign(records, former)
    throw failure
  } finally {
    // Take a new snapshot: if an action that still runs fails, it mustn't undo what others have stored since.
    remember()
  }
}
