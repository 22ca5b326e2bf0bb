/*
 * Turns the raw bridge that the desktop host puts on `window` into three typed objects, and
 * exports them. Calls become a channel name with values and go to `invoke`, `send` or `sendSync`;
 * listeners go to `listen`, which returns the function that ends the listening. When the module is
 * loaded, `invoke` is wrapped first, so that all three objects reject with shortened error
 * messages. Without a host nothing is built, so check `isDesktop` before using the objects.
 */
import type {
  AsyncOperations,
  ChromeDownloadRequest,
  HostMessages,
  MailMessage,
  MailServer,
  PageMessages,
  RawBridge,
  Requests,
  SyncOperations,
  Tree,
} from '@/host/channels'

type Callback<Channel extends keyof HostMessages> = (...values: HostMessages[Channel]) => void
type AnyCallback = (...values: never[]) => void
type DownloadChannel = 'chrome-download-progress' | 'chrome-download-status' | 'chrome-download-error'

export interface IpcRendererApi {
  invoke<Channel extends keyof Requests>(
    channel: Channel,
    ...values: Parameters<Requests[Channel]>
  ): Promise<Awaited<ReturnType<Requests[Channel]>>>
  send<Channel extends keyof PageMessages>(channel: Channel, ...values: PageMessages[Channel]): void
  on<Channel extends keyof HostMessages>(channel: Channel, callback: Callback<Channel>): void
  off<Channel extends keyof HostMessages>(channel: Channel, callback: Callback<Channel>): void
  remove(channel: string): void
}

/**
 * The same operations as seen from the page, where each answer arrives later: a result of `string`
 * or of `Promise<string>` becomes `Promise<string>`.
 */
type Promised<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...values: infer Values) => infer Result
    ? (...values: Values) => Promise<Awaited<Result>>
    : never
}

/**
 * For each channel, the function that ends the listening of each callback. `off` gets only the
 * callback, so it has to look that function up here. Listeners of `chromeAPI` aren't recorded, so
 * `remove` doesn't end them.
 */
const listeners = new Map<string, Map<AnyCallback, () => void>>()

function makeIpcRendererApi({ invoke, send, listen }: RawBridge) {
  const off = (channel: string, callback: AnyCallback) => {
    listeners.get(channel)?.get(callback)?.()
    listeners.get(channel)?.delete(callback)
  }
  return {
    invoke,
    send,
    off,
    on(channel: string, callback: AnyCallback) {
      // Adding the same callback twice replaces the first registration. Otherwise its stop
      // function would be overwritten in the map, and `off` could no longer end it.
      off(channel, callback)
      if (!listeners.has(channel)) listeners.set(channel, new Map())
      listeners.get(channel)!.set(callback, listen(channel, callback as (...values: unknown[]) => void))
    },
    remove(channel: string) {
      for (const stop of listeners.get(channel)?.values() ?? []) stop()
      listeners.delete(channel)
    },
  } as IpcRendererApi
}

/** Has every name: `operations.os.getPlatform()` and `operations['os.getPlatform']()` call the same operation. */
function operationsProxy<Operations>(call: (path: string, values: unknown[]) => unknown, path = ''): Operations {
  // The target is a function because a proxy can only be called if its target can. Each name that
  // is read gives a new proxy with a longer path: '' becomes 'app', then 'app.getVersion', and
  // only the parentheses start the call. Await the result of a call, not a part of the path:
  // `await` would call an operation named `then`.
  return new Proxy(() => {}, {
    get: (_target, name) => operationsProxy(call, path ? `${path}.${String(name)}` : String(name)),
    apply: (_target, _self, values: unknown[]) => call(path, values),
  }) as Operations
}

function makeElectronApi({ sendSync, invoke }: RawBridge) {
  return {
    sync: operationsProxy<SyncOperations & Tree<SyncOperations>>((path, values) => {
      console.log(`sync.${path}`)
      return sendSync(`sync.${path}`, ...values)
    }),
    async: operationsProxy<Promised<AsyncOperations> & Tree<Promised<AsyncOperations>>>((path, values) => {
      console.log(`async.${path}`, ...values)
      return invoke(`async.${path}`, ...values)
    }),
    custom: {
      /** The host itself sends the mail; the mailbox's password goes to the mail server only. */
      smtpClient: {
        // Contacts nobody yet: the server's settings are kept and go to the host together with
        // each message.
        createTransport: (server: MailServer) => ({
          sendMail: (message: MailMessage) =>
            invoke('send-mail', server, message) as Promise<Awaited<ReturnType<Requests['send-mail']>>>,
        }),
      },
      getWhatsAppFolderPath: () => sendSync('sync.whatsApp.getFolderPath') as string,
      getMacRootPath: () => sendSync('sync.whatsApp.getMacRootPath') as string,
    },
  }
}

function makeChromeAPI({ listen }: RawBridge, { invoke }: IpcRendererApi) {
  const downloadChannels: string[] = ['chrome-download-progress', 'chrome-download-status', 'chrome-download-error']
  const ask = (<Channel extends keyof Requests>(channel: Channel, ...values: Parameters<Requests[Channel]>) => {
    console.log(channel)
    return invoke(channel, ...values)
  }) as IpcRendererApi['invoke']
  return {
    detectChromium: () => ask('detect-chromium'),
    getPuppeteerExecutable: () => ask('get-puppeteer-path'),
    chekWhatsAppProcess: () => ask('check-whatsapp-process'),
    downloadChromium: (request: ChromeDownloadRequest) => ask('download-chromium', request),
    /** Returns the function that removes the listener. */
    on<Channel extends DownloadChannel>(channel: Channel, callback: Callback<Channel>) {
      console.log('on', channel)
      // For a channel that isn't in the list nothing is registered and the result is undefined, so
      // there is no function to call later.
      return downloadChannels.includes(channel)
        ? listen(channel, callback as (...values: unknown[]) => void)
        : (undefined as never)
    },
    onDownloadProgress(callback: (value: unknown) => void) {
      console.log('on download-progress')
      listen('download-progress', callback)
    },
  }
}

export type ElectronApi = ReturnType<typeof makeElectronApi>
export type ChromeApi = ReturnType<typeof makeChromeAPI>

declare global {
  interface Window {
    velmoraHost?: RawBridge
    ipcRendererApi?: IpcRendererApi
    electronApi?: ElectronApi
    chromeAPI?: ChromeApi
  }
}

const rawBridge = globalThis.window?.velmoraHost

/** The bridge to the host. Removes the prefix that Electron adds to error messages, because users may see these. */
const host = rawBridge && {
  ...rawBridge,
  // "Error invoking remote method 'send-mail': TypeError: x" becomes "x"; a message without the
  // prefix stays as it is. Callers get a new `Error` that has only the message, not the class or
  // other fields of the former one. `sendSync` isn't wrapped.
  invoke: (channel: string, ...values: unknown[]) =>
    rawBridge.invoke(channel, ...values).catch((failure: Error) => {
      throw new Error(failure.message.replace(/^Error invoking remote method '[^']*': (\w*Error: )?/, ''))
    }),
}

/** Whether the page runs in the desktop client. In a browser, the three objects below are undefined. */
export const isDesktop = host !== undefined

if (host) {
  // Must come before `makeChromeAPI`, which sends its requests through this object.
  window.ipcRendererApi = makeIpcRendererApi(host)
  window.electronApi = makeElectronApi(host)
  window.chromeAPI = makeChromeAPI(host, window.ipcRendererApi)
}

/**
 * The type promises all three objects even in a browser, so the compiler doesn't remind callers to
 * check. The empty object lets the module load where there is no `window`.
 */
export const { ipcRendererApi, electronApi, chromeAPI } = (globalThis.window ?? {}) as Required<
  Pick<Window, 'ipcRendererApi' | 'electronApi' | 'chromeAPI'>
>
