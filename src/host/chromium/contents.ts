/*
 * Drives a page of Chromium through the DevTools protocol and presents it like Electron's
 * `webContents`. The constructor connects to the target, adds the page scripts and starts to
 * listen; methods that talk to the page wait for this connection in `#wire`. Calls from the page
 * arrive through a binding or, if they are synchronous, as a paused request, and go to `ipcMain`.
 * Answers return as code that is evaluated in the preload script's context, whose id is in
 * `#world`. Addresses are translated between `app:` and Chromium's form on the way.
 */
import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import type { CDPSession, Protocol, Target } from 'puppeteer-core'
import { getBrowser, getBrowserSession, inExtension, pageOrigin, quietly } from './browser'
import { ipcMain, type IpcMainEvent } from './ipc'
import { watchLife } from './life'
import { linkWorlds, saveAs, startPageWorld, startPreloadWorld, type PageMessage } from './pageScripts'
import { protocol } from './protocol'
import { session } from './session'

/**
 * The secret is new at each start of the host. `sendSync` puts it in a header, by which
 * `#answerRequest` tells synchronous host calls from other requests.
 */
const hostCall = { path: '/velmora-host-call', secret: randomUUID() }
const binding = 'tellHost'
const worldName = 'preload'
/**
 * The factor set last, for all windows together. It starts at 1 because `prepareProfile` drops the
 * zoom levels stored in the profile.
 */
let zoomFactor = 1

/** Chromium doesn't know the scheme `app:`, so the page has another address there, which counts as secure. */
const toChromium = (text: string) => text.replaceAll('app://./', `${pageOrigin}/`)
const fromChromium = (text: string) => text.replaceAll(`${pageOrigin}/`, 'app://./')

export class CancellableEvent {
  defaultPrevented = false
  constructor(readonly url = '') {}
  preventDefault() {
    this.defaultPrevented = true
  }
}

export interface WebFrameMain {
  url: string
  parent: WebFrameMain | null
}

export interface ContextMenuParams {
  isEditable: boolean
  mediaType: string
  srcURL: string
  x: number
  y: number
}

interface ContentsEvents {
  'will-navigate': [event: CancellableEvent]
  'will-prevent-unload': [event: CancellableEvent]
  'render-process-gone': [event: object, details: { reason: string }]
  'context-menu': [event: object, params: ContextMenuParams]
  /** The events below are not Electron's. `BrowserWindow` and `app` in this folder need them. */
  loaded: []
  closing: [event: CancellableEvent]
  hanging: []
  gone: []
  signal: [message: PageMessage]
  unload: [objects: boolean]
}

interface Wire {
  cdp: CDPSession
  targetId: string
}

type WindowOpenHandler = (details: { url: string }) => { action: 'deny' }

export class WebContents extends EventEmitter<ContentsEvents> {
  readonly session = session.defaultSession
  readonly mainFrame: WebFrameMain = { url: '', parent: null }
  pointer = { x: 0, y: 0 }
  /** The page doesn't respond. */
  hangs = false
  #openHandler: WindowOpenHandler = () => ({ action: 'deny' })
  /**
   * The id of the context in which the main frame's preload script runs. It changes with each new
   * document.
   */
  #world = 0
  /**
   * True while the main frame navigates or reloads, so that `#answerUnload` can tell this from the
   * closing of the window.
   */
  #leaving = false
  /** Whether the page has unsaved input. The page reports this at about the same time as Chromium asks to leave it. */
  #objects = once(this, 'unload')
  readonly #wire: Promise<Wire>
  #queue: Promise<unknown>

  constructor(target: Promise<Target>, preload: string) {
    super()
    this.#wire = target.then((found) => this.#connect(found, preload))
    this.#queue = this.#wire
    // Calls that wait for `#wire` get its failure themselves. Without this line, it could also
    // become an unhandled rejection, which ends Node by default.
    quietly(this.#wire)
  }

  /** Runs a task after all earlier ones for this page. */
  run<Result>(task: (wire: Wire) => Promise<Result>): Promise<Result> {
    // The queue only gives the order; its value is the result of the former task, so the wire is
    // fetched separately. A failed task rejects for its caller, but the queue swallows the error
    // and the next task still runs.
    const result = this.#queue.then(() => this.#wire).then(task)
    this.#queue = result.catch(() => {})
    return result
  }

  async loadURL(address: string) {
    // Listen before navigating, or a quick load could be missed. The wait for it is outside of
    // `run`, so it doesn't hold up later tasks.
    const loaded = new Promise<void>((resolve) => this.once('loaded', resolve))
    const { errorText } = await this.run(({ cdp }) => cdp.send('Page.navigate', { url: toChromium(address) }))
    if (errorText) throw new Error(`${errorText} loading '${address}'`)
    await loaded
  }

  reload() {
    quietly(this.run(({ cdp }) => cdp.send('Page.reload')))
  }

  forcefullyCrashRenderer() {
    // Don't wait for earlier tasks: in a page that hangs, they may never end.
    quietly(this.#wire.then(({ cdp }) => cdp.send('Page.crash')))
  }

  openDevTools() {
    quietly(this.run(async ({ targetId }) => (await getBrowserSession()).send('Target.openDevTools', { targetId })))
  }

  setWindowOpenHandler(handler: WindowOpenHandler) {
    this.#openHandler = handler
  }

  /** Chromium uses the factor for all windows with this origin. */
  setZoomFactor(factor: number) {
    // Each change loads the helper extension again, which an unchanged factor doesn't need.
    if (factor === zoomFactor) return
    zoomFactor = factor
    // This function is sent to the extension's worker and sees nothing of this module, so the
    // origin has to be an argument.
    const zoom = async ({ origin, factor }: { origin: string; factor: number }) => {
      for (const tab of await chrome.tabs.query({})) {
        if (tab.url?.startsWith(origin)) await chrome.tabs.setZoom(tab.id, factor)
      }
    }
    quietly(inExtension(zoom, { origin: pageOrigin, factor }))
  }

  downloadURL(address: string) {
    if (address.startsWith('http') && this.session.download(address, this)) return
    // The path `/a/My%20plan.pdf` gives the name `My plan.pdf`. A `data:` or `blob:` address
    // contains no file name to use.
    const name = /^(data|blob):/.test(address) ? 'picture.png' : decodeURIComponent(basename(new URL(address).pathname))
    quietly(this.inPreload(saveAs, toChromium(address), name))
  }

  edit(command: string) {
    // The event names no key, only an editing command such as `copy`, which Chromium applies to
    // the focused field.
    return this.run(({ cdp }) => cdp.send('Input.dispatchKeyEvent', { type: 'keyDown', commands: [command] }))
  }

  send(channel: string, ...values: unknown[]) {
    quietly(this.#tell('receive', [channel, values]))
  }

  /** Runs a function of `pageScripts` in the preload script's context. */
  async inPreload<Values extends unknown[], Result>(script: (...values: Values) => Result, ...values: Values) {
    // The values travel as JSON: a function or undefined in this list would arrive as null.
    return (await this.#evaluate(`(${script})(...${JSON.stringify(values)})`)) as Awaited<Result>
  }

  async #tell(name: 'receive' | 'settle', values: unknown[]) {
    await this.#evaluate(`hostWorld.${name}(...${toChromium(JSON.stringify(values))})`)
  }

  /**
   * This bypasses the queue, so a message box that waits for the user doesn't block other tasks.
   * An exception in the page becomes an error here. `saveAs` needs `userGesture`, because the
   * browser opens a file picker only after an action of the user.
   */
  async #evaluate(expression: string) {
    const { cdp } = await this.#wire
    const { result, exceptionDetails } = await cdp.send('Runtime.evaluate', {
      expression,
      contextId: this.#world,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.text)
    return result.value as unknown
  }

  async #connect(target: Target, preload: string): Promise<Wire> {
    const cdp = await target.createCDPSession()
    const {
      targetInfo: { targetId },
    } = await cdp.send('Target.getTargetInfo')
    const browser = getBrowser()
    // The browser reports the end of every target, so this one must be picked out.
    const hear = (destroyed: Target) => {
      if (destroyed !== target) return
      browser.off('targetdestroyed', hear)
      session.defaultSession.pages.delete(targetId)
      this.emit('gone')
    }
    browser.on('targetdestroyed', hear)
    session.defaultSession.pages.set(targetId, this)
    // Listen before `Runtime.enable` is sent, because that reports the contexts that exist
    // already. The id of a page's target is also the id of its main frame.
    this.#listen(cdp, targetId)
    const headers = session.defaultSession.headersListener?.urls ?? []
    // Four kinds of requests are paused: documents, for `will-navigate`; the page's own origin,
    // for the handlers in `protocol`; synchronous host calls; and, once their response has come,
    // those that the headers listener asked for.
    await Promise.all([
      cdp.send('Page.enable'),
      cdp.send('Runtime.enable'),
      cdp.send('Fetch.enable', {
        patterns: [
          { urlPattern: '*', resourceType: 'Document' },
          { urlPattern: `${pageOrigin}/*` },
          { urlPattern: `*${hostCall.path}` },
          ...headers.map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
        ],
      }),
      cdp.send('Runtime.addBinding', { name: binding, executionContextName: worldName }),
      this.#addScripts(cdp, preload),
    ])
    watchLife(cdp, (hangs) => {
      this.hangs = hangs
      if (hangs) this.emit('hanging')
    })
    return { cdp, targetId }
  }

  async #addScripts(cdp: CDPSession, preload: string) {
    // Names of the two events by which the contexts reach each other. Each side listens to its own
    // name and sends to the other, so the second link has them swapped.
    const [page, host] = [randomUUID(), randomUUID()]
    const onlyOnTop = (source: string) => `if (window === top) { ${source} }`
    // The page's half is added first: a value that the preload script exposes is lost if nothing
    // listens yet.
    await cdp.send('Page.addScriptToEvaluateOnNewDocument', {
      source: onlyOnTop(`(${startPageWorld})((${linkWorlds})('${page}', '${host}'))`),
    })
    const link = `(${linkWorlds})('${host}', '${page}')`
    // A page has no `require`, `module` or `exports`, so the preload script gets them as
    // parameters. The line break after its text keeps a `//` comment in its last line from hiding
    // the closing brace.
    await cdp.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName,
      source: onlyOnTop(`
        const require = (${startPreloadWorld})(${link}, '${binding}', ${JSON.stringify(hostCall)});
        (function (require, module, exports) { ${readFileSync(preload, 'utf8')}\n})(require, { exports: {} }, {})`),
    })
  }

  #listen(cdp: CDPSession, mainFrame: string) {
    cdp.on('Runtime.executionContextCreated', ({ context }) => {
      // Inner frames have contexts of the same name, so the frame is compared too.
      if (context.name !== worldName || context.auxData.frameId !== mainFrame) return
      this.#world = context.id
      this.#leaving = false
      this.#objects = once(this, 'unload')
      // Chromium asks before it closes a page only if the user has clicked there. This call counts as a click.
      quietly(cdp.send('Runtime.evaluate', { expression: '0', userGesture: true }))
    })
    cdp.on('Runtime.bindingCalled', ({ executionContextId, payload }) => {
      // Messages from inner frames, or from a document that has been replaced, are dropped.
      if (executionContextId === this.#world) void this.#take(JSON.parse(fromChromium(payload)) as PageMessage)
    })
    cdp.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) this.mainFrame.url = fromChromium(frame.url)
    })
    cdp.on('Page.loadEventFired', () => {
      // The start page of `launch` and blank pages also finish loading, but must not end the wait
      // in `loadURL`.
      if (!/^(data:|about:|$)/.test(this.mainFrame.url)) this.emit('loaded')
    })
    cdp.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      // A move within the document, such as to another `#` part, doesn't unload it, so it must not
      // set the flag.
      if (frameId === mainFrame && !/sameDocument/i.test(navigationType)) this.#leaving = true
    })
    cdp.on('Page.frameRequestedNavigation', ({ frameId }) => {
      if (frameId === mainFrame) this.#leaving = true
    })
    cdp.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') quietly(this.#answerUnload(cdp))
    })
    cdp.on('Inspector.targetCrashed', () => this.emit('render-process-gone', {}, { reason: 'crashed' }))
    cdp.on('Page.windowOpen', ({ url }) => {
      if (url !== 'about:blank') this.#openHandler({ url: fromChromium(url) })
    })
    cdp.on('Fetch.requestPaused', (request) => {
      quietly(
        this.#answerRequest(cdp, request, request.frameId === mainFrame).catch(() =>
          cdp.send('Fetch.failRequest', { requestId: request.requestId, errorReason: 'Failed' }),
        ),
      )
    })
  }

  /**
   * Decides whether the page may be left. `closing` is emitted only if no navigation is under way,
   * and a listener that cancels it keeps the page. Unsaved input keeps it too, unless a listener
   * of `will-prevent-unload` calls `preventDefault`, which means here: leave anyway.
   */
  async #answerUnload(cdp: CDPSession) {
    const closing = new CancellableEvent()
    if (!this.#leaving) this.emit('closing', closing)
    this.#leaving = false
    // The page's report may arrive before or after the dialog; the promise covers both. It is then
    // replaced, because a page that stays can be asked again.
    const [objects] = await this.#objects
    this.#objects = once(this, 'unload')
    const staying = new CancellableEvent()
    if (objects && !closing.defaultPrevented) this.emit('will-prevent-unload', staying)
    const accept = !closing.defaultPrevented && (!objects || staying.defaultPrevented)
    await cdp.send('Page.handleJavaScriptDialog', { accept })
  }

  async #take(message: PageMessage) {
    const { kind, channel, values, id } = message
    const event = { sender: this, senderFrame: { url: message.address, parent: null }, returnValue: undefined }
    if (kind === 'send') ipcMain.emit(channel, event, ...values)
    else if (kind === 'invoke') {
      // The array holds the arguments of `settle`: with two, the page's promise is fulfilled, and
      // the third, an error text, rejects it.
      const answer = await ipcMain.answer(channel, event, values).then(
        (value) => [id, value ?? null],
        (error: Error) => [id, null, `Error invoking remote method '${channel}': ${error}`],
      )
      quietly(this.#tell('settle', answer))
    } else if (kind === 'contextmenu') {
      const params = values[0] as ContextMenuParams
      // `Menu` reads this position when it opens.
      this.pointer = params
      this.emit('context-menu', {}, params)
    } else if (kind === 'unload') this.emit('unload', values[0] as boolean)
    else this.emit('signal', message)
  }

  async #answerRequest(cdp: CDPSession, paused: Protocol.Fetch.RequestPausedEvent, onTop: boolean) {
    const { requestId, request, resourceType } = paused
    const address = fromChromium(request.url)
    // These two cases belong to the response stage. A request that failed just goes on with its
    // error. The steps below are for requests that haven't been sent yet.
    if (paused.responseErrorReason) return cdp.send('Fetch.continueRequest', { requestId })
    if (paused.responseStatusCode) return this.#passResponse(cdp, paused, onTop)
    if (request.headers['x-host-call'] === hostCall.secret) return this.#answerSync(cdp, paused)
    if (resourceType === 'Document' && onTop) {
      const event = new CancellableEvent(address)
      this.emit('will-navigate', event)
      if (event.defaultPrevented) return cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    }
    // The key includes the colon, as in `app:`. Without a handler, the request continues
    // unchanged.
    const scheme = protocol.handlers.get(new URL(address).protocol)
    if (!scheme) return cdp.send('Fetch.continueRequest', { requestId })
    const response = await scheme({ url: address })
    return cdp.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    })
  }

  /**
   * The page stands still in `sendSync` until this answer, so listeners must set `returnValue`
   * before `emit` returns. If it stays undefined, the body is empty. A listener that throws makes
   * the request fail.
   */
  #answerSync(cdp: CDPSession, { requestId, request }: Protocol.Fetch.RequestPausedEvent) {
    const { channel, values, address } = JSON.parse(fromChromium(request.postData ?? '')) as PageMessage
    const event: IpcMainEvent = {
      sender: this,
      senderFrame: { url: address, parent: null },
      returnValue: undefined,
    }
    ipcMain.emit(channel, event, ...values)
    const text = toChromium(JSON.stringify(event.returnValue) ?? '')
    return cdp.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      body: Buffer.from(text).toString('base64'),
    })
  }

  #passResponse(cdp: CDPSession, paused: Protocol.Fetch.RequestPausedEvent, onTop: boolean) {
    const {
      requestId,
      request: { method },
      responseHeaders: received = [],
    } = paused
    const headers: Record<string, string[]> = {}
    // A header can occur several times: two `set-cookie` entries become one name with a list of
    // two values.
    for (const { name, value } of received) (headers[name] ??= []).push(value)
    const frame = { ...this.mainFrame, parent: onTop ? null : this.mainFrame }
    // The response is held back until the listener calls its callback. Without changed headers, it
    // continues as it came.
    return new Promise<void>((resolve, reject) => {
      session.defaultSession.headersListener!.listener({ method, frame, responseHeaders: headers }, (changes) => {
        const changed = changes.responseHeaders
        // `HTTP/1.1 204 No Content` gives 204. Without a status line, the received code stays.
        const responseCode = Number(changes.statusLine?.split(' ')[1] ?? paused.responseStatusCode)
        cdp
          .send(
            'Fetch.continueResponse',
            changed
              ? {
                  requestId,
                  responseCode,
                  responseHeaders: Object.entries(changed).flatMap(([name, all]) =>
                    all.map((value) => ({ name, value })),
                  ),
                }
              : { requestId },
          )
          .then(() => resolve(), reject)
      })
    })
  }
}

/** The part of the extensions' API that `inExtension` uses here. */
declare const chrome: {
  tabs: {
    query: (filter: object) => Promise<{ id: number; url?: string }[]>
    setZoom: (id: number, factor: number) => Promise<void>
  }
}
