/*
 * Fetches a patch archive into the pending folder and returns its path once the MD5 digest fits.
 * `down` first tries a file left by an earlier call, and otherwise downloads through the window's
 * session, so that Electron's download events report the progress. The page is told of each stage
 * through `updateNotify`.
 */
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { mkdir, rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { BrowserWindow, DownloadItem } from '#electron'
import { requireHttps } from './endpoints'
import { pendingFolder } from './folders'
import { log } from './log'
import { sendToPage } from './window'

const resumptions = 5

const notify = (message: string) => sendToPage('updateNotify', { message, finish: false })

/** Downloads a patch, as the window downloads other files. */
export class PatchDownloader {
  downloadFilePath = ''

  constructor(readonly window: BrowserWindow) {}

  /** Returns the path of the downloaded archive after its checksum was compared. */
  async down(location: string, digest: string) {
    requireHttps(location)
    // Encode blanks and foreign letters, as the download's own address does: the two are compared below.
    const address = new URL(location).href
    // The name comes from the encoded path without the query: `/a%20b.zip?x=1` gives
    // `temp-a%20b.zip`.
    const path = (this.downloadFilePath = join(pendingFolder(), `temp-${basename(new URL(address).pathname)}`))
    log.info('prepare download file to path ', path)
    notify('准备下载')
    log.info('checking exists file')
    if (await this.checkExists(path)) {
      if ((await this.checkHashCode(path, digest)).hashEqual) {
        log.info('file exists and hashcode equal')
        return path
      }
      log.info('file exists and hashcode no equal deleting and re-download')
      await rm(path)
    } else log.info('file not exists')

    await mkdir(pendingFolder(), { recursive: true })
    const state = await this.#download(address, path)
    if (state !== 'completed') throw new Error(`Download failed: ${state}`)
    notify('下载完成')
    log.info(`Download success: ${state},location ${path}`)
    const { hashEqual } = await this.checkHashCode(path, digest)
    log.info(hashEqual ? 'compare hashcode equal' : 'compare hashcode not equal')
    // The file stays in the pending folder; the next call finds it, checks it against its own
    // digest and deletes it if they differ.
    if (!hashEqual) throw new Error('新下载MD5不匹配')
    return path
  }

  checkExists(path: string) {
    // Any failure of `stat` counts as a missing file, and so does a folder.
    return stat(path).then(
      (found) => found.isFile(),
      () => false,
    )
  }

  async checkHashCode(path: string, expected: string) {
    notify('正在校验')
    const hash = createHash('md5')
    await pipeline(createReadStream(path), hash)
    const digest = hash.digest('hex')
    log.info(`compute hash code MD5 download:'${digest}' remote:'${expected}'`)
    const hashEqual = digest === expected.toLowerCase()
    notify(hashEqual ? '校验成功' : '校验失败')
    return { hashEqual }
  }

  #download(address: string, path: string) {
    const { webContents } = this.window
    return new Promise<string>((resolve) => {
      const take = (_event: object, item: DownloadItem) => {
        // The session reports all its downloads here, so others are passed over. The first address
        // of the chain is the requested one, even after redirects.
        if (item.getURLChain()[0] !== address) return
        webContents.session.off('will-download', take)
        // Has to be set within this event, or Electron asks the user for a place.
        item.setSavePath(path)
        followDownload(item, resolve)
      }
      webContents.session.on('will-download', take)
      webContents.downloadURL(address)
    })
  }
}

function followDownload(item: DownloadItem, end: (state: string) => void) {
  let left = resumptions
  log.info('downloading total bytes ', item.getTotalBytes())
  item.on('updated', (_event, state) => {
    const [received, total] = [item.getReceivedBytes(), item.getTotalBytes()]
    log.info('received', received, total ? `${Math.round((received * 100) / total)}%` : '')
    // An interruption that can't be resumed needs nothing here: `done` follows with its state.
    if (state !== 'interrupted' || !item.canResume()) return
    // The five resumptions are for the whole download. The sixth interruption cancels it, and
    // `down` then throws with the state `cancelled`.
    if (left-- > 0) item.resume()
    else item.cancel()
  })
  item.once('done', (_event, state) => end(state))
}
