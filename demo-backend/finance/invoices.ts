/*
 * Keeps the invoices of suppliers: it lists, adds, edits and deletes them, and passes an uploaded
 * file on to recognition. Adding and editing read their form through `readInvoice`, while editing
 * and deleting start with `editableInvoice`. An invoice with product or shipment rows counts as
 * bound, which blocks deletion and a change of type until those rows are gone.
 */
import type { Invoice } from '../../src/finance/finance.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { storeFile } from '../files'
import { sumOf } from '../flow/amounts'
import { parseForm } from '../flow/forms'
import { invoiceFigures } from '../flow/goods'
import { paged } from '../lists'
import { listInvoices } from '../flow/lists/finance'
import { invoiceProducts, invoices, invoiceWaybills } from '../flow/records'
import { suppliersNamed } from '../purchasing/suppliers'
import { recognised } from './recognition'

export const emptyInvoice = {
  type: '' as Invoice['type'],
  supplierid: 0,
  supplierName: '',
  money: 0,
  taxmoney: 0,
  invoiceno: '',
  invoiceCode: '',
  invoiceDate: '',
  product: '',
  remark: '',
  imgUrl: '',
  idrawer: '',
  itaxpayerno: '',
  ibank: '',
  iaccount: '',
  iaddress: '',
  iphone: '',
}

/**
 * The right is checked before the lookup, so a user without it isn't told whether the id exists.
 * Callers destructure the result at once, which works because `refuse` ends the call.
 */
export function editableInvoice({ need }: Call, id: unknown) {
  need('account', 'buy')
  return invoices.get(id) ?? refuse('发票不存在或已被删除')
}
const isBound = (id: number) =>
  invoiceProducts.by('invoiceid', id).length > 0 || invoiceWaybills.by('invoiceid', id).length > 0

/** Refuses to charge shipments with more than the invoice's amount. */
export function checkBoundAmount({ taxmoney }: Pick<Invoice, 'taxmoney'>, bound: readonly { money?: unknown }[]) {
  // Signs are dropped on both sides, so an invoice of -100 can carry shares down to -100. Against
  // 100, shares of 60 and 50 are refused, while exactly 100 passes.
  if (Math.abs(sumOf(bound, ({ money }) => Number(money))) > Math.abs(taxmoney)) refuse('绑定金额超过发票金额')
}

/** Reads the form. Without a chosen supplier, the typed or recognised name is looked up. */
function readInvoice({ args }: Call) {
  const invoice = parseForm(emptyInvoice, args)
  if (!invoice.type) refuse('类型为必填')
  if (!invoice.invoiceno) refuse('发票号为必填')
  // A chosen supplier wins over the name. If several suppliers match the name, the first is taken;
  // if none does, the id stays 0 and the invoice is still accepted.
  const supplierid = invoice.supplierid || (suppliersNamed(invoice.supplierName)[0]?.id ?? 0)
  return { ...invoice, supplierid }
}

actions({
  'invoice/getInvoiceList'({ args, need }) {
    need('account', 'buy', 'manageSuppliers')
    return paged(listInvoices(args), args)
  },
  'invoice/getInvoice'({ id, need }) {
    need('account', 'buy', 'manageSuppliers')
    const invoice = invoices.get(id) ?? refuse('发票不存在或已被删除')
    return data({ ...invoice, ...invoiceFigures(invoice) })
  },
  async 'Invoice/invoiceDiscern2'({ files: [file] }) {
    if (!file) refuse('请选择文件')
    return data(recognised(storeFile(file.name, Buffer.from(await file.arrayBuffer()))))
  },
  'Invoice/addInvoice'(call) {
    call.need('account', 'buy')
    invoices.add({ ...readInvoice(call), user_id: call.user.id })
    return done()
  },
  'Invoice/editInvoice'(call) {
    const { id, type } = editableInvoice(call, call.id)
    const invoice = readInvoice(call)
    if (invoice.type !== type && isBound(id)) refuse('发票已绑定，不能修改类型')
    // The new amount must still cover what is already charged to shipments: with 80 charged,
    // lowering the invoice to 70 is refused before anything is saved.
    checkBoundAmount(invoice, invoiceWaybills.by('invoiceid', id))
    invoices.save({ id, ...invoice })
    return done()
  },
  'Invoice/delInvoice'(call) {
    const { id } = editableInvoice(call, call.id)
    if (isBound(id)) refuse('发票已绑定，请先解除绑定')
    invoices.remove(id)
    return done()
  },
})
