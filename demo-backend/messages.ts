import { actions, data, done } from './actions'
import { push } from './push'
import { collection, idList, type Row } from './records'
import { daysAgo, now } from './time'

export interface CenterMessage extends Row {
  userId: number
  title: string
  /** The part of the title that names the subject. */
  keyword: string
  /** Decides which screen opens it. */
  sourceType: number
  sourceid: number
  isSeen: 0 | 1
  remindTime: string
}

export const messages = collection<CenterMessage>('messages')

type News = Pick<CenterMessage, 'title' | 'keyword' | 'sourceType' | 'sourceid'>

/** Puts a message into the user's message centre and shows it at once where he is logged in. */
export function notify(userId: number, news: News) {
  const message = messages.add({ ...news, userId, isSeen: 0, remindTime: now() })
  push(userId, { code: 21, msg: 'p2', data: message })
}

function own(userId: number, ids: unknown) {
  const wanted = idList(ids)
  return messages.filter((message) => message.userId === userId && wanted.includes(message.id))
}

const markSeen = (userId: number, ids: unknown) => {
  for (const { id } of own(userId, ids)) messages.save({ id, isSeen: 1 })
  return done()
}

actions({
  'messagecenter/getListbyDay'({ user }) {
    const recent = messages.filter((one) => one.userId === user.id && one.remindTime > daysAgo(30))
    return data(recent.sort((one, other) => other.remindTime.localeCompare(one.remindTime)))
  },
  'messagecenter/setSeen': ({ user, id }) => markSeen(user.id, id),
  'messagecenter/setSeens': ({ user, args }) => markSeen(user.id, args.ids),
  'messagecenter/delMsg'({ user, id }) {
    messages.remove(own(user.id, id).map((message) => message.id))
    return done()
  },
})
