import { basicinfo, relayedAddress } from '../app/config'
import { lastInvalidation } from './lastInvalidation'

export interface Progressed {
  loaded: number
  /** 0 while nobody knows. */
  total: number
}

export interface SendOptions {
  /** It only asks: lost without an answer, it can be asked again. Without it, that holds for GET and for files. */
  asks?: boolean
  /** What the user reads if it gets no answer; without it he reads what to do. */
  lost?: string
  headers?: Record<string, string>
  /** Ends the request; it then fails like a lost connection. */
  signal?: AbortSignal
  /** Milliseconds; 0 waits as long as the connection does, as files do. */
  timeout?: number
  onUploadProgress?: (progress: Progressed) => void
  onDownloadProgress?: (progress: Progressed) => void
  /** Reads the answer's text; if it can't, the request counts as lost. */
  read?: (text: string, type: string | null) => unknown
}

export interface Received<T> {
  status: number
  data: T
  /** The header `content-disposition`, which names a file. */
  disposition: string
}

/** No answer (status 0), one with an error status, or a web page or half an answer in its place. */
export class LostRequest extends Error {
  constructor(
    readonly address: string,
    readonly status: number,
    /** Whether it only asked, and what came back with an error status. */
    private readonly about: { asks?: boolean; answer?: string; text?: string } = {},
  ) {
    super(`request lost: ${address} (${status || 'no answer'})`)
  }

  get answer() {
    return this.about.answer ?? ''
  }

  /** What the user reads of it, if its screen has a text of its own. */
  get text() {
    return this.about.text
  }

  /** The service, or a proxy before it, takes nothing of this size. */
  get tooLarge() {
    return this.status === 413
  }

  /** The service may have done what it was asked for. */
  get maybeDone() {
    return !this.about.asks && !(this.status >= 400 && this.status < 500)
  }
}

/** Names an answer that a screen couldn't read in the browser's console; lost requests are there already. */
export function logUnlessLost(failure: unknown) {
  if (!(failure instanceof LostRequest)) console.error(failure)
}

/** In milliseconds. */
const patience = 300_000

/** JSON, or a store's own XML. Anything else comes from something in between: the network's login, a proxy. */
function readAny(text: string, type: string | null) {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch (failure) {
    if (/^(text|application)\/xml/i.test(type ?? '')) return text
    throw failure
  }
}

/** What ends the requests that are being made at this moment. */
let ending: AbortSignal | undefined

/** Makes requests that end with `signal`: those that `ask` sends before it waits for anything. */
export function withAbortSignal<T>(signal: AbortSignal | undefined, ask: () => T): T {
  const former = ending
  ending = signal
  try {
    return ask()
  } finally {
    ending = former
  }
}

/** How many files may travel to the service at once: more would take all connections that the browser has to it. */
let places = 3
const waiting: (() => void)[] = []

/** Sends a form when there is a place; each gives its own to the next. */
function sendInTurn(request: XMLHttpRequest, form: FormData, signal?: AbortSignal) {
  if (!places) return void waiting.push(() => sendInTurn(request, form, signal))
  if (signal?.aborted) return waiting.shift()?.()
  places--
  request.addEventListener('loadend', () => {
    places++
    waiting.shift()?.()
  })
  request.send(form)
}

/** Sends a request; forms travel as they are, anything else as JSON. Gives what came back, as a Blob if `as` says so. */
export function send<T>(
  method: string,
  address: string,
  body?: unknown,
  options: SendOptions = {},
  as: 'json' | 'blob' = 'json',
): Promise<Received<T>> {
  const { headers, signal = ending, timeout, onUploadProgress, onDownloadProgress, read = readAny } = options
  const { asks = method === 'GET' || as === 'blob' } = options
  const sent = performance.now()
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    const lose = () => {
      const answer = as === 'json' ? request.response : undefined
      const failure = new LostRequest(address, request.status, { asks, answer, text: options.lost })
      if (failure.maybeDone) lastInvalidation.value = { lost: true }
      reject(failure)
    }
    request.open(method, relayedAddress(address))
    request.responseType = as === 'blob' ? 'blob' : 'text'
    request.timeout = timeout ?? (as === 'blob' || body instanceof FormData ? 0 : patience)
    request.onerror = request.onabort = request.ontimeout = lose
    request.onload = () => {
      const { status, response } = request
      if (status < 200 || status > 299) return lose()
      if (!asks) lastInvalidation.value = { sent }
      if (as === 'blob') {
        const disposition = request.getResponseHeader('content-disposition') ?? ''
        // The same page, in place of a file.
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
    // Whoever listens to an upload makes the browser ask another origin first.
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
