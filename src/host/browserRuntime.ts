import { chmodSync, existsSync, readdirSync } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { cpus, homedir } from 'node:os'
import { join } from 'node:path'
import { Browser, computeExecutablePath, install, type BrowserPlatform } from '@puppeteer/browsers'
import type { ChromeDownloadRequest, ChromiumInfo } from './channels'
import { requireHttps, endpoints } from './endpoints'
import { log as mainLog } from './log'
import { sendToPage } from './window'

const log = mainLog.scope('chromium-manage')
export const browserBuild = '146.0.7680.31'
const megabyte = 1024 * 1024

/** The path of the program in the folder of a downloaded browser. */
export const executableIn = (folder: string, platform: string, cftPlatform = '') =>
  join(folder, `chrome-${cftPlatform}`, executables[platform] ?? 'chrome')

const executables: Record<string, string | undefined> = {
  darwin: 'Google Chrome for Testing.app/Contents/MacOS/Google Chrome for Testing',
  win32: 'chrome.exe',
}

function getCacheDirectory() {
  const folder = join(homedir(), '.cache', 'puppeteer')
  log.info('cache directory', folder)
  return folder
}

type Machine = Pick<ChromiumInfo, 'arch' | 'cftPlatform' | 'commonName' | 'hwDetectMethod'>

/** `processor` tells Apple's processors from Intel's even if this process runs in Intel emulation. */
export function describeMachine(platform: string, architecture: string, processor?: string): Machine {
  if (platform === 'darwin') {
    const apple = processor === undefined ? architecture === 'arm64' : processor.includes('Apple')
    const hwDetectMethod = `${processor ?? `process ${architecture}`}: ${apple ? 'Apple' : 'Intel'}`
    return apple
      ? { arch: 'arm64', cftPlatform: 'mac-arm64', commonName: 'mac_arm', hwDetectMethod }
      : { arch: 'x64', cftPlatform: 'mac-x64', commonName: 'mac', hwDetectMethod }
  }
  if (platform === 'win32') {
    const name = architecture === 'x64' ? 'win64' : 'win32'
    return { arch: architecture, cftPlatform: name, commonName: name, hwDetectMethod: '' }
  }
  if (platform === 'linux') {
    return { arch: architecture, cftPlatform: 'linux64', commonName: 'linux', hwDetectMethod: '' }
  }
  return { hwDetectMethod: '' }
}

/** Finds the browser for the WhatsApp client. Returns null if the search itself failed. */
export function findChromiumPath(platform: NodeJS.Platform = process.platform): ChromiumInfo | null {
  log.info('find chromium path')
  const cacheDir = join(homedir(), '.cache', 'puppeteer', 'chrome')
  const machine = describeMachine(platform, process.arch, cpus()[0]?.model)
  const info: ChromiumInfo = { found: false, expectedRevision: browserBuild, platform, cacheDir, ...machine }
  log.info('使用固定版本:', browserBuild, info)
  try {
    if (!existsSync(cacheDir)) {
      log.info('❌ 缓存目录不存在:', cacheDir)
      return info
    }
    const versions = readdirSync(cacheDir)
    const versionFolder = `${info.commonName}-${browserBuild}`
    log.info('找到的版本目录:', versions, '目标目录', versionFolder)
    if (!versions.includes(versionFolder)) {
      log.info('❌ 未找到匹配的版本文件夹')
      return info
    }
    info.exePath = executableIn(join(cacheDir, versionFolder), platform, info.cftPlatform)
    log.info('完整 Chromium 路径:', info.exePath)
    if (!isUsable(info.exePath, platform)) return info
    return { ...info, found: true, versionFolder, versions }
  } catch (error) {
    log.error('❌ 检测路径时出错:', error)
    return null
  }
}

function isUsable(executable: string, platform: string) {
  if (platform !== 'darwin') {
    const there = existsSync(executable)
    log.info(there ? '✅ Chromium 可执行文件存在' : '❌ Chromium 可执行文件不存在')
    return there
  }
  try {
    chmodSync(executable, 0o755)
    log.info('权限修复成功')
    return true
  } catch (error) {
    log.error('权限修复失败', (error as Error).message)
    return false
  }
}

export const detectChromium = () => findChromiumPath()

/** The path of the browser that Puppeteer starts by default. */
export async function getPuppeteerPath() {
  try {
    const { default: puppeteer } = await import('puppeteer')
    return puppeteer.executablePath()
  } catch (error) {
    log.error('no default browser path', error)
    return ''
  }
}

export async function hasFreeSpace(required = 500) {
  try {
    const { bavail, bsize } = await statfs(homedir())
    const free = (bavail * bsize) / megabyte
    log.info('磁盘剩余空间:', `${free.toFixed(2)}MB`)
    if (free >= required) return true
    log.error(`空间不足！需要 ${required}MB, 但只有 ${free.toFixed(2)}MB`)
    return false
  } catch (error) {
    log.error('检查磁盘空间失败:', error)
    return true
  }
}

export const sendStatus = (text: string) => sendToPage('chrome-download-status', text)

/** The address from which browsers are downloaded; its host can be changed in the settings. */
export async function downloadStorage() {
  const { chromeDownloads } = await endpoints()
  return `${requireHttps(chromeDownloads || 'https://edgedl.me.gvt1.com')}/edgedl/chrome/chrome-for-testing`
}

/** Reports the progress of a download at 10 %, 20 % …, and its end, each only once. */
export function installProgress(sendPercent: (percent: number) => void, sendEnd: () => void) {
  let last = -1
  let ended = false
  return (downloaded: number, total: number) => {
    if (total <= 0) return
    const percent = Math.round((downloaded / total) * 100)
    if (percent % 10 === 0 && percent !== last) {
      last = percent
      log.info('下载进度:', percent, downloaded, total)
      sendPercent(percent)
    }
    if (downloaded >= total && !ended) {
      ended = true
      sendEnd()
    }
  }
}

/** Refuses other texts than versions, because the version becomes part of a path. */
export function checkVersion(version: string) {
  if (!/^\d+(\.\d+)*$/.test(version)) throw new Error(`Not a version: ${version}`)
}

export async function installChrome({ version, commonName }: ChromeDownloadRequest): Promise<void> {
  const cacheDir = getCacheDirectory()
  log.info('installing cache dir ', cacheDir, ' with version ', version)
  const target = { browser: Browser.CHROME, buildId: version, cacheDir, platform: commonName as BrowserPlatform }
  try {
    checkVersion(version)
    const executable = computeExecutablePath(target)
    if (!existsSync(executable)) {
      if (!(await hasFreeSpace())) return sendStatus('磁盘空间不足，至少需要500MB')
      log.info('正在运行时下载 Chrome...')
      sendStatus('开始下载')
      await install({
        ...target,
        baseUrl: await downloadStorage(),
        downloadProgressCallback: installProgress(
          (percent) => sendToPage('chrome-download-progress', percent),
          () => sendStatus('下载完成，准备安装'),
        ),
      })
      sendStatus('下载完成')
    }
    log.info('install chromium to ', executable)
  } catch (error) {
    log.error(error)
    sendStatus(`下载出错，${(error as Error).message}`)
  }
}
