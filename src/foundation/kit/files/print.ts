import { h, nextTick, render, type ObjectDirective } from 'vue'
import PrintPreview from './PrintPreview.vue'
import { printed } from '../lists/rowsInSight'
import { copyOf, twins } from './copyOf'

export interface PrintOptions {
  /** The id of the element to print. */
  id: string
  /** Title of the printed document. */
  popTitle?: string
  preview?: boolean
  beforeOpenCallback?: () => void
  openCallback?: () => void
  closeCallback?: () => void
}

/** Styles for paper: nothing scrolls, and tables have their least width. */
const onPaper = `
  html, body { height: auto; overflow: visible; background: #fff }
  body { padding: 12px; print-color-adjust: exact }
  table { font: inherit }
  .scrolled { height: auto !important; max-height: none !important; overflow: visible !important }
  * { container-type: normal !important }
  .data-table { --room: 0px }
  .data-table :is(thead, .fixed) { position: static }
  .data-table .sort { display: contents }
  .data-table .sort i { display: none }
  tr { break-inside: avoid }
  @page { margin: 12mm }
  @media print { body { padding: 0 } }`

/** The width of an A4 page between its margins, in pixels. */
const upright = 703
const across = 1032

/** Shrinks a page that is wider than the paper; prints a much wider one in landscape format. */
function fitPaper({ body, head, documentElement: { clientWidth } }: Document) {
  body.style.width = `${upright}px`
  const width = body.scrollWidth
  body.style.width = ''
  const wide = width > upright * 1.4
  const zoomTo = (room: number) => `body { zoom: ${Math.min(1, room / width)} }`
  const style = document.createElement('style')
  style.textContent = `${zoomTo(clientWidth - 12)} @media print { ${zoomTo(wide ? across : upright)} }`
  if (wide) style.textContent += '@page { size: landscape }'
  head.append(style)
}

/** Copies a region with all rows of its tables, and marks the elements that scroll. */
async function wholeCopyOf(region: HTMLElement) {
  printed.value = region
  await nextTick()
  const copy = copyOf(region)
  printed.value = undefined
  for (const [box, twin] of [[region, copy] as const, ...twins(region, copy, ':not(textarea)')])
    if (/auto|scroll/.test(getComputedStyle(box).overflow)) twin.classList.add('scrolled')
  return copy
}

/** Fills an iframe with the region and the page's styles, and waits for style sheets and pictures. */
export async function fillPrintFrame(frame: HTMLIFrameElement, region: HTMLElement, title: string) {
  const page = frame.contentDocument!
  page.title = title
  for (const sheet of document.querySelectorAll('style, link[rel=stylesheet]')) page.head.append(sheet.cloneNode(true))
  page.head.append(Object.assign(page.createElement('style'), { textContent: onPaper }))
  const icons = document.querySelector('svg:has(> symbol)')?.cloneNode(true)
  page.body.replaceChildren(...(icons ? [icons] : []), await wholeCopyOf(region))
  const arriving = [...page.querySelectorAll<HTMLLinkElement | HTMLImageElement>('link[rel=stylesheet], img')]
  const settled = arriving
    .filter((element) => ('complete' in element ? !element.complete : !element.sheet))
    .map((element) => new Promise((resolve) => (element.onload = element.onerror = resolve)))
  await Promise.race([Promise.all(settled), new Promise((resolve) => setTimeout(resolve, 5000))])
  fitPaper(page)
}

/** Prints a part of the page, with a preview first if the options ask for it. */
export function printRegion(options: PrintOptions) {
  const region = document.getElementById(options.id)
  if (!region) return console.warn('nothing to print', options.id)
  options.beforeOpenCallback?.()
  const container = document.body.appendChild(document.createElement('div'))
  const close = () => {
    render(null, container)
    container.remove()
    options.closeCallback?.()
  }
  const title = options.popTitle ?? document.title
  const { preview = false, openCallback } = options
  render(h(PrintPreview, { region, title, preview, onOpen: openCallback, onClose: close }), container)
}

/** Prints a region when the element is clicked. */
export const vPrint: ObjectDirective<HTMLElement, PrintOptions> = {
  mounted(element, { value }) {
    chosen.set(element, value)
    element.addEventListener('click', () => printRegion(chosen.get(element)!))
  },
  updated: (element, { value }) => void chosen.set(element, value),
}

const chosen = new WeakMap<HTMLElement, PrintOptions>()
