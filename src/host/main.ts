/*
 * Runs the client from launch to exit. While the module loads, it registers the page scheme, the
 * handler tree and the quit events; `start` then takes the single-instance lock, waits for
 * Electron, connects the page's channels to their handlers and opens the window last. A quit is
 * held back in `before-quit` until letters and WhatsApp are dealt with, and `app.exit` then ends
 * the process.
 */
import { app, BrowserWindow, globalShortcut, session } from '#electron'
import { detectChromium, getPuppeteerPath, installChrome } from './browserRuntime'
import { applyHotFix } from './hotfix'
import { answer, answerWindow, listen, registerIpcHandlers } from './ipc'
import { log, startLog } from './log'
import { setApplicationMenu } from './menus'
import { ipcHandlerTree } from './operations'
import { rememberSavedFiles } from './outside'
import { developmentServer } from './ownPages'
import { registerPageScheme, servePages } from './pageScheme'
import { permitOwnRequests } from './permissionHeaders'
import { checkWhatsAppProcess } from './processes'
import { proxyManager } from './proxy'
import { waitForLetters, sendMail } from './smtp'
import { setLanguage } from './texts'
import { checkForUpdate } from './updates'
import { callWhatsapp, endWhatsapp, servesAnother, startWhatsapp } from './whatsapp'
import {
  cancelCloseCheck,
  focusWindow,
  createWindow,
  fitToScreen,
  getMainWindow,
  hearUnsaved,
  mainWindowOptions,
  mayQuit,
  openWindow,
  sendToWindow,
} from './window'

const cleaningLimit = 15_000

// Electron accepts privileged schemes only before its `ready` event, so this can't wait for
// `start`.
registerPageScheme()
registerIpcHandlers(ipcHandlerTree)
log.info('preload', mainWindowOptions.webPreferences.preload)
setApplicationMenu(() => app.quit())

app.on('window-all-closed', async () => {
  globalShortcut.unregisterAll()
  if (process.platform !== 'darwin') return app.quit()
  // `app.exit` fires no `before-quit`, so the letters must be awaited here, too.
  await waitForLetters()
  app.exit(0)
})

app.on('before-quit', async (event) => {
  // Has to come before the first `await`, since Electron doesn't wait for the promise of a
  // handler. If `mayQuit` refuses afterwards, the client just stays open.
  event.preventDefault()
  // Only macOS can quit the client while windows are still open. On other systems, they have been closed before.
  if (process.platform === 'darwin' && !(await mayQuit())) return
  log.info('退出前清理Chrome进程')
  await waitForLetters()
  const limit = new Promise((resolve) => setTimeout(resolve, cleaningLimit))
  // The process check runs even if `endWhatsapp` fails, and a failure is only logged. The exit
  // below is therefore reached at most 15 seconds after the letters are done.
  await Promise.race([endWhatsapp().finally(checkWhatsAppProcess), limit]).catch((error: Error) => log.error(error))
  app.exit(0)
})

app.on('activate', () => {
  if (BrowserWindow.getAllWindows().length === 0) void createWindow()
})

function openDeveloperTools() {
  for (const window of BrowserWindow.getAllWindows()) window.webContents.openDevTools()
}

async function start() {
  // WhatsApp allows only one client on a machine.
  if (!(await app.requestSingleInstanceLock())) {
    log.warn('Velmora is open already: its window comes forward')
    return app.exit(0)
  }
  app.on('second-instance', focusWindow)
  await app.whenReady()
  // Until here the log goes only to the console, so a second instance, which has left above,
  // writes nothing to `main.log`.
  startLog()
  await proxyManager.init()

  listen('check-update', checkForUpdate)
  listen('apply-hotfix', applyHotFix)
  listen('reload_window', () => getMainWindow()?.webContents.reload())
  listen('cancel-close-check', cancelCloseCheck)
  listen('open-newBrowser', openWindow)
  listen('language', setLanguage)
  listen('unsaved', hearUnsaved)

  if (!globalShortcut.isRegistered('shift+alt+f12')) {
    log.info('注册shift+alt+f12')
    globalShortcut.register('shift+alt+f12', openDeveloperTools)
  }
  fitToScreen()
  app.setAppUserModelId('沃岚德Velmora')

  answer('detect-chromium', detectChromium)
  answer('download-chromium', installChrome)
  answer('get-puppeteer-path', getPuppeteerPath)
  answerWindow('is-main-window', (window) => getMainWindow()?.webContents === window)
  answerWindow('whatsapp-start', startWhatsapp)
  answer('whatsapp-call', callWhatsapp)
  answerWindow('check-whatsapp-process', async (window) => {
    if (servesAnother(window)) return
    await endWhatsapp().catch((error: Error) => log.warn(error))
    await checkWhatsAppProcess()
  })
  answer('send-mail', sendMail)

  permitOwnRequests(session.defaultSession)
  rememberSavedFiles(session.defaultSession, (name, page) => sendToWindow(page, 'download-failed', name))
  // Without a development server the start page has an `app:` address, so the scheme needs its
  // handler before the window opens.
  if (!developmentServer) servePages()
  await createWindow()
}

start().catch((error: Error) => {
  log.error(error)
  app.exit(1)
})
