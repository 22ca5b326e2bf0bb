/*
 * Reads the values of an invoice from the text of an SVG file, and offers a sample invoice to try
 * it with. `labels` joins the two: the sample writes each value behind its label, and `recognised`
 * searches for the same pattern, so a change to one side must be made to the other.
 */
import type { Recognised } from '../../src/finance/invoices/invoices.api'
import { download, pages } from '../actions'
import { readStoredFile } from '../files'
import { suppliers } from '../flow/records'
import { html, outside } from '../outside'
import { textIn } from '../texts'
import { today } from '../time'

/** The words before each value on an invoice, untranslated. */
const labels = {
  发票号码: 'invoiceno',
  开票日期: 'invoiceDate',
  销售方: 'idrawer',
  纳税人识别号: 'itaxpayerno',
  地址: 'iaddress',
  电话: 'iphone',
  开户行: 'ibank',
  账号: 'iaccount',
  项目名称: 'product',
  金额: 'money',
  价税合计: 'taxmoney',
} as const

/** Reads the values from the text of an SVG drawing. Other files, such as photos, have no text to read. */
export function recognised(url: string): Recognised {
  const text = url.endsWith('.svg') ? String(readStoredFile(url) ?? '') : ''
  const data: Recognised['data'] = {}
  for (const [label, field] of Object.entries(labels)) {
    // Takes what stands between "label: " and the next tag. The leading `>` ties the label to the
    // start of a text element.
    const value = new RegExp(`>${label}: ([^<]+)<`).exec(text)?.[1]
    if (value) Object.assign(data, { [field]: field.endsWith('money') ? Number(value) : value })
  }
  // The taxpayer number decides, as names may be written differently. Without the `!!` test, a
  // supplier lacking a number would match an invoice lacking one.
  const supplierName =
    suppliers.find(({ itaxpayerno }) => !!itaxpayerno && itaxpayerno === data.itaxpayerno)?.companyName ?? data.idrawer
  return { pic: { url }, data: { ...data, ...(supplierName && { supplierName }) } }
}

outside('供应商开票', ({ language }) => {
  const text = textIn(language, '下载一张发票，新增发票时上传即可识别')
  return html`<p><a href="/outside/invoice">${text}</a></p>`
})
pages({
  'outside/invoice'() {
    const invoiceno = `33${today().replaceAll('-', '')}0001`
    // A supplier with a taxpayer number is chosen so that `recognised` can find him again.
    const issuer = suppliers.find(({ itaxpayerno }) => !!itaxpayerno)
    const invoice = { ...issuer, invoiceno, invoiceDate: today(), money: 4400, taxmoney: 4972 }
    // Lines stand 30 apart from 110 on, so the eleventh is at 410, within the height of 460.
    const lines = Object.entries(labels).map(
      ([label, field], at) => html`<text x="40" y="${110 + at * 30}">${label}: ${invoice[field]}</text>`,
    )
    // untranslated: Chinese invoices are
    const { text } = html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 460" font-family="sans-serif">
      <rect width="600" height="460" fill="#fff" />
      <g fill="#8a2b1c"><text x="300" y="56" font-size="24" text-anchor="middle">电子发票（增值税专用发票）</text></g>
      ${lines}
    </svg>`
    return download(`${invoiceno}.svg`, text, 'image/svg+xml')
  },
})
