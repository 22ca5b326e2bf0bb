import { basicinfo, relayedAddress } from '../app/config'
import { lastInvalidation } from './lastInvalidation'

export interface Progressed {
  loaded: number
  /** 0 if it isn't known yet. */
  total: number
}

export interface SendOptions {
  /** The request stores nothing: if it is lost, it can be repeated. Default: true for GET and for downloads. */
  readOnly?: boolean
  /** The message for the user if the request is lost, in place of the general one. */
  lost?: string
  headers?: Record<string, string>
  /** Ends the request, which then fails as if the connection was lost. */
  signal?: AbortSignal
  /** In milliseconds; 0 means no limit, which is the default for files. */
  timeout?: number
  onUploadProgress?: (progress: Progressed) => void
  onDownloadProgress?: (progress: Progressed) => void
  /** Parses the answer's text. If it throws, the request counts as lost. */
  read?: (text: string, type: string | null) => unknown
}

export interface Received<T> {
  status: number
  data: T
  /** The header `content-disposition`, which names a file. */
  disposition: string
}

/** There was no answer (status 0), an answer with an error status, or one that can't be read, such as a proxy's web page. */
export class LostRequest extends Error {
  constructor(
    readonly address: string,
    readonly status: number,
    /** `answer`: the body of an answer with an error status, a text or a Blob. `text`: a message for the user. */
    private readonly details: { readOnly?: boolean; answer?: unknown; text?: string } = {},
  ) {
    super(`request lost: ${address} (${status || 'no answer'})`)
  }

  get answer() {
    return String(this.details.answer ?? '')
  }

  /** The answer, if it is a refusal of the REST service or the mail service; for downloads, any JSON. */
  get refusal(): unknown {
    const { answer } = this.details
    if (this.status < 400 || this.status > 499) return
    if (answer instanceof Blob) return answer.type.includes('json') ? answer : undefined
    try {
      const body = JSON.parse(this.answer)
      return [0, 3].includes(body.state_code ?? body.status) ? body : undefined
    } catch {
      return undefined // A proxy's web page.
    }
  }

  /** The message for the user, if the caller has set one. */
  get text() {
    return this.details.text
  }

  /** The service, or a proxy in front of it, refuses a body of this size. */
  get tooLarge() {
    return this.status === 413
  }

  /** The service may have stored something. */
  get maybeDone() {
    return !this.details.readOnly && !(this.status >= 400 && this.status < 500)
  }
}

/**
 * Some services refuse with an error status, such as 400. `send(…).catch(takeRefusal)` takes such an answer like one with
 * status 200, so that the user reads the reason.
 */
export function takeRefusal<T>(failure: unknown): Received<T> {
  const { status, refusal } = failure as Partial<LostRequest>
  if (status && refusal) return { status, data: refusal as T, disposition: '' }
  throw failure
}

/** Names an answer that a screen couldn't read in the browser's console; lost requests are there already. */
export function logUnlessLost(failure: unknown) {
  if (!(failure instanceof LostRequest)) console.error(failure)
}

const defaultTimeout = 300_000

/** Parses JSON; the XML of a file store stays text. Anything else isn't from the service, but from a proxy or a network's login page. */
function readJsonOrXml(text: string, type: string | null) {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch (failure) {
    if (/^(text|application)\/xml/i.test(type ?? '')) return text
    throw failure
  }
}

/** The signal of requests that have none of their own. */
let defaultSignal: AbortSignal | undefined

/** `signal` ends the requests that `makeRequests` sends before its first `await`. */
export function withAbortSignal<T>(signal: AbortSignal | undefined, makeRequests: () => T): T {
  const previous = defaultSignal
  defaultSignal = signal
  try {
    return makeRequests()
  } finally {
    defaultSignal = previous
  }
}

/** Three files may be sent to the service at once: more would take up all connections that the browser allows. */
let freeUploads = 3
const waitingUploads: (() => void)[] = []

function sendInTurn(request: XMLHttpRequest, form: FormData, signal?: AbortSignal) {
  if (!freeUploads) return void waitingUploads.push(() => sendInTurn(request, form, signal))
  if (signal?.aborted) return waitingUploads.shift()?.()
  freeUploads--
  request.addEventListener('loadend', () => {
    freeUploads++
    waitingUploads.shift()?.()
  })
  request.send(form)
}

/** Sends a request. Forms are sent as they are, all other bodies as JSON. */
export function send<T>(
  method: string,
  address: string,
  body?: unknown,
  options: SendOptions = {},
  as: 'json' | 'blob' = 'json',
): Promise<Received<T>> {
  const {
    headers,
    signal = defaultSignal,
    timeout,
    onUploadProgress,
    onDownloadProgress,
    read = readJsonOrXml,
  } = options
  const { readOnly = method === 'GET' || as === 'blob' } = options
  const sent = performance.now()
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    const lose = () => {
      const { status, response: answer } = request
      const failure = new LostRequest(address, status, { readOnly, answer, text: options.lost })
      if (failure.maybeDone) lastInvalidation.value = { lost: true }
      reject(failure)
    }
    request.open(method, relayedAddress(address))
    request.responseType = as === 'blob' ? 'blob' : 'text'
    request.timeout = timeout ?? (as === 'blob' || body instanceof FormData ? 0 : defaultTimeout)
    request.onerror = request.onabort = request.ontimeout = lose
    request.onload = () => {
      const { status, response } = request
      if (status < 200 || status > 299) return lose()
      if (!readOnly) lastInvalidation.value = { sent }
      if (as === 'blob') {
        const disposition = request.getResponseHeader('content-disposition') ?? ''
        // A proxy's web page in place of the file.
        if (response.type.startsWith('text/html') && !disposition && !/\.html?(\?|$)/i.test(address)) return lose()
        return resolve({ status, data: response, disposition })
      }
      if (status === 204) return resolve({ status, data: undefined as T, disposition: '' })
      try {
        resolve({ status, data: read(response, request.getResponseHeader('content-type')) as T, disposition: '' })
      } catch {
        lose()
      }
    }
    // Only if needed: with this listener, the browser sends a preflight request to other origins.
    if (onUploadProgress) request.upload.onprogress = onUploadProgress
    if (onDownloadProgress) request.onprogress = onDownloadProgress
    for (const [name, value] of Object.entries(headers ?? {})) request.setRequestHeader(name, value)
    if (signal?.aborted) return lose()
    signal?.addEventListener('abort', () => {
      request.abort()
      lose()
    })
    if (body instanceof FormData && address.startsWith(basicinfo.baseurl)) return sendInTurn(request, body, signal)
    if (!body || body instanceof FormData || body instanceof URLSearchParams)
      return request.send(body as FormData | undefined)
    request.setRequestHeader('content-type', 'application/json;charset=utf-8')
    request.send(JSON.stringify(body))
  })
}
