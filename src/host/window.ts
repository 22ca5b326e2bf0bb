import { join } from 'node:path'
import { app, BrowserWindow, dialog, screen, type WebContents } from '#electron'
import type { HostMessages } from './channels'
import { log } from './log'
import { installContextMenus } from './menus'
import { openOutside } from './outside'
import { isOwnPage, startPage } from './ownPages'
import { waitForLetters } from './smtp'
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

/** The main window or, if it is closed, another one. */
export const anyWindow = () => mainWindow ?? BrowserWindow.getAllWindows()[0]

/** Sends a message to all windows. */
export function sendToPage<Channel extends keyof HostMessages>(channel: Channel, ...values: HostMessages[Channel]) {
  for (const { webContents } of BrowserWindow.getAllWindows()) webContents.send(channel, ...values)
}

/** Sends a message to one window if it is still open. */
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

/** Shows the open window when the user starts the client again. */
export function focusWindow() {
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

/** Makes a window that shows only the client's own pages. All other addresses open in the browser. */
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
  // Without a page, the window has no buttons, not even one to reload it.
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    log.error('The page has ended:', reason)
    window.webContents.reload()
  })
  window.on('unresponsive', () => void offerReload(window))
  keepUnsaved(window)
  return window
}

const hanging = new WeakSet<BrowserWindow>()

/** Asks whether to reload a page that hangs: its own buttons no longer work. */
async function offerReload(window: BrowserWindow) {
  if (hanging.has(window)) return
  hanging.add(window)
  const { response } = await ask(window, t('窗口没有响应。'), t('重新加载会丢失尚未保存的内容。'), {
    buttons: [t('等待'), t('重新加载')],
    defaultId: 0,
  })
  hanging.delete(window)
  if (response === 1) window.webContents.forcefullyCrashRenderer()
}

/** Asks the user before a page with unsaved input is closed or reloaded. */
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

/**
 * Asks the user. For a question that appears by itself, "cancel" should be the default, because the user may be typing.
 */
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
/** Receives a page's answer to `closing`. */
export const hearUnsaved = (unsaved: boolean) => takeAnswer?.(unsaved)

/** Whether a page has unsaved input. A page that doesn't answer, as behind a print dialog, counts as one that has. */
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
/** Asks one group of windows after the other, because the answers don't say which question they belong to. */
const holdUnsaved = (windows: BrowserWindow[]) => (asked = asked.then(() => askPages(windows)))

async function askToQuit() {
  if (!(await holdUnsaved(BrowserWindow.getAllWindows()))) return true
  const { response } = await ask(anyWindow()!, t('有内容尚未保存，将会丢失。确定继续吗？'), undefined, { defaultId: 0 })
  return response === 1
}

let quitting: Promise<boolean> | undefined

/**
 * Whether the client may close all windows. With unsaved input, the user is asked. His consent counts for a minute: if
 * the client still runs after that, the update that wanted to end it has failed.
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
    await waitForLetters()
    window.destroy()
  } finally {
    asking = false
  }
}

/** The position of a further window, a little beside the others, so that the user notices it. */
function besideOthers() {
  const { width, height } = screen.getPrimaryDisplay().workAreaSize
  const step = 28 * BrowserWindow.getAllWindows().length
  const place = (space: number, size: number) =>
    Math.max(0, Math.min(Math.round((space - size) / 2) + step, space - size))
  return { x: place(width, mainWindowOptions.width), y: place(height, mainWindowOptions.height) }
}

/** Opens a further window with a page of its own. */
export async function openWindow({ url }: { url: string }) {
  log.info('open-newBrowser', url)
  if (!isOwnPage(url)) return log.warn('Not a page of the client:', url)
  const window = makeWindow(besideOthers())
  window.once('ready-to-show', () => window.show())
  await window.loadURL(url)
}
