import { emitBusEvent } from '../app/bus'
import { basicinfo } from '../app/config'
import { downloadFile } from '../util/files'
import { guid } from '../util/texts'
import { $mMessage } from '../util/toast'
import { $http } from './http'
import { openWithBowser } from './openWithBowser'
import { send, type Progressed } from './send'

/** A stored file. Records with these two fields can be passed as they are. */
export interface FileReference {
  url: string
  name?: string
}

const suffix = (name: string) => name.split('.').at(-1)!.toLowerCase()

const browserKinds = 'png jpg jpeg bmp tif gif svg webp html mp4 mp3 pdf'.split(' ')
const officeKinds = 'xls xlsx doc docx ppt pptx'.split(' ')

export const isBrowserSupport = (name: string) => browserKinds.includes(suffix(name))
export const isOfficeappSupport = (name: string) => officeKinds.includes(suffix(name))

/** Shows a file in the user's browser; office documents in an online viewer. */
export function lookingFile(file: FileReference): void
export function lookingFile(name: string, address: string): void
export function lookingFile(file: FileReference | string, address = '') {
  const { name = '', url } = typeof file === 'string' ? { name: file, url: address } : file
  const [stored, preview] = basicinfo.osspreview ?? []
  if (isBrowserSupport(name))
    openWithBowser(stored && preview && url.startsWith(stored) ? preview + url.slice(stored.length) : url)
  else if (isOfficeappSupport(name)) openWithBowser(basicinfo.officeViewer + url)
  else $mMessage('文件不支持预览', 'error')
}

/** Downloads a file and saves it. A card in the download strip shows the progress, or that the download has failed. */
export function savingURLs(file: FileReference): Promise<void>
export function savingURLs(address: string, name?: string): Promise<void>
export async function savingURLs(file: FileReference | string, givenName?: string) {
  const { url, name: ownName } = typeof file === 'string' ? { url: file, name: givenName } : file
  const name = ownName || url.split('/').at(-1)!
  const card = { uid: guid(), name, loaded: -1, total: -1, finish: false }
  const onDownloadProgress = ({ loaded, total }: Progressed) =>
    emitBusEvent('openDwonloadCard', { ...card, loaded, total })
  // Shows the card at once: a slow store may take a while until it sends anything.
  onDownloadProgress({ loaded: 0, total: 0 })
  try {
    const address = new URL(url, basicinfo.baseurl).href
    const { data } = await send<Blob>('GET', address, undefined, { onDownloadProgress }, 'blob')
    downloadFile(new File([data], name, { type: data.type }))
    emitBusEvent('openDwonloadCard', { ...card, finish: true })
  } catch (failure) {
    console.warn('could not download file', url, failure)
    emitBusEvent('openDwonloadCard', { ...card, failed: true })
  }
}

/** Decodes a percent-encoded name. Also one in plain UTF-8, of which the browser has turned each byte into a character. */
function decoded(name = '') {
  try {
    return decodeURIComponent(name.trim().replace(/[\u0080-\u00ff]/g, (byte) => `%${byte.charCodeAt(0).toString(16)}`))
  } catch {
    // A "%" in the name that belongs to no code.
  }
}

/** The file name in a `content-disposition` header. `filename*` is preferred to `filename`. */
export function fileNameOf(disposition: string): string {
  const extended = /filename\*\s*=\s*UTF-8''([^;]*)/i.exec(disposition)?.[1]
  const plain = /filename\s*=\s*(?:"([^"]*)|([^;]*))/i.exec(disposition)?.slice(1).find(Boolean)
  return decoded(extended) || decoded(plain) || plain || extended || 'download.file'
}

/** Asks the service for an exported file and saves it. Shows a refusal to the user; rejects if the request was lost. */
export async function exportDownload(path: string, body?: unknown): Promise<void> {
  const file = await $http.download(path, body)
  if (file) downloadFile(new File([file.blob], fileNameOf(file.disposition), { type: file.blob.type }))
}
