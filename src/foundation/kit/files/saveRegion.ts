import { downloadFile } from '../../util/files'
import { $mMessage } from '../../util/toast'
import { drawingOf, sharpness } from './drawingOf'
import { breakPages } from './pageBreaks'

interface Paper {
  /** The file's name without its ending. */
  name: string
  form: 'picture' | 'pdf'
  /** A4 in landscape format. */
  wide?: boolean
}

const margin = 6

const paperSize = (wide = false) => (wide ? { width: 210 * 1.415, height: 210 } : { width: 210, height: 210 * 1.415 })

/** In millimetres: the picture's size on the paper, and where its upper edge stands on each page. */
export function placeOnPaper(proportion: number, wide = false) {
  const { width, height: pageHeight } = paperSize(wide)
  const height = width * proportion
  const pages = Math.ceil((height + margin) / pageHeight)
  return {
    width: width - 2 * margin,
    height,
    tops: Array.from({ length: pages }, (_, page) => margin - page * pageHeight),
  }
}

async function loadPictures(element: HTMLElement) {
  const pictures = [...element.querySelectorAll('img')]
  for (const picture of pictures) picture.loading = 'eager'
  await Promise.allSettled(pictures.map((picture) => picture.decode()))
}

/** The largest side of a canvas, in pixels. */
const limit = 16_000

/** A JPEG of the part of a drawing between two heights. */
function draw(drawing: HTMLImageElement, top = 0, bottom = drawing.height): Promise<Blob> {
  const scale = Math.min(sharpness, limit / (bottom - top))
  const canvas = new OffscreenCanvas(drawing.width * scale, (bottom - top) * scale)
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(drawing, 0, -top * scale, drawing.width * scale, drawing.height * scale)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 })
}

/** A PDF of a drawing, with as many pages as it needs. Between the pages, the window can react. */
export async function pdfOf(drawing: HTMLImageElement, wide?: boolean): Promise<Blob> {
  const { jsPDF } = await import('jspdf')
  const paper = new jsPDF({ unit: 'mm', format: 'a4', orientation: wide ? 'landscape' : 'portrait' })
  const { height: pageHeight, width: pageWidth } = paperSize(wide)
  const pixel = drawing.width / pageWidth
  const { width, tops } = placeOnPaper(drawing.height / drawing.width, wide)
  for (const top of tops) {
    if (top !== tops[0]) paper.addPage()
    const part = await draw(drawing, -top * pixel, (pageHeight - top) * pixel)
    paper.addImage(new Uint8Array(await part.arrayBuffer()), 'JPEG', margin, 0, width, pageHeight)
  }
  return paper.output('blob')
}

/** A drawing of the region with its page breaks. They are undone before the window is drawn again, so the user doesn't see them. */
function brokenDrawingOf(element: HTMLElement, wide?: boolean) {
  const { height, width } = paperSize(wide)
  const pixel = element.offsetWidth / width
  const undo = breakPages(element, height * pixel, margin * pixel)
  try {
    return drawingOf(element)
  } finally {
    undo()
  }
}

/** Saves a part of the page as a JPEG, or as an A4 PDF with as many pages as it needs. */
export async function saveRegion(element: HTMLElement, { name, form, wide }: Paper): Promise<void> {
  try {
    await loadPictures(element)
    const isPdf = form === 'pdf'
    const content = isPdf
      ? await pdfOf(await brokenDrawingOf(element, wide), wide)
      : await draw(await drawingOf(element))
    downloadFile(new File([content], `${name}.${isPdf ? 'pdf' : 'jpeg'}`, { type: content.type }))
  } catch (failure) {
    console.error(failure)
    $mMessage('生成失败，请重试', 'error')
  }
}
