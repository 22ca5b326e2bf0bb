import { basicinfo } from '../app/config'
import { t } from '../i18n'
import { $tmMessage } from '../util/toast'
import { fileNameOf } from './files'
import { session, storedToken } from '../session/session'
import { $http, identityHeaders, type RequestOptions } from './http'
import { readAnswer } from './readAnswer'
import { readEnvelope } from './reply'
import { LostRequest, send, takeRefusal } from './send'

/** An answer of the mail service. `raw`: the whole body, which the caller has to read. `refused`: the user has seen the reason. */
export type MailReply<T> =
  | { kind: 'data'; ok: true; data: T }
  | { kind: 'done'; ok: true; data?: undefined }
  | { kind: 'raw'; ok: true; data: T }
  | { kind: 'refused'; ok: false; data?: undefined }

function form(body: unknown) {
  if (!body || body instanceof FormData) return body
  const pairs = Object.entries(body).filter(([, value]) => value !== undefined && value !== null)
  return new URLSearchParams(pairs.map(([key, value]) => [key, String(value)]))
}

async function call<T>(method: string, action: string, body?: unknown, options?: RequestOptions, as?: 'blob') {
  const headers = { ...identityHeaders(), ...options?.headers }
  const address = basicinfo.servehost2 + action
  try {
    return await send<T>(method, address, form(body), { ...options, headers, read: readAnswer }, as)
  } catch (failure) {
    if (failure instanceof LostRequest && failure.status === 401) await checkLogin()
    if (session.ended) throw failure
    return takeRefusal<T>(failure)
  }
}

let checking: Promise<unknown> | undefined

/**
 * After a 401 of the mail service, only the mailbox's login may have expired. Any request to the REST service tells: if the
 * user's own login has expired, its 401 logs him out.
 */
function checkLogin() {
  if (!storedToken()) return
  return (checking ??= $http
    .get('setting/getOrgset')
    .catch(() => {})
    .finally(() => (checking = undefined)))
}

async function request<T>(method: string, action: string, body?: unknown, options?: RequestOptions) {
  return readMailEnvelope<T>((await call<object>(method, action, body, options)).data, rawActions.includes(action))
}

/** These actions always answer with status 3, and tell in `errmsg` whether they succeeded. For all others, 3 is a refusal. */
const rawActions = ['auth_login', 'send_mail']

function readMailEnvelope<T>(
  body: { status?: number; data?: T; errmsg?: string } | undefined,
  isRaw: boolean,
): MailReply<T> {
  // A company's own service may answer mail calls like all others.
  if (body && 'state_code' in body) {
    const reply = readEnvelope<T>(body)
    return reply.ok ? reply : { kind: 'refused', ok: false }
  }
  if (body?.status === 1) return { kind: 'data', ok: true, data: body.data as T }
  if (body?.status === 2) return { kind: 'done', ok: true }
  if (body && body.status !== 0 && (body.status !== 3 || isRaw)) return { kind: 'raw', ok: true, data: body as T }
  $tmMessage(t(body?.errmsg || '操作失败'), 'error', 3000)
  return { kind: 'refused', ok: false }
}

/** The mail service, which logs into the users' mailboxes. Bodies are sent as forms: lists and records have to be texts. */
export const $pyapi = {
  get: <T = unknown>(action: string, options?: RequestOptions) => request<T>('GET', action, undefined, options),
  post: <T = unknown>(action: string, body?: unknown, options?: RequestOptions) =>
    request<T>('POST', action, body, options),
  /** A POST that only reads. */
  ask: <T = unknown>(action: string, body?: unknown, options?: RequestOptions) =>
    $pyapi.post<T>(action, body, { readOnly: true, ...options }),

  /** The file, with the service's name for it. Null if there is none: the user has seen the reason. */
  async download(action: string, body?: unknown, options?: RequestOptions): Promise<File | null> {
    const method = body === undefined ? 'GET' : 'POST'
    const { data, disposition } = await call<Blob>(method, action, body, options, 'blob')
    if (data.type.includes('json')) {
      $tmMessage(JSON.parse(await data.text()).errmsg || t('操作失败'), 'error')
      return null
    }
    return new File([data], fileNameOf(disposition), { type: data.type })
  },
}
