import { round } from '../../src/foundation/util/decimals'
import type { OfferDocument } from '../../src/sales/documents/documents.api'
import type { DocTemplate } from '../../src/settings/settings.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { companies } from '../customers/records'
import { exact, sumOf } from '../flow/amounts'
import { makeDocument } from '../flow/documents'
import { addOfferNote } from '../flow/moves'
import { offerCosts, type StoredOffer } from '../flow/records'
import { banks, heads } from '../flow/terms'
import { offerDetail, seenOffer, workedOffer } from './lists'

/** An offer that may leave the house. */
function approved(offer: StoredOffer): StoredOffer {
  if (![4, 5].includes(offer.approve_state)) refuse('审核通过的报价PI订单才能预览单据')
  return offer
}

type DocumentLine = OfferDocument['productlist'][number]

/** The lines with the costs in their unit prices; what these can't hold to the cent stands on a last line. */
function withCosts(lines: DocumentLine[], total: number): DocumentLine[] {
  const sum = (list: DocumentLine[]) => sumOf(list, ({ price, amount }) => price * amount)
  const goods = sum(lines)
  if (!goods || goods === total) return lines
  const priced = lines.map((line) => {
    const price = (line.price * total) / goods
    return { ...line, price: round(price, price < 1 ? 4 : 2) }
  })
  const rest = exact(total - sum(priced))
  const rounding = { productCname: '尾差', productEname: 'Rounding', price: rest, amount: 1 } as DocumentLine
  return rest ? [...priced, rounding] : priced
}

/** Types 2 and 4 have the costs in their unit prices. */
function documentOf(call: Call): OfferDocument {
  const { id, company_id } = approved(seenOffer(call, call.args.offer_id))
  const { offer, productlist } = offerDetail({ ...call, args: { id } })
  const { address = '', phone = '', companyCode } = companies.get(company_id) ?? {}
  const offercost = offerCosts.by('offer_id', id).slice()
  const lines = productlist as DocumentLine[]
  return {
    offer: {
      ...offer,
      ...{ company_address: address, company_phone: phone, companyCode, currency_ename: offer.currencyEname },
    },
    productlist: Number(call.args.type) % 2 ? lines : withCosts(lines, offer.total_money),
    offercost,
    headlist: heads.rows,
    banklist: banks.rows,
  }
}

interface Filled {
  offer: Record<string, string>
  productlist: { name: string; productType: string; price: string; amount: number; fenxiangzongjia: string }[]
}

const paperOf = ({ offer, productlist }: Filled) => ({
  head: [offer.title, offer.bengongsiyingwenming, `${offer.zhi}${offer.kehugongsiming}`, offer.bianhao, offer.riqi],
  titles: ['Model', 'Name', 'Unit Price', 'Qty.', 'Amount'],
  rows: productlist.map((line) => [
    ...[line.productType, line.name, Number(line.price)],
    ...[line.amount, Number(line.fenxiangzongjia)],
  ]),
  foot: [`${offer.zongjinebiaoqian}${offer.currency} ${offer.zongjine}`],
})

actions({
  'offer/getbaojiadan': (call) => data(documentOf(call)),
  async 'offer/exportOfferbyTemplate'(call) {
    const { id } = approved(workedOffer(call, call.args.offer_id))
    const filled = call.args as Filled
    for (const template of call.args.templist as DocTemplate[]) {
      addOfferNote(id, template.name, await makeDocument(template, filled.offer.bianhao, paperOf(filled)))
    }
    return done()
  },
})
