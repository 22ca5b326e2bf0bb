/*
 * Answers queries about invoices and about the extra costs of a purchase order. A cost row takes
 * its fields from the payment request but its amount from the target, because a request can be
 * divided among several documents.
 */
import { actions, data, refuse } from '../actions'
import { chargedTo, paymentRow } from '../flow/cash'
import { invoiceFigures } from '../flow/goods'
import { paged } from '../flow/lists/conditions'
import { listInvoices } from '../flow/lists/finance'
import { invoices } from '../flow/records'

actions({
  /** What a purchase order costs beside its goods. */
  'payapply/purchaseOther': ({ id }) =>
    data(chargedTo(id, '采购其他费用').map(({ target, request }) => ({ ...paymentRow(request), money: target.money }))),

  'invoice/getInvoiceList': ({ args }) => paged(listInvoices(args), args),
  'invoice/getInvoice'({ id }) {
    const invoice = invoices.get(id) ?? refuse('发票不存在或已被删除')
    return data({ ...invoice, ...invoiceFigures(invoice) })
  },
})
