import dayjs from 'dayjs'
import { numMul } from '../../src/foundation/util/decimals'
import type { DocTemplate, Head } from '../../src/settings/settings.types'
import { actions, done, refuse } from '../actions'
import { labelled, makeDocument, type Paper } from '../flow/documents'
import { purchaseNotes, purchaseProducts } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { seenPurchase } from './lists'

actions({
  async 'purchase/exportPurchse'(call) {
    const purchase = seenPurchase(call, call.id)
    if (purchase.approveState !== 2) refuse('只允许审核通过的采购单生成单据')
    const { purchaseCode, supplierCompanyName, deliveryPoints, currency } = purchase
    const { paymentCname, paymentDetail, mark, remark, preQualitytestDate } = purchase
    const { totalPrice, freight } = purchaseFigures(purchase)
    const { cname: buyer, tel, logo } = call.args.head as Head
    // untranslated: suppliers read Chinese
    const paper: Paper = {
      company: buyer,
      logo,
      title: '采购合同',
      about: labelled(
        ['供方', supplierCompanyName],
        ['需方', [buyer, tel].filter(Boolean).join(', ')],
        ['合同编号', purchaseCode],
        ['签订日期', dayjs.unix(purchase.createTime).format('YYYY-MM-DD')],
      ),
      columns: [
        ...[{ title: '产品名' }, { title: '型号规格' }, { title: '交货期' }, { title: '数量' }, { title: '单位' }],
        ...[
          { title: '单价', isMoney: true },
          { title: '金额', isMoney: true },
        ],
      ],
      rows: [
        ...purchaseProducts
          .by('purchaseid', purchase.id)
          .map(({ productCname, productType, specification, deliveryDate, count, unitCname, price }) => [
            ...[productCname, [productType, specification].filter(Boolean).join(', '), deliveryDate, count, unitCname],
            ...[price, numMul([price, count])],
          ]),
        ...(freight ? [['其他费用', '', '', null, '', null, freight]] : []),
      ],
      total: [`合计 ${currency}`, totalPrice],
      terms: labelled(
        ['付款方式', [paymentCname, paymentDetail].filter(Boolean).join(', ')],
        ['交货地点', deliveryPoints],
        ['质量检验', `产品须与双方确认的样品和规格一致，经需方验货合格后方可发货${preQualitytestDate && `；预计验货日期${preQualitytestDate.slice(0, 10)}`}`], // prettier-ignore
        ['唛头', mark.replaceAll('\n', ' / ')],
        ['备注', remark],
      ),
    }
    for (const template of call.args.templist as DocTemplate[]) {
      const file = await makeDocument(template, purchaseCode, paper)
      purchaseNotes.add({ purchaseid: purchase.id, content: template.name, file, createTime: dayjs().unix() })
    }
    return done()
  },
})
