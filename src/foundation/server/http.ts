import { basicinfo } from '../app/config'
import { language, t } from '../i18n'
import { endLogin, storedToken } from '../session/session'
import { $tmMessage } from '../util/toast'
import { readAnswer } from './readAnswer'
import { asList, readEnvelope, type Reply } from './reply'
import { LostRequest, send, takeRefusal, type Received, type SendOptions } from './send'

export type RequestOptions = SendOptions

export interface DownloadedFile {
  blob: Blob
  /** The header `content-disposition`, which names the file. */
  disposition: string
}

/** The headers with the user's token and language, for the REST service and the mail service. */
export const identityHeaders = (token = storedToken()): Record<string, string> => ({
  'accept-language': language,
  ...(token && { token }),
})

async function call<T>(method: string, path: string, body?: unknown, options?: RequestOptions, as?: 'blob') {
  const token = storedToken()
  const headers = { ...identityHeaders(token), ...options?.headers }
  const address = basicinfo.servehost + path.replace(/^\//, '')
  try {
    return await send<T>(method, address, body, { ...options, headers, read: readAnswer }, as)
  } catch (failure) {
    console.warn(failure)
    const isExpired = token && failure instanceof LostRequest && failure.status === 401
    if (!isExpired) return takeRefusal<T>(failure)
    endLogin(token)
    throw failure
  }
}

async function request<T>(...args: Parameters<typeof call>): Promise<Reply<T>> {
  return readEnvelope<T>((await call(...args)).data)
}

/** If the service answers a download with JSON, there is no file: the reason is shown to the user, and the caller gets null. */
async function readFile({ data, disposition }: Received<Blob>): Promise<DownloadedFile | null> {
  if (data.type.includes('json')) {
    const envelope = JSON.parse(await data.text())
    $tmMessage(envelope.state_text || t('操作失败'), 'error')
    return null
  }
  return { blob: data, disposition }
}

/**
 * The REST service. Refusals and warnings are shown to the user here, and returned as replies. Calls reject only if the request
 * was lost. A lost `get` or `ask` can be repeated; all others may have stored something.
 */
export const $http = {
  get: <T = unknown>(path: string, options?: RequestOptions) => request<T>('GET', path, undefined, options),
  post: <T = unknown>(path: string, body?: unknown, options?: RequestOptions) =>
    request<T>('POST', path, body ?? {}, options),
  /** A GET that stores something. */
  do: <T = unknown>(path: string, options?: RequestOptions) => $http.get<T>(path, { readOnly: false, ...options }),
  /** A POST that only reads. */
  ask: <T = unknown>(path: string, body?: unknown, options?: RequestOptions) =>
    $http.post<T>(path, body, { readOnly: true, ...options }),
  /** `get` and `ask` for answers that are lists: null becomes an empty list. */
  getList: async <T>(path: string, options?: RequestOptions) => asList(await $http.get<T[]>(path, options)),
  askList: async <T>(path: string, body?: unknown, options?: RequestOptions) =>
    asList(await $http.ask<T[]>(path, body, options)),
  delete: <T = unknown>(path: string, options?: RequestOptions) => request<T>('DELETE', path, undefined, options),

  /** Reads a file: by POST if there is a body, else by GET. */
  async download(path: string, body?: unknown, options?: RequestOptions) {
    const method = body === undefined ? 'GET' : 'POST'
    return readFile(await call<Blob>(method, path, body, options, 'blob'))
  },
}
