/**
 * Replaces the module `electron` in tests and on machines without Electron. It has the functions that the host uses,
 * and runs them with an installed Chromium.
 */
import { spawn } from 'node:child_process'
import { getBrowser, inExtension, quietly } from './browser'
import { showMenu, showMessageBox, type MessageBox } from './pageScripts'
import { screen } from './screen'
import { shortcuts, type BrowserWindow } from './window'

export { app } from './app'
export { ipcMain } from './ipc'
export { protocol } from './protocol'
export { screen }
export { session, type DownloadItem, type Session } from './session'
export { BrowserWindow } from './window'
export type { WebContents, WebFrameMain } from './contents'

export const net = { fetch }

/** Shows a message box in a small window of its own, because a page that hangs can't show it. */
async function showBeside(box: MessageBox) {
  const known = new Set(getBrowser().targets())
  const [width, height] = [560, 300]
  const room = screen.getPrimaryDisplay().workAreaSize
  const place = { left: Math.round((room.width - width) / 2), top: Math.round((room.height - height) / 2) }
  await inExtension((options) => chrome.windows.create({ type: 'popup', url: 'about:blank', ...options }), {
    width,
    height,
    ...place,
  })
  const target = await getBrowser().waitForTarget((found) => found.type() === 'page' && !known.has(found))
  const page = await target.page()
  try {
    await page!.evaluate((title = '') => void (document.title = title), box.title)
    return await page!.evaluate(showMessageBox, box)
  } finally {
    quietly(page!.close())
  }
}

/** The part of the extensions' API that `inExtension` uses here. */
declare const chrome: { windows: { create: (options: object) => Promise<unknown> } }

export const dialog = {
  async showMessageBox(window: BrowserWindow, box: MessageBox & { type: string }) {
    const { webContents } = window
    const answer = webContents.hangs ? showBeside(box) : webContents.inPreload(showMessageBox, box)
    // If the page is reloaded, the message box disappears: this counts as "cancel".
    return { response: await answer.catch(() => box.cancelId), checkboxChecked: false }
  },
}

const openers: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
}

export const shell = {
  beep: () => {
    process.stdout.write('\x07')
  },
  openExternal: (address: string) =>
    new Promise<void>((resolve, reject) => {
      const [program, ...values] = openers[process.platform] ?? ['xdg-open']
      spawn(program!, [...values, address], { detached: true, stdio: 'ignore' })
        .once('spawn', resolve)
        .once('error', reject)
    }),
}

export const globalShortcut = {
  isRegistered: (keys: string) => shortcuts.has(keys),
  register: (keys: string, action: () => void) => shortcuts.set(keys, action),
  unregisterAll: () => shortcuts.clear(),
}

export interface MenuItemConstructorOptions {
  label: string
  accelerator?: string
  role?: 'copy' | 'pasteAndMatchStyle' | 'paste' | 'cut' | 'selectAll' | 'delete' | 'editMenu'
  submenu?: MenuItemConstructorOptions[]
  click?: () => void
}

export class Menu {
  static buildFromTemplate = (items: MenuItemConstructorOptions[]) => new Menu(items)
  /** Does nothing: only macOS shows such a menu, and there Chromium has its own. */
  static setApplicationMenu(_menu: Menu | null) {}

  constructor(readonly items: MenuItemConstructorOptions[]) {}

  popup({ window, callback }: { window: BrowserWindow; callback: () => void }) {
    quietly(this.#show(window).finally(callback))
  }

  async #show({ webContents }: BrowserWindow) {
    const { x, y } = webContents.pointer
    const item =
      this.items[
        await webContents.inPreload(
          showMenu,
          this.items.map(({ label }) => label),
          x,
          y,
        )
      ]
    item?.click?.()
    if (item?.role) await webContents.edit(item.role)
  }
}
