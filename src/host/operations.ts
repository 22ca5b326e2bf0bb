/*
 * Holds the operations that the page can call in the host, as a tree that `main.ts` hands to
 * `registerIpcHandlers`. The `sync` branch returns plain values and acts on the focused window
 * where a window is needed; functions in the `async` branch get the calling page as their first
 * parameter. Paths that come from the page are compared with the WhatsApp folders before the disk
 * is touched.
 */
import { existsSync, rmSync } from 'node:fs'
import { join, resolve, sep } from 'node:path'
import { app, BrowserWindow, shell, type WebContents } from '#electron'
import { retryWhileBusySync } from '../../scripts/busy-files.mjs'
import { browserBuild, executableIn, findChromiumPath } from './browserRuntime'
import type { AsyncOperations, SyncOperations, Tree } from './channels'
import { macRootPath, whatsAppFolder, whatsAppLoginFolder } from './folders'
import { log } from './log'
import { openOutside } from './outside'
import { proxyManager } from './proxy'

/**
 * Puts the sender before the declared parameters: `(address) => Result` becomes `(sender, address)
 * => Result`.
 */
type WithSender<Flat> = {
  [Path in keyof Flat]: Flat[Path] extends (...values: infer Values) => infer Result
    ? (sender: WebContents, ...values: Values) => Result
    : never
}

const focused = () => BrowserWindow.getFocusedWindow()

function packagedChromium() {
  return executableIn(join(app.getAppPath(), '..', 'chromium', 'win64-' + browserBuild), 'win32', 'win64')
}

export const ipcHandlerTree: { sync: Tree<SyncOperations>; async: Tree<WithSender<AsyncOperations>> } = {
  sync: {
    other: {
      getChromiumPath: () => {
        const info = findChromiumPath()
        // A browser counts only if it was found and has a path; otherwise the answer is the one
        // beside the application folder.
        return info?.found && info.exePath ? info.exePath : packagedChromium()
      },
    },
    versions: {
      node: () => process.versions.node,
      electron: () => process.versions.electron ?? '',
      chrome: () => process.versions.chrome ?? '',
    },
    os: { getPlatform: () => process.platform },
    // Only within the folder of WhatsApp logins: checking other paths could contact a server in the network.
    fs: { exists: (path) => resolve(path).startsWith(whatsAppFolder() + sep) && existsSync(path) },
    app: { getPath: (kind) => app.getPath(kind), getVersion: () => app.getVersion() },
    path: { resolve: (path) => resolve(path) },
    shell: { beep: () => shell.beep() },
    browserWindow: {
      minimize: () => focused()?.minimize(),
      close: () => focused()?.close(),
      maximize: () => focused()?.maximize(),
      unmaximize: () => focused()?.unmaximize(),
      // With no focused window the answer is false, and the three calls above do nothing.
      isMaximized: () => focused()?.isMaximized() ?? false,
    },
    // Deletes exactly one folder, the current WhatsApp login; even a folder below it is refused.
    // `rmSync` runs without `force`, so a missing folder is an error as well.
    rmdir: (folder) => {
      if (resolve(folder) !== whatsAppLoginFolder()) throw new Error(`Not the folder of the WhatsApp login: ${folder}`)
      retryWhileBusySync(() => rmSync(folder, { recursive: true }))
      // On Windows, some versions of Node delete nothing, silently, if the user has a Chinese name.
      if (existsSync(folder)) throw new Error(`The folder could not be deleted: ${folder}`)
      return undefined
    },
    whatsApp: {
      getFolderPath: () => {
        log.info('whats app profile folder', whatsAppFolder())
        return whatsAppFolder()
      },
      getMacRootPath: macRootPath,
    },
  },
  async: {
    shell: { openExternal: (_sender, address) => openOutside(address) },
    proxy: { setMode: (_sender, mode) => proxyManager.setMode(mode), getMode: () => proxyManager.getMode() },
  },
}
