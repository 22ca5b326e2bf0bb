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

/** The records of one kind, in the order in which they were added. Change a record through `save`, never in place. */
export class Collection<T extends Row> {
  rows: T[] = []
  next = 1
  /** The number of its last change. */
  changedAt = 0
  private indexes = new Map<keyof T, Map<unknown, T[]>>()

  get(id: unknown): T | undefined {
    return this.by('id', Number(id))[0]
  }

  /** The rows with this value in a field. The index behind it is rebuilt after a row has changed in this field or was removed. */
  by<Field extends keyof T>(field: Field, value: T[Field]): readonly T[] {
    let index = this.indexes.get(field)
    if (!index) {
      index = new Map()
      for (const row of this.rows) enter(index, row[field], row)
      this.indexes.set(field, index)
    }
    return index.get(value) ?? []
  }

  find(test: (row: T) => boolean): T | undefined {
    return this.rows.find(test)
  }

  filter(test: (row: T) => boolean): T[] {
    return this.rows.filter(test)
  }

  add(fields: NewRow<T>): T {
    const row = { ...fields, id: fields.id || this.next } as T
    this.next = Math.max(this.next, row.id + 1)
    this.rows.push(row)
    for (const [field, index] of this.indexes) enter(index, row[field], row)
    this.changedAt = ++changes
    return row
  }

  /** Changes the given fields of a record and leaves the others; without an id, adds a whole record. */
  save(fields: (Partial<T> & Row) | NewRow<T>): T {
    const at = fields.id ? this.rows.findIndex((row) => row.id === Number(fields.id)) : -1
    if (at < 0) return this.add({ ...fields, id: undefined } as unknown as T)
    const before = this.rows[at]
    const row = (this.rows[at] = { ...before, ...fields, id: before.id })
    for (const [field, index] of this.indexes) {
      const alike = index.get(row[field]) ?? []
      const place = alike.indexOf(before)
      if (place < 0) this.indexes.delete(field)
      else index.set(row[field], alike.with(place, row))
    }
    this.changedAt = ++changes
    return row
  }

  /** Takes ids in any form that the client sends: one, a list, or a text of them joined by commas. */
  remove(ids: unknown) {
    const gone = new Set(idList(ids))
    if (!gone.size) return
    this.rows = this.rows.filter((row) => !gone.has(row.id))
    this.changed()
  }

  changed() {
    this.indexes.clear()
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

export function emptyRecords() {
  for (const records of collections.values()) {
    Object.assign(records, { next: 1, rows: [] })
    records.changed()
  }
}

/** Moves the rows of all collections from one customer to another, found by the fields that refer to customers. */
export function moveCustomerRows(from: number, to: number) {
  for (const records of collections.values()) {
    records.rows.forEach((row, at) => {
      for (const field of ['company_id', 'companyid']) {
        if ((row as unknown as Record<string, unknown>)[field] === from) records.rows[at] = { ...row, [field]: to }
      }
    })
    records.changed()
  }
}

/** Whether a record of another kind has this text somewhere. */
export const isNamed = (text: string, own: unknown) =>
  [...collections.values()].some(
    (records) => records !== own && records.rows.some((row) => JSON.stringify(row).includes(text)),
  )

/** Replaces every record by the result of `change`, unless that is the record itself. */
export function changeRows(change: (row: Row) => Row) {
  for (const records of collections.values()) {
    records.rows = records.rows.map(change)
    records.changed()
  }
}

export function idList(ids: unknown): number[] {
  const list = Array.isArray(ids) ? ids : String(ids ?? '').split(',')
  return list.map(Number).filter(Boolean)
}

export function pageOf<T>(rows: T[], { index, size }: PageQuery): { list: T[]; total: number } {
  const length = Number(size) || 20
  const start = (Math.max(Number(index) || 1, 1) - 1) * length
  return { list: rows.slice(start, start + length), total: rows.length }
}
