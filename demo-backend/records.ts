import { asWritten, inEnglish, readsEnglish } from './wording'

export interface Row {
  id: number
}

type NewRow<T> = Omit<T, 'id'> & { id?: number }

/** A list's request for a page: `index` is its number from 1, `size` its length. */
export interface PageQuery {
  index?: unknown
  size?: unknown
}

/** All collections by name. */
export const collections = new Map<string, Collection<Row>>()
/** The number of changes to all records so far. */
export let changes = 0

/** What rows are looked up by: a field, or a function of the row alone. Pass the same function each time. */
type Key<T> = keyof T | ((row: T) => unknown)
const valueOf = <T>(row: T, key: Key<T>) => (typeof key === 'function' ? key(row) : row[key])

/** Rows, with an index for each key by which they were looked up. */
class RowList<T extends Row> {
  rows: T[]
  private indexes = new Map<Key<T>, Map<unknown, T[]>>()

  constructor(rows: T[] = []) {
    this.rows = rows
  }

  by(key: Key<T>, value: unknown): readonly T[] {
    let index = this.indexes.get(key)
    if (!index) {
      index = new Map()
      for (const row of this.rows) enter(index, valueOf(row, key), row)
      this.indexes.set(key, index)
    }
    return index.get(value) ?? []
  }

  add(row: T) {
    this.rows.push(row)
    for (const [key, index] of this.indexes) enter(index, valueOf(row, key), row)
  }

  /** If the row now shares a value with others, the index is rebuilt when it is needed: it has them in the order of `rows`. */
  replace(at: number, row: T) {
    const before = this.rows[at]
    this.rows[at] = row
    for (const [key, index] of this.indexes) {
      const [former, now] = [valueOf(before, key), valueOf(row, key)]
      const alike = index.get(former) ?? []
      const place = alike.indexOf(before)
      if (now === former) index.set(now, alike.with(place, row))
      else if (index.get(now)?.length) this.indexes.delete(key)
      else index.set(former, alike.toSpliced(place, 1)).set(now, [row])
    }
  }
}

/**
 * The records of one kind, in the order in which they were added. Change a record through `save`, never in place. Actions
 * read and change the examples in the language of their user.
 */
export class Collection<T extends Row> {
  next = 1
  /** The number of its last change. */
  changedAt = 0
  private stored = new RowList<T>()
  /** The same rows in English, made when somebody reads them. */
  private english?: RowList<T>
  /** The rows of the last removal. Actions that replace the lines of a document remove all and add the kept ones again. */
  private removed: T[] = []

  private get list() {
    if (!readsEnglish()) return this.stored
    return (this.english ??= new RowList(this.stored.rows.map(inEnglish)))
  }

  get rows(): T[] {
    return this.list.rows
  }

  /** Takes rows as they are stored. */
  set rows(rows: T[]) {
    this.stored = new RowList(rows)
    this.english = undefined
    this.changedAt = ++changes
  }

  get(id: unknown): T | undefined {
    return this.by('id', Number(id))[0]
  }

  by<Field extends keyof T>(field: Field, value: T[Field]): readonly T[]
  by(key: (row: T) => unknown, value: unknown): readonly T[]
  by(key: Key<T>, value: unknown) {
    return this.list.by(key, value)
  }

  /** The record in Chinese, also for users who read English: logs of changes compare these. */
  asStored(id: number): T {
    return this.stored.by('id', id)[0]
  }

  find(test: (row: T) => boolean): T | undefined {
    return this.rows.find(test)
  }

  filter(test: (row: T) => boolean): T[] {
    return this.rows.filter(test)
  }

  add(fields: NewRow<T>): T {
    const id = fields.id || this.next
    const former = this.removed.find((row) => row.id === id)
    const row = { ...asWritten(fields, former), id } as T
    this.next = Math.max(this.next, id + 1)
    this.stored.add(row)
    this.english?.add(inEnglish(row))
    this.changedAt = ++changes
    return this.rows.at(-1)!
  }

  /** Changes the given fields of a record and leaves the others. If the id may be missing, it takes a whole record. */
  save<Id extends number | undefined>(
    fields: NewRow<T> | ({ id: Id } & (undefined extends Id ? NewRow<T> : Partial<T>)),
  ): T {
    const before = this.stored.by('id', Number(fields.id))[0] as T | undefined
    if (!before) return this.add({ ...fields, id: undefined } as unknown as T)
    const at = this.stored.rows.indexOf(before)
    const row = { ...before, ...asWritten(fields, before), id: before.id }
    this.stored.replace(at, row)
    this.english?.replace(at, inEnglish(row))
    this.changedAt = ++changes
    return this.rows[at]
  }

  /** Takes ids in any form that the client sends: one, a list, or a text of them joined by commas. */
  remove(ids: unknown) {
    const gone = new Set(idList(ids))
    if (!gone.size) return
    this.removed = this.stored.rows.filter(({ id }) => gone.has(id))
    const left = ({ rows }: RowList<T>) => new RowList(rows.filter(({ id }) => !gone.has(id)))
    this.stored = left(this.stored)
    this.english &&= left(this.english)
    this.changedAt = ++changes
  }
}

function enter<T>(index: Map<unknown, T[]>, value: unknown, row: T) {
  const alike = index.get(value)
  if (alike) alike.push(row)
  else index.set(value, [row])
}

/** The records of one kind, called once, at the head of its area's file; `store.ts` fills them and keeps them. */
export function collection<T extends Row>(name: string): Collection<T> {
  if (collections.has(name)) throw new Error(`two kinds of records are called ${name}`)
  const records = new Collection<T>()
  collections.set(name, records as unknown as Collection<Row>)
  return records
}

/** Remembers the results of a function until any record changes: for figures that lists need again and again. */
export function remembered<Key, Result>(calculate: (key: Key) => Result): (key: Key) => Result {
  let [results, calculatedAt] = [new Map<Key, Result>(), -1]
  return (key) => {
    if (calculatedAt !== changes) [results, calculatedAt] = [new Map(), changes]
    const result = results.get(key) ?? calculate(key)
    results.set(key, result)
    return result
  }
}

export function emptyRecords() {
  for (const records of collections.values()) Object.assign(records, { next: 1, rows: [] })
}

/** Moves the rows of all collections from one customer to another, found by the fields that refer to customers. */
export function moveCustomerRows(from: number, to: number) {
  for (const records of collections.values() as Iterable<Collection<Row & Record<string, unknown>>>)
    for (const field of ['company_id', 'companyid'])
      for (const { id } of records.filter((row) => row[field] === from)) records.save({ id, [field]: to })
}

/** Whether a record of another kind has this text somewhere. */
export const isNamed = (text: string, own: unknown) =>
  [...collections.values()].some(
    (records) => records !== own && records.rows.some((row) => JSON.stringify(row).includes(text)),
  )

export function idList(ids: unknown): number[] {
  const list = Array.isArray(ids) ? ids : String(ids ?? '').split(',')
  return list.map(Number).filter(Boolean)
}

export function pageOf<T>(rows: T[], { index, size }: PageQuery): { list: T[]; total: number } {
  const length = Number(size) || 20
  const start = (Math.max(Number(index) || 1, 1) - 1) * length
  return { list: rows.slice(start, start + length), total: rows.length }
}
