import type { AxiosProgressEvent, AxiosResponse } from 'axios'
import { basicinfo } from '../app/config'
import { language, t } from '../i18n'
import { clearSession, storedToken } from '../session/session'
import { $tmMessage } from '../util/toast'
import { makeClient } from './client'
import { readEnvelope, type Reply } from './reply'

export interface RequestOptions {
  /** Ends the request; it then rejects like a lost connection. */
  signal?: AbortSignal
  onUploadProgress?: (event: AxiosProgressEvent) => void
  onDownloadProgress?: (event: AxiosProgressEvent) => void
  headers?: Record<string, string>
}

export interface DownloadedFile {
  blob: Blob
  /** The header `content-disposition`, which names the file. */
  disposition: string
}

const client = makeClient(() => basicinfo.servehost, { 'Accept-Language': language })

client.interceptors.response.use(undefined, (failure) => {
  console.warn('request failed', failure?.config?.url, failure?.message)
  if (failure?.response?.status === 401) endLogin(failure.config?.headers?.get?.('token'))
  return Promise.reject(failure)
})

/** The service no longer takes the token: back to the start page, unless somebody has logged in anew meanwhile. */
function endLogin(usedToken: unknown) {
  if (!usedToken || usedToken !== storedToken()) return
  clearSession()
  sessionStorage.setItem('loginEnded', '1')
  if (location.hash && !location.hash.endsWith('login')) location.replace(location.pathname + location.search)
}

async function request<T>(method: string, path: string, data?: unknown, options?: RequestOptions): Promise<Reply<T>> {
  const response = await client.request({ method, url: path.replace(/^\//, ''), data, ...options })
  return readEnvelope<T>(response.data)
}

/** A reply of JSON to a download says why there is no file; the user sees it and the caller gets null. */
async function readFile(response: AxiosResponse<Blob>): Promise<DownloadedFile | null> {
  if (response.data.type.startsWith('application/json')) {
    const envelope = JSON.parse(await response.data.text())
    $tmMessage(envelope.state_text || t('操作失败'), 'error')
    return null
  }
  return { blob: response.data, disposition: String(response.headers['content-disposition'] ?? '') }
}

/** The REST service. Refusals and warnings are shown here and come back as replies; only lost requests reject. */
export const $http = {
  get: <T = unknown>(path: string, options?: RequestOptions) => request<T>('get', path, undefined, options),
  post: <T = unknown>(path: string, body?: unknown, options?: RequestOptions) =>
    request<T>('post', path, body ?? {}, options),
  delete: <T = unknown>(path: string, options?: RequestOptions) => request<T>('delete', path, undefined, options),

  /** Asks for a file: with a body by POST, without one by GET. */
  async download(path: string, body?: unknown, options?: RequestOptions) {
    const method = body === undefined ? 'get' : 'post'
    return readFile(await client.request({ method, url: path, data: body, responseType: 'blob', ...options }))
  },
}
