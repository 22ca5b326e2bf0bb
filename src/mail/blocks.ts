import { cleanHtml, inlineRules } from '@/foundation/kit'
import { Util } from '@/foundation/util'
import type { BigFile, MailDetail } from './mail.types'

/** The pieces of HTML that the client writes into mails: recipients see them, so their form is fixed. */

/** A text as it stands in markup. */
export const escaped = (text: unknown) =>
  String(text ?? '').replace(/[&<>"]/g, (sign) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' })[sign]!)

const signatureClass = 'crm-email-sign'

/** Puts a signature's text into a block: without one, Enter in it would make a second signature. */
export const signatureLines = (content = '') =>
  /^(\s*<(div|p|table|ul|ol)\b|$)/i.test(content) ? content : `<div>${content}</div>`

/** A signature below an empty line, in which the letter begins. */
export const signatureBlock = (content?: string) =>
  `<div><br></div><div class="${signatureClass}">${signatureLines(content)}</div>`

/** The element of a letter's signature; quoted signatures have lost its class. */
export const signatureIn = (page: ParentNode) => page.querySelector<HTMLElement>('.' + signatureClass)

/**
 * A sent mail without its own tracking image: the sender's look at it is no opening. Some programs load pictures by an
 * address of their own, which holds the first one encoded.
 */
export const withoutTracker = (html = '') =>
  html.replace(/<img\b[^>]*>?/gi, (image) => (/trace_id[=%]/i.test(image) ? '' : image))

/**
 * A received mail without the tracking images of the mails that it quotes: reading an answer opens none of them. The
 * mail's own image stands directly in the body, and stays.
 */
export function withoutQuotedTrackers(html = '') {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const quoted = page.querySelectorAll('body * img[src*="trace_id"]')
  for (const image of quoted) image.remove()
  return quoted.length ? page.documentElement.outerHTML : html
}

/** A sent letter for other readers, without the links that are meant for its recipient, as the one to unsubscribe. */
export function forOthers({ html, trace_id }: Pick<MailDetail, 'html' | 'trace_id'>) {
  const letter = withoutTracker(html)
  if (!trace_id || !letter.includes(trace_id)) return letter
  const page = new DOMParser().parseFromString(letter, 'text/html')
  for (const link of page.querySelectorAll('a[href]')) if (link.getAttribute('href')!.includes(trace_id)) link.remove()
  return page.documentElement.outerHTML
}

/** A quoted mail's markup, cleaned so that it neither acts in the letter nor changes the looks of it. */
function quotable(mail: Parameters<typeof forOthers>[0]) {
  const page = new DOMParser().parseFromString(forOthers(mail), 'text/html')
  inlineRules(page)
  for (const text of page.querySelectorAll('pre')) text.style.whiteSpace ||= 'pre-wrap'
  for (const signature of page.querySelectorAll('.' + signatureClass)) signature.classList.remove(signatureClass)
  return cleanHtml(page.body.outerHTML, { apart: true })
}

type Quoted = Pick<MailDetail, 'from' | 'subject' | 'mail_date' | 'html' | 'trace_id'> & {
  /** The recipients as shown text. */
  to: string[]
  cc: string[]
}

/** The quoted mail at the end of an answer or a forwarded mail. */
export function quoteBlock({ from, to, cc, subject, mail_date, html, trace_id }: Quoted) {
  const line = (label: string, mark: string, text: string) =>
    `<div><b style="margin-right:10px">${label}</b>${mark}${escaped(text)}</div>`
  const head = [
    line('From', ': ', from),
    line('To', ': ', to.join(',')),
    cc.length ? line('Cc', '&nbsp;', cc.join(',')) : '',
    line('Subject', ': ', subject),
    line('Date', ': ', Util.dateFormat(new Date(mail_date * 1000))),
  ]
  return (
    '<div>&nbsp;</div><blockquote style="margin:0 0 0 0.5em">' +
    '<div style="border:none;border-top:solid #B5C4DF 1.0pt;padding:5px;background:#efefef">' +
    `${head.join('')}</div><div>${html ? quotable({ html, trace_id }) : ''}</div></blockquote>`
  )
}

const bigFilesId = 'VelmoraMailBigAttach'

/** The links to big files that a draft has brought along. */
export const bigFilesIn = (page: ParentNode) => page.querySelector('#' + bigFilesId)

function bigFilesBlock(files: BigFile[]) {
  const entries = files.map(
    ({ name, size, url, expireTime }) =>
      `<div>${escaped(name)} (${Util.Byte2Size(size)}, Expire: ${escaped(expireTime)})</div>` +
      `<div><a href="${escaped(url)}" target="_blank">Download</a></div>`,
  )
  return (
    `<div id="${bigFilesId}" style="padding:2px;background:#E0ECF9">` +
    '<div style="padding:5px;background:#E0ECF9"><b style="font-size:14px">Big Attachment</b></div>' +
    '<div style="padding:5px;background:#FFFFFF">' +
    `<div style="margin-bottom:10px;font-size:13px">${entries.join('')}</div></div></div>`
  )
}

/** The body that leaves: the links to the big files stand within its last element. */
export function withBigFiles(body: string, files: BigFile[]) {
  if (!files.length) return body
  const end = body.lastIndexOf('</')
  const at = end < 0 ? body.length : end
  return body.slice(0, at) + bigFilesBlock(files) + body.slice(at)
}

interface ProductFacts {
  ename?: string
  cname?: string
  url?: string
  productCode?: string
  model_number?: string
  standard?: string
  unitEname?: string
  price_term?: string
  delivery?: string | number | null
  attribute?: string
  defined_standard?: string
}

export const pictureBlock = (url: string) => `<img src="${escaped(url)}" alt="">`

/** A product without a page is named only. */
function productLink({ url, ename, cname }: ProductFacts) {
  const name = escaped(ename || cname)
  return url ? `<a href="${escaped(url)}" target="_blank">${name}</a>` : name
}

export function productTable(product: ProductFacts) {
  const lines: [label: string, value: unknown][] = [
    ['Product Name', product.ename],
    ['SKU No.', product.productCode],
    ['Model', product.model_number],
    ['Specification', product.standard],
    ['Unit', product.unitEname],
    ['Incoterms', product.price_term],
    ['Delivery Time', `${product.delivery ?? ''} Day(s)`],
    ['Attribute', product.attribute],
    ['Other Specifications', product.defined_standard],
  ]
  const rows = lines.map(
    ([label, value]) => `<tr><td style="width:30%">${label}</td><td style="width:70%">${escaped(value)}</td></tr>`,
  )
  return `<table border="1" style="width:100%;border-collapse:collapse"><tbody>${rows.join('')}</tbody></table>`
}

/** The ways in which a letter shows a product, by their names. */
export const productBlocks = {
  超链接: productLink,
  主图: ({ firstimg }: { firstimg: string }) => pictureBlock(firstimg),
  规格: productTable,
}

/** A phrase keeps its lines. */
export const phraseBlock = (phrase: string) => escaped(phrase).replace(/\r\n|\r|\n/g, '<br/>')
