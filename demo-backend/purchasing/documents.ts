/*
 * Generates contract documents for an approved purchase order and files them as notes on it. The
 * handler collects the order, its supplier, the responsible user and the chosen letterhead into
 * one Paper, with goods and other costs in a single table. That same Paper is then passed to
 * makeDocument for each requested template, and each resulting file becomes a note.
 */
import dayjs from 'dayjs'
import { numMul, percent } from '../../src/foundation/util/decimals'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { DocTemplate, Letterhead } from '../../src/settings/settings.types'
import { actions, done, refuse } from '../actions'
import { visiblePurchase } from '../flow/access'
import { costName, joinTexts, labelled, letterhead, makeDocument, tableOf, type Paper } from '../flow/documents'
import { filesOf } from '../flow/goods'
import { purchaseCosts, purchaseNotes, purchaseProducts, suppliers } from '../flow/records'
import { purchaseFigures } from '../flow/sums'
import { users } from '../seed/organisation'
import { textIn } from '../texts'

actions({
  async 'purchase/exportPurchse'(call) {
    const purchase = visiblePurchase(call, call.id)
    // Comes before any document is made, so an order in another approval state gets neither files
    // nor notes.
    if (purchase.approveState !== approvalStates.passed) refuse('只允许审核通过的采购单生成单据')
    const { purchaseCode, supplierid, supplierCompanyName, contactName, contactPhone, deliveryPoints } = purchase
    const { currency, paymentCname, paymentEname, paymentDetail, mark, remark, preQualitytestDate } = purchase
    const head = call.args.head as Letterhead
    // Any language other than Chinese takes the English fields of units and payment terms, and the
    // wide layout.
    const isZh = call.language === 'zh'
    const say = (text: string) => textIn(call.language, text)
    const { company: buyer, address } = letterhead(call.language, head)
    const supplier = suppliers.get(supplierid)
    const staff = users.get(purchase.user_id)
    // A product without an English name appears under its Chinese one. The amount is price times
    // count: 2.5 for each of 40 pieces gives 100.
    const goods = purchaseProducts.by('purchaseid', purchase.id).map((line) => ({
      ...line,
      name: (!isZh && line.productEname) || line.productCname,
      money: numMul([line.price, line.count]),
    }))
    // Costs share the fields name, remark and money with goods, so both fit into one table; fields
    // such as count and price are undefined for them, which is why the row type is Partial.
    const costs = purchaseCosts
      .by('purchaseid', purchase.id)
      .map(({ money, ...cost }) => ({ name: costName(call.language, cost, money), remark: cost.remark, money }))
    // The total comes from purchaseFigures and isn't added up from the rows, so a change to the
    // rows doesn't alter it. Pictures are taken from goods alone, with undefined for a product
    // that has none. The buyer's stamp is stamp2 if the letterhead has it, otherwise stamp.
    const paper: Paper = {
      company: buyer,
      address: joinTexts(address, head.tel),
      logo: head.logo,
      title: say('采购合同'),
      wide: !isZh,
      headLines: labelled(
        [say('合同编号'), purchaseCode],
        [say('签订日期'), dayjs.unix(purchase.createTime).format('YYYY-MM-DD')],
        [say('供方'), joinTexts(supplierCompanyName, supplier?.address)],
        [say('联系人'), joinTexts(contactName, contactPhone || supplier?.companyPhone)],
        [say('需方'), joinTexts(buyer, address)],
        [say('联系人'), joinTexts(staff?.cname, staff?.phone || head.tel)],
      ),
      ...tableOf<Partial<(typeof goods)[number]>>(
        [...goods, ...costs],
        [say('产品名'), (line) => line.name],
        [say('型号规格'), (line) => joinTexts(line.productType, line.specification, line.attribute)],
        [say('备注'), (line) => line.remark],
        [say('交货期'), (line) => line.deliveryDate],
        [say('数量'), (line) => line.count],
        [say('单位'), (line) => (isZh ? line.unitCname : line.unitEname)],
        [say('含税单价'), (line) => line.price, true],
        [say('增值税率'), (line) => percent(line.vatrate)],
        [say('金额'), (line) => line.money, true],
      ),
      pictures: goods.map(({ product_id }) => filesOf(product_id, '图片')[0]?.url),
      total: [`${say('合计')} ${currency}`, purchaseFigures(purchase).totalPrice],
      terms: labelled(
        [say('付款方式'), joinTexts(isZh ? paymentCname : paymentEname, paymentDetail)],
        [say('交货地点'), deliveryPoints],
        [say('质量检验'), say('产品须与双方确认的样品和规格一致，经需方验货合格后方可发货')],
        [say('预计验货日期'), preQualitytestDate?.slice(0, 10)],
        [say('唛头'), mark.replaceAll('\n', ' / ')],
        [say('备注'), remark],
      ),
      signers: [
        { name: `${say('供方')}: ${supplierCompanyName}` },
        { name: `${say('需方')}: ${buyer}`, stamp: head.stamp2 || head.stamp },
      ],
    }
    // Templates are handled one after another, and a note is added once its file exists. If one
    // fails, the loop ends there and the later templates aren't made.
    for (const template of call.args.templist as DocTemplate[]) {
      const file = await makeDocument(template, purchaseCode, paper)
      purchaseNotes.add({ purchaseid: purchase.id, content: template.name, file, createTime: dayjs().unix() })
    }
    return done()
  },
})
