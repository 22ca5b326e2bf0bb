import dayjs from 'dayjs'
import { numMul } from '../../src/foundation/util/decimals'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { DocTemplate, Head } from '../../src/settings/settings.types'
import { actions, done, refuse } from '../actions'
import { seenPurchase } from '../flow/access'
import { labelled, listed, makeDocument, type Paper } from '../flow/documents'
import { purchaseNotes, purchaseProducts } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { textIn } from '../texts'

actions({
  async 'purchase/exportPurchse'(call) {
    const purchase = seenPurchase(call, call.id)
    if (purchase.approveState !== approvalStates.passed) refuse('只允许审核通过的采购单生成单据')
    const { purchaseCode, supplierCompanyName, deliveryPoints, currency } = purchase
    const { paymentCname, paymentEname, paymentDetail, mark, remark, preQualitytestDate } = purchase
    const { totalPrice, freight } = purchaseFigures(purchase)
    const { cname, ename, tel, logo } = call.args.head as Head
    const isZh = call.language === 'zh'
    const say = (text: string) => textIn(call.language, text)
    const buyer = isZh ? cname : ename
    const goods = purchaseProducts
      .by('purchaseid', purchase.id)
      .map((line) => ({ ...line, money: numMul([line.price, line.count]) }))
    const paper: Paper = {
      company: buyer,
      logo,
      title: say('采购合同'),
      about: labelled(
        [say('供方'), supplierCompanyName],
        [say('需方'), [buyer, tel].filter(Boolean).join(', ')],
        [say('合同编号'), purchaseCode],
        [say('签订日期'), dayjs.unix(purchase.createTime).format('YYYY-MM-DD')],
      ),
      ...listed<Partial<(typeof goods)[number]>>(
        [...goods, ...(freight ? [{ productCname: say(freight < 0 ? '折扣' : '其他费用'), money: freight }] : [])],
        [say('产品名'), (line) => line.productCname],
        [say('型号规格'), (line) => [line.productType, line.specification, line.attribute].filter(Boolean).join(', ')],
        [say('备注'), (line) => line.remark],
        [say('交货期'), (line) => line.deliveryDate],
        [say('数量'), (line) => line.count],
        [say('单位'), (line) => (isZh ? line.unitCname : line.unitEname)],
        [say('单价'), (line) => line.price, true],
        [say('金额'), (line) => line.money, true],
      ),
      total: [`${say('合计')} ${currency}`, totalPrice],
      terms: labelled(
        [say('付款方式'), [isZh ? paymentCname : paymentEname, paymentDetail].filter(Boolean).join(', ')],
        [say('交货地点'), deliveryPoints],
        [say('质量检验'), say('产品须与双方确认的样品和规格一致，经需方验货合格后方可发货')],
        [say('预计验货日期'), preQualitytestDate?.slice(0, 10)],
        [say('唛头'), mark.replaceAll('\n', ' / ')],
        [say('备注'), remark],
      ),
    }
    for (const template of call.args.templist as DocTemplate[]) {
      const file = await makeDocument(template, purchaseCode, paper)
      purchaseNotes.add({ purchaseid: purchase.id, content: template.name, file, createTime: dayjs().unix() })
    }
    return done()
  },
})
