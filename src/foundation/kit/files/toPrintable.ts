import { t } from '../../i18n'
import { fittingSize } from '../../util/files'
import { $tmMessage } from '../../util/toast'

/** Looks into the file: pictures saved from websites often have the ending of another kind. */
async function isPrintable(picture: File) {
  const [first, second] = new Uint8Array(await picture.slice(0, 2).arrayBuffer())
  return (first === 0xff && second === 0xd8) || (first === 0x89 && second === 0x50)
}

/**
 * Documents can show JPEG, PNG and SVG: turns other pictures into PNG or, if nothing in them is transparent, into JPEG where that is
 * smaller, as for photos. If a picture can't be read, the user is told, and the result is undefined.
 */
export async function toPrintable(picture: File) {
  if (picture.type === 'image/svg+xml') return picture
  try {
    // Fails for a damaged file of any kind.
    const drawing = await createImageBitmap(picture)
    if (await isPrintable(picture)) return picture
    const [width, height] = fittingSize(drawing.width, drawing.height)
    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d')!
    context.imageSmoothingQuality = 'high'
    context.drawImage(drawing, 0, 0, width, height)
    const pixels = new Uint32Array(context.getImageData(0, 0, width, height).data.buffer)
    const types = pixels.some((pixel) => pixel >>> 24 < 255) ? ['image/png'] : ['image/png', 'image/jpeg']
    const made = await Promise.all(types.map((type) => canvas.convertToBlob({ type, quality: 0.85 })))
    const [smallest] = made.sort((one, other) => one.size - other.size)
    const name = `${picture.name.replace(/\.[^.]*$/, '')}.${smallest.type.slice('image/'.length)}`
    return new File([smallest], name, { type: smallest.type })
  } catch {
    $tmMessage(t('图片“{}”无法读取，请换成JPEG或PNG', picture.name), 'error', 5000)
  }
}
