import type { MailTrace } from '../../src/mail/mail.types'
import { actions, data, done, download, pages, type Answer } from '../actions'
import { now } from '../time'
import { newTraceId } from './delivery'
import { emailOf, excludedIps, openings, titles } from './records'
import { visibleTitle } from './titles'

const picture = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

pages({
  /** The tracking image, open to everybody: each request for it counts as an opening of the mail. */
  'trace.gif'({ args }) {
    const ip = '127.0.0.1'
    if (args.trace_id && !excludedIps.find((excluded) => excluded.ip === ip)) {
      const opening = { ip, address: 'localhost', create_time: now(), user_agent: 'Velmora' }
      openings.add({ ...opening, message_id: String(args.trace_id) })
    }
    return download('trace.gif', picture, 'image/gif')
  },
})

/** How often a mail or letter was opened, when and where last; undefined if it wasn't. */
export function summary(messageId: string): MailTrace | undefined {
  const opened = openings.by('message_id', messageId)
  const last = opened.at(-1)
  return last && { id: last.id, openNum: opened.length, gmtLastOpen: last.create_time, address: last.address }
}

function exclude({ args }: { args: { ip?: string } }): Answer {
  excludedIps.add({ ip: String(args.ip) })
  openings.remove(openings.filter(({ ip }) => ip === args.ip).map(({ id }) => id))
  return done()
}

const newest = (messageId: string) => openings.by('message_id', messageId).toReversed()

actions({
  'email/getTraceImg'({ origin }) {
    const message_id = newTraceId()
    return data({
      message_id,
      imgtag: `<img src="${origin}/trace.gif?trace_id=${message_id}" width="1" height="1" alt="">`,
    })
  },
  'email/getSendMessageTrace'({ args }) {
    const found = summary(String(args.message_id))
    return data(found && { ...found, message_id: args.message_id })
  },
  'email/getTraceLog2': ({ args }) => data(newest(String(args.message_id))),
  'email/excludeip2': exclude,

  'emailTemplate/getMailTrace'({ args }) {
    const sent = titles.find(
      ({ subject, from, tolist }) =>
        subject === args.subject &&
        emailOf(from) === emailOf(args.from) &&
        emailOf(tolist[0] ?? '') === emailOf(args.to),
    )
    return data(sent && { ...summary(`title-${sent.id}`), id: sent.id })
  },
  'email/getTraceLog': (call) =>
    data(
      newest(`title-${visibleTitle(call, call.id).id}`).map(({ create_time, user_agent, ...row }) => ({
        ...row,
        message_id: undefined,
        createTime: create_time,
        header: user_agent,
      })),
    ),
  'email/excludeip': exclude,
})
