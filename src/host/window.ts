import { join } from 'node:path'
import { app, BrowserWindow, dialog, screen, type WebContents } from '#electron'
import type { HostMessages } from './channels'
import { log } from './log'
import { installContextMenus } from './menus'
import { openOutside } from './outside'
import { isOwnPage, startPage } from './ownPages'
import { lettersSent } from './smtp'
import { t } from './texts'
import { fullWidth, sizeFor, zoomFor } from './windowSize'

export const mainWindowOptions = {
  width: fullWidth,
  height: 860,
  minWidth: fullWidth,
  minHeight: 860,
  useContentSize: true,
  icon: join(app.getAppPath(), 'favicon.ico'),
  frame: false,
  hasShadow: true,
  resizable: true,
  show: false,
  webPreferences: {
    preload: join(app.getAppPath(), 'preload.cjs'),
    backgroundThrottling: false,
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
    zoomFactor: undefined as number | undefined,
  },
}

let mainWindow: BrowserWindow | undefined
let skipCloseCheck = false

export const getMainWindow = () => mainWindow

/** The main window, or one that has outlived it. */
export const anyWindow = () => mainWindow ?? BrowserWindow.getAllWindows()[0]

/** Tells every window: the user waits in the one that asked. */
export function sendToPage<Channel extends keyof HostMessages>(channel: Channel, ...values: HostMessages[Channel]) {
  for (const { webContents } of BrowserWindow.getAllWindows()) webContents.send(channel, ...values)
}

/** Tells one window, unless it has closed meanwhile. */
export function sendToWindow<Channel extends keyof HostMessages>(
  contents: WebContents,
  channel: Channel,
  ...values: HostMessages[Channel]
) {
  const open = BrowserWindow.getAllWindows().some(({ webContents }) => webContents === contents)
  if (open) contents.send(channel, ...values)
}

const closedListeners: ((contents: WebContents) => void)[] = []
export const onWindowClosed = (listener: (contents: WebContents) => void) => void closedListeners.push(listener)

/** Somebody has started the client once more. */
export function comeForward() {
  const window = anyWindow()
  if (window?.isMinimized()) window.restore()
  window?.focus()
}

export const sendRendererLog = (value: unknown) => sendToPage('rendererLog', value)

export function cancelCloseCheck() {
  log.info('有更新，主进程将取消窗口关闭时检查')
  skipCloseCheck = true
}

export function fitToScreen() {
  const workArea = screen.getPrimaryDisplay().workAreaSize
  log.info('work area width', workArea.width)
  const { width, height } = sizeFor(workArea)
  Object.assign(mainWindowOptions, { width, height, minWidth: width, minHeight: height })
}

/** A window of the client, which never shows anything but the client's own pages. */
function makeWindow(place?: { x: number; y: number }) {
  const window = new BrowserWindow({ ...structuredClone(mainWindowOptions), ...place })
  const openInBrowser = (address: string) => {
    openOutside(address).catch((error: Error) => log.warn(error.message))
  }
  const { webContents } = window
  window.once('closed', () => closedListeners.forEach((listener) => listener(webContents)))
  webContents.setWindowOpenHandler(({ url }) => {
    openInBrowser(url)
    return { action: 'deny' }
  })
  window.webContents.on('will-navigate', (event) => {
    if (isOwnPage(event.url)) return
    event.preventDefault()
    openInBrowser(event.url)
  })
  // Without its page the window has neither buttons nor a key to load it again.
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    log.error('The page has ended:', reason)
    window.webContents.reload()
  })
  window.on('unresponsive', () => void helpHanging(window))
  keepUnsaved(window)
  return window
}

const hanging = new WeakSet<BrowserWindow>()

/** A page that hangs has no button that works, not even the one that closes its window. */
async function helpHanging(window: BrowserWindow) {
  if (hanging.has(window)) return
  hanging.add(window)
  const { response } = await ask(window, t('窗口没有响应。'), t('重新加载会丢失尚未保存的内容。'), {
    buttons: [t('等待'), t('重新加载')],
    defaultId: 0,
  })
  hanging.delete(window)
  if (response === 1) window.webContents.forcefullyCrashRenderer()
}

/** A page with unsaved input stays until the user agrees, whether its window closes or it is loaded anew. */
function keepUnsaved(window: BrowserWindow) {
  let closing = false
  let agreed = false
  window.on('close', (event) => queueMicrotask(() => (closing = !event.defaultPrevented)))
  const leave = () => {
    if (closing) return window.destroy()
    agreed = true
    window.webContents.reload()
  }
  window.webContents.on('will-prevent-unload', (event) => {
    if (agreed) event.preventDefault()
    else {
      void ask(window, t('有内容尚未保存，将会丢失。确定继续吗？')).then(({ response }) => {
        if (response === 1) leave()
        closing = false
      })
    }
    agreed = false
  })
}

export async function createWindow() {
  const window = (mainWindow = makeWindow())
  window.once('ready-to-show', () => {
    const factor = mainWindowOptions.minWidth < fullWidth ? zoomFor(screen.getPrimaryDisplay().workAreaSize.width) : 1
    window.webContents.setZoomFactor(factor)
    mainWindowOptions.webPreferences.zoomFactor = factor
    window.show()
  })
  window.on('close', (event) => {
    if (skipCloseCheck) return
    event.preventDefault()
    void askToClose(window)
  })
  window.on('closed', () => {
    mainWindow = undefined
  })
  installContextMenus(window)
  await window.loadURL(startPage)
}

/** A question that comes by itself has the harmless answer as its default: somebody may be typing. */
const ask = (window: BrowserWindow, message: string, detail?: string, more?: { buttons?: string[]; defaultId: 0 }) =>
  dialog.showMessageBox(window, {
    type: 'info',
    title: t('提示'),
    message,
    detail,
    buttons: [t('取消'), t('确认')],
    cancelId: 0,
    ...more,
  })

let takeAnswer: ((unsaved: boolean) => void) | undefined
/** Takes a page's answer. */
export const hearUnsaved = (unsaved: boolean) => takeAnswer?.(unsaved)

/** Asks the pages of these windows. One that is silent, behind a print dialog or busy, may hold anything. */
const askPages = (windows: BrowserWindow[]) =>
  new Promise<boolean>((resolve) => {
    const open = windows.filter((window) => BrowserWindow.getAllWindows().includes(window))
    let silent = open.length
    takeAnswer = (unsaved) => {
      if (unsaved || !--silent) resolve(unsaved)
    }
    setTimeout(() => resolve(open.length > 0), 1500)
    for (const { webContents } of open) webContents.send('closing', '')
  })

let asked = Promise.resolve(false)
/** One question waits for the other: their answers look the same. */
const holdUnsaved = (windows: BrowserWindow[]) => (asked = asked.then(() => askPages(windows)))

async function askToQuit() {
  if (!(await holdUnsaved(BrowserWindow.getAllWindows()))) return true
  const { response } = await ask(anyWindow()!, t('有内容尚未保存，将会丢失。确定继续吗？'), undefined, { defaultId: 0 })
  return response === 1
}

let quitting: Promise<boolean> | undefined

/**
 * Before all windows go at once, the user agrees if something typed goes with them. Whoever has agreed isn't asked again,
 * unless the client is still there a minute later: the update that wanted to end it has failed.
 */
export async function mayQuit() {
  quitting ??= askToQuit()
  const agreed = await quitting
  if (agreed) setTimeout(() => (quitting = undefined), 60_000).unref()
  else quitting = undefined
  return agreed
}

let asking = false

async function askToClose(window: BrowserWindow) {
  if (asking) return
  asking = true
  try {
    const loss = (await holdUnsaved([window])) ? t('有内容尚未保存，将会丢失。') : undefined
    const answer = await ask(window, t('确定要关闭吗？'), loss)
    sendRendererLog(answer)
    if (answer.response !== 1) return
    log.info('before closing')
    sendToWindow(window.webContents, 'appWillQuit', '')
    await lettersSent()
    window.destroy()
  } finally {
    asking = false
  }
}

/** A further window stands a little off the others, or nobody would see that it has come. */
function besideOthers() {
  const { width, height } = screen.getPrimaryDisplay().workAreaSize
  const step = 28 * BrowserWindow.getAllWindows().length
  const place = (space: number, size: number) =>
    Math.max(0, Math.min(Math.round((space - size) / 2) + step, space - size))
  return { x: place(width, mainWindowOptions.width), y: place(height, mainWindowOptions.height) }
}

/** A further, independent copy of the user interface. */
export async function openWindow({ url }: { url: string }) {
  log.info('open-newBrowser', url)
  if (!isOwnPage(url)) return log.warn('Not a page of the client:', url)
  const window = makeWindow(besideOthers())
  window.once('ready-to-show', () => window.show())
  await window.loadURL(url)
}
