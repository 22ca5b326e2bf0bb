import { basicinfo, chromeAPI, currentUser, electronApi, ipcRendererApi, isDesktop } from '@/foundation'
import type { ChromiumInfo, WhatsappEvent, WhatsappMessage } from '@/host/channels'
import { bindAccount } from './bindAccount'
import { WhatsappClient } from './client'
import { ChatNumbers } from './numbers'
import { Synchronisation } from './sync'
import { useWhatsapp } from './useWhatsapp'
import { cleanups } from '../cleanups'
import type { WAMessage } from './whatsapp.types'
import { withTimeout } from './withTimeout'

export interface ManagerEvents {
  /** A step of a login or download. */
  status: [text: string]
  'no-auth': []
  ready: [client: WhatsappClient]
  qr: [code: string]
  'auth-expired': []
  'auth-timeout': []
  'auth-failure': [message: string]
  'launch-timeout': []
  disconnected: []
  /** Stored records, possibly none. */
  message: [records: WAMessage[]]
  'chrome-not-found': [found: ChromiumInfo | null]
  downloadStatus: [text: string]
  downloadProgress: [percent: number]
  /** An account is bound to the login. */
  bound: []
  /** The number can't be bound to the user, so the login has ended. */
  refused: []
  synchronised: []
}

type Callback<Name extends keyof ManagerEvents> = (...values: ManagerEvents[Name]) => void

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))
const warn = (failure: unknown) => console.warn(failure)

/** After these events, no account is logged in. */
const failures = [
  'no-auth',
  'auth-expired',
  'auth-timeout',
  'launch-timeout',
  'auth-failure',
  'disconnected',
  'refused',
]

/** The one WhatsApp connection of a window. */
export class WAClientManager {
  static #instance?: WAClientManager
  static getInstance = () => (this.#instance ??= new WAClientManager())

  private constructor() {
    cleanups.add(() => this.leave())
    if (isDesktop) ipcRendererApi.on('whatsapp-free', () => this.startAutoLogin())
  }

  client?: WhatsappClient
  numbers?: ChatNumbers
  sync?: Synchronisation
  readonly #listeners = new Map<string, ((...values: never[]) => void)[]>()
  #autoLogin?: Promise<void>
  /** The running login. It is aborted by the next one, by a cancel, and when the user leaves. */
  #attempt = new AbortController()
  #syncTimer?: ReturnType<typeof setInterval>
  #readyTimer?: ReturnType<typeof setTimeout>
  #downloadSubscriptions: (() => void)[] = []

  /** Returns the function that removes the listener. */
  on<Name extends keyof ManagerEvents>(event: Name, callback: Callback<Name>) {
    const others = () => this.#listeners.get(event) ?? []
    this.#listeners.set(event, [...others(), callback as (...values: never[]) => void])
    return () =>
      void this.#listeners.set(
        event,
        others().filter((other) => other !== callback),
      )
  }

  emit<Name extends keyof ManagerEvents>(event: Name, ...values: ManagerEvents[Name]) {
    if (failures.includes(event)) useWhatsapp().$patch({ wauser: null, login: '' })
    for (const callback of this.#listeners.get(event) ?? []) (callback as Callback<Name>)(...values)
  }

  #begin() {
    this.#attempt.abort()
    this.#attempt = new AbortController()
    return this.#attempt.signal
  }

  async #reachable(limit?: number) {
    const signal = limit ? AbortSignal.timeout(limit) : undefined
    const reply = await fetch(basicinfo.whatsappWeb, { signal, cache: 'no-store' }).catch(() => undefined)
    return reply?.status === 200
  }

  /** Logs in with the user's own stored session, if there is one. While it runs, further calls do nothing. */
  startAutoLogin() {
    // A running login isn't disturbed: its code stays valid until it is scanned or cancelled.
    if (!isDesktop || this.#autoLogin || ['auto', 'qr'].includes(useWhatsapp().login)) return
    const run = this.#autoLoginImpl()
      .catch(warn)
      .finally(() => {
        if (this.#autoLogin === run) this.#autoLogin = undefined
      })
    this.#autoLogin = run
  }

  async #autoLoginImpl() {
    const attempt = this.#begin()
    const store = useWhatsapp()
    if (!store.wauser) store.login = 'auto'
    this.emit('status', '检测网络')
    const reachable = await this.#reachable(10_000)
    if (attempt.aborted) return
    if (!reachable) return this.emit('no-auth')
    if (this.client?.account && (await this.isActive())) return this.#ready(this.client, true)
    await this.destroy()
    const clientId = `client-${currentUser().id}`
    const stored =
      localStorage.getItem('clientId') === clientId && electronApi.sync.fs.exists(this.authPath + `session-${clientId}`)
    if (attempt.aborted) return
    if (!stored) return this.emit('no-auth')
    const subscriptions = (['ready', 'qr', 'auth-expired', 'auth-timeout', 'disconnected'] as const).map((event) =>
      this.on(event, () => stopWatching()),
    )
    const watchdog = setTimeout(() => {
      this.emit('auth-expired')
      this.destroy().catch(warn)
    }, 240_000)
    const stopWatching = () => {
      clearTimeout(watchdog)
      subscriptions.forEach((stop) => stop())
    }
    attempt.addEventListener('abort', stopWatching)
    await this.#initClient(clientId, true, attempt)
  }

  /** Takes the connection back if another window has got it meanwhile. */
  takeBack() {
    if (useWhatsapp().login === 'elsewhere') this.startAutoLogin()
  }

  /** The folder of all stored logins, with a slash at its end. */
  get authPath() {
    return `${electronApi.custom.getWhatsAppFolderPath()}/whatsappAuth/`
  }

  async cancelAutoLogin() {
    const cancelled = this.#attempt
    cancelled.abort()
    this.#autoLogin = undefined
    useWhatsapp().$patch({ wauser: null, login: '' })
    await this.destroy()
    // If another login has begun meanwhile, its browser mustn't be ended.
    if (this.#attempt === cancelled) await chromeAPI.chekWhatsAppProcess()
  }

  /** Answers false if the browser for the login is missing. */
  async startQrLogin(clientId: string) {
    const attempt = this.#begin()
    const store = useWhatsapp()
    store.login = 'qr'
    try {
      this.emit('status', '检测网络')
      const reachable = await this.#reachable()
      if (attempt.aborted) return true
      if (!reachable) {
        this.emit('status', '无法访问WhatsApp，请检查网络')
        throw new Error('请检查网络')
      }
      this.emit('status', '网络已联通')
      this.emit('status', '检测运行环境')
      const found = await chromeAPI.detectChromium()
      if (attempt.aborted) return true
      if (!found?.found) {
        store.login = ''
        this.emit('chrome-not-found', found)
        return false
      }
      this.emit('status', '运行环境已找到')
      await chromeAPI.chekWhatsAppProcess()
      if (attempt.aborted) return true
      this.emit('status', '加载WhatsApp')
      await this.#initClient(clientId, false, attempt)
      return true
    } catch (failure) {
      if (attempt.aborted) return true
      store.login = ''
      throw failure
    }
  }

  async downloadChrome({ expectedRevision, cftPlatform = '', commonName = '' }: ChromiumInfo) {
    this.emit('status', '开始下载运行环境')
    this.#downloadSubscriptions.forEach((stop) => stop())
    this.#downloadSubscriptions = [
      chromeAPI.on('chrome-download-status', (text) => this.emit('downloadStatus', text)),
      chromeAPI.on('chrome-download-progress', (percent) => this.emit('downloadProgress', percent)),
    ]
    await chromeAPI.downloadChromium({ version: expectedRevision, platform: cftPlatform, commonName })
    this.emit('status', '下载完成')
  }

  async #initClient(clientId: string, autoLogin: boolean, attempt: AbortSignal) {
    for (const isLast of [false, true]) {
      const client: WhatsappClient = new WhatsappClient(clientId, (event) => {
        // Events of a client that was replaced or ended are ignored.
        if (this.client === client) this.#handleEvent(client, event, autoLogin)
      })
      this.client = client
      const end = await client.start().catch((failure) => (warn(failure), 'failed' as const))
      if (end === 'started' || this.client !== client) return
      if (end === 'held' && !isLast) {
        this.client = undefined
        await chromeAPI.chekWhatsAppProcess()
        await pause(1500)
        if (attempt.aborted) return
        continue
      }
      if (end === 'timeout') {
        this.emit('launch-timeout')
        await chromeAPI.chekWhatsAppProcess()
      } else if (end !== 'cancelled') this.emit('auth-expired')
      return this.destroy()
    }
  }

  #handleEvent(client: WhatsappClient, event: WhatsappEvent, autoLogin: boolean) {
    switch (event.kind) {
      case 'qr':
        if (!autoLogin) return this.emit('qr', event.code)
        this.emit('auth-expired')
        return void this.destroy().catch(warn)
      case 'authenticated':
        clearTimeout(this.#readyTimer)
        this.#readyTimer = setTimeout(() => void this.#endUnready(client), 60_000)
        return
      case 'ready':
        if (client.account) return
        client.account = event.account
        return void this.#ready(client, autoLogin)
      case 'auth-failure':
        return this.emit('auth-failure', event.message)
      case 'disconnected':
        this.destroy().catch(warn)
        return this.emit('disconnected')
      case 'taken':
        this.destroy().catch(warn)
        this.emit('disconnected')
        return void useWhatsapp().$patch({ login: 'elsewhere' })
      case 'message':
        setTimeout(() => void this.#takeMessage(client, event.message).catch(warn), 2500)
    }
  }

  /** Ends a login that was authenticated but didn't get ready in time; the next one begins with a code. */
  async #endUnready(client: WhatsappClient) {
    if (this.client !== client) return
    await client.call('logout', true).catch(warn)
    await this.destroy().catch(warn)
    this.emit('auth-timeout')
  }

  async #ready(client: WhatsappClient, autoLogin: boolean) {
    clearTimeout(this.#readyTimer)
    this.emit('ready', client)
    const store = useWhatsapp()
    if (!store.wauser || !this.sync) {
      const numbers = new ChatNumbers(client)
      const account = await bindAccount(client, numbers, autoLogin)
      if (this.client !== client) return
      if (!account) {
        await this.destroy().catch(warn)
        await chromeAPI.chekWhatsAppProcess().catch(warn)
        return this.emit('refused')
      }
      this.numbers = numbers
      this.sync = new Synchronisation(client, numbers, account.id)
      localStorage.setItem('clientId', client.clientId)
      store.$patch({ wauser: account, login: '' })
      this.emit('bound')
    }
    this.#startAutoSync()
  }

  async #takeMessage(client: WhatsappClient, message: WhatsappMessage) {
    if (this.client !== client || !this.sync) return
    const records = await this.sync.getRecordByMsg(message)
    if (this.client !== client) return
    electronApi.sync.shell.beep()
    this.emit('message', records)
  }

  /** A whole synchronisation, for the first time or on demand. */
  async synchronise() {
    const { sync } = this
    if (!sync) return
    const store = useWhatsapp()
    store.syncing = true
    await sync.getAllRecord()
    if (this.sync !== sync) return
    store.syncing = false
    this.emit('synchronised')
  }

  #startAutoSync() {
    clearInterval(this.#syncTimer)
    void this.synchronise()
    this.#syncTimer = setInterval(() => void this.synchronise(), 300_000)
  }

  async destroy() {
    const { client } = this
    if (client) {
      await withTimeout(client.end()).catch(warn)
      // Another login may have begun meanwhile.
      if (this.client !== client) return
      this.client = this.numbers = this.sync = undefined
    }
    clearTimeout(this.#readyTimer)
    clearInterval(this.#syncTimer)
    useWhatsapp().$patch({ wauser: null, syncing: false })
  }

  async logout() {
    await withTimeout(Promise.resolve(this.client?.call('logout')))
    clearInterval(this.#syncTimer)
  }

  isActive = async () => (await this.client?.call('state').catch(() => '')) === 'CONNECTED'

  /** Ends everything when the user leaves; his session stays stored on the machine. */
  leave() {
    this.#attempt.abort()
    this.destroy().catch(warn)
    useWhatsapp().$reset()
  }
}
