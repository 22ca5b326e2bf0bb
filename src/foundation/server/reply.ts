import { t } from '../i18n'
import { $tmMessage } from '../util/toast'

/** An answer of the REST service. `refused` and `warned`: nothing was done, and the user has already seen the `text`. */
export type Reply<T = unknown> =
  | { kind: 'data'; ok: true; data: T }
  | { kind: 'done'; ok: true; data?: undefined }
  | { kind: 'warned'; ok: false; data?: undefined; text: string }
  | { kind: 'refused'; ok: false; data?: undefined; text: string }

/** The common part of the answers of the REST service and the mail service. `text`: the reason of a refusal. */
export interface Answer<T> {
  ok: boolean
  data?: T
  text?: string
}

/** An empty list may come as null. */
export const asList = <T>(reply: Reply<T[]>): Reply<T[]> =>
  reply.kind === 'data' ? { ...reply, data: reply.data ?? [] } : reply

const kinds = { 2: 'done', 3: 'warned', 0: 'refused' } as const

/** Reads the envelope of the REST service. A body without a known `state_code` is data itself; no body means "done". */
export function readEnvelope<T>(body: unknown): Reply<T> {
  if (body === undefined) return { kind: 'done', ok: true }
  const {
    state_code: code,
    state_text,
    data,
    Data = data,
  } = (body ?? {}) as {
    state_code?: unknown
    state_text?: string
    Data?: T
    /** Some services write it in lower case, as the mail service does. */
    data?: T
  }
  if (code === 1) return { kind: 'data', ok: true, data: Data as T }
  if (code === 2) return { kind: 'done', ok: true }
  if (code === 0 || code === 3) {
    const text = state_text ?? ''
    $tmMessage(text || t('操作失败'), code === 3 ? 'warning' : 'error')
    return { kind: kinds[code], ok: false, text }
  }
  return { kind: 'data', ok: true, data: body as T }
}
