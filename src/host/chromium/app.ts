/*
 * Starts the browser that the host works with and ends both together, under the names of
 * Electron's `app`. `whenReady` launches Chromium with a profile below `userData`, and its later
 * steps need that browser. Closing the last window only emits `window-all-closed`. The process
 * ends through `quit`, which a listener of `before-quit` can cancel, or directly through `exit`;
 * `relaunch` just sets a flag that `exit` reads at its end.
 */
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from 'puppeteer-core'
import { launch } from './browser'
import { CancellableEvent } from './contents'
import { beFirst } from './firstInstance'
import { freeProfile } from './profile'
import { screen } from './screen'
import { session } from './session'
import { BrowserWindow, offerFirstTarget, refuseForeignWindows } from './window'

interface AppEvents {
  'window-all-closed': []
  'before-quit': [event: CancellableEvent]
  activate: []
  'second-instance': []
}

const folder = import.meta.dirname
const description = () =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as { productName: string; version: string }

/**
 * An empty variable counts as missing too. `.config` in the home folder is the last resort, on
 * Linux as well as on Windows without `APPDATA`.
 */
const appData = () =>
  process.env.XDG_CONFIG_HOME ||
  {
    win32: process.env.APPDATA,
    darwin: join(homedir(), 'Library', 'Application Support'),
  }[process.platform as string] ||
  join(homedir(), '.config')

class App extends EventEmitter<AppEvents> {
  readonly isPackaged = false
  #browser?: Browser
  #again = false
  #ending = false

  getName() {
    return description().productName
  }
  getVersion() {
    return description().version
  }
  getAppPath() {
    return folder
  }
  setAppUserModelId(_id: string) {}

  getPath(kind: 'home' | 'appData' | 'userData' | 'temp' | 'downloads' | 'documents' | 'desktop') {
    return {
      home: homedir(),
      appData: appData(),
      userData: join(appData(), this.getName()),
      temp: tmpdir(),
      downloads: join(homedir(), 'Downloads'),
      documents: join(homedir(), 'Documents'),
      desktop: join(homedir(), 'Desktop'),
    }[kind]
  }

  requestSingleInstanceLock() {
    return beFirst(this.getPath('userData'), () => this.emit('second-instance'))
  }

  async whenReady() {
    const profile = freeProfile(join(this.getPath('userData'), 'Chromium'))
    this.#browser = await launch(profile, this.getName())
    const [page] = await this.#browser.pages()
    await screen.read(page!)
    offerFirstTarget(page!.target())
    refuseForeignWindows(this.#browser)
    await session.defaultSession.followPages()
    this.#endWithLastWindow(this.#browser)
    // `launch` turns off puppeteer's own handling of these signals, so that they come here and
    // `before-quit` is emitted first.
    for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => this.quit())
  }

  quit() {
    const event = new CancellableEvent()
    this.emit('before-quit', event)
    if (!event.defaultPrevented) this.exit(0)
  }

  exit(code: number) {
    // A second call of `close` would kill the browser.
    if (this.#ending) return
    this.#ending = true
    const end = () => {
      // The successor starts only when this process is done with its browser. `execPath` replaces
      // the first argument, hence the `slice`.
      if (this.#again)
        spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], { detached: true, stdio: 'inherit' })
      process.exit(code)
    }
    // Wait until Chromium has closed: only then are all data of the pages stored on the disk.
    setTimeout(end, 20_000)
    // Without a browser this ends at once. A failed `close` ends the process too, and the timer
    // covers one that never settles.
    Promise.resolve(this.#browser?.close()).then(end, end)
  }

  relaunch() {
    this.#again = true
  }

  #endWithLastWindow(browser: Browser) {
    // Targets of other kinds are destroyed as well, so `check` counts the windows, and this flag
    // lets `window-all-closed` be emitted only once.
    let open = true
    const check = () => {
      if (!open || BrowserWindow.getAllWindows().length) return
      open = false
      this.emit('window-all-closed')
    }
    // Let the window send its own events first.
    browser.on('targetdestroyed', () => setTimeout(check, 50))
    browser.once('disconnected', () => setTimeout(check, 50))
  }
}

export const app = new App()
