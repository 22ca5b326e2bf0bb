import { isDeepStrictEqual } from 'node:util'
import { messageCodes, type MessageKind } from '../src/foundation/util/messageKinds'
import type { MessageType } from '../src/settings/settings.types'
import { actions, data, refuse, type Call } from './actions'
import { push } from './push'
import { collection, type Row } from './records'
import { textIn } from './texts'
import { now, today } from './time'
import { readFor } from './wording'

export interface CenterMessage extends Row {
  userId: number
  /** The title, translated by `textIn` for each reader. */
  text: string
  values: string[]
  /** The value that names the subject. */
  keyword: string
  /** The code of its kind, which also decides which screen opens it. */
  sourceType: number
  sourceid: number
  isSeen: 0 | 1
  remindTime: string
  /** The ids of all that it names, where some of them may be done before others. */
  named?: number[]
}

export const messages = collection<CenterMessage>('messages')
export const messageTypes = collection<MessageType & Row>('messageTypes')

type News = Pick<CenterMessage, 'text' | 'values' | 'keyword' | 'sourceid' | 'named'>

const unread = (kind: MessageKind, sourceid: number) =>
  messages.by('sourceid', sourceid).filter((message) => !message.isSeen && message.sourceType === messageCodes[kind])

/** A message as its reader sees it; of its values, words such as "订单" are translated too. */
export function readable({ text, values, keyword, named: _, ...message }: CenterMessage, language: Call['language']) {
  const [subject, ...words] = [keyword, ...values].map((value) => textIn(language, value))
  return { ...message, title: textIn(language, text, ...words), keyword: subject }
}

/**
 * Puts a message into the user's message centre and shows it where he is logged in, if the settings of its type say so.
 * If the same message is still unread, it is renewed instead of added again.
 */
export function notify(kind: MessageKind, userId: number, news: News) {
  const sourceType = messageCodes[kind]
  const { p1, p2, p3 } = messageTypes.by('type', sourceType)[0] ?? { p1: 1, p2: 1 }
  if (!p1) return
  const same = unread(kind, news.sourceid).find(
    (message) =>
      message.userId === userId && isDeepStrictEqual([message.text, message.values], [news.text, news.values]),
  )
  const { id } = messages.save({ ...news, sourceType, id: same?.id, userId, isSeen: 0, remindTime: now() })
  const msg = [p2 && 'p2', p3 && 'p3'].filter(Boolean).join()
  if (msg)
    readFor(userId, (language) => push(userId, { kind: 'notice', msg, data: readable(messages.get(id)!, language) }))
}

/** Tells a user which documents a colleague has handed over to him. */
export function tellReceiver(
  userId: number,
  documents: readonly { id: number; code: string }[],
  kind: MessageKind,
  { user }: Pick<Call, 'user'>,
) {
  if (!documents.length || userId === user.id) return
  const [{ id: sourceid, code: keyword }] = documents
  const codes = documents.slice(0, 3).map(({ code }) => code)
  const values = [user.cname, `${documents.length}`, codes.join(', ') + (documents.length > 3 ? ' …' : '')]
  notify(kind, userId, { text: '{}将{}个单据转移给您：{}', values, keyword, sourceid })
}

/** Reminders that were given, each with its day. */
const reminders = collection<{ about: string; date?: string } & Row>('reminders')

/**
 * Notes that a user is reminded of a matter; false if he was before. `about` may hold a day: with another day, it is another
 * reminder.
 */
export function addReminder(userId: number, ...about: unknown[]) {
  const key = [userId, ...about].join()
  return !reminders.by('about', key).length && !!reminders.add({ about: key, date: today() })
}

export const wasReminded = (day: string, userId: number, ...about: unknown[]) =>
  reminders.by('about', [userId, ...about].join()).some(({ date = '' }) => date <= day)

/** Forgets reminders of matters that are done: if one is reopened, its reminder is given again. */
export const forgetReminders = (done: [userId: number, ...about: unknown[]][]) =>
  reminders.remove(done.flatMap((one) => reminders.by('about', one.join()).map(({ id }) => id)))

/** Marks the messages about a matter as read, or `some` of them: it is done or no longer wanted. */
export function dismissMessages(
  kind: MessageKind,
  sourceid: number,
  some: (message: CenterMessage) => boolean = () => true,
) {
  for (const { id, userId } of unread(kind, sourceid).filter(some)) {
    messages.save({ id, isSeen: 1 })
    push(userId, { kind: 'notice', data: { id } })
  }
}

/** Deletes a message that no longer holds, also from the screen where its reader is logged in. */
export function withdrawMessage({ id, userId }: CenterMessage) {
  messages.remove(id)
  push(userId, { kind: 'notice', data: { id } })
}

actions({
  'setting/getMsgSetList': () => data(messageTypes.rows),
  'setting/updateMsgSet'({ args, need }) {
    need('administer')
    const { id, p2 } = messageTypes.by('type', Number(args.type))[0] ?? refuse('参数错误')
    const [shown, pushed, desktop] = [args.p1, args.p2, args.p3].map((value) => (Number(value) === 1 ? 1 : 0))
    return data(messageTypes.save({ id, p1: shown, ...(p2 !== null && { p2: pushed, p3: desktop }) }))
  },
})
