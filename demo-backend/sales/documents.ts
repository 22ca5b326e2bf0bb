/*
 * Supplies the content of printed offers in two ways: as data for the client, and as documents
 * made from templates and stored as notes on the offer. The first way reads the stored offer and,
 * depending on the type, works the costs into the unit prices. The second takes the values that
 * the client sends back, arranges them as a Paper and adds cost rows only where the prices don't
 * include the costs yet. Both refuse an offer that isn't approved.
 */
import { payable, roundPrice } from '../../src/foundation/util/decimals'
import { isApproved } from '../../src/foundation/util/stateCodes'
import type { OfferDocument } from '../../src/sales/documents/documents.api'
import { isEnglish, listsCosts } from '../../src/sales/documents/documentTypes'
import type { Bank, DocTemplate, Letterhead } from '../../src/settings/settings.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableOffer, visibleOffer } from '../flow/access'
import { companies } from '../customers/records'
import { cents, sumOf } from '../flow/amounts'
import {
  costName,
  joinLabelled,
  joinTexts,
  labelled,
  letterhead,
  makeDocument,
  tableOf,
  type Paper,
} from '../flow/documents'
import { addOfferNote } from '../flow/moves'
import { offerCosts, type StoredOffer } from '../flow/records'
import { banks, heads } from '../flow/terms'
import { userName } from '../people'
import { textIn } from '../texts'
import { readIn } from '../wording'
import { offerDetail } from './lists'

/** Refuses an offer that isn't approved: customers mustn't get it yet. */
function checkApproved(offer: StoredOffer): StoredOffer {
  if (!isApproved(offer)) refuse('审核通过的报价PI订单才能预览单据')
  return offer
}

type DocumentLine = OfferDocument['productlist'][number]

/** Spreads the costs over the unit prices. A last line holds the rounding difference. */
function withCosts(lines: DocumentLine[], total: number): DocumentLine[] {
  // Each price is multiplied by total / goods. Three pieces at 10 make 30; for a total of 40 the
  // price becomes 13.33, the lines add up to 39.99, and a rounding line of 0.01 closes the gap.
  const sum = (list: DocumentLine[]) => sumOf(list, ({ price, amount }) => price * amount)
  const goods = sum(lines)
  // Goods worth 0 give no ratio to spread by, and goods equal to the total have nothing to spread.
  if (!goods || goods === total) return lines
  const priced = lines.map((line) => {
    const price = (line.price * total) / goods
    // Small prices keep four decimals, because the rounding error grows with the amount: 1000
    // pieces at 0.0456 cost 45.60, but at 0.05 they would cost 50.
    return { ...line, price: roundPrice(price, price < 1 ? 4 : 2) }
  })
  // Negative if the rounded prices add up to more than the total; the rounding line then lowers
  // the sum.
  const rest = cents(payable(total) - sum(priced))
  // The cast hides that this line has only names, price and amount. Code that reads other fields
  // of a product line must expect undefined here.
  const rounding = { productCname: '尾差', productEname: textIn('en', '尾差'), price: rest, amount: 1 } as DocumentLine
  return rest ? [...priced, rounding] : priced
}

/** The content of a printed offer. For types 2 and 4, the costs are added to the unit prices. */
function documentOf(call: Call): OfferDocument {
  const { id, company_id } = checkApproved(visibleOffer(call, call.args.offer_id))
  // offerDetail gets the offer's id as args.id, while this action receives it as offer_id, so the
  // arguments are replaced.
  const { offer, productlist } = offerDetail({ ...call, args: { id } })
  // If the customer record is gone, address and phone become empty texts and the document can
  // still be made.
  const { address = '', phone = '', companyCode } = companies.get(company_id) ?? {}
  const offercost = offerCosts.by('offer_id', id).slice()
  const lines = productlist as DocumentLine[]
  const type = Number(call.args.type)
  return {
    offer: {
      ...offer,
      company_address: address,
      company_phone: phone,
      companyCode,
      currency_ename: offer.currencyEname,
      userName: readIn(isEnglish(type) ? 'en' : 'zh', () => userName(offer.user_id)),
    },
    productlist: listsCosts(type) ? lines : withCosts(lines, offer.total_money),
    offercost,
    headlist: heads.rows,
    banklist: banks.rows,
  }
}

/** The values that the client sends for a template, in the document's language. */
interface TemplateValues {
  offer: Record<string, string>
  productlist: (Omit<DocumentLine, 'fenxiangzongjia'> & { name: string; fenxiangzongjia: string })[]
  bank: Partial<Bank>
  head: Partial<Letterhead>
}

/**
 * Lays out one document from the client's texts. The costs come from the stored offer instead,
 * since the sent values have no cost list.
 */
function paperOf(
  { offer, productlist, bank, head }: TemplateValues,
  costs: readonly OfferDocument['offercost'][number][],
): Paper {
  // No language is sent, so it is read from the label of the total: one that starts with 总 means
  // Chinese, any other means English.
  const language = offer.zongjinebiaoqian.startsWith('总') ? 'zh' : 'en'
  const isZh = language === 'zh'
  const say = (text: string) => textIn(language, text)
  const { company, address } = letterhead(language, head)
  const total = Number(offer.zongjine)
  // Compared with the total below to decide on cost rows. With goods of 100 and a total of 120 the
  // costs are listed; with goods of 120 they are left out. The tolerance of 0.01 absorbs
  // floating-point error.
  const goods = sumOf(productlist, ({ fenxiangzongjia }) => Number(fenxiangzongjia))
  // "30" gives the number with the word for days, while "0" or an empty text gives 0 instead of a
  // text with a unit.
  const days = (count: string) => Number(count) && `${count} ${say('天')}`
  return {
    company,
    address: [address, head.tel].filter(Boolean).join(', '),
    logo: head.logo,
    title: offer.title,
    headLines: [
      offer.zhi + [offer.kehugongsiming, offer.kehugongsidizhi].filter(Boolean).join(', '),
      ...labelled(
        [say('联系人'), [offer.contactName, offer.contactPhone].filter(Boolean).join(', ')],
        [say('编号'), [offer.bianhao, offer.danhao].filter(Boolean).join(', ')],
        [say('日期'), offer.riqi],
        [say('销售'), offer.renyuan],
      ),
    ],
    ...tableOf<Partial<TemplateValues['productlist'][number]>>(
      [
        ...productlist,
        // If the goods alone add up to the total, their prices already include the costs.
        ...(Math.abs(goods - total) < 0.01 ? [] : costs).map((cost) => ({
          name: costName(language, cost, cost.salemoney),
          fenxiangzongjia: `${cost.salemoney}`,
        })),
      ],
      [say('型号'), (line) => joinTexts(line.productType, line.specification, line.attribute)],
      [say('产品名'), (line) => line.name],
      [say('数量'), (line) => line.amount],
      [say('单位'), (line) => (isZh ? line.unitCname : line.unitEname)],
      [say('单价'), (line) => line.price && Number(line.price), true],
      [say('分项总价'), (line) => Number(line.fenxiangzongjia), true],
    ),
    pictures: productlist.map(({ img }) => img),
    total: [`${say('总金额')} ${offer.currency}`, total],
    terms: [
      ...joinLabelled(
        [say('贸易术语'), offer.priceTerm],
        [say('运输方式'), say(`${offer.transportWay ?? ''}##doc`)],
        [say('起运港'), offer.shipping_port],
        [say('目的港'), offer.destination_port],
      ),
      ...joinLabelled([say('供货期'), days(offer.delivery)], [say('有效期'), days(offer.effective_day)]),
      ...labelled(
        [say('付款方式'), [isZh ? offer.paymentCname : offer.paymentEname, offer.payment_detail].filter(Boolean).join(', ')], // prettier-ignore
        [say('唛头'), offer.mark],
        [say('备注'), offer.remark],
        [say('银行名'), bank.name],
        [say('银行地址'), bank.address],
        ['SWIFT CODE', bank.swift_code],
        [say('银行账户名'), bank.account_holder],
        [say('银行账号'), bank.account_no],
        [say('受益人地址'), bank.beneficiary_address],
      ),
    ],
    signers: head.stamp ? [{ stamp: head.stamp }] : [],
  }
}

actions({
  'offer/getbaojiadan': (call) => data(documentOf(call)),
  async 'offer/exportOfferbyTemplate'(call) {
    const { id } = checkApproved(editableOffer(call, call.args.offer_id))
    const values = call.args as TemplateValues
    // Built once, because every template gets the same content.
    const paper = paperOf(values, offerCosts.by('offer_id', id))
    // The templates are handled one after another, so the notes are added in the order of the
    // list. If one fails, the notes of those before it stay.
    for (const template of call.args.templist as DocTemplate[]) {
      addOfferNote(id, template.name, await makeDocument(template, values.offer.bianhao, paper))
    }
    return done()
  },
})
