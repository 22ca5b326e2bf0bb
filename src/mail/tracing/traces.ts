import { isBox } from '../folders'
import { mailAddress } from '../address'
import { excludeIp, excludeOldIp, getOldTrace, getOldTraceLog, getTrace, getTraceLog } from '../mail.api'
import type { MailDetail, MailTrace, MailTraceLog } from '../mail.types'

/** Unix seconds: since then every sent mail has a tracking id. */
const idsSince = 1778630938

/** How often a sent mail was opened; other mails have no trace. */
export async function traceOf(mail: MailDetail): Promise<MailTrace | undefined> {
  if (!isBox({ cn: mail.box_cn }, '已发送')) return
  if (mail.mail_date >= idsSince) return mail.trace_id ? (await getTrace(mail.trace_id)).data : undefined
  const [to] = mail.tolist ?? []
  if (!to) return
  const { email: from } = mailAddress(mail.from)
  return (await getOldTrace({ subject: mail.subject, from, to: mailAddress(to).email })).data
}

export async function traceLog({ message_id, traceid, id = 0 }: MailTrace) {
  if (message_id) return getTraceLog(message_id)
  const { ok, data } = await getOldTraceLog(traceid ?? id)
  // With all its fields: leaving out an IP sends the whole entry back.
  const entries = data?.map((entry): MailTraceLog => ({
    ...entry,
    create_time: entry.createTime,
    user_agent: entry.header,
  }))
  return { ok, data: entries }
}

export const exclude = (opening: MailTraceLog) => (opening.message_id ? excludeIp : excludeOldIp)(opening)
