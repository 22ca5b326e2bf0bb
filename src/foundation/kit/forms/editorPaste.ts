import { readWordListItems, wrapWordListItems } from 'jodit/esm/core/helpers/html/word-lists'
import { cleanHtml } from '../files/cleanHtml'
import { inlineRules } from '../files/inlineRules'

/** What enters a letter from the clipboard: its text, structure and looks, without the other program's baggage. */
export function cleanPasted(markup: string): string {
  const fragment = /<!--StartFragment-->([\s\S]*)<!--EndFragment-->/i.exec(markup)?.[1]
  const fromOffice = /class="?Mso|xmlns:(w|x)=|mso-/i.test(markup)
  const page = new DOMParser().parseFromString(fromOffice ? markup : (fragment ?? markup), 'text/html')
  if (fromOffice) {
    inlineRules(page, /^(\*|table|td|tr|col|br)$/)
    const items = readWordListItems(page.body)
    for (const element of page.querySelectorAll('[style*="mso-list"]'))
      if (/mso-list:\s*ignore/i.test(element.getAttribute('style')!)) element.remove()
    wrapWordListItems(items)
  }
  const cleaned = new DOMParser().parseFromString(cleanHtml(page.body.innerHTML, { apart: true }), 'text/html').body
  for (const element of cleaned.querySelectorAll<HTMLElement>('*')) {
    element.removeAttribute('class')
    element.removeAttribute('id')
    if (element.matches('style, img:not([src]), img[src^="file:"]')) element.remove()
  }
  return cleaned.innerHTML
}
