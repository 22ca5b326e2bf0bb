import type { RecipientType } from './devletters.types'

/** Variables that each letter takes from its recipient. */
export const customerVariables = ['公司名', '客户名', '来源详情', '地区', '产品'] as const

/** A value with one of these is HTML; any other is plain text. */
export const isHtmlValue = (value = '') => ['<br>', '</p>', '</div>', '</img>'].some((mark) => value.includes(mark))

/** Whether a tag formats text within a line. */
export const isMark = (tag: string) => /^<\/?(a|b|del|em|font|i|mark|s|span|strong|sub|sup|u)\b/i.test(tag)

/** A wording that is a single paragraph, without the paragraph's tag: it stands within a sentence. */
export function inSentence(markup: string) {
  const [, , looks = '', line] = /^<(p|div)( style="[^"]*")?>(.*)<\/\1>$/s.exec(markup.trim()) ?? []
  if (!line || !(line.match(/<[^>]*>/g) ?? []).every(isMark)) return markup
  return looks ? `<span${looks}>${line}</span>` : line
}

/** Removes the line end that a copied cell has: it would break the sentence around the variable. */
export const withoutCellLineBreak = (text: string) => text.replace(/^([^\r\n]*)\r?\n$/, '$1')

/** The contact or lead that a letter goes to; `extendinfo` is a query text without any encoding. */
export function recipientOf(extendinfo = ''): { id: number; type: RecipientType } {
  const [, id, type] = /customerid=(\d*)&type=(.*)/.exec(extendinfo) ?? []
  return { id: Number(id) || 0, type: type === '已有客户' ? type : '陌生客户' }
}
