import { file2Base64 } from '../../util/files'
import { copyOf, twins } from './copyOf'

/** Pixels per CSS pixel: paper needs twice as many as the screen. */
export const sharpness = 2

/** A picture as a data URL, no larger than it will be drawn, as photos may have many megabytes. */
async function contentOf(picture: HTMLImageElement) {
  const { naturalWidth, naturalHeight, width, height } = picture
  const scale = sharpness * Math.max(width / naturalWidth, height / naturalHeight)
  const canvas = new OffscreenCanvas(Math.ceil(naturalWidth * scale), Math.ceil(naturalHeight * scale))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return file2Base64(await canvas.convertToBlob())
}

/** The style rules that apply in this window: in a drawing, media queries would see the drawing's size. */
const appliedRules = (rules: CSSRuleList): string[] =>
  [...rules].flatMap((rule) => {
    if (!(rule instanceof CSSMediaRule)) return rule.cssText
    return matchMedia(rule.conditionText).matches ? appliedRules(rule.cssRules) : []
  })

function rulesOf(sheet: CSSStyleSheet) {
  try {
    return appliedRules(sheet.cssRules)
  } catch {
    // Scripts may not read the style sheets of browser extensions.
    return []
  }
}

/** Characters that XML can't contain: control characters, and half an emoji at the end of a cut text. */
const notInXml = /(?![\t\n\r])[\p{Cc}\p{Cs}\uFFFE\uFFFF]/gu
const write = (element: Element) => new XMLSerializer().serializeToString(element).replace(notInXml, '')

/** Wraps the copy in copies of its parents, as style rules name them and fonts are inherited from them. They take no room. */
function withSurroundings(copy: Element, { parentElement: around }: Element): Element {
  if (!around) return copy
  const shell = around.cloneNode() as HTMLElement
  shell.dataset.shell = ''
  shell.style.cssText += '; display: contents !important; visibility: visible !important'
  shell.append(copy)
  return withSurroundings(shell, around)
}
const emptyShells = '[data-shell]::before, [data-shell]::after { content: none !important }'

/**
 * Makes a picture of a part of the page, which can be drawn at any size. The page's style rules are copied into it, as reading the
 * style of each element would take minutes. Pictures from other origins need `crossorigin`.
 */
export async function drawingOf(region: HTMLElement): Promise<HTMLImageElement> {
  const { offsetWidth: width, offsetHeight: height } = region
  const copy = copyOf(region)
  Object.assign(copy.style, { boxSizing: 'border-box', width: `${width}px`, height: `${height}px`, margin: '0' })
  const content = withSurroundings(copy, region)
  const pictures = twins<HTMLImageElement>(region, copy, 'img, canvas').map(async ([picture, twin]) => {
    const { width, height } = getComputedStyle(picture)
    Object.assign(twin.style, { width, height })
    // Safari would leave out large pictures when it shows the drawing for the first time.
    twin.decoding = 'sync'
    if (picture instanceof HTMLCanvasElement) return
    // The place of a picture that can't be read stays empty.
    for (const source of ['src', 'srcset']) twin.removeAttribute(source)
    if (picture.naturalWidth && picture.width) twin.src = await contentOf(picture)
  })
  await Promise.all(pictures)

  const style = document.createElement('style')
  style.textContent = [...document.styleSheets].flatMap(rulesOf).concat(emptyShells).join('\n')
  const markup = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    ${write(style)}<foreignObject width="100%" height="100%">${write(content)}</foreignObject></svg>`
  const drawing = new Image()
  drawing.src = `data:image/svg+xml,${encodeURIComponent(markup)}`
  await drawing.decode()
  return drawing
}
