// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '../mail.api'
import type { MailDetail, MailTraceLog } from '../mail.types'
import { exclude, traceLog, traceOf } from './traces'

vi.mock('../mail.api')
// Takes away the answers as well as the calls, so each test sets its own.
beforeEach(() => vi.resetAllMocks())

const answer = <T>(data: T) => ({ kind: 'data' as const, ok: true as const, data })
const sent = {
  box_cn: '已发送',
  subject: 'Catalogue',
  from: '林晓彤<sales@demo.example>',
  tolist: [{ name: 'Emma', email: 'emma@pine.example' }],
  trace_id: 'abc',
} as MailDetail
/**
 * `Date.UTC` counts months from 0, so 4 is May; the division gives seconds, the unit of
 * `mail_date`. From this second on a mail is looked up by its tracking id.
 */
const border = Date.UTC(2026, 4, 13, 0, 8, 58) / 1000

test('a sent mail is found by its tracking id, and by subject and addresses from before there were any', async () => {
  vi.mocked(api.getTrace).mockResolvedValue(answer({ id: 1, openNum: 2, gmtLastOpen: '', address: '' }))
  vi.mocked(api.getOldTrace).mockResolvedValue(answer({ id: 2, openNum: 5, gmtLastOpen: '', address: '' }))
  expect((await traceOf({ ...sent, mail_date: border }))?.id).toBe(1)
  expect(api.getTrace).toHaveBeenCalledWith('abc')
  // One second earlier the old way is taken, although the mail has a `trace_id`: the date decides.
  expect((await traceOf({ ...sent, mail_date: border - 1 }))?.id).toBe(2)
  // The sender's name is cut off, leaving the bare address.
  const found = { subject: 'Catalogue', from: 'sales@demo.example', to: 'emma@pine.example' }
  expect(api.getOldTrace).toHaveBeenCalledWith(found)

  // Forgets the calls but keeps the answers, so a wrong lookup would still find something.
  vi.clearAllMocks()
  expect(await traceOf({ ...sent, mail_date: border, box_cn: '收件箱' })).toBeUndefined()
  expect(await traceOf({ ...sent, mail_date: border - 1, tolist: [] })).toBeUndefined()
  expect(api.getTrace).not.toHaveBeenCalled()
  expect(api.getOldTrace).not.toHaveBeenCalled()
})

test('the openings of a letter without a tracking id come under the id of its trace', async () => {
  const old = { ip: '203.0.113.24', address: 'Hamburg', createTime: '2026-05-11', header: 'Mail 16' }
  vi.mocked(api.getOldTraceLog).mockResolvedValue(answer([old]))
  // `id` and `traceid` differ to show that the log is asked for by the latter.
  const { data } = await traceLog({ id: 7, traceid: 9, openNum: 1, gmtLastOpen: '', address: '' })
  expect(api.getOldTraceLog).toHaveBeenCalledWith(9)
  // The old fields stay and are repeated under the names that newer logs use.
  expect(data).toEqual([{ ...old, create_time: '2026-05-11', user_agent: 'Mail 16' }])
  await exclude(data![0])
  expect(api.excludeOldIp).toHaveBeenCalledWith(data![0])
  await exclude({ ...data![0], message_id: 'abc' } as MailTraceLog)
  // Once in all: the opening without a `message_id` went only to `excludeOldIp`.
  expect(api.excludeIp).toHaveBeenCalledOnce()
})
