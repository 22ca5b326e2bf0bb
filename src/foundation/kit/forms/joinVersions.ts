import { t } from '../../i18n'
import { fieldNames } from '../../util/fieldNames'

export interface Joining {
  /** What the form calls its fields, where `fieldNames` doesn't say so: Chinese source texts. */
  names?: Record<string, string>
  /** Tells codes that would say nothing to anybody. */
  texts?: Record<string, (value: never) => unknown>
  /** What nobody may save over unseen, even untouched: the approval's state, the document's total. */
  watched?: string[]
  /** Tells rows apart that have neither id nor address. */
  rowKey?: (row: never) => unknown
}

type Fields = Record<string, unknown>
/** As it was read; as it is stored now; as the form showed it at first; as the form shows it now. */
type Versions<Value = unknown> = [was: Value, now: Value, shown: Value, mine: Value]

const isFields = (value: unknown): value is Fields => !!value && typeof value === 'object'
const listed = (text: unknown) => (text ? String(text).split(',') : [])

/** An emptied field is as good as one that never held anything. */
export function same(one: unknown, other: unknown): boolean {
  if (!isFields(one) || !isFields(other)) return String(one || '') === String(other || '')
  return Object.keys({ ...one, ...other }).every((key) => same(one[key], other[key]))
}

/**
 * Puts the user's changes on top of what others have stored. Tells what `came` in, and the `clashes`: what both have
 * changed, where the user's value stands, and changes of what is `watched`. After a record was `sent` without an answer,
 * stored rows that are like new ones here are these.
 */
export function joinVersions<Stored>(all: Versions, { names, texts, watched = [], rowKey }: Joining, sent = false) {
  const came = new Set<string>()
  const clashes = new Set<string>()

  function join(versions: Versions, field = '', title = '', line = ''): unknown {
    const [was, now, shown, mine] = versions
    if (same(was, now)) return mine ?? now
    const name = names?.[field] ?? fieldNames[field]
    if (name) title = t(name)
    if (Array.isArray(now) && Array.isArray(mine)) return joinRows(versions as Versions<unknown[]>, title)
    if (/^labels?$/.test(field)) return joinRows(versions.map(listed) as Versions<unknown[]>, title).join()
    if (isFields(now) && isFields(mine)) {
      const inside = (key: string) => versions.map((one) => (one as Fields | undefined)?.[key]) as Versions
      const keys = Object.keys({ ...now, ...mine })
      return Object.fromEntries(keys.map((key) => [key, join(inside(key), key, title, line)]))
    }
    if (same(mine, now)) return mine
    const untouched = same(mine, shown)
    const place = (title || t('其他内容')) + line
    const text = (value: unknown) => (texts?.[field] ? texts[field](value as never) : value) || '—'
    if (untouched && !watched.includes(field)) came.add(title && place)
    else if (!name || (/id$/i.test(field) && !texts?.[field])) clashes.add(place)
    else clashes.add(t('{}：这里是 {}，已保存的是 {}', place, text(mine), text(now)))
    return untouched ? now : mine
  }

  const keyOf = (row: unknown) => (isFields(row) ? row.id || row.url || rowKey?.(row as never) : row)
  const find = (rows: unknown[] | undefined, row: unknown) =>
    keyOf(row) ? rows?.find((other) => keyOf(other) === keyOf(row)) : undefined

  function joinRows([was = [], now, shown, mine]: Versions<unknown[]>, title: string): unknown[] {
    const added = now.filter((row) => !find(was, row) && !find(mine, row))
    const kept = mine.flatMap((row, index) => {
      const [before, stored, first] = [was, now, shown].map((rows) => find(rows, row))
      if (stored) return [isFields(row) ? join([before, stored, first, row], '', title, ` #${index + 1}`) : row]
      if (before) {
        came.add(title)
        // Somebody has deleted it. What was edited here is kept, as a new row.
        return same(row, first) ? [] : [{ ...(row as Fields), id: undefined }]
      }
      const own = sent && isFields(row) ? added.findIndex((other) => isLike(row, other as Fields)) : -1
      return own < 0 ? [row] : [{ ...(row as Fields), ...(added.splice(own, 1)[0] as Fields) }]
    })
    const gone = was.filter((row) => !find(mine, row) && find(now, row) && !same(row, find(now, row)))
    if (gone.length) clashes.add(t('{}：这里删除的行，别人刚修改过', title))
    if (added.length) came.add(title)
    return [...kept, ...added]
  }
  const isLike = (row: Fields, stored: Fields) =>
    Object.keys(row).every((key) => !row[key] || !(key in stored) || same(row[key], stored[key]))

  return { joined: join(all) as Stored, came: [...came].filter(Boolean), clashes: [...clashes] }
}
