import dayjs from 'dayjs'
import { lowered, searchable, withoutAccents } from '../src/foundation/util/texts'
import { data } from './actions'
import { idList, pageOf, type PageQuery } from './records'

/** A page of a list, or the whole list if the request names no size. */
export const paged = <T>(rows: T[], { index, size }: PageQuery) =>
  data(pageOf(rows, { index, size: Number(size) || Math.max(rows.length, 1) }))

/** Whether a condition is empty: every record meets it then. */
const empty = (wanted: unknown) =>
  wanted === undefined ||
  wanted === null ||
  wanted === '' ||
  wanted === false ||
  (Array.isArray(wanted) && !wanted.length)

/** A text for comparing: letter case, spaces and full-width characters, as in "（集团）", make no difference. */
export const normalized = (text: unknown) =>
  lowered(
    String(text ?? '')
      .normalize('NFKC')
      .replace(/\s\s+|[^\S ]/g, ' ')
      .trim(),
  )

export const unaccented = (text: unknown) => withoutAccents(normalized(text))

export const holds = (wanted: unknown, ...texts: unknown[]) => {
  if (empty(wanted)) return true
  const word = searchable(normalized(wanted))
  return texts.some((text) => searchable(normalized(text)).includes(word))
}

/** Whether the value is among the wanted ones: a number or text, a list of them, or several joined by ",". */
export const among = (wanted: unknown, value: unknown) =>
  empty(wanted) || [wanted].flat().some((part) => String(part).split(',').includes(String(value)))
/** Whether the id is among the wanted ones; 0 finds all. */
export const ofId = (wanted: unknown, value: number) => !idList(wanted).length || idList(wanted).includes(value)

/** Dates come as texts of several forms, as "2024-3-01 08:00:00", or as unix seconds. */
export function dayOf(date: unknown) {
  if (!date) return ''
  if (typeof date === 'string' && /^\d{4}-\d\d-\d\d( |$)/.test(date)) return date.slice(0, 10)
  return (typeof date === 'number' ? dayjs.unix(date) : dayjs(String(date))).format('YYYY-MM-DD')
}

/** Whether a date lies between two days, both included; an empty one is open. */
export function within(from: unknown, to: unknown, date: unknown) {
  const day = dayOf(date)
  return (!from || day >= dayOf(from)) && (!to || (!!day && day <= dayOf(to)))
}
export const inRange = (low: unknown, high: unknown, value: number) =>
  (empty(low) || value >= Number(low)) && (empty(high) || value <= Number(high))
/** A yes-or-no condition; an empty one is met by all records. */
export const flagged = (wanted: unknown, value: boolean) =>
  empty(wanted) || ['1', 'true'].includes(String(wanted)) === value

/** Whether the labels contain the wanted one; with `excluded`, whether they don't. */
export const hasLabel = (wanted: unknown, excluded: unknown, labels: string) =>
  empty(wanted) || holds(wanted, labels) !== (String(excluded) === '1')

/** Sorts by a field: upwards with "ascending" or "asc", else downwards. Without a `direction`, the order stays. */
export function sorted<T>(
  rows: T[],
  field: unknown,
  direction: unknown,
  value = (row: T): unknown => (row as Record<string, unknown>)[String(field)] ?? '',
): T[] {
  if (!field || !direction) return rows
  const sign = String(direction).startsWith('asc') ? 1 : -1
  return rows.toSorted((one, other) => {
    const [a, b] = [value(one), value(other)]
    return sign * (typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b), 'zh'))
  })
}

/** Rows that share what `keyOf` gives, in the order in which the first of each came. */
export function groupsOf<Row, Key>(rows: Iterable<Row>, keyOf: (row: Row) => Key): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows) {
    const key = keyOf(row)
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return groups
}
