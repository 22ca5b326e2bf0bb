/*
 * Installs a patch over the running program's files and restarts it. `applyHotFix` takes the
 * page's wish, but the patch's address and hash come from the service's answer. The archive is
 * downloaded, then unpacked into the application folder, and the restart follows only if `mayQuit`
 * agrees. A failed download or unpacking ends the run, with reports to the page and the log along
 * the way.
 */
import { homedir, release } from 'node:os'
import { join } from 'node:path'
import { app, net, type BrowserWindow } from '#electron'
import type { HostMessages, HotFixInfo } from './channels'
import { requireHttps, endpoints } from './endpoints'
import { logFolder } from './folders'
import { log } from './log'
import { applyArchive } from './patchArchive'
import { PatchDownloader } from './patchDownloader'
import { anyWindow, mayQuit, sendToPage } from './window'

type EventType = HostMessages['hotfix-notify-event'][0]['type']

const notify = (message: string, finish = false) => sendToPage('updateNotify', { message, finish })

/** Asks the service which patch to install. A patch replaces program files, so the page's own data aren't trusted. */
async function askForPatch(token: string) {
  const { baseurl } = await endpoints()
  // Checked before the request, since that carries the token and its answer decides which files
  // get replaced.
  requireHttps(baseurl)
  const reply = await net.fetch(`${baseurl}/api/hotfix/getHotFixInfo?version=${app.getVersion()}`, {
    headers: { token, accept: 'application/json' },
    signal: AbortSignal.timeout(30_000),
  })
  if (!reply.ok) throw new Error(`${reply.status} ${reply.statusText}`)
  const { Data } = (await reply.json()) as { Data?: HotFixInfo | null }
  // A missing or null `Data` ends here too, and `apply` reports it as a failed download.
  if (!Data?.enable) throw new Error('The service offers no patch for this version')
  return Data
}

/**
 * Without a window nothing is installed and no error is raised.
 */
export async function applyHotFix(wanted: HotFixInfo, token: string) {
  log.info('apply-hotfix', wanted)
  const window = anyWindow()
  if (window) await new HotFix(window).apply(wanted, token)
}

class HotFix {
  constructor(readonly window: BrowserWindow) {}

  async apply(wanted: HotFixInfo, token: string) {
    // The digits at the end of the version. The pattern also matches an empty string, so `exec`
    // never returns null: `1.4.12` gives `12`, `1.4.0-beta` gives no digits.
    const installed = /\d*$/.exec(app.getVersion())![0]
    // With version info `1.4`, installed `12` and patch `15` this gives `1.4-12to15`.
    const step = `${wanted.versionInfo}-${installed}to${wanted.patchInfo}`
    log.info('start update ', step)
    this.notifyEvent('init')
    notify('开始更新')

    let archive: string
    // Holds the page's wish until the service answers, so that an early failure can still name a
    // version and patch.
    let patch = wanted
    try {
      patch = await askForPatch(token)
      log.info('remote patch Info ', JSON.stringify(patch))
      log.info('download url ', patch.patchLocation)
      archive = await new PatchDownloader(this.window).down(patch.patchLocation, patch.patchHashCode)
    } catch (error) {
      return this.#reportDownload(error as Error, patch, join(logFolder(), `${step}.log`))
    }
    await this.#install(archive, patch)
  }

  notifyEvent(message: string, type: EventType = 'info', data: unknown = null) {
    sendToPage('hotfix-notify-event', { type, message, data })
  }

  async #install(archive: string, { versionInfo, patchInfo }: HotFixInfo) {
    const folder = app.getAppPath()
    notify('下载完成')
    this.notifyEvent(`down load complete to location ${archive}`)
    log.info('zip file download finished prepare to deCompress')
    log.info('Decompress to ', folder)
    this.notifyEvent(`decompress to dir ${folder}`)
    try {
      await applyArchive(archive, folder, (position, count) => {
        notify('补丁解压中')
        log.info(`Extracted file ${position} of ${count}`)
      })
    } catch (error) {
      const { message } = error as Error
      log.error('zip decompress error ', message)
      notify('解压失败')
      return this.notifyEvent(`compress with err ${message}`, 'error', { message })
    }
    // Sent before the question about quitting, because the files are already replaced whatever the
    // answer.
    sendToPage('hot-fix-success', { version: versionInfo, patch: patchInfo })
    log.info('zip decompress finished reloading')
    this.notifyEvent('compress complete prepare to relaunch', 'success')
    if (!(await mayQuit())) {
      log.info('the patch counts from the next start')
      return notify('补丁将在下次启动时生效', true)
    }
    notify('正在重启', true)
    // `relaunch` only arranges the new start at exit; `quit` brings that exit about.
    app.relaunch()
    app.quit()
  }

  #reportDownload(error: Error, { versionInfo, patchInfo }: HotFixInfo, logFile: string) {
    const { message } = error
    notify('下载失败')
    log.error('download with error ', message)
    this.notifyEvent(`download with err ${message}`, 'error', { message })
    sendToPage('hot-fix-error', {
      version: versionInfo,
      patchInfo,
      errInfo: message,
      collectedSystemInfo: {
        platform: process.platform,
        release: release(),
        errorInfo: message,
        homeDir: homedir(),
        dirname: app.getAppPath(),
        logFile,
        appHome: app.getPath('home'),
        appPath: app.getAppPath(),
      },
    })
  }
}
