import { userName } from '../people'
import { collection, type Row } from '../records'
import type { User } from '../seed/organisation'
import { now } from '../time'
import { seesFigure } from './goods'

type ChangedKind = 'offer' | 'purchase' | 'waybill' | 'payapply'

/** Who changed a document, when and what. */
const changes = collection<
  { kind: ChangedKind; targetid: number; user_id: number; createTime: string; content: string } & Row
>('documentChanges')

/** Notes which of the fields that `labels` names have another value now. */
export function noteChanges<Fields extends object>(
  kind: ChangedKind,
  [former, changed]: [former: Fields & Row, changed: Partial<Fields>],
  labels: { [Field in keyof Fields]?: string },
  user: Pick<User, 'id'>,
) {
  const content = (Object.keys(labels) as (keyof Fields)[]).flatMap((field) => {
    const [before, after] = [former[field], field in changed ? changed[field] : former[field]].map((one) => one ?? '')
    return String(before) === String(after) ? [] : `${labels[field]}: ${before || '–'} → ${after || '–'}`
  })
  if (!content.length) return
  changes.add({ kind, targetid: former.id, user_id: user.id, createTime: now(), content: content.join('\n') })
}

/** Newest first, without the figures that the reader may not see. */
export const changesOf = (kind: ChangedKind, id: number, reader: User) =>
  changes
    .by('targetid', id)
    .filter((one) => one.kind === kind)
    .map(({ user_id, createTime, content }) => {
      const lines = content.split('\n').filter((line) => seesFigure(reader, line.split(':')[0]))
      return { userName: userName(user_id), createTime, content: lines.join('\n') }
    })
    .filter(({ content }) => content)
    .reverse()
