import type { AppUpdater } from 'electron-updater'
import { app } from '#electron'
import { requireHttps, endpoints } from './endpoints'
import { mayQuit, sendRendererLog, sendToPage } from './window'

const installDelay = 2000

type Updater = Pick<AppUpdater, 'checkForUpdates' | 'quitAndInstall' | 'on'>

function tellFailure(reason: string, message = '下载失败') {
  sendRendererLog(reason)
  sendToPage('updateNotify', { message, finish: false })
}

/**
 * Reports the updater's progress to the page and installs a downloaded release. Returns a function that starts the
 * check.
 */
export function followUpdater(updater: Updater) {
  let sent = 0
  updater.on('error', (error) => tellFailure(`${error}`))
  updater.on('checking-for-update', () => console.log('获取版本信息:'))
  updater.on('update-not-available', () => tellFailure('The release feed has no other release', '暂无可下载的版本'))
  updater.on('update-available', () => sendRendererLog('这里是必然的,前面就已经检查过了'))
  updater.on('download-progress', (progress) => {
    if (progress.transferred <= sent) return
    sent = progress.transferred
    sendToPage('downloadProgress', progress)
  })
  updater.on('update-downloaded', (release) => {
    sendRendererLog(release)
    // If the user refuses because of unsaved input, the release is installed when he closes the client.
    setTimeout(async () => (await mayQuit()) && updater.quitAndInstall(), installDelay)
  })
  return async () => {
    sent = 0
    const result = await updater.checkForUpdates()
    // The full result has promises, which can't be sent to the page.
    sendRendererLog(result && { isUpdateAvailable: result.isUpdateAvailable, updateInfo: result.updateInfo })
  }
}

let check: (() => Promise<void>) | undefined

export async function checkForUpdate() {
  if (!check) {
    const autoUpdater = app.isPackaged ? (await import('electron-updater')).default.autoUpdater : undefined
    // A client that was unpacked from an archive has no installer that could replace it.
    if (!autoUpdater?.isUpdaterActive())
      return tellFailure('Not installed', '此客户端未经安装，无法自动更新：请用新版本替换其所在文件夹，再重新启动')
    const { releaseFeed } = await endpoints()
    try {
      if (releaseFeed) autoUpdater.setFeedURL({ provider: 'generic', url: requireHttps(releaseFeed) })
    } catch (error) {
      return tellFailure(`${error}`)
    }
    // The service may name an older release to take back a faulty one.
    autoUpdater.allowDowngrade = true
    check = followUpdater(autoUpdater)
  }
  // The listener for "error" has already reported the failure.
  await check().catch(() => {})
}
