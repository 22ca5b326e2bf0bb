import { useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'

/** Receipts, payment requests, invoices and rebates: the parts that other areas use. */
export type { ClaimRow, InvoiceRow, PaymentRequestRow, RebateRow, ReceiptRow } from './finance.types'
export { cancelReceiveMoney, claimReceipt } from './finance.api'
export { getInvoices } from './invoices/invoices.api'

/** Shows and changes a receipt: by its id, or a listed row. */
export const ReceiptDialog = lazyDialog(() => import('./receipts/ReceiptDialog.vue'))
/** Parts of the books of an order or shipment: "结清", a claim's receipt, and the payment requests that charge it. */
export const SettledBox = lazy(() => import('./accounting/SettledBox.vue'))
export const ClaimDigest = lazy(() => import('./accounting/ClaimDigest.vue'))
export const ChargeTable = lazy(() => import('./accounting/ChargeTable.vue'))
export { useBooks } from './accounting/useBooks'

/** A tax rebate: a new one for these shipments, or a stored one. */
export const RebateDialog = lazyDialog(() => import('./rebates/RebateDialog.vue'))
/** An invoice: a listed or stored one, or a new one of a type. `saved` comes after a deletion too. */
export const InvoiceDialog = lazyDialog(() => import('./invoices/InvoiceDialog.vue'))

export const openPaymentRequest = (id: number, title = '付款申请详情') =>
  useRootStore().newTabEvent({ name: title, route: 'payapplydetail', query: { id } })

/** A new payment request, for these purchase orders if there are any. */
export const newPaymentRequest = (purchaseIds: number[] = []) =>
  useRootStore().newTabEvent({
    name: '新增付款申请',
    route: 'payapplyadd',
    query: purchaseIds.length ? { cmd: 'addPayapply', type: '采购单', ids: purchaseIds.join(',') } : {},
  })
