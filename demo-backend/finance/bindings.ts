/*
 * Registers the demo service's actions that bind finance invoices to what they pay for: purchase
 * invoices to dispatched products, expense invoices to shipments. The list actions join each
 * binding row with its goods or shipment and with figures of the invoice. The binding actions
 * check the whole request before they add the first row, so a refusal leaves nothing half bound.
 * `checkCounts` holds the limit on quantities and takes the count used elsewhere as a function, so
 * callers choose what counts as taken.
 */
import type { InvoicedGoods, InvoicedShipment } from '../../src/finance/invoices/invoices.api'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { actions, data, done, refuse } from '../actions'
import { roundFloat, sumOf } from '../flow/amounts'
import { dispatchRow, invoiceFigures } from '../flow/goods'
import { dispatchProducts, invoiceProducts, invoices, invoiceWaybills, waybills } from '../flow/records'
import { waybillFigures } from '../flow/shipments'
import { invoicedCount } from '../flow/sums'
import { userName } from '../people'
import { now } from '../time'
import { checkBoundAmount, editableInvoice } from './invoices'

/**
 * `count` has a sign: it must be negative for a dispatched line whose own count is negative.
 */
type Counted = { dispatchProductid: number; count: number }

/**
 * Refuses to invoice, or to announce, more of a dispatched line than has left or come back; `taken` is on other papers.
 */
export function checkCounts(lines: Counted[], taken: (dispatchProductid: number) => number) {
  for (const { dispatchProductid: id, count } of lines) {
    const line = dispatchProducts.get(id) ?? refuse('发货产品不存在或已被删除')
    const all = line.dispatchProductCount
    // The same dispatched line may occur several times in one request, so its counts are added up
    // first. With 10 dispatched, 6 taken and entries of 3 and 2, the total is 11 and both entries
    // are refused.
    const wanted = sumOf(lines, (line) => (line.dispatchProductid === id ? line.count : 0))
    const total = roundFloat(taken(id) + wanted)
    // `!count` catches zero and NaN. The product is negative if the signs differ: for a line of
    // -4, a count of 3 is refused, while -3 passes because 3 is within 4.
    if (!count || count * all < 0 || Math.abs(total) > Math.abs(all)) {
      refuse('{}的数量超过发货数量', nameWithCode(dispatchRow(line)))
    }
  }
}

actions({
  'invoice/getInvoicedispatchproductList'({ args, need }) {
    need('account', 'buy', 'manageSuppliers')
    // `id` and `invoiceCount` come after the spread, so the binding's own values win over fields
    // of the same name.
    return data(
      invoiceProducts
        .by('invoiceid', Number(args.invoiceid))
        .map(({ id, dispatchProductid, invoiceCount }): InvoicedGoods => ({
          ...dispatchRow(dispatchProducts.get(dispatchProductid)!),
          id,
          invoiceCount,
        })),
    )
  },
  'invoice/bindproduct'(call) {
    const { id, type } = editableInvoice(call, call.args.invoiceid)
    if (type !== '采购发票') refuse('只有采购发票能绑定发货单')
    // Ids become numbers because `checkCounts` compares them with `===`: '5' and 5 would otherwise
    // be summed as different lines.
    const lines = (call.args.invoicedispatchproductlist as InvoicedGoods[]).map((line) => ({
      dispatchProductid: Number(line.dispatchProductid),
      count: Number(line.invoiceCount),
    }))
    // This must run before the rows are added, or the new counts could be included twice.
    checkCounts(lines, invoicedCount)
    for (const { dispatchProductid, count } of lines) {
      invoiceProducts.add({ invoiceid: id, dispatchProductid, invoiceCount: count })
    }
    return done()
  },
  'invoice/delbindproduct'({ id, need }) {
    need('account', 'buy')
    invoiceProducts.remove(id)
    return done()
  },

  'invoice/getInvoiceWaybillList'({ args, need }) {
    need('account', 'buy', 'manageSuppliers')
    const invoice = invoices.get(args.invoiceid) ?? refuse('发票不存在或已被删除')
    // Worked out once for the invoice, so each row of the list repeats the same `bindMoney`.
    const { bindMoney } = invoiceFigures(invoice)
    return data(
      invoiceWaybills.by('invoiceid', invoice.id).map((bound): InvoicedShipment => {
        const waybill = waybills.get(bound.waybillid)!
        const { waybillCode, companyName, currencyEname, user_id, createTime } = waybill
        return {
          id: bound.id,
          invoiceid: invoice.id,
          waybillid: waybill.id,
          money: bound.money,
          invocieTaxmoney: invoice.taxmoney,
          bindMoney,
          waybillCode,
          companyName,
          currencyEname,
          totalPrice: waybillFigures(waybill).totalPrice,
          waybillUserName: userName(user_id),
          waybillCreateTime: createTime,
        }
      }),
    )
  },
  'invoice/bindwaybill'(call) {
    const invoice = editableInvoice(call, call.args.invoiceid)
    const { id, type } = invoice
    if (type !== '费用发票') refuse('只有费用发票能绑定出运单')
    const shipments = call.args.waybilllist as InvoicedShipment[]
    for (const { waybillid, money } of shipments) {
      if (!waybills.get(waybillid)) refuse('出运单不存在或已被删除')
      // Zero and negative amounts pass here; text such as 'abc' becomes NaN and is refused.
      if (!Number.isFinite(Number(money))) refuse('请输入金额')
    }
    // The check gets the rows already bound together with the new ones, which aren't stored yet.
    checkBoundAmount(invoice, [...invoiceWaybills.by('invoiceid', id), ...shipments])
    for (const { waybillid, money } of shipments) {
      invoiceWaybills.add({
        invoiceid: id,
        waybillid: Number(waybillid),
        money: Number(money),
        user_id: call.user.id,
        createTime: now(),
      })
    }
    return done()
  },
  'invoice/unbindwaybill'({ id, need }) {
    need('account', 'buy')
    invoiceWaybills.remove(id)
    return done()
  },
})
