import { useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'

export type {
  PurchaseLineQuery,
  PurchaseLineRow,
  PurchaseNote,
  PurchaseQuery,
  PurchaseRow,
  SupplierAccount,
  SupplierQuery,
  SupplierQuotationRow,
  SupplierRow,
  WaitingLine,
} from './purchasing.types'
export { getWaiting, type WaitingQuery } from './editor/editor.api'
export { supplierTypes } from './suppliers/supplierTypes'
export { getPurchaseLines, getPurchaseNotes, getPurchases, getSuppliers } from './purchasing.api'

/**
 * A dialog for choosing purchase orders: `v-model`. Emits `pick` for each chosen order and stays open. `query` contains
 * the first conditions; the dialog's filter changes this object.
 */
export const PurchasePicker = lazyDialog(() => import('./picker/PurchasePicker.vue'))

/**
 * An input for a supplier's name, with suggestions: `v-model`, `v-model:id`, `query` with further conditions. Emits
 * `pick` when a supplier is chosen. Only then, there is an `id`; typing another name sets it to 0.
 */
export const SupplierInput = lazy(() => import('./suppliers/SupplierInput.vue'))

/** The quantity of a purchase line (`line`), in red if it is more than its sales order needed. */
export const BoughtQuantity = lazy(() => import('./detail/BoughtQuantity.vue'))

/**
 * "更新报价": changes a supplier's price for a product, `quotation`. `read` loads the supplier's prices again, to find
 * changes of colleagues. Emits `saved` and `closed`.
 */
export const QuotationDialog = lazyDialog(() => import('./suppliers/QuotationDialog.vue'))

export const openPurchase = (id: number, title = '采购单详情') =>
  useRootStore().newTabEvent({ name: title, route: 'purchasedetail', query: { id } })
