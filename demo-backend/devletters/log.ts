/*
 * Answers requests about existing mailings: lists, counts, pausing, restarting, deleting and
 * reports. Counts and progress are not stored but worked out on each request from the letters that
 * carry the task's id, with openings looked up by message id in the mail tracing. Changes to a
 * task or letter first pass a check that the caller owns it, for which a letter is traced back to
 * its task. Letters in lists go through letterRow, which leaves out their text.
 */
import dayjs from 'dayjs'
import type { Devlog } from '../../src/devletters/devletters.types'
import type { LetterCounts, TaskQuery, TaskRow } from '../../src/devletters/log/log.api'
import type { SendCount } from '../../src/devletters/report/report.api'
import { actions, data, done, refuse, type Call } from '../actions'
import { within } from '../lists'
import { ownedContacts, pageRow } from '../mail/contacts'
import { summary } from '../mail/tracing'
import { dismissMessages } from '../messages'
import { may, ownRecord, staffOf } from '../people'
import { idList, pageOf } from '../records'
import { users } from '../seed/organisation'
import { textIn } from '../texts'
import { recipients } from './recipients'
import { devlogs, tasks, type StoredDevlog, type StoredTask } from './records'
import { hindrance } from './sending'
import { recipientGone, unixNow } from './tasks'

const lettersOf = ({ id }: StoredTask) => devlogs.by('task_id', id)

const opened = ({ message_id }: StoredDevlog) => summary(message_id)?.openNum ?? 0

/** A letter as lists show it, without its text. */
const letterRow = ({ language }: Pick<Call, 'language'>) =>
  function ({ written: _, ...letter }: StoredDevlog): Devlog {
    // An untraced letter gets an empty date of last opening, which sorts before any real date and
    // so never counts as recent.
    const { openNum = 0, gmtLastOpen = '', address = '' } = summary(letter.message_id) ?? {}
    // Both texts are put into the reader's language on the way out; the stored record stays
    // unchanged.
    const [reason, remark] = [letter.reason, letter.remark].map((text) => textIn(language, text))
    return { ...letter, reason, remark, content: '', openNum, gmtLastOpen, address }
  }

/**
 * Letters marked 已发送, whose result is still open, are in none of the four status counts, so these
 * can add up to less than allCount.
 */
function countsOf(letters: readonly StoredDevlog[]): LetterCounts & { allCount: number } {
  const count = (...wanted: Devlog['sent_status'][]) =>
    letters.filter(({ sent_status }) => wanted.includes(sent_status)).length
  const successCount = count('发送成功')
  const openCount = letters.filter(opened).length
  // The rate is a percentage with one decimal: 1 opened of 3 delivered gives 333.3, rounded to
  // 333, then 33.3. Without any delivered letter it is 0 instead of a division by zero.
  return {
    allCount: letters.length,
    successCount,
    cancelCount: count('取消发送'),
    failCount: count('发送失败'),
    waitCount: count('待发送'),
    openCount,
    openRate: successCount ? Math.round((openCount / successCount) * 1000) / 10 : 0,
  }
}

/**
 * Whether a letter is just being sent. A client that was closed meanwhile never reports: after two minutes it no longer
 * counts.
 */
const isOnItsWay = ({ sent_status, claimed = 0 }: StoredDevlog) => sent_status === '已发送' && claimed > unixNow() - 120

/**
 * The order of the checks decides: 2 while a letter is on its way, even in a paused task; 3 once
 * nothing is waiting, paused or not; then 4 for paused and 1 for running.
 */
function progressOf(task: StoredTask) {
  const letters = lettersOf(task)
  if (letters.some(isOnItsWay)) return 2
  if (!letters.some(({ sent_status }) => sent_status === '待发送')) return 3
  return task.state ? 4 : 1
}

function taskRow(task: StoredTask): TaskRow {
  const { allCount, successCount, cancelCount } = countsOf(lettersOf(task))
  return { ...task, progress: progressOf(task), allCount, successCount, cancelCount }
}

/**
 * A letter doesn't name its owner, so ownership is checked on its task. refuse() throws, so
 * callers get both records or nothing.
 */
function ownLetter(call: Call, id: unknown = call.id) {
  const letter = devlogs.get(id) ?? refuse('记录不存在或已被删除')
  return { letter, task: ownRecord(call, tasks, letter.task_id) }
}

/**
 * The letters must go along with their task: the page that shows a single letter looks up its task
 * and relies on finding it.
 */
function removeTask(task: StoredTask) {
  devlogs.remove(lettersOf(task).map(({ id }) => id))
  tasks.remove(task.id)
}

/** The recipients of a task or of some letters, as the lists of contacts and leads show them. */
function formerRecipients(call: Call) {
  const letters = call.args.ids
    ? idList(call.args.ids).map((id) => ownLetter(call, id).letter)
    : lettersOf(ownRecord(call, tasks, call.id))
  // Chosen letters lead to their task through the first of them. A task without letters is found
  // by the id of the call.
  const task = ownRecord(call, tasks, letters[0]?.task_id ?? call.id)
  // A lead may have become a customer.
  const findRecipient = recipients(call.user)
  // Recipients who can no longer be found drop out. The address is passed along so that a deleted
  // lead can still be found as a contact.
  const found = letters.flatMap(({ extendinfo, to }) => findRecipient(extendinfo, to) ?? [])
  const contactIds = found.flatMap((recipient) => ('contact' in recipient ? recipient.contact.id : []))
  return data({
    task: { name: task.name, type: task.type, sence: task.sence },
    contact: ownedContacts(call, contactIds).map(pageRow),
    unfamilier: [...new Set(found.flatMap((recipient) => ('lead' in recipient ? recipient.lead : [])))],
  })
}

actions({
  'emailTemplate/getDevLetterTaskPageList'({ user, args }) {
    const { name = '', to = '', daterange } = args as TaskQuery
    // Empty filters match everything, since every text includes the empty one. Addresses are
    // compared without regard to case, names exactly. Reversing the stored order puts the latest
    // task first.
    const found = tasks
      .by('user_id', user.id)
      .filter(
        (task) =>
          task.name.includes(name.trim()) &&
          (!to.trim() || lettersOf(task).some((letter) => letter.to.toLowerCase().includes(to.trim().toLowerCase()))) &&
          within(daterange?.[0], daterange?.[1], task.createTime),
      )
      .toReversed()
    const { list, total } = pageOf(found, args)
    // Only the tasks of the requested page become rows, because each row has to go through all
    // letters of its task.
    return data({ list: list.map(taskRow), total })
  },

  'email/opLetterTask'(call) {
    const task = ownRecord(call, tasks, call.id)
    const { op } = call.args
    // Whatever the user does with the task, the message about its pause has served its purpose.
    dismissMessages('mailingPaused', task.id)
    if (op === 'delall') removeTask(task)
    else if (op === 'suspend') tasks.save({ id: task.id, state: 1 })
    else if (op === 'start') tasks.save({ id: task.id, state: 0, runsSince: unixNow() })
    else refuse('参数错误')
    return done()
  },

  'emailTemplate/getDevLetterTaskDetail'(call) {
    const letters = lettersOf(ownRecord(call, tasks, call.id))
    return data({ ...countsOf(letters), list: letters.map(letterRow(call)) })
  },

  'email/restartTask'(call) {
    const { letter, task } = ownLetter(call)
    // Resetting a letter that is being sent would let it be claimed again, and the recipient could
    // get it twice.
    if (isOnItsWay(letter)) refuse('邮件正在发送，请稍候')
    // A letter without text never had a recipient.
    const hindered = letter.content ? hindrance(letter, task) : recipientGone
    if (hindered) refuse(hindered)
    // Nothing is saved until the checks have passed. The task's state stays as it is, so in a
    // paused task the letter waits until the task is started.
    tasks.save({ id: task.id, runsSince: unixNow() })
    return data(letterRow(call)(devlogs.save({ id: letter.id, sent_status: '待发送', remark: '', reason: '' })))
  },
  'emailTemplate/delEmailTask'(call) {
    for (const id of idList(call.args.ids)) devlogs.remove(ownLetter(call, id).letter.id)
    return done()
  },

  /** The caller's own letter, or a colleague's to a customer whom the caller may write to: timelines show both. */
  'emailTemplate/getDevletterDetail'(call) {
    const letter = devlogs.get(call.id) ?? refuse('记录不存在或已被删除')
    const { subject, content } = recipients(call.user)(letter.extendinfo) ? letter : ownLetter(call).letter
    return data({ subject, content })
  },

  'emailTemplate/getMailTaskStatistics'({ user, args }) {
    const chosen = tasks
      .by('user_id', user.id)
      .filter(({ createTime }) => within(args.list[0], args.list[1], createTime))
    return data({ ...countsOf(chosen.flatMap((task) => [...lettersOf(task)])), buildCount: 0 })
  },

  'emailTemplate/getRecentOpenMail'(call) {
    // Dates in this format have a fixed width and begin with the year, so comparing them as text
    // puts them in order of time.
    const border = dayjs().subtract(90, 'day').format('YYYY-MM-DD HH:mm:ss')
    const mailings = tasks.by('user_id', call.user.id)
    const letters = mailings.flatMap((task) => lettersOf(task).filter(opened).map(letterRow(call)))
    const recent = letters.filter(({ gmtLastOpen }) => gmtLastOpen > border)
    return data(recent.sort((one, other) => (one.gmtLastOpen < other.gmtLastOpen ? 1 : -1)))
  },

  'email/getTasktos': formerRecipients,

  /** Letters sent and failed, by the day on which they left. */
  'email/getSendCount'({ user, args }) {
    // Staff who may no longer sell stay in the report as long as they have mailings.
    const staff = staffOf(user)
    return data(
      users
        .filter((one) => staff.has(one.id) && (may(one, 'sell') || !!tasks.by('user_id', one.id).length))
        .map(({ id, cname }): SendCount => {
          // The date range applies to the moment when a letter was claimed, not to the creation of
          // its task.
          const count = (type: StoredTask['type'], status: Devlog['sent_status']) =>
            tasks
              .by('user_id', id)
              .filter((task) => task.type === type)
              .flatMap((task) => lettersOf(task).filter((letter) => letter.sent_status === status))
              .filter(({ claimed = 0 }) => within(args.startdate, args.enddate, claimed)).length
          return {
            cname,
            ds: count('代发', '发送成功'),
            df: count('代发', '发送失败'),
            ss: count('smtp', '发送成功'),
            sf: count('smtp', '发送失败'),
          }
        }),
    )
  },
})

/** How many letters a user has sent in a month. */
export const waitForLetters = (userId: number, year: number, month: number) =>
  tasks
    .by('user_id', userId)
    .flatMap((task) => lettersOf(task).filter(({ sent_status }) => sent_status === '发送成功'))
    .filter(({ claimed = 0 }) => dayjs.unix(claimed).format('YYYY-M') === `${year}-${month}`).length
