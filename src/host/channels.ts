/** All channels between host and page, with the types of their arguments and results. */

export type ProxyMode = 'direct' | 'system'

/** The result of a `sync` operation that failed. */
export interface OperationError {
  error: string
}

/** Operations that return their result at once. Their channels begin with `sync.` */
export interface SyncOperations {
  'other.getChromiumPath': () => string
  'versions.node': () => string
  'versions.electron': () => string
  'versions.chrome': () => string
  'os.getPlatform': () => string
  'fs.exists': (path: string) => boolean
  'app.getPath': (kind: 'home' | 'appData' | 'userData' | 'temp' | 'downloads' | 'documents' | 'desktop') => string
  'app.getVersion': () => string
  'path.resolve': (path: string) => string
  'shell.beep': () => void
  'browserWindow.minimize': () => void
  'browserWindow.close': () => void
  'browserWindow.maximize': () => void
  'browserWindow.unmaximize': () => void
  'browserWindow.isMaximized': () => boolean
  /** Deletes the folder of the stored WhatsApp login. Other folders are refused. */
  rmdir: (folder: string) => OperationError | undefined
  'whatsApp.getFolderPath': () => string
  'whatsApp.getMacRootPath': () => string
}

/** Operations that return a promise. Their channels begin with `async.` */
export interface AsyncOperations {
  'shell.openExternal': (address: string) => Promise<void>
  'proxy.setMode': (mode: ProxyMode) => Promise<void>
  'proxy.getMode': () => ProxyMode
}

/** `{ 'os.getPlatform': F }` as `{ os: { getPlatform: F } }`. */
export type Tree<Flat> = {
  [
    Path in keyof Flat & string as Path extends `${infer Head}.${string}` ? Head : Path
  ]: Path extends `${infer Head}.${string}`
    ? Tree<{ [Other in keyof Flat & string as Other extends `${Head}.${infer Rest}` ? Rest : never]: Flat[Other] }>
    : Flat[Path]
}

/** Requests from the page that the host answers. */
export interface Requests {
  'detect-chromium': () => ChromiumInfo | null
  'download-chromium': (request: ChromeDownloadRequest) => Promise<void>
  'get-puppeteer-path': () => Promise<string>
  'check-whatsapp-process': () => Promise<void>
  'send-mail': (server: MailServer, message: MailMessage) => Promise<MailResult>
  'is-main-window': () => boolean
  /** `run`: the id that the page has given to this client. Calls and events have the same id. */
  'whatsapp-start': (run: string, clientId: string) => Promise<WhatsappStart>
  'whatsapp-call': (run: string, name: keyof WhatsappCalls, ...values: unknown[]) => Promise<unknown>
}

/** How the start of a WhatsApp client ended. "held": another browser uses its login. */
export type WhatsappStart = 'started' | 'held' | 'cancelled' | 'timeout' | 'failed'

export interface WhatsappAccount {
  id: string
  name: string
}

/** All ids come from WhatsApp: a phone number with "@c.us", or a "lid" that hides the number. */
export interface WhatsappChat {
  id: string
  name: string
  isGroup: boolean
  /** Seconds. */
  timestamp: number
}

export interface WhatsappContact {
  id: string
  name: string
  isMe: boolean
  isMyContact: boolean
  isUser: boolean
}

export interface WhatsappMedia {
  mimetype: string
  /** Base64. */
  data: string
  filename?: string
}

export interface WhatsappMessage {
  id: string
  chatId: string
  type: string
  /** Seconds. */
  timestamp: number
  fromMe: boolean
  body: string
  hasQuotedMsg: boolean
  quotedMsgid?: string
  hasMedia: boolean
  caption?: string
  /** The picture of a link's preview, Base64. */
  thumbnail?: string
  links: { link: string }[]
  title?: string
  description?: string
  vCards: string[]
  location?: string
  pollName?: string
  pollOptions?: { name: string }[]
}

export interface WhatsappContent {
  text?: string
  media?: WhatsappMedia
  caption?: string
  asDocument?: boolean
}

/** The calls of a page to its WhatsApp client. */
export interface WhatsappCalls {
  state(): Promise<string>
  chats(): Promise<WhatsappChat[]>
  chat(chatId: string): Promise<WhatsappChat | undefined>
  contact(contactId: string): Promise<WhatsappContact>
  ids(ids: string[]): Promise<{ lid?: string; pn?: string }[]>
  /** The newest messages, beginning with the oldest of them. */
  messages(chatId: string, limit: number): Promise<WhatsappMessage[]>
  media(messageId: string): Promise<WhatsappMedia | undefined>
  send(chatId: string, content: WhatsappContent): Promise<WhatsappMessage | undefined>
  /** `forget`: also deletes the login that WhatsApp Web has stored. */
  logout(forget?: boolean): Promise<void>
  end(): Promise<void>
}

export type WhatsappEvent =
  | { kind: 'qr'; code: string }
  | { kind: 'authenticated' }
  | { kind: 'auth-failure'; message: string }
  | { kind: 'ready'; account: WhatsappAccount }
  | { kind: 'disconnected' }
  /** Another window has taken over the client. */
  | { kind: 'taken' }
  | { kind: 'message'; message: WhatsappMessage }

/** One-way messages from the page. */
export interface PageMessages {
  'check-update': []
  /** With the token of the login, the host asks the service which patch to install. */
  'apply-hotfix': [info: HotFixInfo, token: string]
  reload_window: []
  'cancel-close-check': []
  'open-newBrowser': [page: { url: string }]
  language: [language: 'zh' | 'en']
  /** The answer to `closing`. */
  unsaved: [unsaved: boolean]
}

/** One-way messages to the page. */
export interface HostMessages {
  rendererLog: [value: unknown]
  /** The window is about to close. The page answers with `unsaved`. */
  closing: [text: '']
  appWillQuit: [text: '']
  downloadProgress: [progress: { percent: number; transferred: number; total: number }]
  updateNotify: [notice: { message: string; finish: boolean }]
  'hotfix-notify-event': [event: { type: 'info' | 'success' | 'error'; message: string; data: unknown }]
  'hot-fix-success': [patch: { version: string; patch: string }]
  'hot-fix-error': [
    failure: { version: string; patchInfo: string; errInfo: string; collectedSystemInfo: Record<string, string> },
  ]
  'chrome-download-status': [status: string]
  'chrome-download-progress': [percent: number]
  'chrome-download-error': [message: string]
  whatsapp: [event: WhatsappEvent & { run: string }]
  /** The window with the WhatsApp client has closed: this window may take the client over. */
  'whatsapp-free': [text: '']
  /** Never sent, but the page may listen to it. */
  'download-progress': [value: unknown]
  /** A downloaded file could not be saved: the disk is full, or the folder is protected. */
  'download-failed': [name: string]
}

export interface HotFixInfo {
  enable: boolean
  versionInfo: string
  patchInfo: string
  patchLocation: string
  patchHashCode: string
}

export interface ChromiumInfo {
  found: boolean
  commonName?: string
  expectedRevision: string
  platform: string
  cftPlatform?: string
  arch?: string
  cacheDir: string
  hwDetectMethod: string
  exePath?: string
  versionFolder?: string
  versions?: string[]
}

export interface ChromeDownloadRequest {
  version: string
  platform: string
  commonName: string
}

export interface MailServer {
  host: string
  port: number
  secure: boolean
  /** Sends nothing, not even the password, before STARTTLS has encrypted the connection. */
  requireTLS?: boolean
  auth: { user: string; pass: string }
}

export interface MailMessage {
  from: string | { name: string; address: string }
  to: string
  subject: string
  html: string
  headers?: Record<string, string>
  replyTo?: string
}

export interface MailResult {
  messageId: string
  response: string
  accepted: string[]
  rejected: string[]
}

const named = <Name extends string>(names: Record<Name, 1>) => new Set<string>(Object.keys(names))

/** The preload script lets only these channels through. The type check finds a missing one. */
export const channels = {
  sync: named<`sync.${keyof SyncOperations}`>({
    'sync.other.getChromiumPath': 1,
    'sync.versions.node': 1,
    'sync.versions.electron': 1,
    'sync.versions.chrome': 1,
    'sync.os.getPlatform': 1,
    'sync.fs.exists': 1,
    'sync.app.getPath': 1,
    'sync.app.getVersion': 1,
    'sync.path.resolve': 1,
    'sync.shell.beep': 1,
    'sync.browserWindow.minimize': 1,
    'sync.browserWindow.close': 1,
    'sync.browserWindow.maximize': 1,
    'sync.browserWindow.unmaximize': 1,
    'sync.browserWindow.isMaximized': 1,
    'sync.rmdir': 1,
    'sync.whatsApp.getFolderPath': 1,
    'sync.whatsApp.getMacRootPath': 1,
  }),
  requests: named<keyof Requests | `async.${keyof AsyncOperations}`>({
    'async.shell.openExternal': 1,
    'async.proxy.setMode': 1,
    'async.proxy.getMode': 1,
    'detect-chromium': 1,
    'download-chromium': 1,
    'get-puppeteer-path': 1,
    'check-whatsapp-process': 1,
    'send-mail': 1,
    'is-main-window': 1,
    'whatsapp-start': 1,
    'whatsapp-call': 1,
  }),
  toHost: named<keyof PageMessages>({
    'check-update': 1,
    'apply-hotfix': 1,
    reload_window: 1,
    'cancel-close-check': 1,
    'open-newBrowser': 1,
    language: 1,
    unsaved: 1,
  }),
  toPage: named<keyof HostMessages>({
    rendererLog: 1,
    closing: 1,
    appWillQuit: 1,
    downloadProgress: 1,
    updateNotify: 1,
    'hotfix-notify-event': 1,
    'hot-fix-success': 1,
    'hot-fix-error': 1,
    'chrome-download-status': 1,
    'chrome-download-progress': 1,
    'chrome-download-error': 1,
    whatsapp: 1,
    'whatsapp-free': 1,
    'download-progress': 1,
    'download-failed': 1,
  }),
}

/** The object that the preload script gives to the page. `bridge.ts` makes the page's global functions from it. */
export interface RawBridge {
  send: (channel: string, ...values: unknown[]) => void
  invoke: (channel: string, ...values: unknown[]) => Promise<unknown>
  sendSync: (channel: string, ...values: unknown[]) => unknown
  /** Returns the function that removes the listener. */
  listen: (channel: string, callback: (...values: unknown[]) => void) => () => void
}
