import dayjs from 'dayjs'
import { data, type Call } from '../../actions'
import { isAdmin, staffOf } from '../../people'
import { idList, pageOf, type PageQuery } from '../../records'
import type { User } from '../../seed/organisation'

export type Asker = Pick<Call, 'user' | 'language'>

/** A page of a list; callers who name no size read it whole. */
export const paged = <T>(rows: T[], { index, size }: PageQuery) =>
  data(pageOf(rows, { index, size: Number(size) || Math.max(rows.length, 1) }))

/** An empty condition, whatever its form, is met by everything. */
const empty = (wanted: unknown) =>
  wanted === undefined ||
  wanted === null ||
  wanted === '' ||
  wanted === false ||
  (Array.isArray(wanted) && !wanted.length)

export const holds = (wanted: unknown, ...texts: unknown[]) => {
  if (empty(wanted)) return true
  const word = String(wanted).trim().toLowerCase()
  return texts.some((text) =>
    String(text ?? '')
      .toLowerCase()
      .includes(word),
  )
}
/** Numbers come as numbers or texts, alone, in lists or joined by ",". */
export const among = (wanted: unknown, value: unknown) =>
  empty(wanted) || [wanted].flat().some((one) => String(one).split(',').includes(String(value)))
/** As `among`, for ids whose 0 stands for any. */
export const ofId = (wanted: unknown, value: number) => !idList(wanted).length || idList(wanted).includes(value)
export const within = (from: unknown, to: unknown, date: string) =>
  (!from || date.slice(0, 10) >= String(from).slice(0, 10)) &&
  (!to || (!!date && date.slice(0, 10) <= String(to).slice(0, 10)))
/** As `within`, for unix seconds. */
export const madeWithin = (from: unknown, to: unknown, time: number) =>
  (!from && !to) || within(from, to, dayjs.unix(time).format('YYYY-MM-DD'))
export const between = (low: unknown, high: unknown, value: number) =>
  (empty(low) || value >= Number(low)) && (empty(high) || value <= Number(high))
/** A condition that is only met by some records: yes, no or any. */
export const flagged = (wanted: unknown, value: boolean) =>
  empty(wanted) || ['1', 'true'].includes(String(wanted)) === value

/** Labels that contain the wanted one, or don't. */
export const hasLabel = (wanted: unknown, excluded: unknown, labels: string) =>
  empty(wanted) || holds(wanted, labels) !== (String(excluded) === '1')

/** "ascending" and "asc" are one; without a direction the order stays. */
export function sorted<T>(rows: T[], field: unknown, direction: unknown): T[] {
  if (!field || !direction) return rows
  const sign = String(direction).startsWith('asc') ? 1 : -1
  const value = (row: T) => (row as Record<string, unknown>)[String(field)] ?? ''
  return rows.toSorted((one, other) => {
    const [a, b] = [value(one), value(other)]
    return sign * (typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b), 'zh'))
  })
}

const has = (user: User, ...rights: number[]) => rights.some((right) => user.auths.includes(right))

/** Offers and shipments: seen by whoever leads one of their people, follows them or keeps the books. */
export function seenBy(user: User) {
  const staff = staffOf(user)
  const all = isAdmin(user) || has(user, 604)
  return (mers: string, ...people: number[]) =>
    all || people.some((id) => staff.has(id)) || mers.split(',').includes(String(user.id))
}
export const seesPurchases = (user: User) => isAdmin(user) || has(user, 801, 804, 809, 1003, 604)
export const keepsBooks = (user: User) => isAdmin(user) || has(user, 604)
