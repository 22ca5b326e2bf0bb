/*
 * Reports downloads of two kinds through 'will-download', each with a `DownloadItem`. `download`
 * fetches the file itself once a listener has chosen a path, and the item then emits its progress
 * and its end. `followPages` only mirrors downloads that Chromium runs: their items get the path
 * and 'done' from DevTools events. The one shared `Session` also holds the map of pages, a single
 * header listener and the last proxy mode.
 */
import { EventEmitter } from 'node:events'
import { createWriteStream } from 'node:fs'
import { basename } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { getBrowserSession, inExtension } from './browser'
import type { WebContents, WebFrameMain } from './contents'
import { protocol } from './protocol'

type Headers = Record<string, string[]>

interface ReceivedHeaders {
  method: string
  frame: WebFrameMain
  responseHeaders: Headers
}

interface HeadersAnswer {
  responseHeaders?: Headers
  statusLine?: string
}

type HeadersListener = (details: ReceivedHeaders, answer: (changes: HeadersAnswer) => void) => void
type PermissionHandler = (
  contents: WebContents,
  permission: string,
  answer: (granted: boolean) => void,
  details: { isMainFrame: boolean; requestingUrl: string },
) => void

interface ItemEvents {
  updated: [event: object, state: 'progressing' | 'interrupted']
  done: [event: object, state: 'completed' | 'cancelled' | 'interrupted']
}

export class DownloadItem extends EventEmitter<ItemEvents> {
  #path = ''
  #total = 0
  #received = 0
  readonly #stop = new AbortController()

  /**
   * The default name is the last part of the path, decoded and without the query:
   * `/files/a%20b.pdf?v=2` gives `a b.pdf`.
   */
  constructor(
    readonly address: string,
    readonly name = decodeURIComponent(basename(new URL(address).pathname)),
  ) {
    super()
  }

  getFilename() {
    return this.name
  }

  getURLChain() {
    return [this.address]
  }
  setSavePath(path: string) {
    this.#path = path
  }
  getSavePath() {
    return this.#path
  }
  getTotalBytes() {
    return this.#total
  }
  getReceivedBytes() {
    return this.#received
  }
  canResume() {
    return false
  }
  resume() {}
  /**
   * The abort makes a running `fetch`, or the reading of its body, fail, so `start` ends in its
   * `catch`.
   */
  cancel() {
    this.#stop.abort()
  }

  /**
   * A failed download ends as a 'done' event instead of a rejection, so `download` can leave the
   * promise unawaited.
   */
  async start() {
    try {
      // `fetch` runs only if the address's scheme has no handler of its own.
      const own = protocol.handlers.get(new URL(this.address).protocol)
      const reply = await (own?.({ url: this.address }) ?? fetch(this.address, { signal: this.#stop.signal }))
      if (!reply.ok || !reply.body) throw new Error(reply.statusText)
      this.#total = Number(reply.headers.get('content-length') ?? 0)
      const body = Readable.fromWeb(reply.body as Parameters<typeof Readable.fromWeb>[0])
      // `pipeline` has to follow without an `await` between, or chunks would flow to this listener
      // before the file takes them.
      body.on('data', (chunk: Buffer) => {
        this.#received += chunk.length
        this.emit('updated', {}, 'progressing')
      })
      await pipeline(body, createWriteStream(this.#path))
      this.emit('done', {}, 'completed')
    } catch {
      this.emit('done', {}, this.#stop.signal.aborted ? 'cancelled' : 'interrupted')
    }
  }
}

export class Session extends EventEmitter<{ 'will-download': [event: object, item: DownloadItem, page: WebContents] }> {
  /** By the ids of their main frames. */
  readonly pages = new Map<string, WebContents>()
  headersListener?: { urls: string[]; listener: HeadersListener }
  #proxyMode = 'system'

  readonly webRequest = {
    onHeadersReceived: ({ urls }: { urls: string[] }, listener: HeadersListener) => {
      this.headersListener = { urls, listener }
    },
  }

  /** Does nothing: Chromium takes the permissions from its profile (`browser.ts`). */
  setPermissionRequestHandler(_handler: PermissionHandler) {}
  setPermissionCheckHandler(_handler: (contents: unknown, permission: string, requestingOrigin: string) => boolean) {}

  async setProxy({ mode }: { mode: 'direct' | 'system' }) {
    if (mode === this.#proxyMode) return
    await inExtension((value) => chrome.proxy.settings.set({ value: { mode: value } }), mode)
    // Stored only after the change succeeded, so a failed call can be repeated with the same mode.
    this.#proxyMode = mode
  }

  /** Does nothing: Chromium closes the connections itself when its proxy changes. */
  async closeAllConnections() {}

  /** Downloads a file if a listener of "will-download" sets a path for it. Returns false if none does. */
  download(address: string, page: WebContents) {
    const item = new DownloadItem(address)
    // `emit` calls the listeners synchronously, so a path that a listener sets after an `await`
    // comes too late.
    this.emit('will-download', {}, item, page)
    if (!item.getSavePath()) return false
    void item.start()
    return true
  }

  /** Reports the downloads that pages start. Chromium saves these files itself. */
  async followPages() {
    const devtools = await getBrowserSession()
    const items = new Map<string, DownloadItem>()
    devtools.on('Browser.downloadWillBegin', ({ guid, url, suggestedFilename, frameId }) => {
      const item = new DownloadItem(url, suggestedFilename)
      items.set(guid, item)
      // A download whose frame isn't a known main frame counts for the first page in the map.
      const [anyPage] = this.pages.values()
      this.emit('will-download', {}, item, this.pages.get(frameId) ?? anyPage!)
    })
    devtools.on('Browser.downloadProgress', ({ guid, state, filePath }) => {
      const item = items.get(guid)
      // Progress isn't passed on. After the final state the item leaves the map, so a repeated
      // event finds nothing.
      if (!item || state === 'inProgress') return
      items.delete(guid)
      if (filePath) item.setSavePath(filePath)
      // Chromium's 'canceled' also becomes 'interrupted' here.
      item.emit('done', {}, state === 'completed' ? 'completed' : 'interrupted')
    })
    // Sent after both listeners are in place, so that they miss no event.
    await devtools.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true })
  }
}

/** The part of the extensions' API that `inExtension` uses here. */
declare const chrome: {
  proxy: { settings: { set: (setting: { value: { mode: string } }) => Promise<void> } }
}

export const session = { defaultSession: new Session() }
