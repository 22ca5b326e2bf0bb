/*
 * Keeps calendar entries that a creator shares with participants, and reminds each of them once.
 * `concerns` decides whose entry it is, for the month's list, the reminders, edits and deletion
 * alike. The ids in `reminded` keep remindOfSchedule from repeating itself, until a new start date
 * empties them.
 */
import type { ScheduleItem } from '../../src/workbench/workbench.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { parseForm } from '../flow/forms'
import { dismissMessages, notify } from '../messages'
import { collection, idList, type Row } from '../records'
import { today } from '../time'

interface StoredItem extends Required<ScheduleItem>, Row {
  id: number
  userId: number
  /** The ids of the users who have got their reminder. */
  reminded: number[]
}

export const schedule = collection<StoredItem>('schedule')

const concerns = (userId: number) => (item: StoredItem) => item.userId === userId || item.subs.includes(userId)
const itemOf = ({ id, user }: Call) => schedule.filter(concerns(user.id)).find((item) => item.id === id)

export function remindOfSchedule(userId: number) {
  for (const item of schedule.filter(concerns(userId))) {
    const { id, title, startDate, isRemind, reminded } = item
    if (!isRemind || startDate > today() || reminded.includes(userId)) continue
    // Stored before the next check, so a creator who gets no message because of isRemind 2 counts
    // as reminded too; participants still get theirs.
    schedule.save({ id, reminded: [...reminded, userId] })
    if (isRemind === 2 && item.userId === userId) continue
    notify('schedule', userId, { text: '{} {}', values: [startDate, title], keyword: title, sourceid: id })
  }
}

const empty = { title: '', isRemind: 1 as ScheduleItem['isRemind'], state: 1 as ScheduleItem['state'] }

actions({
  'schedule/getMonthEvent': ({ args, user }) =>
    data(schedule.filter(concerns(user.id)).filter((item) => item.startDate < args.end && item.endDate >= args.start)),

  'schedule/add3'(call) {
    const { args, user } = call
    const [startDate, endDate] = (args.daterange ?? []).map(String)
    // The negated comparison also refuses a range without an end, because comparing with undefined
    // gives false. Equal dates pass.
    if (!args.title || !startDate || !(startDate <= endDate)) refuse('请输入内容')
    const written = { ...parseForm(empty, args), startDate, endDate, subs: idList(args.subs) }
    if (!call.id) return data(schedule.add({ ...written, userId: user.id, reminded: [] }))
    // An entry of other users is refused in the same words as a missing one.
    const item = itemOf(call) ?? refuse('日程不存在')
    // A new end date or title alone keeps the list of reminded users and their messages.
    const hasMoved = startDate !== item.startDate
    if (hasMoved) dismissMessages('schedule', item.id)
    return data(schedule.save({ ...written, id: item.id, reminded: hasMoved ? [] : item.reminded }))
  },

  /** The creator deletes an entry for all; a participant removes it only from his own calendar. */
  'schedule/del'(call) {
    const { id, userId, subs } = itemOf(call) ?? refuse('日程不存在')
    const isOwn = userId === call.user.id
    if (isOwn) schedule.remove(id)
    else schedule.save({ id, subs: subs.filter((userId) => userId !== call.user.id) })
    // When a participant leaves, the messages of the others stay.
    dismissMessages('schedule', id, (message) => isOwn || message.userId === call.user.id)
    return done()
  },
})
