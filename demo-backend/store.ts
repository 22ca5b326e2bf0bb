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
import { changes, collections, emptyRecords, type Collection, type Row } from './records'

/** What has changed in one kind of records. `ids`: their order, unless it is the one in which they came. */
interface Change {
  next: number
  rows: Row[]
  ids?: number[]
}

/** The file begins with a line that has all records; each further one has what was changed together. */
interface Line {
  /** So far, nobody has entered anything. */
  examples?: boolean
  collections: Record<string, Change>
}

/** As the file has them, also kinds that only another version knows. */
const stored = new Map<string, { next: number; rows: Map<number, Row> }>()
let file = ''
let examples = true
/** Of the file, and of its first line. */
let [size, whole] = [0, 0]
/** How many of all changes it has. */
let known = 0

function take({ collections }: Line) {
  for (const [name, { next, rows, ids }] of Object.entries(collections)) {
    const all = stored.get(name)?.rows ?? new Map<number, Row>()
    for (const row of rows) all.set(row.id, row)
    stored.set(name, { next, rows: ids ? new Map(ids.map((id) => [id, all.get(id)!])) : all })
  }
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
  // The service ended while it wrote this one: nobody was told that it is stored.
  if (lines.length > 1 && !isWhole(lines.at(-1)!)) lines.pop()
  for (const text of lines) {
    const line: Line = JSON.parse(text)
    take(line)
    examples = !!line.examples
  }
  whole = Buffer.byteLength(lines[0])
  size = Buffer.byteLength(lines.join('\n'))
  truncateSync(path, size)
}

/** By now, other records may have the ids that these name. */
const namesOthers = (row: Row) => Object.keys(row).some((field) => field !== 'id' && /id$/i.test(field))

/**
 * Fills the collections with what an earlier run left, once somebody has entered anything; until then with new examples.
 * A kind of records that has come since begins with its examples, too. If they aren't kept, everything stays in memory,
 * and begins with what is there.
 */
export function openRecords(path: string, seed: () => void, kept: boolean) {
  stored.clear()
  ;[file, examples, size, whole] = [kept ? path : '', true, 0, 0]
  if (existsSync(path)) read(path)
  const anew = examples && (kept || !stored.size)
  emptyRecords()
  if (anew || [...collections.keys()].some((name) => !stored.has(name))) seed()
  for (const [name, records] of collections) {
    const former = stored.get(name)
    // Whoever has looked at the former examples needn't log in again.
    if (former && (!anew || name === 'logins')) Object.assign(records, { ...former, rows: [...former.rows.values()] })
    else if (!anew) records.rows = records.rows.filter((row) => !namesOthers(row))
    records.changed()
  }
  if (!anew) return
  stored.clear()
  ;[size, whole] = [0, 0]
}

function changed() {
  const found: Line['collections'] = {}
  for (const [name, { next, rows, changedAt }] of collections) {
    if (changedAt <= known) continue
    const former = stored.get(name)
    const before = former?.rows ?? new Map<number, Row>()
    const fresh = rows.filter((row) => before.get(row.id) !== row)
    const inOrder = [...before.keys()].every((id, at) => rows[at]?.id === id)
    if (former?.next === next && !fresh.length && inOrder) continue
    found[name] = { next, rows: fresh, ...(!inOrder && { ids: rows.map(({ id }) => id) }) }
  }
  return found
}

/** All records: in a file beside, which then takes the place of the former one. */
function writeAll(content: Omit<Line, 'collections'>) {
  const all = [...stored, ...collections].map(([name, { next, rows }]) => [name, { next, rows: [...rows.values()] }])
  const text = JSON.stringify({ ...content, collections: Object.fromEntries(all) })
  writeFileSync(file + '.new', text, { mode: 0o600, flush: true })
  renameSync(file + '.new', file)
  whole = Buffer.byteLength(text)
}

/** The file has all changes afterwards, or none if it fails. */
function store(entered = false) {
  if (!file || known === changes) return
  const line: Line = { examples: examples && !entered, collections: changed() }
  if (!Object.keys(line.collections).length) return void (known = changes)
  const goesOn = size && statSync(file, { throwIfNoEntry: false })?.size === size
  try {
    const text = goesOn ? '\n' + JSON.stringify(line) : ''
    if (text && size + text.length < 2 * whole) appendFileSync(file, text, { flush: true })
    else writeAll(line)
    size = statSync(file).size
  } catch (failure) {
    rmSync(file + '.new', { force: true })
    if (goesOn) truncateSync(file, size)
    throw failure
  }
  take(line)
  examples = line.examples!
  known = changes
}

/** What needn't be there at once: logins, what was read, what the service does by itself. */
export function flushRecords() {
  try {
    store()
  } catch {
    // Whoever saves something is told.
  }
}
setInterval(flushRecords, 1000).unref()

/** What is taken back if an action fails. */
let before: [Collection<Row>, Pick<Collection<Row>, 'next' | 'rows'>][] = []
function remember() {
  before = [...collections.values()].map((records) => [records, { next: records.next, rows: [...records.rows] }])
}

/** Runs what changes records for somebody: once it has ended, they are stored; if it fails, nothing has changed. */
export async function entering<T>(run: () => T | Promise<T>): Promise<T> {
  remember()
  const begun = changes
  try {
    const result = await run()
    if (changes > begun) store(true)
    return result
  } catch (failure) {
    for (const [records, former] of before) {
      Object.assign(records, former)
      records.changed()
    }
    throw failure
  } finally {
    // An action that waits for something takes back nothing of those that have ended meanwhile.
    remember()
  }
}
