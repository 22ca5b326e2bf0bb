import dayjs from 'dayjs'
import type { DocTemplate, Head } from '../../src/settings/settings.types'
import { actions, done, refuse } from '../actions'
import { makeDocument } from '../flow/documents'
import { purchaseNotes, purchaseProducts } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { seenPurchase } from './lists'

actions({
  async 'purchase/exportPurchse'(call) {
    const purchase = seenPurchase(call, call.id)
    if (purchase.approveState !== 2) refuse('只允许审核通过的采购单生成单据')
    const { purchaseCode, supplierCompanyName, deliveryPoints, paymentCname, currency } = purchase
    const lines = purchaseProducts.by('purchaseid', purchase.id)
    // untranslated: suppliers read Chinese
    const paper = {
      head: ['采购合同', purchaseCode, `供方：${supplierCompanyName}`, `需方：${(call.args.head as Head).cname}`],
      titles: ['产品名', '型号', '数量', '单位', '单价', '交货期'],
      rows: lines.map((line) => [
        ...[line.productCname, line.productType, line.count],
        ...[line.unitCname, line.price, line.deliveryDate],
      ]),
      foot: [`合计：${currency} ${purchaseFigures(purchase).totalPrice}`, `付款方式：${paymentCname}`, `交货地点：${deliveryPoints}`], // prettier-ignore
    }
    for (const template of call.args.templist as DocTemplate[]) {
      const file = await makeDocument(template, purchaseCode, paper)
      purchaseNotes.add({ purchaseid: purchase.id, content: template.name, file, createTime: dayjs().unix() })
    }
    return done()
  },
})
