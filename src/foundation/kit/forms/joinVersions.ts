import { t } from '../../i18n'
import { fieldNames } from '../../util/fieldNames'
import { abstractHtmlText, isHtml } from '../../util/markup'

export interface Joining {
  /** The fields' names for the user (Chinese source texts), if `fieldNames` doesn't have them. */
  names?: Record<string, string>
  /** Functions that turn values that are codes into texts. */
  texts?: Record<string, (value: never) => unknown>
  /** Fields whose changes the user must see before he saves, even if he hasn't touched them, such as the approval's state. */
  watched?: string[]
  /** In rows: fields that belong to other records, such as the order's quantity beside the purchase's. Their changes aren't announced. */
  mergedSilently?: string[]
  /** Identifies rows that have neither an id nor an address, or whose ids change. */
  rowKey?: (row: never) => unknown
}

type Fields = Record<string, unknown>
/** `was`: the record when it was read; `now`: as it is stored now; `shown`: the form at first; `mine`: the form now. */
type Versions<Value = unknown> = [was: Value, now: Value, shown: Value, mine: Value]

const isFields = (value: unknown): value is Fields => !!value && typeof value === 'object'
const listed = (text: unknown) => (text ? String(text).split(',') : [])

/** Whether two values are the same; an emptied field equals one that never had a value. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (!isFields(one) || !isFields(other)) return String(one || '') === String(other || '')
  return Object.keys({ ...one, ...other }).every((key) => isSameValue(one[key], other[key]))
}

/**
 * Puts the user's changes on top of what others have stored. Returns the names of the fields that were taken over (`came`) and the
 * `clashes`: fields that both have changed, in which the user's value stays, and changed `watched` fields. `sent`: the record was
 * sent without an answer, so that stored rows may be the user's own new rows.
 */
export function joinVersions<Stored>(
  all: Versions,
  { names, texts, watched = [], mergedSilently = [], rowKey }: Joining,
  sent = false,
) {
  /** Fields that don't count when the content of two rows is compared. */
  const ignoredFields = Object.fromEntries(['id', 'sort', ...mergedSilently].map((field) => [field, 0]))
  const came = new Set<string>()
  const clashes = new Set<string>()

  function join(versions: Versions, field = '', title = '', line = ''): unknown {
    const [was, now, shown, mine] = versions
    // A field that the form has never had wasn't emptied by the user.
    if (isSameValue(was, now)) return mine === undefined && shown === undefined ? now : mine
    if (line && mergedSilently.includes(field)) return now
    // Some records have Chinese names as keys.
    const name = names?.[field] ?? fieldNames[field] ?? /^[\u4e00-\u9fff]+$/.exec(field)?.[0]
    const own = name ? t(name) : title
    if (Array.isArray(now ?? []) && Array.isArray(mine))
      return joinRows([was ?? [], now ?? [], shown, mine] as Versions<unknown[]>, own)
    if (/^(sysL|l)abel(s|ids)?$/.test(field)) return joinRows(versions.map(listed) as Versions<unknown[]>, own).join()
    if (isFields(now) && isFields(mine)) {
      const inside = (key: string) => versions.map((one) => (one as Fields | undefined)?.[key]) as Versions
      const keys = Object.keys({ ...now, ...mine })
      // A field that the answer leaves out wasn't emptied by a colleague: keep the form's value.
      return Object.fromEntries(keys.map((key) => [key, key in now ? join(inside(key), key, title, line) : mine[key]]))
    }
    if (isSameValue(mine, now)) return mine
    const untouched = isSameValue(mine, shown)
    const place = (own || t('其他内容')) + line
    const text = (value: unknown) => {
      const read = texts?.[field] ? texts[field](value as never) : value
      return (typeof read === 'string' && isHtml(read) ? abstractHtmlText(read) : read) || '—'
    }
    if (untouched && !watched.includes(field)) came.add(name && field !== 'sort' ? place : '')
    else if (!name || (/id$/i.test(field) && !texts?.[field])) clashes.add(place)
    else if (untouched) clashes.add(`${place}: ${text(mine)} → ${text(now)}`)
    else if (sent) clashes.add(t('{}：你改为“{}”，现在是“{}”', place, text(mine), text(now)))
    else clashes.add(t('{}：你改为“{}”，别人改为“{}”', place, text(mine), text(now)))
    return untouched ? now : mine
  }

  /** The place of each row in its list, which tells rows without a key or an id apart. */
  const places = new Map<unknown, number>()
  const keyOf = (row: unknown) => (isFields(row) ? rowKey?.(row as never) || row.id || row.url || places.get(row) : row)
  const find = (rows: unknown[] | undefined, row: unknown) =>
    keyOf(row) ? rows?.find((other) => keyOf(other) === keyOf(row)) : undefined

  /** The rows in the stored order, unless the user has moved rows himself. */
  function inOrder(rows: unknown[], [was = [], now, shown, mine]: Versions<unknown[]>) {
    const common = (some: unknown[], others: unknown[]) => some.filter((row) => find(others, row)).map(keyOf)
    const moved = (before: unknown[]) => !isSameValue(common(before, now), common(now, before))
    if (was.some(isFields) && moved(was) && moved(mine)) came.add(t('顺序'))
    if (!shown || !isSameValue(common(mine, shown), common(shown, mine))) return rows
    const places = new Map(now.map((row, index) => [keyOf(row) || row, index]))
    const place = (row: unknown) => places.get(keyOf(row)) ?? -1
    const stored = rows.filter((row) => place(row) >= 0).sort((one, other) => place(one) - place(other))
    return rows.map((row) => (place(row) < 0 ? row : stored.shift()))
  }

  function joinRows(versions: Versions<unknown[]>, title: string): unknown[] {
    const [was = [], now, shown, mine] = versions
    if (was.length && ![...was, ...now].some(keyOf))
      for (const rows of versions) rows?.forEach((row, at) => places.set(row, at + 1))
    const added = now.filter((row) => !find(was, row))
    /** Finds the stored row with the same content but another id. */
    const takeLike = (row: Fields) => {
      const isLike = (other: Fields) =>
        Object.keys(row).every(
          (key) => !row[key] || key in ignoredFields || !(key in other) || isSameValue(row[key], other[key]),
        )
      const at = added.findIndex((other) => isFields(other) && isLike(other))
      return at < 0 ? undefined : added.splice(at, 1)[0]
    }
    // Some services give new ids to all rows whenever they are stored.
    const stored = new Map(was.map((row) => [row, find(now, row) ?? (isFields(row) ? takeLike(row) : undefined)]))

    const kept = mine.flatMap((row, index) => {
      const [before, first] = [find(was, row), find(shown, row)]
      const theirs = before ? stored.get(before) : find(added, row)
      if (theirs) return [isFields(row) ? join([before, theirs, first, row], '', title, ` #${index + 1}`) : row]
      if (!before) return [sent && isFields(row) ? { ...row, ...(takeLike(row) as Fields) } : row]
      came.add(title)
      // A colleague has deleted the row. If the user has edited it, it stays as a new row.
      return isSameValue(row, first) ? [] : [{ ...(row as Fields), id: undefined }]
    })
    const isEdited = (row: unknown) => {
      const theirs = stored.get(row)
      return (
        isFields(row) && isFields(theirs) && !isSameValue({ ...row, ...ignoredFields }, { ...theirs, ...ignoredFields })
      )
    }
    if (was.some((row) => !find(mine, row) && isEdited(row))) clashes.add(t('{}：你删除的行，别人修改过', title))
    const others = added.filter((row) => !find(mine, row))
    if (others.length) came.add(title)
    return inOrder([...kept, ...others], versions)
  }

  return { joined: join(all) as Stored, came: [...came].filter(Boolean), clashes: [...clashes] }
}
