import { EventEmitter } from 'node:events'
import { createWriteStream, existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, extname, join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { inExtension } from './browser'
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

/** A download that the host asked for. One that the page starts is Chromium's own affair. */
export class DownloadItem extends EventEmitter<ItemEvents> {
  #path = ''
  #total = 0
  #received = 0
  readonly #stop = new AbortController()

  constructor(readonly address: string) {
    super()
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
  cancel() {
    this.#stop.abort()
  }

  async start() {
    try {
      const own = protocol.handlers.get(new URL(this.address).protocol)
      const reply = await (own?.({ url: this.address }) ?? fetch(this.address, { signal: this.#stop.signal }))
      if (!reply.ok || !reply.body) throw new Error(reply.statusText)
      this.#total = Number(reply.headers.get('content-length') ?? 0)
      this.#path ||= freeName(join(homedir(), 'Downloads'), basename(new URL(this.address).pathname) || 'download')
      const body = Readable.fromWeb(reply.body as Parameters<typeof Readable.fromWeb>[0])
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

function freeName(folder: string, name: string) {
  const end = extname(name)
  const start = basename(name, end)
  for (let number = 0; ; number++) {
    const file = join(folder, number ? `${start} (${number})${end}` : name)
    if (!existsSync(file)) return file
  }
}

export class Session extends EventEmitter<{ 'will-download': [event: object, item: DownloadItem] }> {
  headersListener?: { urls: string[]; listener: HeadersListener }
  #proxyMode = 'system'

  readonly webRequest = {
    onHeadersReceived: ({ urls }: { urls: string[] }, listener: HeadersListener) => {
      this.headersListener = { urls, listener }
    },
  }

  /** Chromium asks nobody: the profile says what the page may do, and what frames of strangers may not. */
  setPermissionRequestHandler(_handler: PermissionHandler) {}
  setPermissionCheckHandler(_handler: (contents: unknown, permission: string, requestingOrigin: string) => boolean) {}

  async setProxy({ mode }: { mode: 'direct' | 'system' }) {
    if (mode === this.#proxyMode) return
    await inExtension((value) => chrome.proxy.settings.set({ value: { mode: value } }), mode)
    this.#proxyMode = mode
  }

  download(address: string) {
    const item = new DownloadItem(address)
    this.emit('will-download', {}, item)
    void item.start()
  }
}

/** What the helper extension's worker finds in its world. */
declare const chrome: {
  proxy: { settings: { set: (setting: { value: { mode: string } }) => Promise<void> } }
}

export const session = { defaultSession: new Session() }
