/*
 * Answers the message centre's requests to list, mark and delete messages. Both list actions first
 * run `remind`, which creates what has become due, and then read the user's messages, so a new
 * reminder is already in the same answer. Titles are put into the user's language before filtering
 * and escaped last. Changes go through `ownIds`, which drops the ids of other users' messages.
 */
import { actions, data, done, type Call } from '../actions'
import { applyPoolRules } from '../customers/poolRules'
import { refreshSubscriptions } from '../customs/subscriptions'
import { holds, ofId, within } from '../lists'
import { messages, readable } from '../messages'
import { html } from '../outside'
import { idList, pageOf } from '../records'
import { daysAgo } from '../time'
import { readIn } from '../wording'
import { remindOfDueDays } from './due'
import { remindOfPlans } from './plans'
import { remindOfSchedule } from './schedule'

/**
 * The newest come first: the times are compared as text. Translating here means that a keyword is
 * matched against the title the user sees.
 */
const messagesOf = ({ user, language }: Call) =>
  messages
    .filter(({ userId }) => userId === user.id)
    .sort((a, b) => b.remindTime.localeCompare(a.remindTime))
    .map((message) => readable(message, language))

/** The client shows these titles as markup, so they are escaped. Those of pushed messages are plain text. */
const listed = <T extends { title: string }>(message: T) => ({ ...message, title: html`${message.title}`.text })

/** The ids of the user's own messages among `ids`. */
function ownIds(userId: number, ids: unknown) {
  const requested = idList(ids)
  return messages.filter((message) => message.userId === userId && requested.includes(message.id)).map(({ id }) => id)
}

function mark(userId: number, ids: unknown, isSeen: 0 | 1) {
  for (const id of ownIds(userId, ids)) messages.save({ id, isSeen })
  return done()
}

function remove(userId: number, ids: unknown) {
  messages.remove(ownIds(userId, ids))
  return done()
}

/** The demo service has no timer: the reminders that are due are created when the user reads his messages. */
function remind(call: Call) {
  remindOfSchedule(call.user.id)
  remindOfPlans(call.user.id)
  // The due-day reminders are created in Chinese whatever the reader's language; `readable` takes
  // care of his language when the messages are listed.
  readIn('zh', () => remindOfDueDays(call.user.id))
  refreshSubscriptions(call)
  applyPoolRules()
}

actions({
  'messagecenter/getListbyDay'(call) {
    remind(call)
    return data(
      messagesOf(call)
        .filter(({ isSeen, remindTime }) => !isSeen || remindTime > daysAgo(14))
        .map(listed),
    )
  },
  'messagecenter/getlist'(call) {
    const { args } = call
    remind(call)
    const found = messagesOf(call).filter(
      ({ title, sourceType, remindTime }) =>
        holds(args.keyword, title) && within(args.startdate, args.enddate, remindTime) && ofId(args.type, sourceType),
    )
    const { list, total } = pageOf(found, args)
    // Escaping comes after the search, so a keyword with `&` finds the title as written. `total`
    // counts all matches, not just this page.
    return data({ list: list.map(listed), total })
  },
  'messagecenter/setSeen': ({ user, id }) => mark(user.id, id, 1),
  'messagecenter/setSeens': ({ user, args }) => mark(user.id, args.ids, 1),
  'messagecenter/setUnseens': ({ user, args }) => mark(user.id, args.ids, 0),
  'messagecenter/delMsg': ({ user, id }) => remove(user.id, id),
  'messagecenter/delMsgs': ({ user, args }) => remove(user.id, args.ids),
})
