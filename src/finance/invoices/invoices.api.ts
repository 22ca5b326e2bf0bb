import { $http, queryText } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { Invoice, InvoiceRow } from '../finance.types'

/** An invoice that is being written. */
export type InvoiceForm = Partial<Omit<InvoiceRow, 'money' | 'taxmoney'>> & { money?: Numeric; taxmoney?: Numeric }

/** What the service has read from a picture. */
export interface Recognised {
  pic: { url: string }
  data: Partial<Invoice>
}

export function recognise(file: File) {
  const body = new FormData()
  body.append('file', file)
  return $http.post<Recognised>('Invoice/invoiceDiscern2', body)
}

export const getInvoice = (id: number) => $http.get<InvoiceRow>('Invoice/getInvoice' + queryText({ id }))
export const saveInvoice = (invoice: InvoiceForm) =>
  $http.post(`Invoice/${invoice.id ? 'editInvoice' : 'addInvoice'}`, invoice)
export const deleteInvoice = (invoice: InvoiceForm) => $http.post('Invoice/delInvoice', invoice)
