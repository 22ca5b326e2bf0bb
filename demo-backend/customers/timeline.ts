/*
 * Builds the timeline of a customer from follow-ups, offers and chats, and keeps the follow-ups
 * that users write. The three sources are turned into one kind of item with a comparable time,
 * which the digest counts by period and the list returns in full or for one period. Both use the
 * same functions for span and period, so a number from the digest can be sent back to get its
 * entries. Writing goes through checks of the customer, of the date and, for changes, of the age
 * of the note.
 */
import dayjs, { type Dayjs } from 'dayjs'
import type { SummaryFile } from '../../src/customers/customers.types'
import { dateGetWeekIndexinYear } from '../../src/foundation/util/dates'
import { actions, data, done, refuse, type Call } from '../actions'
import { redactFigures } from '../flow/goods'
import { offers } from '../flow/records'
import { offerRow } from '../flow/sums'
import { mailText } from '../mail/records'
import { conversationsOf } from '../messaging/records'
import { may, staffOf, userName } from '../people'
import { trimmed } from '../texts'
import { now, thisYear } from '../time'
import { visibleCompany } from './access'
import { summaries, summaryFiles, type StoredSummary } from './records'

type Span = 'year' | 'month' | 'week'

interface Item {
  /**
   * 1 is a follow-up, 2 an offer and 3 a chat message.
   */
  type: 1 | 2 | 3
  /**
   * Written as YYYY-MM-DD HH:mm:ss, so that comparing the text also compares the time; a different
   * format would break the sorting.
   */
  dateTime: string
  data: object
}

/**
 * Collects the entries of one customer, newest first. The caller must have checked that the user
 * may see the customer; the user only matters here for the choice of conversations.
 */
function itemsOf({ user }: Call, companyId: number): Item[] {
  const followUps = summaries.filter(({ companyid }) => companyid === companyId)
  const orders = offers.by('company_id', companyId).map((offer) => offerRow(offer))
  return [
    ...followUps.map((summary): Item => {
      const filelist = summaryFiles.filter(({ summary_id }) => summary_id === summary.id)
      // The formatting of mails is removed, the lines of a note stay.
      const content = summary.type === 3 ? summary.content : mailText(summary.content)
      const data = { ...summary, content, userName: userName(summary.user_id), filelist }
      return { type: 1, dateTime: summary.email_date, data }
    }),
    ...orders.map((offer): Item => ({ type: 2, dateTime: offer.gmt_create, data: offer })),
    ...conversationsOf(companyId, staffOf(user)).map(({ message: { timestamp, body, contactid }, name }): Item => {
      // Chats keep seconds since 1970, which must become the same text as the other times before
      // sorting.
      const dateTime = dayjs.unix(timestamp).format('YYYY-MM-DD HH:mm:ss')
      return { type: 3, dateTime, data: { name, timestamp, body, waContactid: contactid } }
    }),
  ].sort((one, other) => other.dateTime.localeCompare(one.dateTime))
}

/** The number of a week, as the client counts it. If January 1 is a Sunday, it belongs to week 1. */
const weekOf = (date: Dayjs) => Math.max(1, dateGetWeekIndexinYear(date.hour(12).startOf('hour').toDate()))

const periodOf: Record<Span, (date: Dayjs) => number> = {
  year: (date) => date.year(),
  month: (date) => date.month() + 1,
  week: weekOf,
}

/**
 * The numbers that the digest lists for a span. Months and weeks ascend, while years run from the
 * current one down to 2018: in 2024 that makes 7 entries.
 */
function periods(span: Span, year: number): number[] {
  const upwards = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
  if (span === 'month') return upwards(12)
  // The week of December 31 is the last one, so its number is also the count of weeks.
  if (span === 'week') return upwards(weekOf(dayjs(`${year}-12-31`)))
  const current = thisYear()
  return Array.from({ length: current - 2017 }, (_, index) => current - index)
}

const spanOf = ({ showType }: Call['args']): Span => (showType === 'year' || showType === 'week' ? showType : 'month')

/** Months and weeks only have entries of the chosen year. */
const inSpan = (span: Span, year: number) => (item: Item) => span === 'year' || dayjs(item.dateTime).year() === year

actions({
  'company/getDynamicsDigest'(call) {
    const { id } = visibleCompany(call, call.args.companyid)
    const year = Number(call.args.year) || thisYear()
    const span = spanOf(call.args)
    const items = itemsOf(call, id).filter(inSpan(span, year))
    // Chats are in neither count, so a period that has only chats shows two zeros.
    const count = (num: number, entries: Item[]) => {
      const [summarycount, ordercount] = [1, 2].map((wanted) => entries.filter(({ type }) => type === wanted).length)
      return { num, ordercount, summarycount }
    }
    // Comparing the bare number is enough, since inSpan has already removed the other years for
    // months and weeks.
    const itemsIn = (num: number) => items.filter(({ dateTime }) => periodOf[span](dayjs(dateTime)) === num)
    // The first entry is the total of the span, the others follow period by period.
    return data([count(year, items), ...periods(span, year).map((num) => count(num, itemsIn(num)))])
  },

  /** Ignores the keyword: the client filters the answer by it. */
  'company/getDynamics'(call) {
    const { id } = visibleCompany(call, call.args.companyid)
    const span = spanOf(call.args)
    const all = itemsOf(call, id).filter(inSpan(span, Number(call.args.year) || thisYear()))
    const items = redactFigures(call.user, all)
    // Without the range "item" the answer is the whole span; otherwise only the period with the
    // given number.
    if (call.args.range !== 'item') return data(items)
    return data(items.filter(({ dateTime }) => periodOf[span](dayjs(dateTime)) === Number(call.args.num)))
  },

  'company/addDynamic2'(call) {
    const { data: fields = {}, attachmentlist = [] } = call.args
    const content = trimmed(fields.content)
    if (!content) refuse('内容不能为空')
    // An edit changes nothing but the text: customer, author and time stay. Only a new note takes
    // them from the call.
    const stored = fields.id
      ? summaries.save({ id: editableSummary(call, fields.id).id, content })
      : addNote(call, fields.companyid, fields.gmt_create, content)
    // Files are added to those the follow-up already has, also when it is edited.
    for (const { name, url, size } of attachmentlist as SummaryFile[]) {
      summaryFiles.add({ summary_id: stored.id, name, url, size })
    }
    return data(stored)
  },

  'company/summary'(call) {
    summaries.remove(editableSummary(call, call.id).id)
    return done()
  },

  'company/summaryFile'(call) {
    const file = summaryFiles.get(call.id) ?? refuse('文件不存在或已被删除')
    // A file has no rules of its own; whoever may change its follow-up may remove it.
    editableSummary(call, file.summary_id)
    summaryFiles.remove(file.id)
    return done()
  },
})

/**
 * Also used by the import of notes. Seeing the customer is enough to add a note, and an empty time
 * means now.
 */
export function addNote(call: Call, companyId: unknown, time: string, content: string) {
  const { id } = visibleCompany(call, companyId)
  const email_date = time ? dayjs(time).format('YYYY-MM-DD HH:mm:ss') : now()
  if (dayjs(email_date).isAfter(dayjs(), 'day')) refuse('时间不能晚于今天')
  return addSummary({ companyid: id, type: 3, user_id: call.user.id, content, email_date })
}

type NewSummary = Pick<StoredSummary, 'companyid' | 'type' | 'user_id' | 'content' | 'email_date'> &
  Partial<StoredSummary>

export function addSummary(fields: NewSummary): StoredSummary {
  // The defaults come first, so that fields given by the caller replace them.
  const empty = { contact_name: '', gmt_create: now(), isOpen: 0, uniqueValue: '' } as const
  return summaries.add({ ...empty, ...fields })
}

/** Notes can be changed for a day, and all follow-ups by users with the right for it. */
function editableSummary(call: Call, id: unknown): StoredSummary {
  const summary = summaries.get(id) ?? refuse('跟进记录不存在或已被删除')
  visibleCompany(call, summary.companyid)
  // Counted from the creation of the entry, not from the date it bears: a note written today about
  // last month can still be changed today.
  const fresh = summary.type === 3 && dayjs(summary.gmt_create).isAfter(dayjs().subtract(1, 'day'))
  if (!fresh && !may(call.user, 'changeFollowUps')) refuse('只能修改24小时内手动添加的跟进记录')
  return summary
}
