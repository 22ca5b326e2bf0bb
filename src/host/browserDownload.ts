import { createWriteStream } from 'node:fs'
import { chmod, mkdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import extract from 'extract-zip'
import { app, net } from '#electron'
import { checkVersion, downloadStorage, executableIn, hasFreeSpace, sendStatus } from './browserRuntime'
import type { ChromeDownloadRequest } from './channels'
import { log as mainLog } from './log'
import { sendToPage } from './window'

const log = mainLog.scope('chromium-manage')
const replyLimit = 30_000
const megabyte = 1024 * 1024

async function createCacheDir() {
  const folder =
    process.platform === 'win32'
      ? join(app.getPath('userData'), 'Cache', 'chrome')
      : join(homedir(), '.cache', 'velmora', 'chrome')
  await mkdir(folder, { recursive: true })
  return folder
}

/** Downloads and unpacks a version of the browser without the library's installer. */
export async function downLoadURL({ version, platform, commonName }: ChromeDownloadRequest) {
  log.info('starting checking disk space')
  if (!(await hasFreeSpace())) {
    log.info('not enough space return')
    return sendStatus('请检查剩余空间，至少需要500MB')
  }
  const archive = join(await createCacheDir(), 'temp_chrome.zip')
  log.info('download url to file', archive)
  try {
    checkVersion(version)
    await download(`${await downloadStorage()}/${version}/${platform}/chrome-${platform}.zip`, archive)
  } catch (error) {
    const { message } = error as Error
    log.error('异常详情:', message)
    sendStatus(`下载失败: ${message}`)
    return sendToPage('chrome-download-error', message)
  }
  try {
    log.info('download finished start to unzip')
    sendStatus('正在解压...')
    const folder = resolve(homedir(), '.cache', 'puppeteer', 'chrome', `${commonName}-${version}`)
    await extract(resolve(archive), { dir: folder })
    if (process.platform === 'darwin') await chmod(executableIn(folder, 'darwin', platform), 0o755)
    sendStatus('解压完成')
  } catch (error) {
    log.error('下载解压失败:', error)
    sendStatus((error as Error).message)
  }
}

async function download(address: string, file: string) {
  log.info(address)
  const reply = await ask(address)
  if (!reply.ok || !reply.body) throw new Error(`请求失败 [${reply.status}]: ${reply.statusText}`)
  const total = Number.parseInt(reply.headers.get('content-length') ?? '', 10)
  if (total > 0) log.info('文件总大小:', `${(total / megabyte).toFixed(2)}MB`)
  else log.warn('无法获取有效的 Content-Length，进度显示可能不准确')

  sendStatus('正在下载中...')
  const body = Readable.fromWeb(reply.body as Parameters<typeof Readable.fromWeb>[0])
  let received = 0
  let last = -1
  body.on('data', (chunk: Buffer) => {
    received += chunk.length
    const percent = Math.floor((received / total) * 100)
    if (!(total > 0) || percent === last) return
    last = percent
    sendToPage('chrome-download-progress', percent)
    if (percent % 20 === 0) log.info('下载进度:', percent, received, total)
  })
  await pipeline(body, createWriteStream(file))
  log.info('写入磁盘完成:', file)
  sendStatus('下载完成')
}

/** The answer has to begin within 30 seconds. The download itself has no time limit. */
async function ask(address: string) {
  const stop = new AbortController()
  const timer = setTimeout(() => stop.abort(), replyLimit)
  try {
    return await net.fetch(address, { signal: stop.signal })
  } catch {
    throw new Error('网络未响应，请检查网络连接')
  } finally {
    clearTimeout(timer)
  }
}
