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

/** Saves a part of the page as a JPEG, or as an A4 PDF that shows it over as many pages as it needs. */
export async function saveRegion(element: HTMLElement, { name, form, wide }: Paper): Promise<void> {
  await loadPictures(element)
  const pixel = element.offsetWidth / paperSize(wide).width
  const undo = form === 'pdf' ? breakPages(element, paperSize(wide).height * pixel, margin * pixel) : undefined
  try {
    const { toJpeg } = await import('html-to-image')
    const picture = await toJpeg(element, { pixelRatio: 2, quality: 0.92, backgroundColor: '#fff', filter: isThere })
    if (form === 'picture') return downloadFile(base642File(picture, 'image/jpeg', `${name}.jpeg`))
    const { jsPDF } = await import('jspdf')
    const paper = new jsPDF({ unit: 'mm', format: 'a4', orientation: wide ? 'landscape' : 'portrait' })
    const { width, height, tops } = placeOnPaper(element.offsetHeight / element.offsetWidth, wide)
    tops.forEach((top, page) => {
      if (page) paper.addPage()
      paper.addImage(picture, 'JPEG', margin, top, width, height, 'region')
    })
    downloadFile(new File([paper.output('blob')], `${name}.pdf`, { type: 'application/pdf' }))
  } catch (failure) {
    console.error(failure)
    $mMessage('生成失败，请重试', 'error')
  } finally {
    undo?.()
  }
}
