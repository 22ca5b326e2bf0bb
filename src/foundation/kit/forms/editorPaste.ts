import { readWordListItems, wrapWordListItems } from 'jodit/esm/core/helpers/html/word-lists'
import { cleanHtml } from '../files/cleanHtml'
import { inlineRules } from '../files/inlineRules'

/** "1、" and "①" count as "1." does. "一、" has no list that every mail program knows, and stays a text. */
function readLists(page: Document) {
  for (const marker of page.querySelectorAll<HTMLElement>('p [style*="mso-list" i]')) {
    const paragraph = marker.closest('p')!
    const text = marker.textContent.normalize('NFKC').replace('、', '.')
    if (/[一二三四五六七八九十]/.test(text)) paragraph.setAttribute('style', paragraph.style.cssText)
    else marker.textContent = text
  }
  return readWordListItems(page.body)
}

/** The pictures of a word processor's RTF, in their order; nothing in the place of a drawing. */
const picturesIn = (rtf: string) =>
  rtf.split(/\\pict\b/).flatMap((part, index, parts) => {
    const [, kind] = /\\(png|jpeg|emf)blip/.exec(part) ?? []
    // Older programs get each picture a second time.
    if (!kind || /\\nonshppict\s*\{$/.test(parts[index - 1]?.slice(-20))) return []
    const [code] = /(89504e47|ffd8ff)[\da-f\s]*/i.exec(part) ?? []
    if (kind === 'emf' || !code) return [undefined]
    const bytes = code.replace(/\s/g, '').match(/../g)!
    return new Blob([Uint8Array.from(bytes, (byte) => parseInt(byte, 16))], { type: `image/${kind}` })
  })

/**
 * Word processors name files of their own for the pictures within a text, and put the pictures beside it. True if one is
 * missing.
 */
function takePictures(page: Document, rtf: string) {
  const places = [...page.querySelectorAll<HTMLImageElement>('img:is([src^="file:" i], [src^="cid:" i])')]
  // Those of bullets come first.
  const pictures = places.length ? picturesIn(rtf).slice(-places.length) : []
  for (const [index, place] of places.entries()) {
    const picture = pictures.length === places.length && pictures[index]
    if (picture) place.src = URL.createObjectURL(picture)
    else place.remove()
  }
  return places.some((place) => !place.isConnected)
}

/** Not every mail program keeps the breaks and blanks of preformatted text. */
function breakLines(page: HTMLElement) {
  for (const text of page.querySelectorAll<HTMLElement>('pre, [style*="white-space"]')) {
    if (!text.matches('pre') && !text.style.whiteSpace.startsWith('pre')) continue
    const lines = text.innerHTML.replace(/\n$/, '').replace(/\n/g, '<br>').replace(/ {2}/g, ' &nbsp;')
    text.style.whiteSpace = ''
    if (text.matches('pre')) text.outerHTML = `<div>${lines}</div>`
    else text.innerHTML = lines
  }
}

/** The browser knows by it where whole lines end: one goes on in the next. */
const lineEnd = 'Apple-interchange-newline'

/** Lines without a block of their own would be taken apart, and blanks at the edge dropped. */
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
 * What enters a letter from the clipboard: its text, structure and looks, without the other program's baggage. `rtf` is the
 * same text as word processors give it beside. `lacks`: a picture could not be read.
 */
export function cleanPasted(markup: string, rtf: string) {
  const fragment = /<!--StartFragment-->([\s\S]*)<!--EndFragment-->/i.exec(markup)?.[1]
  const fromOffice = /class="?Mso|xmlns:(w|x)=|mso-/i.test(markup)
  // In front of a body, blanks would be lost.
  const page = parse(fromOffice ? markup : '<body>' + (fragment ?? markup))
  const lacks = takePictures(page, rtf)
  if (fromOffice) {
    // First: each rule that becomes a style pushes out those that no browser knows.
    const items = readLists(page)
    inlineRules(page, /^(\*|table|td|tr|col|br)$/)
    wrapWordListItems(items)
  }
  const cleaned = parse('<body>' + cleanHtml(page.body.innerHTML, { apart: true })).body
  for (const element of cleaned.querySelectorAll<HTMLElement>('*')) {
    if (element.className !== lineEnd) element.removeAttribute('class')
    element.removeAttribute('id')
    if (element.matches('style, img:not([src])')) element.remove()
    // A word processor's empty line: one would write on behind its blank.
    if (element.matches('p') && element.textContent === '\u00a0') element.innerHTML = '<br>'
  }
  breakLines(cleaned)
  // One cell of a sheet is a piece of text: as a table it would tear the sentence.
  const [cell, another] = cleaned.querySelectorAll('td, th')
  if (cell && !another && cell.textContent === cleaned.textContent.trim()) cleaned.replaceChildren(...cell.childNodes)
  // Line ends of the markup itself would be taken for blanks and lines.
  cleaned.innerHTML = cleaned.innerHTML.replace(/(?<=^\s*(<\w[^>]*>\s*)*)[\r\n]\s*|[\r\n]\s*(?=(<\/\w+>\s*)*$)/g, '')
  return { content: holdEdges(cleaned), lacks }
}
