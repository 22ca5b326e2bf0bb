import { actions, data, done, refuse } from '../actions'
import { chargedTo, paymentRow, receiptFigures } from '../flow/cash'
import { invoiceFigures } from '../flow/goods'
import { paged } from '../flow/lists/conditions'
import { listInvoices } from '../flow/lists/finance'
import { claim, undoClaim } from '../flow/moves'
import { collects, invoices } from '../flow/records'

actions({
  /** Code 2 asks for a confirmation: an order or shipment would get more than its total. */
  'collect/receive'(call) {
    const { collectId, targetlist, isOverReceiveConfirmed } = call.args
    if (!targetlist?.length) refuse('请选择订单或出运')
    if (!claim(collectId, targetlist, call, isOverReceiveConfirmed === true)) return data({ code: 2 })
    const receipt = collects.get(collectId)!
    return data({ code: 1, data: { collect: { ...receipt, ...receiptFigures(receipt) } } })
  },
  'collect/cancelReceiveMoney'(call) {
    undoClaim(call.id, call)
    return done()
  },

  /** What a purchase order costs beside its goods. */
  'payapply/purchaseOther': ({ id }) =>
    data(chargedTo(id, '采购其他费用').map(({ target, request }) => ({ ...paymentRow(request), money: target.money }))),

  'invoice/getInvoiceList': ({ args }) => paged(listInvoices(args), args),
  'invoice/getInvoice'({ id }) {
    const invoice = invoices.get(id) ?? refuse('发票不存在或已被删除')
    return data({ ...invoice, ...invoiceFigures(invoice) })
  },
})
