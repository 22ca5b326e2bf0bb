import { base642File, downloadFile } from '../../util/files'
import { $mMessage } from '../../util/toast'
import { breakPages } from './pageBreaks'

interface Paper {
  /** The file's name without its ending. */
  name: string
  form: 'picture' | 'pdf'
  /** A4 across instead of upright. */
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

/** Those that can't be had leave their place empty. */
const isThere = (node: Node) => !(node instanceof HTMLImageElement) || node.naturalWidth > 0
async function loadPictures(element: HTMLElement) {
  const pictures = [...element.querySelectorAll('img')]
  for (const picture of pictures) picture.loading = 'eager'
  await Promise.allSettled(pictures.map((picture) => picture.decode()))
}

/** What a browser draws at most, in pixels of a picture's side. */
const limit = 16_000

/** Draws a part of the page once; gives pictures of what stands between two heights of it, all equally sharp. */
async function draw(element: HTMLElement) {
  const { toSvg } = await import('html-to-image')
  const drawing = new Image()
  drawing.src = await toSvg(element, { filter: isThere })
  await drawing.decode()
  const { width, height } = drawing
  return (top = 0, bottom = height) => {
    const scale = Math.min(2, limit / (bottom - top))
    const canvas = document.createElement('canvas')
    canvas.width = width * scale
    canvas.height = (bottom - top) * scale
    const context = canvas.getContext('2d')!
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.drawImage(drawing, 0, -top * scale, width * scale, height * scale)
    return canvas.toDataURL('image/jpeg', 0.92)
  }
}

/** Saves a part of the page as a JPEG, or as an A4 PDF that shows it over as many pages as it needs. */
export async function saveRegion(element: HTMLElement, { name, form, wide }: Paper): Promise<void> {
  await loadPictures(element)
  const { height: pageHeight, width: pageWidth } = paperSize(wide)
  const pixel = element.offsetWidth / pageWidth
  const undo = form === 'pdf' ? breakPages(element, pageHeight * pixel, margin * pixel) : undefined
  try {
    const picture = await draw(element)
    if (form === 'picture') return downloadFile(base642File(picture(), 'image/jpeg', `${name}.jpeg`))
    const { jsPDF } = await import('jspdf')
    const paper = new jsPDF({ unit: 'mm', format: 'a4', orientation: wide ? 'landscape' : 'portrait' })
    const { width, tops } = placeOnPaper(element.offsetHeight / element.offsetWidth, wide)
    tops.forEach((top, page) => {
      if (page) paper.addPage()
      const part = picture(-top * pixel, (pageHeight - top) * pixel)
      paper.addImage(part, 'JPEG', margin, 0, width, pageHeight)
    })
    downloadFile(new File([paper.output('blob')], `${name}.pdf`, { type: 'application/pdf' }))
  } catch (failure) {
    console.error(failure)
    $mMessage('生成失败，请重试', 'error')
  } finally {
    undo?.()
  }
}
