import { readWordListItems, wrapWordListItems } from 'jodit/esm/core/helpers/html/word-lists'
import { cleanHtml } from '../files/cleanHtml'
import { inlineRules } from '../files/inlineRules'

/** Turns typed list marks into lists: "1、" and "①" count like "1.". "一、" stays text, as not every mail program has such lists. */
function readLists(page: Document) {
  for (const marker of page.querySelectorAll<HTMLElement>('p [style*="mso-list" i]')) {
    const paragraph = marker.closest('p')!
    const text = marker.textContent.normalize('NFKC').replace('、', '.')
    if (/[一二三四五六七八九十]/.test(text)) paragraph.setAttribute('style', paragraph.style.cssText)
    else marker.textContent = text
  }
  return readWordListItems(page.body)
}

/** The pictures in a word processor's RTF, in their order; undefined for a drawing. */
const picturesIn = (rtf: string) =>
  rtf.split(/\\pict\b/).flatMap((part, index, parts) => {
    const [, kind] = /\\(png|jpeg|emf)blip/.exec(part) ?? []
    // This is the same picture once more, for older programs.
    if (!kind || /\\nonshppict\s*\{$/.test(parts[index - 1]?.slice(-20))) return []
    const [code] = /(89504e47|ffd8ff)[\da-f\s]*/i.exec(part) ?? []
    if (kind === 'emf' || !code) return [undefined]
    const bytes = code.replace(/\s/g, '').match(/../g)!
    return new Blob([Uint8Array.from(bytes, (byte) => parseInt(byte, 16))], { type: `image/${kind}` })
  })

/**
 * In a word processor's HTML, pictures have addresses of local files; the pictures themselves are in the RTF. Puts them into the HTML;
 * true if one is missing.
 */
function takePictures(page: Document, rtf: string) {
  const places = [...page.querySelectorAll<HTMLImageElement>('img:is([src^="file:" i], [src^="cid:" i])')]
  // The RTF begins with the pictures of bullets.
  const pictures = places.length ? picturesIn(rtf).slice(-places.length) : []
  for (const [index, place] of places.entries()) {
    const picture = pictures.length === places.length && pictures[index]
    if (picture) place.src = URL.createObjectURL(picture)
    else place.remove()
  }
  return places.some((place) => !place.isConnected)
}

/** Writes line breaks and blanks of preformatted text as HTML, as not every mail program keeps them. */
function breakLines(page: HTMLElement) {
  for (const text of page.querySelectorAll<HTMLElement>('pre, [style*="white-space"]')) {
    if (!text.matches('pre') && !text.style.whiteSpace.startsWith('pre')) continue
    const lines = text.innerHTML.replace(/\n$/, '').replace(/\n/g, '<br>').replace(/ {2}/g, ' &nbsp;')
    text.style.whiteSpace = ''
    if (text.matches('pre')) text.outerHTML = `<div>${lines}</div>`
    else text.innerHTML = lines
  }
}

/** The class of a `br` that tells the browser that a whole line was pasted: the caret then goes to the next line. */
const lineEnd = 'Apple-interchange-newline'

/** Gives single lines a block, or the browser would take them apart, and keeps blanks at the edges. */
function holdEdges(page: HTMLElement) {
  const end = page.lastChild instanceof HTMLBRElement ? page.lastChild : undefined
  end?.remove()
  if (!page.hasChildNodes()) return ''
  if (
    (end || page.querySelector('br')) &&
    !page.querySelector('p, div, table, ul, ol, h1, h2, h3, h4, h5, h6, blockquote')
  )
    page.innerHTML = `<div>${page.innerHTML}</div>`
  if (end) end.className = lineEnd
  const markup = page.innerHTML.replace(/^((<\w[^>]*>)*) /, '$1&nbsp;').replace(/ ((<\/\w+>)*)$/, '&nbsp;$1')
  return markup + (end?.outerHTML ?? '')
}

const parse = (markup: string) => new DOMParser().parseFromString(markup, 'text/html')

/**
 * Cleans pasted HTML for a letter: text, structure and styles stay. `rtf` is the same text as RTF, which word processors copy, too.
 * `pictureIsMissing`: a picture couldn't be read.
 */
export function cleanPasted(markup: string, rtf: string) {
  const fragment = /<!--StartFragment-->([\s\S]*)<!--EndFragment-->/i.exec(markup)?.[1]
  const fromOffice = /class="?Mso|xmlns:(w|x)=|mso-/i.test(markup)
  // Blanks before the `body` would be lost.
  const page = parse(fromOffice ? markup : '<body>' + (fragment ?? markup))
  const pictureIsMissing = takePictures(page, rtf)
  if (fromOffice) {
    // Before `inlineRules`: writing a style removes the properties that no browser knows, and lists are told by them.
    const items = readLists(page)
    inlineRules(page, /^(\*|table|td|tr|col|br)$/)
    wrapWordListItems(items)
  }
  const cleaned = parse('<body>' + cleanHtml(page.body.innerHTML, { apart: true })).body
  for (const element of cleaned.querySelectorAll<HTMLElement>('*')) {
    if (element.className !== lineEnd) element.removeAttribute('class')
    element.removeAttribute('id')
    if (element.matches('style, img:not([src])')) element.remove()
    // A word processor's empty line contains a blank, after which the user would write on.
    if (element.matches('p') && element.textContent === '\u00a0') element.innerHTML = '<br>'
  }
  breakLines(cleaned)
  // Firefox copies list items without their list.
  const items = cleaned.querySelectorAll(':scope > li')
  if (items.length) {
    const list = document.createElement('ul')
    items[0].before(list)
    list.append(...items)
  }
  // A single cell of a spreadsheet is pasted as text, not as a table in the middle of a sentence.
  const [cell, another] = cleaned.querySelectorAll('td, th')
  if (cell && !another && cell.textContent === cleaned.textContent.trim()) cleaned.replaceChildren(...cell.childNodes)
  // Line ends of the HTML source would be taken for blanks and lines.
  cleaned.innerHTML = cleaned.innerHTML.replace(/(?<=^\s*(<\w[^>]*>\s*)*)[\r\n]\s*|[\r\n]\s*(?=(<\/\w+>\s*)*$)/g, '')
  return { content: holdEdges(cleaned), pictureIsMissing }
}
