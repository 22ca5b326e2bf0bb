import { jsPDF } from 'jspdf'
import type { OfferDocument } from '../../src/sales/documents/documents.api'
import type { DocTemplate } from '../../src/settings/settings.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { companies } from '../customers/records'
import { storeFile } from '../files'
import { sumOf } from '../flow/amounts'
import { addOfferNote } from '../flow/moves'
import { offerCosts, type StoredOffer } from '../flow/records'
import { banks, heads } from '../flow/terms'
import { sheetFile } from '../sheets'
import { offerDetail, seenOffer } from './lists'

/** An offer that may leave the house. */
function approvedOffer(call: Call, id: unknown): StoredOffer {
  const offer = seenOffer(call, id)
  if (![4, 5].includes(offer.approve_state)) refuse('审核通过的报价PI订单才能预览单据')
  return offer
}

/** Types 2 and 4 spread the costs over the unit prices. */
function documentOf(call: Call): OfferDocument {
  const { id, company_id } = approvedOffer(call, call.args.offer_id)
  const { offer, productlist } = offerDetail({ ...call, args: { id } })
  const { address = '', phone = '', companyCode } = companies.get(company_id) ?? {}
  const offercost = offerCosts.by('offer_id', id).slice()
  const goods = sumOf(productlist, ({ price, amount }) => price * amount)
  const share = Number(call.args.type) % 2 || !goods ? 1 : offer.total_money / goods
  return {
    offer: {
      ...offer,
      ...{ company_address: address, company_phone: phone, companyCode, currency_ename: offer.currencyEname },
    },
    productlist: productlist.map((line) => ({
      ...line,
      price: Number((line.price * share).toFixed(4)),
    })) as OfferDocument['productlist'],
    offercost,
    headlist: heads.rows,
    banklist: banks.rows,
  }
}

interface Filled {
  offer: Record<string, string>
  productlist: { name: string; productType: string; price: string; amount: number; fenxiangzongjia: string }[]
}

/** One plain sheet or page for a template. */
async function make({ name, target }: DocTemplate, { offer, productlist }: Filled): Promise<[string, Buffer]> {
  const file = `${offer.bianhao} ${name}`
  const head = [
    offer.title,
    offer.bengongsiyingwenming,
    `${offer.zhi}${offer.kehugongsiming}`,
    offer.bianhao,
    offer.riqi,
  ]
  const rows = productlist.map((line) => [
    ...[line.productType, line.name, Number(line.price)],
    ...[line.amount, Number(line.fenxiangzongjia)],
  ])
  const total = `${offer.zongjinebiaoqian}${offer.currency} ${offer.zongjine}`
  if (target === 'pdf') {
    const page = new jsPDF()
    const lines = [...head, '', ...rows.map((row) => row.join('   ')), '', total]
    lines.forEach((line, index) => page.text(line, 15, 20 + index * 8))
    return [`${file}.pdf`, Buffer.from(page.output('arraybuffer'))]
  }
  const titles = ['Model', 'Name', 'Unit Price', 'Qty.', 'Amount'].map((title) => ({ title }))
  const sheet = await sheetFile('', titles, [...rows, [total], ...head.map((line) => [line])])
  return [`${file}.xlsx`, sheet.kind === 'file' ? Buffer.from(sheet.content) : Buffer.of()]
}

actions({
  'offer/getbaojiadan': (call) => data(documentOf(call)),
  async 'offer/exportOfferbyTemplate'(call) {
    const { id } = approvedOffer(call, call.args.offer_id)
    for (const template of call.args.templist as DocTemplate[]) {
      const [name, content] = await make(template, call.args as Filled)
      addOfferNote(id, template.name, { name, size: content.length, url: storeFile(name, content) })
    }
    return done()
  },
})
