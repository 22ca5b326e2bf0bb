import { sleep } from './timing'

/** Removes the characters that reverse the direction of writing: with one of them, "fdp.exe" is shown as "exe.pdf". */
export const readableName = (name: string | null | undefined) =>
  (name ?? '').replace(/[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, '')

let lastSave: Promise<unknown> = Promise.resolve()

/** Saves the file on the user's computer, a moment after the last one: of files that come together, Safari keeps only the last. */
export function downloadFile(file: File) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = readableName(file.name)
  lastSave = lastSave.then(() => {
    link.click()
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
    return sleep(100)
  })
}

export function file2Base64(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

/** `text`: a data URL, or only its Base64 part if there is a `type`. */
export function base642File(text: string, type: string | null | undefined, name: string): File {
  const [header, payload = header] = text.split(',')
  const mime = type || /:(.*?);/.exec(header)?.[1]
  if (!mime) throw new Error('the file has no type')
  const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0))
  return new File([bytes], name, { type: mime })
}

const longestSide = 4500

/** The size in which a picture is stored: in proportion, with no side longer than 4500 pixels. */
export function fittingSize(width: number, height: number): [width: number, height: number] {
  const scale = Math.min(1, longestSide / Math.max(width, height))
  return [Math.floor(width * scale), Math.floor(height * scale)]
}

function loadImage(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('the picture could not be read'))
    image.src = address
  })
}

/** JPEG has no transparency: transparent parts become white. */
function toJpeg(image: HTMLImageElement, [width, height]: [number, number], quality?: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  context.drawImage(image, 0, 0, width, height)
  return canvas.toDataURL('image/jpeg', quality)
}

export async function compressImg(file: Blob, quality: number): Promise<string> {
  const image = await loadImage(await file2Base64(file))
  return toJpeg(image, fittingSize(image.width, image.height), quality)
}

/** Reads the picture without any cache. */
export async function getBase64ByImgUrl(address: string): Promise<string> {
  const image = await loadImage(`${address}${address.includes('?') ? '&' : '?'}v=${Math.random()}`)
  const data = toJpeg(image, [image.width, image.height])
  if (data === 'data:,') throw new Error('data url is empty')
  return data
}
