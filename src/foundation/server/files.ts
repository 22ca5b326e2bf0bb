import { emitBusEvent } from '../app/bus'
import { basicinfo } from '../app/config'
import { isDoubleClick } from '../util/doubleClick'
import { downloadFile } from '../util/files'
import { guid } from '../util/texts'
import { $mMessage } from '../util/toast'
import { $http } from './http'
import { openWithBowser } from './openWithBowser'
import { send, type Progressed } from './send'

/** Whatever record keeps a stored file's address and name. */
export interface FileReference {
  url: string
  name?: string
}

const suffix = (name: string) => name.split('.').at(-1)!.toLowerCase()

const browserKinds = 'png jpg jpeg bmp tif gif svg webp html mp4 mp3 pdf'.split(' ')
const officeKinds = 'xls xlsx doc docx ppt pptx'.split(' ')

export const isBrowserSupport = (name: string) => browserKinds.includes(suffix(name))
export const isOfficeappSupport = (name: string) => officeKinds.includes(suffix(name))

/** Shows a file outside the client: pictures, films and pages in the browser, office documents in their viewer. */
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

/** Downloads and saves a file; its card in the download strip shows how far it is, or that it failed. */
export function savingURLs(file: FileReference): Promise<void>
export function savingURLs(address: string, name?: string): Promise<void>
export async function savingURLs(file: FileReference | string, givenName?: string) {
  if (isDoubleClick()) return
  const { url, name: ownName } = typeof file === 'string' ? { url: file, name: givenName } : file
  const name = ownName || url.split('/').at(-1)!
  const card = { uid: guid(), name, loaded: -1, total: -1, finish: false }
  const onDownloadProgress = ({ loaded, total }: Progressed) =>
    emitBusEvent('openDwonloadCard', { ...card, loaded, total })
  // A slow store may take its time before it sends anything.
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

/** Browsers read headers byte by byte, also a name that came as plain UTF-8. */
function decoded(name = '') {
  try {
    return decodeURIComponent(name.trim().replace(/[\u0080-\u00ff]/g, (byte) => `%${byte.charCodeAt(0).toString(16)}`))
  } catch {
    // Not percent-encoded after all.
  }
}

/** The file name in a `content-disposition` header; the extended form wins. */
export function fileNameOf(disposition: string): string {
  const extended = /filename\*\s*=\s*UTF-8''([^;]*)/i.exec(disposition)?.[1]
  const plain = /filename\s*=\s*(?:"([^"]*)|([^;]*))/i.exec(disposition)?.slice(1).find(Boolean)
  return decoded(extended) || decoded(plain) || plain || extended || 'download.file'
}

/** Asks the service for an exported file and saves it. A refusal has been shown; a lost request rejects. */
export async function exportDownload(path: string, body?: unknown): Promise<void> {
  const file = await $http.download(path, body)
  if (file) downloadFile(new File([file.blob], fileNameOf(file.disposition), { type: file.blob.type }))
}
