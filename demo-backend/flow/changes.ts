import type { Call } from '../actions'
import { userName } from '../people'
import { collection, type Collection, type Row } from '../records'
import type { User } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { seesFigure } from './goods'

type ChangedKind = 'offer' | 'purchase' | 'waybill' | 'payapply'

/** An entry in the log of a document's changes. */
interface Change extends Row {
  kind: ChangedKind
  targetid: number
  user_id: number
  createTime: string
  fields: { label: string; before: string; after: string }[]
}
const changes = collection<Change>('documentChanges')

/**
 * A field's texts before and after a change. Of lists, such as a document's lines, only the entries that the other list
 * lacks; if both have the same, the log says that their order has changed.
 */
function differing(before: unknown, after: unknown): string[] {
  if (!Array.isArray(before) || !Array.isArray(after)) return [before, after].map((value) => String(value ?? ''))
  const missingIn = (others: string[], entries: string[]) => {
    const rest = [...others]
    return entries.filter((entry) => !rest.includes(entry) || !rest.splice(rest.indexOf(entry), 1)).join('; ')
  }
  const parts = [missingIn(after, before), missingIn(before, after)]
  return parts.some(Boolean) || before.join() === after.join() ? parts : ['原顺序', '新顺序']
}

/** The fields in `labels` that have changed, with their texts for a log. */
export const changedFields = <Fields extends object>(
  [former, changed]: [former: Fields, changed: Partial<Fields>],
  labels: { [Field in keyof Fields]?: string },
) =>
  (Object.keys(labels) as (keyof Fields)[]).flatMap((field) => {
    const [before, after] = differing(former[field], field in changed ? changed[field] : former[field])
    return before === after ? [] : { label: labels[field]!, before, after }
  })

/** Logs the fields in `labels` that have changed. */
export function logChanges<Fields extends object>(
  kind: ChangedKind,
  [former, changed]: [former: Fields & Row, changed: Partial<Fields>],
  labels: { [Field in keyof Fields]?: string },
  user: Pick<User, 'id'>,
) {
  const fields = changedFields([former, changed], labels)
  if (fields.length) changes.add({ kind, targetid: former.id, user_id: user.id, createTime: now(), fields })
}

/** Creates a function that changes single fields of a document, outside its editor, and logs the change. */
export const loggedChange =
  <T extends Row>(kind: ChangedKind, documents: Collection<T>, labels: { [Field in keyof T]?: string }) =>
  ({ id }: T, fields: Partial<T>, { user }: Pick<Call, 'user'>): T => {
    const former = documents.asStored(id)
    const changed = documents.save<number>({ ...fields, id })
    logChanges(kind, [former, documents.asStored(id)], labels, user)
    return changed
  }

type Reader = Pick<Call, 'user' | 'language'>

/** Newest first, in the reader's language and without the figures that he may not see. */
export const changesOf = (kind: ChangedKind, id: number, { user, language }: Reader) =>
  changes
    .by('targetid', id)
    .filter((change) => change.kind === kind)
    .map(({ user_id, createTime, fields }) => {
      const text = (value: string) => textIn(language, value || '–')
      const content = fields
        .filter(({ label }) => seesFigure(user, label))
        .map(({ label, before, after }) => `${text(label)}: ${text(before)} → ${text(after)}`)
      return { userName: userName(user_id), createTime, content: content.join('\n') }
    })
    .filter(({ content }) => content)
    .reverse()
