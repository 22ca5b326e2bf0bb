import { EventEmitter } from 'node:events'
import type { Browser, Protocol, Target } from 'puppeteer-core'
import { getBrowser, quietly } from './browser'
import { WebContents, type CancellableEvent } from './contents'
import { screen } from './screen'

interface WindowEvents {
  'ready-to-show': []
  close: [event: CancellableEvent]
  closed: []
  unresponsive: []
}

interface WindowOptions {
  width: number
  height: number
  /** The position. Without it, the window opens in the middle of the screen. */
  x?: number
  y?: number
  show: boolean
  webPreferences: { preload: string }
}

const windows = new Set<BrowserWindow>()
const focus: { window?: BrowserWindow } = {}
let firstTarget: Target | undefined
let opening = 0

/** Keyboard shortcuts, which work only while a window has the focus. */
export const shortcuts = new Map<string, () => void>()

/** Whether this is a window of the browser itself, such as its history. The print preview doesn't count. */
const isBrowsers = (target: Target) => /^(chrome:(?!\/\/print\/)|view-source:)/.test(target.url())

/**
 * Closes windows that a page has opened (the host opens their addresses in the browser), and those of the browser
 * itself.
 */
export function refuseForeignWindows(browser: Browser) {
  const refuse = (target: Target) => quietly(target.createCDPSession().then((cdp) => cdp.send('Page.close')))
  browser.on('targetcreated', (target) => {
    if (target.type() === 'page' && (target.opener() || isBrowsers(target)) && !opening) refuse(target)
  })
  // A new tab gets its address only after it was created.
  browser.on('targetchanged', (target) => {
    if (target.type() === 'page' && isBrowsers(target)) refuse(target)
  })
}

/** The browser starts with an empty window. The host's first window uses it. */
export const offerFirstTarget = (target: Target) => {
  firstTarget = target
}

async function openTarget() {
  if (firstTarget) {
    const target = firstTarget
    firstTarget = undefined
    return target
  }
  const [opener] = windows
  const known = new Set(getBrowser().targets())
  opening++
  try {
    await opener!.webContents.inPreload(() => {
      open('about:blank', '_blank', 'popup,noopener')
    })
    return await getBrowser().waitForTarget((target) => target.type() === 'page' && !known.has(target))
  } finally {
    opening--
  }
}

export class BrowserWindow extends EventEmitter<WindowEvents> {
  static getAllWindows = () => [...windows]
  static getFocusedWindow = () => focus.window ?? null

  readonly webContents: WebContents
  #maximized = false
  #minimized = false

  constructor(readonly options: WindowOptions) {
    super()
    this.webContents = new WebContents(openTarget(), options.webPreferences.preload)
    this.webContents.once('loaded', () => this.emit('ready-to-show'))
    this.webContents.on('closing', (event) => this.emit('close', event))
    this.webContents.on('hanging', () => this.emit('unresponsive'))
    this.webContents.once('gone', () => {
      windows.delete(this)
      if (focus.window === this) focus.window = undefined
      this.emit('closed')
    })
    this.webContents.on('signal', ({ kind, channel }) => {
      if (kind === 'focus') focus.window = this
      if (kind === 'blur' && focus.window === this) focus.window = undefined
      if (kind === 'key') shortcuts.get(channel)?.()
      if (kind === 'resize' || kind === 'blur') quietly(this.#readState())
    })
    windows.add(this)
    this.#place(options)
    if (!options.show) this.minimize()
  }

  loadURL(address: string) {
    return this.webContents.loadURL(address)
  }

  /**
   * Shows the window. If the page is as large as the screen, the window is maximised, or its frame would lie outside.
   */
  show() {
    const { width, height } = screen.getPrimaryDisplay().workAreaSize
    const fills = this.options.width >= width && this.options.height >= height
    this.#setBounds({ windowState: 'normal' })
    if (fills) this.maximize()
    this.focus()
  }

  focus() {
    quietly(this.webContents.run(({ cdp }) => cdp.send('Page.bringToFront')))
  }

  minimize() {
    this.#setBounds({ windowState: 'minimized' })
  }
  isMinimized() {
    return this.#minimized
  }

  restore() {
    this.#minimized = false
    this.#setBounds({ windowState: 'normal' })
    if (this.#maximized) this.maximize()
  }

  isMaximized() {
    return this.#maximized
  }

  maximize() {
    this.#maximized = true
    this.#setBounds({ windowState: 'maximized' })
  }

  unmaximize() {
    this.#maximized = false
    this.#setBounds({ windowState: 'normal' })
  }

  close() {
    quietly(this.webContents.run(({ cdp }) => cdp.send('Page.close')))
  }

  destroy() {
    quietly(this.webContents.run(({ cdp, targetId }) => cdp.send('Target.closeTarget', { targetId })))
  }

  #place({ width, height, x, y }: WindowOptions) {
    const { workAreaSize } = screen.getPrimaryDisplay()
    const middle = (space: number, size: number) => Math.max(0, Math.round((space - size) / 2))
    this.#setBounds({
      left: x ?? middle(workAreaSize.width, width),
      top: y ?? middle(workAreaSize.height, height),
    })
    quietly(
      this.webContents.run(async ({ cdp }) => {
        const { windowId } = await cdp.send('Browser.getWindowForTarget')
        await cdp.send('Browser.setContentsSize', { windowId, width, height })
      }),
    )
  }

  #setBounds(bounds: Protocol.Browser.Bounds) {
    quietly(
      this.webContents.run(async ({ cdp }) => {
        const { windowId } = await cdp.send('Browser.getWindowForTarget')
        await cdp.send('Browser.setWindowBounds', { windowId, bounds })
      }),
    )
  }

  async #readState() {
    const { bounds } = await this.webContents.run(({ cdp }) => cdp.send('Browser.getWindowForTarget'))
    this.#minimized = bounds.windowState === 'minimized'
    if (!this.#minimized) this.#maximized = bounds.windowState === 'maximized'
  }
}
