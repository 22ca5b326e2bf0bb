const tags =
  'html|head|body|meta|div|span|p|table|tr|td|th|ul|ol|li|br|img|link|script|style|strong|em|h[1-6]|blockquote|pre|' +
  'code|hr|section|article|header|footer|nav|aside|figure|figcaption'
const anyMarkup = new RegExp(`<!doctype\\s+html|<!--[\\s\\S]*?-->|<\\s*/?\\s*(${tags})(\\s[^>]*)?/?>`, 'i')

/** Whether a text contains a doctype, a comment or one of the tags above. */
export function holdsMarkup(text: unknown): boolean {
  return typeof text === 'string' && anyMarkup.test(text)
}

/** Whether a text contains an element whose opening and closing tags are on one line. */
export function isHtml(text = ''): boolean {
  return /<([a-z]+)\b[^>\r\n]*>.*<\/\1>/i.test(text)
}

export function isHtmlImgTag(text = ''): boolean {
  return /<img\b[^>]*>/.test(text)
}

/** The address of the first picture. */
export function abstractImgSrc(markup = ''): string {
  return /<img\b[^>]*?\ssrc\s*=\s*(["'])(.*?)\1/i.exec(markup)?.[2] ?? ''
}

/** The plain text of the first `div`, or of the whole markup if there is none. Line breaks and paragraphs stay separate lines. */
export function abstractHtmlText(markup = ''): string {
  const page = new DOMParser().parseFromString(markup, 'text/html')
  for (const line of page.querySelectorAll('br, p, div, li, tr')) line.after('\n')
  return (page.querySelector('div') ?? page.body).textContent.trim()
}

/** Turns plain text into markup for the mail editor, without blank lines and empty paragraphs. */
export function newlineToBr(text = '', xhtml = true): string {
  if (text.includes('<p>')) return text.replace(/(<br\s*\/?>)+/g, '')
  return text
    .replace(/\r\n|\n\r|\r|\n/g, (xhtml ? '<br />' : '<br>') + '$&')
    .replace(/(<br>[\r\n]*)+/g, '<br>')
    .replace(/(<p>&nbsp;<\/p>)+/g, '')
}

export interface ImageOption {
  chooseLabel: string
  label?: string
  image?: string
  tag?: string
}

/** Splits a label that consists of a tag's text, a colon and a picture. Changes the given option. */
export function parseImageLabel<T extends ImageOption>(option: T): T {
  const image = /\ssrc\s*=\s*"([^"]*)"/.exec(option.chooseLabel)?.[1]
  if (image === undefined) throw new Error('the label holds no picture')
  const tag = option.chooseLabel.split(':')[0]
  const label = `${tag}:${image}`
  return Object.assign(option, { chooseLabel: label, label, image, tag })
}
