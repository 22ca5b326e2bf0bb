/*
 * Answers the requests behind the shipment lists: pages of shipments, dispatched goods and
 * returned goods, their export and their totals. Each page is read by a lister for the caller,
 * passed through a redaction step for that caller and then paged, so redaction works on the full
 * result. The export and the totals start from the same shipment lister with the same arguments.
 * The remaining requests change shipments: creation time, seller or creator. They check the whole
 * selection before saving the first record, so a refusal changes nothing.
 */
import dayjs from 'dayjs'
import type { WaybillLine, WaybillRow } from '../../src/shipping/shipping.types'
import { payable } from '../../src/foundation/util/decimals'
import { OfferReceiveState, RebateStatus } from '../../src/foundation/util/states'
import { shipmentStepFormatter } from '../../src/foundation/util/trade'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableWaybill } from '../flow/access'
import { cents, piecesOf, roundFloat, sumOf } from '../flow/amounts'
import { chargedInBase, chargesOn } from '../flow/cash'
import { documentSheets } from '../flow/exports'
import { redactCosts, redactFigures } from '../flow/goods'
import { paged } from '../lists'
import { redactLines } from '../flow/lists/purchases'
import { listDispatched, listReturned, listWaybills } from '../flow/lists/waybills'
import { waybillProducts, waybills, withFormerSeller } from '../flow/records'
import { staffOf, worksAs } from '../people'
import { idList } from '../records'

/**
 * The first table reads a shipment, the second one of its lines, and the last function finds the
 * lines that belong to a shipment. Each key is the title of a column and its function supplies the
 * cell.
 */
const sheets = documentSheets<WaybillRow, WaybillLine>(
  'waybill',
  {
    单号: (waybill) => waybill.waybillCode,
    自定义单号: (waybill) => waybill.waybillCode2,
    订单号: (waybill) => waybill.offerCodes,
    公司名: (waybill) => waybill.companyName,
    目的国: (waybill) => waybill.countryName,
    币种: (waybill) => waybill.currency,
    总金额: (waybill) => payable(waybill.totalPrice),
    费用: (waybill) => waybill.freight,
    收款: (waybill) => waybill.receiveMoney,
    收款状态: (waybill) => OfferReceiveState.getLabel(waybill.receiveState),
    进度: (waybill) => shipmentStepFormatter(waybill.step),
    预计装运: (waybill) => waybill.deliveryDate,
    实际装运: (waybill) => waybill.sjzyDate,
    应收款日期: (waybill) => waybill.needReceiveDate,
    报关单号: (waybill) => waybill.bgdCode,
    退税: (waybill) => RebateStatus.getLabel(waybill.rebateStatus),
    标签: (waybill) => waybill.sysLabel,
    创建人: (waybill) => waybill.userName,
    备注: (waybill) => waybill.remark,
  },
  {
    产品名: (line) => line.productCname,
    型号: (line) => line.productType,
    规格: (line) => line.specification,
    物料编码: (line) => line.materialCode,
    数量: (line) => line.count,
    // The unit depends on the language of the export: the English name for 'en', the Chinese one
    // for any other language.
    单位: (line, language) => (language === 'en' ? line.unitEname : line.unitCname),
    单价: (line) => line.price,
    // Multiplying decimals can leave binary noise, for example 1.1 × 3 = 3.3000000000000003, so
    // the product is rounded.
    分项总价: (line) => roundFloat(line.price * line.count),
  },
  ({ id }) => waybillProducts.by('waybillid', id),
)

/** Gives shipments to another salesperson. Only their present owner, or a manager above him, may do this. */
function transfer(call: Call, field: 'user_id' | 'offerUserid') {
  const chosen = Number(call.args.activeuserid)
  if (!worksAs(chosen, 'sales')) refuse('请选择销售')
  const staff = staffOf(call.user)
  const given = idList(call.args.targetids).map((id) => editableWaybill(call, id))
  // The check looks at the field that is about to change: the seller for one request, the creator
  // for the other. One shipment held by somebody outside the caller's staff refuses the whole
  // selection.
  const foreign = given.find((waybill) => !staff.has(waybill[field]))
  if (foreign) refuse('{}不是您的单据，不能修改', foreign.waybillCode)
  // Shipments that already belong to the chosen person are skipped, so they don't get a former
  // seller recorded for a transfer that changes nothing. The former seller is added only when the
  // seller changes, not the creator.
  for (const waybill of given)
    if (waybill[field] !== chosen)
      waybills.save({ id: waybill.id, [field]: chosen, ...(field === 'offerUserid' && withFormerSeller(waybill)) })
  return done()
}

actions({
  'waybill/getWaybillList': (call) => paged(redactFigures(call.user, listWaybills(call.args, call)), call.args),
  /** Includes purchase prices for users who enter suppliers' invoices: they compare them with the invoice. */
  'dispatch/getDispatchProductList': (call) => paged(redactLines(call, listDispatched(call.args, call)), call.args),
  'returngoods/getReturnGoodsProductList': (call) =>
    paged(redactCosts(call.user, listReturned(call.args, call)), call.args),

  'waybill/exportWaybillAll': (call) => sheets.file('出运单', listWaybills(call.args, call), call),
  'waybill/getExportset': (call) => data(sheets.settings(call)),
  'waybill/updateOfferExportSet'(call) {
    sheets.choose(call.args, call)
    return done()
  },

  /** Sums in the base currency. */
  'waybill/statByParam'(call) {
    // The totals cover everything the filter finds, not just the page on display.
    const found = listWaybills(call.args, call)
    const lines = found.flatMap(({ id }) => waybillProducts.by('waybillid', id))
    // Each total is converted at its shipment's own rate before adding: 100 at rate 7 and 200 at
    // rate 1 give 900. Profit is added without a rate. Product ids go through a set, so a product
    // on three lines counts as one type.
    const sums = {
      offerAmount: found.length,
      offerMoney: cents(sumOf(found, ({ totalPrice, exchangeRate }) => totalPrice * exchangeRate)),
      offerProfit: cents(sumOf(found, ({ profit }) => profit)),
      payMoney: cents(sumOf(found, ({ id }) => chargedInBase(chargesOn(id, '出运单')))),
      offerTypeAmount: new Set(lines.map(({ product_id }) => product_id)).size,
      productAmount: sumOf(lines, piecesOf),
    }
    return data(redactFigures(call.user, sums))
  },

  'waybill/updateCreatetime'(call) {
    const time = dayjs(call.args.value)
    // The test for an empty value is needed beside isValid: dayjs(undefined) is the present moment
    // and valid, so a missing value would otherwise set the time to now.
    if (!call.args.value || !time.isValid()) refuse('请输入正确的时间')
    for (const { id } of idList(call.args.ids).map((id) => editableWaybill(call, id))) {
      waybills.save({ id, createTime: time.unix() })
    }
    return done()
  },
  'waybill/transferOfferUsers': (call) => transfer(call, 'offerUserid'),
  'waybill/transferCreateUsers': (call) => transfer(call, 'user_id'),
})
